#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Shakes cameras, but only while they draw: at all other times they are in their places.
class CameraShake : public ScriptBehaviour {
    ENGINE_TYPE(CameraShake, ScriptBehaviour)

public:
    std::vector<Ref<Camera>> cameras; // without any the one beside this, else the main camera
    int numberOfShakes = 3;
    Vector3 shakeAmount = Vector3::one, rotationAmount = Vector3::one; // by axis; degrees
    float distance = 0.1f;
    float speed = 50;           // a shake takes 2 pi / speed seconds
    float decay = 0.2f;         // what each shake loses of the one before
    float guiShakeModifier = 1; // kept
    bool multiplyByTimeScale = true;

    // The one that `Shake` uses: created or set last. When it is gone, the one before it counts again.
    static CameraShake* GetInstance();
    static void SetInstance(CameraShake* shake); // null: none

    // Several shakes add up. The callback comes once all of the call's own are over, unless they are cancelled.
    static void Shake(const Sys::Action<>& callback = {});
    static void Shake(int numberOfShakes, const Vector3& shakeAmount, const Vector3& rotationAmount, float distance, float speed,
                      float decay, float guiShakeModifier, bool multiplyByTimeScale, const Sys::Action<>& callback = {});
    static void CancelShake(float seconds = 0); // in which they fade out

    static void Step();   // once a frame
    static void Forget(); // when the game ends

    // Moves the cameras out of their places as long as it lives: while a frame is drawn.
    class WhileDrawing {
    public:
        WhileDrawing();
        ~WhileDrawing();
        WhileDrawing(const WhileDrawing&) = delete;
    };

private:
    static inline std::vector<WeakRef<CameraShake>> instances; // the last one counts

    void OnCreate() override { SetInstance(this); }
    template <class F> void ForEachCamera(F use) const;
};

} // namespace Client
