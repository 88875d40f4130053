#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/volume/Volume.h"
#include "render/features/fog/HeightFog.h"
#include "render/scene/SceneOptimizeMgr.h"

namespace Client {

// A scene's settings for the game's cameras. It gives the camera that follows the player its effects and its view, and switches fog and
// ponds with the main camera.
class SceneOptimize : public ScriptBehaviour {
    ENGINE_TYPE(SceneOptimize, ScriptBehaviour)

public:
    // A thing of the scene by how far it is worth drawing.
    struct CullingItem {
        WeakRef<SceneObject> thing;
        Vector3 offset;         // of its middle
        int cullingDisType = 0; // 0 to 10, by size
    };

    Ref<Rendering::VolumeProfile> volumeProfile;
    Ref<Material> hightFogMaterial;    // of fog over the whole picture; without one the scene's `SrpHightFog`s do it
    float sampleOne = 1, sampleSH = 0; // 1 - the first is taken from the light of the surroundings, the second added
    float cameraFarPlane = 3000;
    Vector3 shadowLightRotation; // how projected shadows fall aside from the hero light
    std::vector<CullingItem> cullingList;

    static inline Camera* (*findFollowCamera)() = nullptr; // filled in by the world

    void TrySetVolumeProfile();       // once there is the camera
    Material* GetHeightFogMaterial(); // may be changed; null without fog of this kind
    void SetCullingDistances(std::span<const float> layerDistances) {
        cullingDistance.assign(layerDistances.begin(), layerDistances.end());
    }
    void SetCullEnable(bool enable, bool immediately) const; // switched off at once, the things of the list come back

    static std::vector<CullingItem> GetAllObjects(); // below "Main/Models", "Main/Animation" and "Main/Waters"
    void SyncLODLightMap();                          // coarser levels take the baked light of the finest, once

private:
    static inline std::vector<const SceneOptimize*> all; // that have started and are on

    std::vector<float> cullingDistance; // by layer
    bool hasStarted = false, isSyncLightMap = false;
    Ref<Old::SRP::HightFog> hightFog;
    WeakRef<Camera> cameraFollow;
    Listeners<SceneOptimizeMgr::MainCameraListener>::Handle listener;

    void OnStart() override;
    void OnEnable() override { Count(hasStarted); }
    void OnDisable() override { Count(false); }
    void OnDestroy() override;
    void Count(bool isOn);
    void OnMainCameraEnable(bool isEnable);
    void LightHeroes();
    static void SampleLight();
    Camera* GetCameraFollow();
    template <class T, class F> void EachOfScene(F call) const;
};

} // namespace Client
