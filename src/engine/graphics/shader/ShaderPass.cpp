#include "engine/graphics/shader/ShaderPass.h"

#include "engine/graphics/device/GL.h"
#include "engine/graphics/shader/Prelude.h"

#include <algorithm>

namespace Engine {

ShaderPass::ShaderPass(const ShaderText& shader, const ShaderText::Pass& text)
    : name(text.name), tag(ShaderNames::Id(text.tag)), shader(shader), text(text) {
    for (size_t i = 0; i < text.keywords.size(); ++i) bits.emplace_back(text.keywords[i], uint64_t{1} << i);
    std::ranges::sort(bits);
}

uint64_t ShaderPass::KeywordBit(int id) const {
    const auto place = std::ranges::lower_bound(bits, id, {}, &std::pair<int, uint64_t>::first);
    return place != bits.end() && place->first == id ? place->second : 0;
}

uint64_t ShaderPass::KeywordsOn(const ShaderProgram::Sources& sources) const {
    uint64_t on = 0;
    if (bits.empty()) return on;
    for (const ShaderValues* source : sources)
        if (source)
            for (const int keyword : source->Keywords()) on |= KeywordBit(keyword);
    return on;
}

ShaderProgram* ShaderPass::Variant(uint64_t keywords) {
    const auto known = variants.find(keywords);
    if (known != variants.end()) return known->second.get();
    return (variants[keywords] = Compile(keywords)).get();
}

std::unique_ptr<ShaderProgram> ShaderPass::Compile(uint64_t keywords) const {
    std::string defines, label = shader.name + (name.empty() ? "" : " " + name);
    for (size_t i = 0; i < text.keywords.size(); ++i)
        if (keywords >> i & 1) {
            const std::string& keyword = ShaderNames::Name(text.keywords[i]);
            defines += "#define " + keyword + " 1\n";
            label += " " + keyword;
        }
    const ShaderProgram::Stage stages[] = {{GL_VERTEX_SHADER, Prelude::Vertex(defines, text.vertex)},
                                           {GL_FRAGMENT_SHADER, Prelude::Fragment(defines, text.fragment)}};
    auto program = ShaderProgram::Compile(stages, shader, label);
    if (program) program->ReadState(text.state, text.stateNames);
    return program;
}

} // namespace Engine
