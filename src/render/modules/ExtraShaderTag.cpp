/*
 * Keeps two lists of tag ids, each holding a tag once, and raises one shared number when an add or
 * remove really changes a list and at every `Dispose`, so readers can compare numbers.
 */
#include "render/modules/ExtraShaderTag.h"

#include "engine/graphics/shader/ShaderValues.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(ExtraShaderTag) {}

void ExtraShaderTag::Add(std::vector<int>& list, std::string_view tagName) {
    const int tag = ShaderNames::Id(tagName);
    if (std::ranges::count(list, tag)) return;
    list.push_back(tag);
    ++session;
}

void ExtraShaderTag::Remove(std::vector<int>& list, std::string_view tagName) {
    if (std::erase(list, ShaderNames::Id(tagName))) ++session;
}

void ExtraShaderTag::Dispose() {
    extraTagList.clear();
    extraUITagList.clear();
    ++session;
}

} // namespace SrpEngine::Modules
