#pragma once

#include "engine/graphics/shader/ShaderProperties.h"
#include "engine/object/Type.h"

namespace Engine {

class Shader;

// A value that content sets for a property of the shader: numbers, or a texture.
struct MaterialValue {
    std::string name;
    std::vector<float> numbers;
    Ref<Texture> texture;

    static void Describe(TypeBuilder<MaterialValue>& type);
};

// How a surface looks: a shader with values and keywords of its own. Values that were not set read as the shader declares them.
class Material : public Object, public ShaderProperties {
    ENGINE_TYPE(Material, Object)

public:
    bool enableInstancing = false;

    Material() = default;
    explicit Material(Shader& shader);
    Material(const Material& other); // with values, keywords, queue and name

    Shader* GetShader() const { return shader.Get(); }
    void SetShader(Shader* other);                          // values, keywords and queue stay
    int GetRenderQueue() const;                             // the one in force
    void SetRenderQueue(int queue) { renderQueue = queue; } // -1: the shader's
    int GetPassCount() const;
    int FindPass(std::string_view passName) const;
    std::string GetPassName(int pass) const;
    std::vector<std::string> GetShaderKeywords() const; // by name
    void SetShaderKeywords(const std::vector<std::string>& keywords);

    using ShaderProperties::GetColor;
    using ShaderProperties::SetColor;
    Color GetColor() const { return GetColor("_Color"); }
    void SetColor(const Color& color) { SetColor("_Color", color); }
    Texture* GetMainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(Texture* texture) { SetTexture("_MainTex", texture); }

    bool HasProperty(PropertyName name) const;                    // declared or set
    void Lerp(const Material& from, const Material& to, float t); // all numbers that both have
    void CopyPropertiesFromMaterial(const Material& other);       // with keywords and queue

private:
    Ref<Shader> shader;
    int renderQueue = -1;
    std::vector<std::string> storedKeywords; // these two: only while fields are read, written or copied
    std::vector<MaterialValue> storedValues;

    const ShaderValues* Declared() const override;
    void Store();
    void Restore();
};

} // namespace Engine
