#pragma once

#include "assets/AssetID.h"
#include "tools/scenes/WalkingDriver.h"

namespace Client {

// Walks a figure from the content server through a scene that developers have opened in a running game.
class RuntimeSceneDriver final : public WalkingDriver {
    ENGINE_TYPE(RuntimeSceneDriver, WalkingDriver)

public:
    Kestrom::AssetID actorAsset; // empty: the hero

    void OnJoystickUpdate(float fx, float fy); // a step to the right and forward, as the camera sees it
    static std::string GetAnimatorOCPath(const std::string& asset, const std::string& single); // "1201001.prefab", "2"

private:
    float curFlyHeight = 0;
    bool isFly = false, isFlyUp = false, isFlyDown = false; // the last two on the way
    bool isPanelOpen = true;

    void OnCreate() override;
    void OnFrame() override;
    void OnGui() override;
    void OnTap(const Vector3& ground) override;

    float GetGroundHeight(const Vector3& position = {}) const;
    void SetStatus(int status);
    void InitShadowProjector();
    void SetHeight(float y);
    void GlideTo(float height);
    void Arrive(); // up there, or on the ground
    void TakeOff();
    void Land();
};

} // namespace Client
