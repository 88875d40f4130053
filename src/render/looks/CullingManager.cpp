/*
 * Keeps a list of components with boxes, and a second list of the renderers switched off for the
 * current picture. CullingRenderers fills the second list and RestoreRenderers empties it, so they
 * must be called in pairs, one camera at a time. Each registered component stores its own place in
 * the first list, so that it can be removed without a search.
 */
#include "render/looks/CullingManager.h"

#include "engine/platform/Debug.h"
#include "render/looks/KestromRenderer.h"
#include "render/pipeline/cameras/RendererVisibles.h"

#include <algorithm>

namespace Kestrom {

using SrpEngine::RendererVisibles;
using enum RendererVisibles::RenderingReason;

namespace {

std::vector<KestromRenderer*> renderers; // with boxes
std::vector<WeakRef<Renderer>> culling;  // switched off

} // namespace

void CullingManager::RegisterRenderer(KestromRenderer& renderer) {
    if (renderer.cullingIndex >= 0) return;
    renderer.cullingIndex = static_cast<int>(renderers.size());
    renderers.push_back(&renderer);
}

void CullingManager::UnregisterRenderer(KestromRenderer& renderer) {
    if (renderer.cullingIndex < 0) return;
    KestromRenderer* last = renderers.back();
    // The last entry fills the gap: if A leaves A, B, C, then C moves to place 0 and C, B remain.
    // The leaver's index is reset after the moved one's, so it ends at -1 even when both are the
    // same component.
    renderers[static_cast<size_t>(renderer.cullingIndex)] = last;
    last->cullingIndex = renderer.cullingIndex;
    renderer.cullingIndex = -1;
    renderers.pop_back();
}

void CullingManager::CullingRenderers(const FrustumPlanes& planes) {
    Debug::Assert(culling.empty(), "[CullingManager]another camera has not finished its picture");
    const auto isSeen = [&](const Bounds& box) { return GeometryUtility::TestPlanesAABB(planes, box); };
    for (KestromRenderer* companion : renderers) {
        if (companion->customBounds.empty() || std::ranges::any_of(companion->customBounds, isSeen)) continue;
        Renderer* renderer = companion->GetEngineRenderer();
        // One that is already off is not noted, so RestoreRenderers only releases what was
        // switched off here.
        if (!renderer || renderer->forceRenderingOff) continue;
        RendererVisibles::SetForceRenderingOff(renderer, true, OwnBoxes);
        culling.push_back(renderer);
    }
}

void CullingManager::RestoreRenderers() {
    for (const WeakRef<Renderer>& renderer : culling) RendererVisibles::SetForceRenderingOff(renderer.Get(), false, OwnBoxes);
    culling.clear();
}

} // namespace Kestrom
