/*
 * Holds a shader and the values and keywords set on top of it, and asks the shader for whatever
 * the material does not set itself. Edits go to `values`, which works with ids. Around storing and
 * restoring, Store and Restore translate between these ids and lists of names.
 */
#include "engine/graphics/Material.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

#include <algorithm>

namespace Engine {

void MaterialValue::Describe(TypeBuilder<MaterialValue>& type) {
    type.Field("name", &MaterialValue::name).Field("numbers", &MaterialValue::numbers).Field("texture", &MaterialValue::texture);
}

ENGINE_DESCRIBE(Material) {
    type.Field("shader", &Material::shader)
        .Field("renderQueue", &Material::renderQueue)
        .Field("enableInstancing", &Material::enableInstancing)
        .Field("keywords", &Material::storedKeywords)
        .Field("values", &Material::storedValues)
        .BeforeStore<&Material::Store>()
        .AfterRestore<&Material::Restore>();
}

Material::Material(Shader& shader) : shader(&shader) {}
// The base classes start out default-constructed here, so name and values have to be taken over by
// hand. The stored lists are left out, as they matter just between Store and Restore.
Material::Material(const Material& other) : enableInstancing(other.enableInstancing), shader(other.shader), renderQueue(other.renderQueue) {
    name = other.name;
    values = other.values;
}

// Stores keywords and values by name, as ids differ from one run to the next.
void Material::Store() {
    storedKeywords = GetShaderKeywords();
    storedValues.clear();
    for (const ShaderValues::Value& value : values.All()) {
        // A value that is neither numbers nor a texture leaves an entry with a name alone, which
        // Restore passes over.
        MaterialValue& stored = storedValues.emplace_back(MaterialValue{ShaderNames::Name(value.id), {}, {}});
        if (value.kind == ShaderValues::Value::Kind::Numbers) {
            const std::span<const float> numbers = values.Numbers(value);
            stored.numbers.assign(numbers.begin(), numbers.end());
        } else if (value.kind == ShaderValues::Value::Kind::Texture)
            stored.texture = static_cast<Texture*>(value.object.Get());
    }
    // By name, so that the result does not depend on the order of ids.
    std::ranges::sort(storedValues, {}, &MaterialValue::name);
}

// Takes the lists away while reading them, which leaves them empty afterwards. An entry with a
// texture is set as a texture, even if it has numbers too.
void Material::Restore() {
    SetShaderKeywords(std::exchange(storedKeywords, {}));
    for (const auto& [name, numbers, texture] : std::exchange(storedValues, {}))
        if (texture)
            SetTexture(name, texture.Get());
        else if (!numbers.empty())
            SetFloatArray(name, numbers);
}

void Material::SetShader(Shader* other) { shader = other; }
int Material::GetPassCount() const { return shader ? shader->GetPassCount() : 0; }
int Material::FindPass(std::string_view passName) const { return shader ? shader->FindPass(passName) : -1; }
std::string Material::GetPassName(int pass) const { return shader ? shader->GetPassName(pass) : ""; }
const ShaderValues* Material::Declared() const { return shader ? &shader->Defaults() : nullptr; }
// A queue of 0 counts as set; a negative one falls back to the shader, and without a shader to the
// geometry queue.
int Material::GetRenderQueue() const { return renderQueue >= 0 ? renderQueue : shader ? shader->GetRenderQueue() : RenderQueue::geometry; }

std::vector<std::string> Material::GetShaderKeywords() const {
    std::vector<std::string> keywords;
    for (const int keyword : values.Keywords()) keywords.push_back(ShaderNames::Name(keyword));
    std::ranges::sort(keywords);
    return keywords;
}

void Material::SetShaderKeywords(const std::vector<std::string>& keywords) {
    const auto before = values.Keywords();
    // Goes through a copy of the ids, since SetKeyword changes the very list that `before` looks
    // at.
    for (const int keyword : std::vector(before.begin(), before.end())) values.SetKeyword(keyword, false);
    for (const std::string& keyword : keywords) EnableKeyword(keyword);
}

bool Material::HasProperty(PropertyName name) const { return values.Find(name.id) || (shader && shader->Defaults().Find(name.id)); }

// Goes through the values of both materials, so that one set in just one of them is blended with
// what the other reads for it: 2 and 6 at t = 0.25 give 3. Where a side has no numbers or the
// lengths differ, this material keeps its own value. A value set in both is worked out twice with
// the same result, as the inputs are not touched until the end.
void Material::Lerp(const Material& from, const Material& to, float t) {
    ShaderValues mixed = values; // this material may be one of the two
    std::vector<float> numbers;
    for (const Material* material : {&from, &to})
        for (const ShaderValues::Value& value : material->values.All()) {
            const std::span<const float> a = from.GetNumbers(value.id), b = to.GetNumbers(value.id);
            if (a.empty() || a.size() != b.size()) continue;
            numbers.resize(a.size());
            std::ranges::transform(a, b, numbers.begin(), [t](float x, float y) { return Maths::Lerp(x, y, t); });
            mixed.SetNumbers(value.id, numbers);
        }
    values = mixed;
}

// Shader and `enableInstancing` stay as they are. The queue is copied unresolved, so a -1 then
// means the queue of this material's own shader.
void Material::CopyPropertiesFromMaterial(const Material& other) {
    values = other.values;
    renderQueue = other.renderQueue;
}

} // namespace Engine
