/*
 * Turns a keyword's number into its bit, 2 into binary 100, and a number outside 0 to 31 into 0,
 * which leaves a set unchanged.
 */
#include "render/looks/ShaderKeywords.h"

#include "engine/platform/Debug.h"

namespace Kestrom {

uint32_t ShaderKeywords::Bit(int index) {
    const bool isKnown = index >= 0 && index < MaxKeywordCount;
    Engine::Debug::Assert(isKnown, "[ShaderKeywords]there is no keyword " + std::to_string(index));
    return isKnown ? 1u << index : 0;
}

} // namespace Kestrom
