/*
 * Turns the text of one pass into programs, one per set of keyword bits and use of bones.
 * KeywordsOn reduces the keywords of the sources to bits; Variant takes such bits as part of its
 * cache key and calls Compile on a miss. A bit's position is the keyword's place in the sorted
 * list, so that order must stay fixed once variants exist.
 */
#include "engine/graphics/shader/ShaderPass.h"

#include "engine/graphics/device/GL.h"
#include "engine/graphics/shader/Prelude.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

ShaderPass::ShaderPass(const ShaderText& shader, const ShaderText::Pass& text, const ShaderValues& defaults)
    : name(text.name), tag(ShaderNames::Id(text.tag)), shader(shader), defaults(defaults),
      readsLight(Prelude::ReadsLight(text.vertex) || Prelude::ReadsLight(text.fragment)), text(text) {
    for (const std::string& keyword : text.keywords) keywords.push_back(ShaderNames::Id(keyword));
    std::ranges::sort(keywords);
}

uint64_t ShaderPass::KeywordBit(int id) const {
    // With the ids {12, 40, 77}, 40 stands at place 1 and gives the value 2, while 50 lands on 77,
    // does not match and gives 0.
    const auto found = std::ranges::lower_bound(keywords, id);
    return found != keywords.end() && *found == id ? uint64_t{1} << (found - keywords.begin()) : 0;
}

uint64_t ShaderPass::KeywordsOn(const ShaderProgram::Sources& sources) const {
    uint64_t on = 0;
    if (keywords.empty()) return on;
    for (const ShaderValues* source : sources)
        if (source)
            for (const int keyword : source->Keywords()) on |= KeywordBit(keyword);
    return on;
}

ShaderProgram* ShaderPass::Variant(uint64_t on, bool followsBones) {
    const auto known = variants.find({on, followsBones});
    if (known != variants.end()) return known->second.get();
    // A failed compile is stored as null too, so it is neither tried nor logged again for the same
    // key.
    return (variants[{on, followsBones}] = Compile(on, followsBones)).get();
}

std::unique_ptr<ShaderProgram> ShaderPass::Compile(uint64_t on, bool followsBones) const {
    std::string defines, label = shader.name + (name.empty() ? "" : " " + name);
    const auto define = [&](const std::string& keyword) {
        defines += "#define " + keyword + " 1\n";
        label += " " + keyword;
    };
    // The value 5 defines the keywords at places 0 and 2.
    for (size_t i = 0; i < keywords.size(); ++i)
        if (on >> i & 1) define(ShaderNames::Name(keywords[i]));
    if (followsBones) define("SKINNED"); // for the prelude
    Debug::Log("[Shader]" + label);
    const ShaderProgram::Stage stages[] = {{GL_VERTEX_SHADER, Prelude::Vertex(defines, text.vertex)},
                                           {GL_FRAGMENT_SHADER, Prelude::Fragment(defines, text.fragment)}};
    auto program = ShaderProgram::Compile(stages, shader, label);
    if (program) program->ReadState(text.state, text.stateNames);
    return program;
}

} // namespace Engine
