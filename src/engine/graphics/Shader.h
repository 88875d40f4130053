#pragma once

#include "engine/object/Type.h"

#include <span>

namespace Engine {

class ShaderPass;
class ShaderProperties;
class ShaderValues;

// A text that says how things are drawn: passes, the values that they take, and their defaults. The text states the shader's name:
// `@shader Kestrom/Tree`.
class Shader : public Object {
    ENGINE_TYPE(Shader, Object)

public:
    std::string text; // includes resolved

    Shader();
    explicit Shader(std::string text);
    ~Shader() override;

    static Shader* Find(std::string_view name); // among loaded ones and built-in resources; null if there is no such shader
    static inline Ref<Object> (*loadBuiltIn)(std::string_view name, const Type& type) = [](std::string_view, const Type&) {
        return Ref<Object>(); // until `Resources` are open
    };
    static ShaderProperties& Globals();             // values and keywords for all shaders
    static inline int globalMaximumLOD = INT32_MAX; // sub-shaders of a higher level of detail are out of force

    // These describe the sub-shader in force.
    bool IsSupported() { return GetPassCount() > 0; }
    int GetRenderQueue();
    std::span<const std::unique_ptr<ShaderPass>> GetPasses();
    int GetPassCount() { return static_cast<int>(GetPasses().size()); }
    int FindPass(std::string_view passName);  // -1 if there is none
    ShaderPass* GetPass(int pass);            // null if there are fewer
    const std::string& GetPassName(int pass); // empty if there are fewer

    const ShaderValues& Defaults(); // of the declared properties
    bool Knows(int keyword);        // in every pass of all sub-shaders

private:
    struct SubShader;
    struct Parts;
    std::unique_ptr<Parts> parts; // from the first use on

    Parts& Parsed();
    SubShader& InForce();
};

} // namespace Engine
