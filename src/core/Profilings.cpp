/*
 * Keeps one sampler for each name and a stack of the open sections, which `Open` pushes and
 * `Close` pops.
 */
#include "core/Profilings.h"

#include "engine/platform/Debug.h"
#include "engine/profiling/Profiler.h"

#include <map>

namespace SrpEngine::Analyze {

using Engine::Sampler;

// Entries are never erased and a map doesn't move them, so the pointers in `openSections` stay
// valid.
static std::map<std::string, const Sampler, std::less<>> samplers; // by name
static std::vector<const Sampler*> openSections;                   // the innermost last

void Profilings::Open(std::string_view name) {
    auto found = samplers.find(name);
    if (found == samplers.end()) found = samplers.try_emplace(std::string(name), name).first;
    found->second.Begin();
    openSections.push_back(&found->second);
}

void Profilings::Close(std::string_view name) {
    // Nothing is open if the level limit rose between `Begin` and `End`.
    if (openSections.empty()) return;
    if (!samplers.contains(name)) return Engine::Debug::LogError("[ProfilingSamplers] 提供的名字不匹配");
    openSections.back()->End();
    openSections.pop_back();
}

} // namespace SrpEngine::Analyze
