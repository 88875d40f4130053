/*
 * Parses a shader's text at the first need and answers questions about its passes from the result.
 * The parsed text, the sub-shaders and the default values are built together in Parsed and then
 * kept. Questions about passes and the queue go through InForce, which picks a sub-shader anew at
 * each call, so a change of globalMaximumLOD takes effect at once.
 */
#include "engine/graphics/Shader.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "engine/graphics/shader/ShaderProperties.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Shader) { type.Field("text", &Shader::text); }

struct Shader::SubShader {
    int level, queue;
    std::vector<std::unique_ptr<ShaderPass>> passes;
};
struct Shader::Parts {
    std::unique_ptr<ShaderText> text;
    std::vector<SubShader> subShaders; // at least one
    ShaderValues defaults;
};

Shader::Shader() = default;
Shader::Shader(std::string text) : text(std::move(text)) { name = Parsed().text->name; }
Shader::~Shader() = default;

Shader* Shader::Find(std::string_view name) {
    // Loaded shaders come before built-in ones, so one with the same name hides a resource.
    for (Object* shader : StaticType().objects)
        if (shader->name == name) return static_cast<Shader*>(shader);
    return static_cast<Shader*>(loadBuiltIn(name, StaticType()).Get());
}

ShaderProperties& Shader::Globals() { return GlobalProperties::Get(); }
const ShaderValues& Shader::Defaults() { return Parsed().defaults; }

bool Shader::Knows(int keyword) {
    // One pass without the keyword is enough for false; if there are no passes at all, the answer
    // is true.
    return std::ranges::all_of(Parsed().subShaders, [&](const SubShader& subShader) {
        return std::ranges::all_of(subShader.passes, [&](const auto& pass) { return pass->KeywordBit(keyword) != 0; });
    });
}

int Shader::GetRenderQueue() { return InForce().queue; }
std::span<const std::unique_ptr<ShaderPass>> Shader::GetPasses() { return InForce().passes; }

int Shader::FindPass(std::string_view passName) {
    const auto passes = GetPasses();
    const auto found = std::ranges::find(passes, passName, [](const auto& pass) { return std::string_view(pass->name); });
    return found == passes.end() ? -1 : static_cast<int>(found - passes.begin());
}

ShaderPass* Shader::GetPass(int pass) {
    const auto passes = GetPasses();
    return pass >= 0 && pass < std::ssize(passes) ? passes[static_cast<size_t>(pass)].get() : nullptr;
}

const std::string& Shader::GetPassName(int pass) {
    static const std::string none;
    const ShaderPass* found = GetPass(pass);
    return found ? found->name : none;
}

// Returns the highest level that is allowed, else the lowest one.
Shader::SubShader& Shader::InForce() {
    std::vector<SubShader>& subShaders = Parsed().subShaders;
    // The first match wins, so the list must run from high levels to low. With 600, 300 and 100, a
    // limit of 400 gives 300, and a limit of 50 gives 100, the last.
    const auto found = std::ranges::find_if(subShaders, [](const SubShader& subShader) { return subShader.level <= globalMaximumLOD; });
    return found == subShaders.end() ? subShaders.back() : *found;
}

Shader::Parts& Shader::Parsed() {
    // Later changes of the text have no effect on parts that exist already.
    if (parts) return *parts;
    parts = std::make_unique<Parts>(ShaderText::ParseOrLog(text, name));
    auto& [parsed, subShaders, defaults] = *parts;
    // The defaults are complete before the first pass is made, as each pass is given them.
    for (const auto& [property, numbers, texture] : parsed->properties)
        if (texture)
            defaults.SetTexture(ShaderNames::Id(property), *texture);
        else
            defaults.SetNumbers(ShaderNames::Id(property), numbers);
    for (const auto& [level, queue, texts] : parsed->subShaders) {
        SubShader& subShader = subShaders.emplace_back(SubShader{level, queue, {}});
        for (const ShaderText::Pass& pass : texts) subShader.passes.push_back(std::make_unique<ShaderPass>(*parsed, pass, defaults));
    }
    // InForce needs at least one entry to fall back on. This one has no passes, so the shader
    // counts as unsupported.
    if (subShaders.empty()) subShaders.push_back({0, RenderQueue::geometry, {}});
    return *parts;
}

} // namespace Engine
