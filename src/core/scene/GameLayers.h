#pragma once

namespace Client {

// The layers of the game's scenes.
struct GameLayers {
    static constexpr int Default = 0, Water = 4, UI = 5;
    static constexpr int Walkable = 8, Clickable = 9, NpcModel = 10, CameraCollider = 11, FlyCollision = 12, UiToWorld = 13,
                         NavAreaType = 14;
    static constexpr int Road = 15, WaterSurface = 16, BigBuilding = 17, SmallBuilding = 18;
    static constexpr int UI3D = 19, UI3DEffect = 20, UIEffect1 = 21, UI3DTerrain = 22, UICg = 23, UIScene = 24;
    static constexpr int ImportantCulling2 = 25, ReceiveShadow = 26, CastShadow = 27, Safety = 28, Invisible = 29;

    static void Name(); // gives the layers their names; call it once at the start, in the client and in the builder
};

} // namespace Client
