/*
 * Picks up to two reflection probes for a renderer and says how much each counts. The choice ranks
 * the enabled probes whose boxes hold the middle of the given box, and takes the first one's
 * weight from how deep that middle lies in it. The renderer's method turns this into a list with
 * the stronger probe in front.
 */
#include "engine/graphics/scene/ReflectionChoice.h"

#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/ReflectionProbe.h"

#include <algorithm>

namespace Engine {

ReflectionChoice ReflectionChoice::For(const Renderer& renderer, const Bounds& box) {
    using Rendering::ReflectionProbeUsage;
    ReflectionChoice choice;
    if (renderer.reflectionProbeUsage == ReflectionProbeUsage::Off) return choice;
    const auto volume = [](const ReflectionProbe* probe) { return probe->size.x * probe->size.y * probe->size.z; };
    // Equal importance and equal volume give false, so of two such probes the one that was enabled
    // earlier stays in front.
    const auto goesBefore = [&](const ReflectionProbe* a, const ReflectionProbe* b) {
        return !b || a->importance > b->importance || (a->importance == b->importance && volume(a) < volume(b));
    };
    for (ReflectionProbe* probe : ReflectionProbe::All()) {
        if (!probe->texture || !probe->GetBounds().Contains(box.center)) continue;
        if (goesBefore(probe, choice.probes[0]))
            choice.probes[1] = std::exchange(choice.probes[0], probe);
        else if (goesBefore(probe, choice.probes[1]))
            choice.probes[1] = probe;
    }
    if (!choice.probes[0]) return choice;
    // It fades in over the first unit from its border.
    const Bounds border = choice.probes[0]->GetBounds();
    const Vector3 away = box.center - border.center;
    const auto depth = [](float offset, float extent) { return extent - std::abs(offset); };
    // The axis with the least depth decides: with extents of 5 and a middle 4.25 off along x, the
    // weight is 0.75 if y and z lie deeper.
    choice.weight =
        Maths::Clamp01(std::min({depth(away.x, border.extents.x), depth(away.y, border.extents.y), depth(away.z, border.extents.z)}));
    if (renderer.reflectionProbeUsage == ReflectionProbeUsage::Simple) choice.weight = 1;
    if (choice.weight == 1) choice.probes[1] = nullptr;
    return choice;
}

void Renderer::GetReflectionProbes(std::vector<ProbeWeight>& out) const {
    out.clear();
    const auto [probes, weight] = ReflectionChoice::For(*this, GetBounds());
    if (probes[0]) out.push_back({probes[0], weight});
    // A first weight of 0.25 puts the second probe in front with 0.75; at exactly 0.5 the first
    // one stays there.
    if (probes[1]) out.insert(weight < 0.5f ? out.begin() : out.end(), {probes[1], 1 - weight});
}

} // namespace Engine
