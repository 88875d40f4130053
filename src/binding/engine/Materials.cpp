#include "binding/Table.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"

// Scripts name a property by its text or by its id.
template <> struct Script::Conversion<Engine::PropertyName> {
    static constexpr Parameter parameter{Kind::Any};
    static Engine::PropertyName Read(lua_State* state, int at, const Parameter&) {
        if (Fits(state, at, {Kind::Number})) return ReadInt(state, at);
        return ReadText(state, at);
    }
};

namespace Client {

static void Bind(ClassTable<Material>& type) {
    type.Function("HasProperty", &Material::HasProperty)
        .Function("EnableKeyword", &Material::EnableKeyword)
        .Function("DisableKeyword", &Material::DisableKeyword)
        .Function("IsKeywordEnabled", &Material::IsKeywordEnabled)
        .Function("GetPassName", &Material::GetPassName)
        .Function("Lerp", &Material::Lerp)
        .Function("SetInt", &Material::SetInt)
        .Function("SetFloat", &Material::SetFloat)
        .Function("SetInteger", &Material::SetInt)
        .Function<void(PropertyName, const Color&)>("SetColor", &Material::SetColor)
        .Function("SetVector", &Material::SetVector)
        .Function("SetTexture", &Material::SetTexture)
        .Function("GetInt", &Material::GetInt)
        .Function("GetFloat", &Material::GetFloat)
        .Function("GetInteger", &Material::GetInt)
        .Function<Color(PropertyName)>("GetColor", &Material::GetColor)
        .Function("GetVector", &Material::GetVector)
        .Function("GetTexture", &Material::GetTexture)
        .Function("SetTextureOffset", &Material::SetTextureOffset)
        .Function("SetTextureScale", &Material::SetTextureScale)
        .Function("GetTextureOffset", &Material::GetTextureOffset)
        .Function("GetTextureScale", &Material::GetTextureScale)
        .Constructor<Shader&>()
        .Constructor<const Material&>()
        .Variable(
            "color", [](Material& material) { return material.GetColor(); },
            [](Material& material, const Color& color) { material.SetColor(color); })
        .Variable("renderQueue", &Material::GetRenderQueue, &Material::SetRenderQueue);
}
EXPOSE(ClassTable, Material)

static void Bind(ClassTable<Shader>& type) {
    type.Function("Find", &Shader::Find)
        .Function("EnableKeyword", [](PropertyName keyword) { Shader::Globals().EnableKeyword(keyword); })
        .Function("DisableKeyword", [](PropertyName keyword) { Shader::Globals().DisableKeyword(keyword); })
        .Function("IsKeywordEnabled", [](PropertyName keyword) { return Shader::Globals().IsKeywordEnabled(keyword); })
        .Function("PropertyToID", [](std::string_view name) { return PropertyName(name).id; })
        .Function("SetGlobalFloat", [](PropertyName name, float value) { Shader::Globals().SetFloat(name, value); })
        .Function("SetGlobalVector", [](PropertyName name, const Vector4& value) { Shader::Globals().SetVector(name, value); })
        .Function("SetGlobalMatrix", [](PropertyName name, const Matrix4x4& value) { Shader::Globals().SetMatrix(name, value); })
        .Function("SetGlobalTexture", [](PropertyName name, Texture* value) { Shader::Globals().SetTexture(name, value); })
        .Static("globalMaximumLOD", &Shader::globalMaximumLOD)
        .ReadOnly("renderQueue", &Shader::GetRenderQueue);
}
EXPOSE(ClassTable, Shader)

} // namespace Client
