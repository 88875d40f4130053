/*
 * Copies the template material once at creation, puts the picture into the copy and hands that to
 * whatever draws the object, so the template itself stays unchanged.
 */
#include "render/looks/BatchRenderer.h"

#include "engine/object/text/Format.h"
#include "render/looks/KestromRenderer.h"

namespace Kestrom {

ENGINE_DESCRIBE(BatchRenderer) {
    type.Field("templateMaterial", &BatchRenderer::templateMaterial).Field("mainTexture", &BatchRenderer::mainTexture);
}

void BatchRenderer::OnCreate() {
    if (!templateMaterial || !mainTexture) return;
    const Ref<Material> material = New<Material>(*templateMaterial);
    material->name = Format("{0}:{1}", templateMaterial->name, mainTexture);
    material->SetMainTexture(mainTexture.Get());
    // The companion goes first, since its Apply puts its own list on the renderer before each draw
    // and would replace a material set there directly.
    if (auto* companion = GetComponent<KestromRenderer>())
        companion->materials = {material};
    else if (auto* renderer = GetComponent<Renderer>())
        renderer->SetSharedMaterial(material.Get());
}

} // namespace Kestrom
