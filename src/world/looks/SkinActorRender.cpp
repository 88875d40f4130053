/*
 * Registers the fields of the component and its render items by name, so that the type system can
 * reach the private list as well.
 */
#include "world/looks/SkinActorRender.h"

namespace Client {

void SkinActorRender::RenderItem::Describe(TypeBuilder<RenderItem>& type) {
    type.Field("highMaterial", &RenderItem::highMaterial)
        .Field("midMaterial", &RenderItem::midMaterial)
        .Field("lowMaterial", &RenderItem::lowMaterial)
        .Field("uiMaterial", &RenderItem::uiMaterial)
        .Field("notCastShadow", &RenderItem::notCastShadow);
}
ENGINE_DESCRIBE(SkinActorRender) { type.Field("renderList", &SkinActorRender::renderList); }

} // namespace Client
