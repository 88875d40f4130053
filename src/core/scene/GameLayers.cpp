/*
 * Fills the engine's shared table of layer names, with the layer constants as indices. Entries
 * without a constant, such as 1 to 3, 6 and 7, keep what they had.
 */
#include "core/scene/GameLayers.h"

#include "engine/object/maths/LayerMask.h"

namespace Client {

void GameLayers::Name() {
    auto& names = Engine::LayerMask::names;
    names[Default] = "Default";
    names[Water] = "Water";
    names[UI] = "UI";
    names[Walkable] = "Walkable";
    names[Clickable] = "Clickable";
    names[NpcModel] = "NpcModel";
    names[CameraCollider] = "CameraCollider";
    // The text differs from the constant here, so a search by name needs this spelling.
    names[FlyCollision] = "FlyCollider";
    names[UiToWorld] = "UiToWorld";
    names[NavAreaType] = "NavAreaType";
    names[Road] = "Road";
    names[WaterSurface] = "WaterSurface";
    names[BigBuilding] = "BigBuilding";
    names[SmallBuilding] = "SmallBuilding";
    names[UI3D] = "UI3D";
    names[UI3DEffect] = "UI3DEffect";
    names[UIEffect1] = "UIEffect1";
    names[UI3DTerrain] = "UI3DTerrain";
    names[UICg] = "UICG";
    names[UIScene] = "UIScene";
    names[ImportantCulling2] = "ImportantCulling2";
    names[ReceiveShadow] = "ReceiveShadow";
    names[CastShadow] = "CastShadow";
    names[Safety] = "Safety";
    names[Invisible] = "Invisible";
}

} // namespace Client
