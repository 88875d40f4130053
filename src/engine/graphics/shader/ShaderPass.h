#pragma once

#include "engine/graphics/shader/ShaderProgram.h"

#include <map>

namespace Engine {

// A way of a shader to draw a thing. Each combination of the keywords that it knows is a program of its own, compiled when first needed.
class ShaderPass {
public:
    const std::string name;
    const int tag; // name id
    const ShaderText& shader;

    ShaderPass(const ShaderText& shader, const ShaderText::Pass& text);

    const std::vector<int>& Keywords() const { return text.keywords; }
    uint64_t KeywordBit(int id) const; // 0 if the pass does not know it
    uint64_t KeywordsOn(const ShaderProgram::Sources& sources) const;
    ShaderProgram* Variant(uint64_t keywords); // none if it does not compile
    size_t VariantCount() const { return variants.size(); }

private:
    const ShaderText::Pass& text;
    std::vector<std::pair<int, uint64_t>> bits; // by id
    std::map<uint64_t, std::unique_ptr<ShaderProgram>> variants;

    std::unique_ptr<ShaderProgram> Compile(uint64_t keywords) const;
};

} // namespace Engine
