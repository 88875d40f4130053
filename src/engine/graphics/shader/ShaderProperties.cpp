/*
 * Reads and changes shader values by name, with fallbacks for what was not set. A texture's scale
 * and offset share one vector under the texture's name plus `_ST`, so their setters read it before
 * they write it back. Numbers come from the object's own values first and then from Declared, if
 * there is any.
 */
#include "engine/graphics/shader/ShaderProperties.h"

#include "engine/graphics/Texture.h"
#include "engine/object/ForGood.h"

#include <algorithm>

namespace Engine {

static PropertyName ScaleOffsetName(PropertyName texture) { return ShaderNames::Name(texture.id) + "_ST"; }

void ShaderProperties::SetTextureScale(PropertyName name, const Vector2& scale) {
    const Vector4 scaleOffset = GetScaleOffset(name);
    // The offset is carried over: a scale of 2, 3 on a texture without either stores {2, 3, 0, 0}.
    SetVector(ScaleOffsetName(name), {scale.x, scale.y, scaleOffset.z, scaleOffset.w});
}

void ShaderProperties::SetTextureOffset(PropertyName name, const Vector2& offset) {
    const Vector4 scaleOffset = GetScaleOffset(name);
    SetVector(ScaleOffsetName(name), {scaleOffset.x, scaleOffset.y, offset.x, offset.y});
}

Vector2 ShaderProperties::GetTextureScale(PropertyName name) const { return {GetScaleOffset(name).x, GetScaleOffset(name).y}; }
Vector2 ShaderProperties::GetTextureOffset(PropertyName name) const { return {GetScaleOffset(name).z, GetScaleOffset(name).w}; }

Vector4 ShaderProperties::GetScaleOffset(PropertyName texture) const {
    const PropertyName name = ScaleOffsetName(texture);
    // An unset vector would read as zeros and shrink the texture to a point, so scale 1 and offset
    // 0 stand in.
    return GetNumbers(name).empty() ? Vector4{1, 1, 0, 0} : GetVector(name);
}

std::span<const float> ShaderProperties::GetNumbers(PropertyName name) const {
    const std::span<const float> own = values.Numbers(name.id);
    return own.empty() && Declared() ? Declared()->Numbers(name.id) : own;
}

void ShaderProperties::Copy(PropertyName name, std::span<float> to) const {
    const std::span<const float> numbers = GetNumbers(name);
    // A single 0.5 read as a color gives {0.5, 0, 0, 0}; surplus numbers are dropped. Read relies
    // on the filling, as its result may start uninitialized.
    const size_t count = std::min(numbers.size(), to.size());
    std::ranges::copy(numbers.first(count), to.begin());
    std::ranges::fill(to.subspan(count), 0.0f);
}

Texture* ShaderProperties::GetTexture(PropertyName name) const {
    // Unlike GetNumbers, this does not ask Declared. The kind is checked before the cast, since a
    // buffer can be stored under a name too.
    const ShaderValues::Value* value = values.Find(name.id);
    return value && value->kind == ShaderValues::Value::Kind::Texture ? static_cast<Texture*>(value->object.Get()) : nullptr;
}

GlobalProperties& GlobalProperties::Get() {
    static auto& properties = ForGood<GlobalProperties>();
    return properties;
}

} // namespace Engine
