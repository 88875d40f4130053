/*
 * Registers the fields of a reflection probe by name and keeps a list of the enabled probes.
 * Enabling appends a raw pointer and disabling takes it out again, so the list stays in the order
 * of enabling, which settles ties for whoever ranks the probes.
 */
#include "engine/graphics/scene/ReflectionProbe.h"

#include "engine/graphics/scene/Defaults.h"

namespace Engine {

ENGINE_DESCRIBE(ReflectionProbe) {
    type.Field("size", &ReflectionProbe::size)
        .Field("center", &ReflectionProbe::center)
        .Field("intensity", &ReflectionProbe::intensity)
        .Field("texture", &ReflectionProbe::texture)
        .Field("importance", &ReflectionProbe::importance)
        .Field("nearClipPlane", &ReflectionProbe::nearClipPlane)
        .Field("hdr", &ReflectionProbe::hdr)
        .Field("resolution", &ReflectionProbe::resolution)
        .Field("cullingMask", &ReflectionProbe::cullingMask)
        .Field("clearFlags", &ReflectionProbe::clearFlags)
        .Field("backgroundColor", &ReflectionProbe::backgroundColor)
        .Field("mode", &ReflectionProbe::mode);
}

static std::vector<ReflectionProbe*> enabledProbes;

// The span looks straight into the list, so it goes stale as soon as a probe is enabled or
// disabled.
std::span<ReflectionProbe* const> ReflectionProbe::All() { return enabledProbes; }
void ReflectionProbe::OnEnable() { enabledProbes.push_back(this); }
void ReflectionProbe::OnDisable() { std::erase(enabledProbes, this); }
void ReflectionProbe::Reset() { RestoreDefaults(*this); }

} // namespace Engine
