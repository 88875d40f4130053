/*
 * Keeps a set of reason bits per renderer, keyed by instance id, and hides the renderer for as
 * long as one bit is set. Setting a reason creates the entry and now and then sweeps out those
 * whose renderer is gone.
 */
#include "render/pipeline/cameras/RendererVisibles.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace SrpEngine {

void RendererVisibles::SetForceRenderingOff(Renderer* renderer, bool isForceRendererOff, RenderingReason reason) {
    if (!ObjectHeader::IsAlive(renderer)) return;
    const auto [entry, isNew] = entries.try_emplace(renderer->GetInstanceID(), Entry{renderer});
    int& reasons = entry->second.reasons;
    const int bit = 1 << static_cast<int>(reason);
    // Culling (1) and Mesh (4) together give 2 | 16 = 18. Taking Culling back leaves 16, so the
    // renderer stays hidden until Mesh is taken back, too.
    reasons = isForceRendererOff ? reasons | bit : reasons & ~bit;
    renderer->forceRenderingOff = reasons != 0;
    if (isNew && entries.size() > limit) DropDead();
}

void RendererVisibles::DropDead() {
    std::erase_if(entries, [](const auto& entry) { return !entry.second.renderer; });
    // The next sweep waits until the table has doubled: 6000 survivors give max(10000, 12000) =
    // 12000.
    limit = std::max(expectedCount, 2 * entries.size());
    if (entries.size() > expectedCount && std::exchange(isWarmingLog, false))
        Debug::LogError(
            Format("[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！{0}", static_cast<int>(entries.size())));
}

bool RendererVisibles::IsSetForceReneringOff(const Renderer* renderer, RenderingReason reason) {
    const auto found = renderer ? entries.find(renderer->GetInstanceID()) : entries.end();
    return found != entries.end() && found->second.reasons & 1 << static_cast<int>(reason);
}

void RendererVisibles::UnRegister(const Renderer* renderer) {
    if (renderer) entries.erase(renderer->GetInstanceID());
}

void RendererVisibles::OnGameStop() {
    entries.clear();
    limit = expectedCount;
    isWarmingLog = true;
}

} // namespace SrpEngine
