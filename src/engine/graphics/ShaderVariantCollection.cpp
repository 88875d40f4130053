#include "engine/graphics/ShaderVariantCollection.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"

#include <algorithm>

namespace Engine {

void ShaderVariant::Describe(TypeBuilder<ShaderVariant>& type) {
    type.Field("shader", &ShaderVariant::shader).Field("pass", &ShaderVariant::pass).Field("keywords", &ShaderVariant::keywords);
}

ENGINE_DESCRIBE(ShaderVariantCollection) { type.Field("variants", &ShaderVariantCollection::variants); }

bool ShaderVariantCollection::Contains(const ShaderVariant& variant) const { return std::ranges::count(variants, variant); }
bool ShaderVariantCollection::Remove(const ShaderVariant& variant) { return std::erase(variants, variant) > 0; }
bool ShaderVariantCollection::Add(const ShaderVariant& variant) {
    if (Contains(variant)) return false;
    variants.push_back(variant);
    return true;
}

void ShaderVariantCollection::WarmUp() {
    static const unsigned noInputs = [] {
        GLuint array;
        return glGenVertexArrays(1, &array), array;
    }();
    for (const auto& [shader, pass, keywords] : variants) {
        if (!shader) continue;
        ShaderValues values;
        for (const std::string& keyword : keywords) values.SetKeyword(ShaderNames::Id(keyword), true);
        // All corners lie in one place.
        const Geometry corners{.vertexArray = noInputs, .count = 3, .followsBones = std::ranges::count(keywords, "SKINNED") > 0};
        Device::Submit({.pass = shader->GetPass(shader->FindPass(pass)), .geometry = corners, .own = &values});
    }
}

} // namespace Engine
