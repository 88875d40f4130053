/*
 * Decides before each draw which materials the renderer gets. Apply lets the effects work on the
 * keywords, then passes on either the listed materials or cached variants of them. Boxes take part
 * in culling through CullingManager, which holds plain pointers, so disabling and destruction both
 * unregister.
 */
#include "render/looks/KestromRenderer.h"

#include "engine/scene/SceneObject.h"
#include "render/looks/CullingManager.h"
#include "render/looks/RenderEffectManager.h"
#include "render/looks/RendererMaterialCache.h"

namespace Kestrom {

ENGINE_DESCRIBE(KestromRenderer) {
    type.Field("materials", &KestromRenderer::materials)
        .Field("renderQueue", &KestromRenderer::renderQueue)
        .Field("isStatic", &KestromRenderer::isStatic)
        .Field("customBounds", &KestromRenderer::customBounds);
}

Renderer* KestromRenderer::GetEngineRenderer() {
    // The result is kept; while there is none, each call searches again, so a renderer added later
    // is still found.
    if (!engineRenderer) engineRenderer = GetComponent<Renderer>();
    return engineRenderer.Get();
}

// Compares first, as the renderer copies the list.
static void Give(Renderer& renderer, const std::vector<Ref<Material>>& materials) {
    if (renderer.GetSharedMaterials() != materials) renderer.SetSharedMaterials(materials);
}

void KestromRenderer::Apply() {
    Renderer* renderer = GetEngineRenderer();
    if (materials.empty() || !renderer) return;
    // Works on a copy, so keywords from effects count for this draw only. The property block is
    // handed over itself, so changes to it last.
    ShaderKeywords wanted = keywords;
    RenderEffectManager::SetupAll(*this, wanted, propertyBlock);
    if (renderQueue == -1 && wanted.IsEmpty()) {
        appliedMaterials.clear();
        Give(*renderer, materials);
    } else {
        // One variant for each slot; an empty slot stays empty, so the slot numbers still match.
        appliedMaterials.resize(materials.size());
        for (size_t slot = 0; slot < materials.size(); ++slot)
            appliedMaterials[slot] = materials[slot] ? RendererMaterialCache::GetMaterial(*materials[slot], renderQueue, wanted) : nullptr;
        Give(*renderer, appliedMaterials);
    }
    if (propertyBlock) renderer->SetPropertyBlock(&*propertyBlock);
}

// Culling boxes.

void KestromRenderer::SetCustomBounds(std::vector<Bounds> boxes) {
    customBounds = std::move(boxes);
    CullingManager::RegisterRenderer(*this);
}

void KestromRenderer::ClearCustomBounds() {
    customBounds.clear();
    CullingManager::UnregisterRenderer(*this);
}

void KestromRenderer::OnEnable() {
    // Boxes that came in through the described field have not passed SetCustomBounds, so they are
    // registered here. Registering twice does nothing.
    if (!customBounds.empty()) CullingManager::RegisterRenderer(*this);
}
void KestromRenderer::OnDisable() { CullingManager::UnregisterRenderer(*this); }
void KestromRenderer::OnDestroy() { RenderEffectManager::Forget(*this); }
KestromRenderer::~KestromRenderer() { CullingManager::UnregisterRenderer(*this); } // boxes count also before it is enabled

} // namespace Kestrom
