#pragma once

#include "engine/graphics/shader/ShaderProgram.h"

#include <map>

namespace Engine {

// One way in which a shader draws things. Each combination of its keywords is a program of its own, compiled when first needed.
class ShaderPass {
public:
    const std::string name;
    const int tag; // name id
    const ShaderText& shader;
    const ShaderValues& defaults; // of the shader's properties
    const bool readsLight;        // uses the light values of the drawn object

    ShaderPass(const ShaderText& shader, const ShaderText::Pass& text, const ShaderValues& defaults);

    const std::vector<int>& Keywords() const { return keywords; } // that it knows, 64 at most
    uint64_t KeywordBit(int id) const;                            // by the order above; 0 if the pass does not know it
    uint64_t KeywordsOn(const ShaderProgram::Sources& sources) const;
    ShaderProgram* Variant(uint64_t keywords, bool followsBones = false); // null if it does not compile

private:
    const ShaderText::Pass& text;
    std::vector<int> keywords; // by id
    std::map<std::pair<uint64_t, bool>, std::unique_ptr<ShaderProgram>> variants;

    std::unique_ptr<ShaderProgram> Compile(uint64_t on, bool followsBones) const;
};

} // namespace Engine
