#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Client {

// Darkens the screen for beginners, except a round hole that closes in on what they should touch. It sits on an image with a material of
// the shader "ui/GuideMask", or on a camera that draws without a pipeline asset.
class GuideMask : public CameraBehaviour {
    ENGINE_TYPE(GuideMask, CameraBehaviour)

public:
    static inline WeakRef<GuideMask> Instance; // the newest one

    Ref<Material> ma;                    // null: the image's
    float ChangeSpeed = 1;               // of the radius, a second
    float Acceleration = 1;              // of the speed, a frame, when the hole is nearly closed
    float waitTime = 0.8f;               // real seconds before it begins
    Ref<RectTransform> uiRect, rootRect; // what to point at, and the whole screen
    Ref<Camera> cam;                     // that draws both
    bool isPlay = false;                 // as soon as there is a material

    void DoChangeEffect();

private:
    static constexpr float startRadius = 2; // beyond all edges

    RoutineHandle closing;
    bool isCutShort = false; // hidden while the hole closed: it begins anew

    void OnCreate() override { Instance = this; }
    void OnEnable() override {
        if (std::exchange(isCutShort, false)) DoChangeEffect();
    }
    void OnStart() override;
    void OnDisable() override { isCutShort = closing.IsRunning(); }
    void OnImage(RenderTexture& source, RenderTexture& destination) override;
    Routine Close();
    void Follow(const Vector2& share) const;
};

} // namespace Client
