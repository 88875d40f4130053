#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

// The camera beside it took the picture of the map, looking down. It never draws again, but converts places in the world to places on the
// picture: its middle is (0, 0), its height 1.
class MinimapCamera : public ScriptBehaviour {
    ENGINE_TYPE(MinimapCamera, ScriptBehaviour)

public:
    Ref<Texture2D> mapTexture;
    int mapTextureWidth = 512, mapTextureHeight = 512;
    float snapEulerAnglesY = 0; // how far the map is turned; 0: as the camera

    static MinimapCamera* Instance() { return instance.Get(); } // the newest one

    Vector2 TransformWorldToUV(const Vector3& position) const;
    Vector3 TransformUVToWorld(const Vector2& uv) const; // at height 0

private:
    static inline WeakRef<MinimapCamera> instance;
    Vector2 cameraOrigin; // the map's lower left corner
    float cameraOrthSize = 1, cameraOrthRadio = 1;

    void OnCreate() override;
    void OnDestroy() override;
};

} // namespace Kestrom
