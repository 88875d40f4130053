#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// A magic circle on the ground, made as large as a spell reaches and as slow as it lasts.
class Fazhen final : public ScriptBehaviour {
    ENGINE_TYPE(Fazhen, ScriptBehaviour)

public:
    void SetSize(const Vector2& size);
    void SetRotateY(float degrees);
    void SetInitSpeed(float speed) { initSpeed = speed; }
    void Play(float elapsed, float total); // seconds: starts at `elapsed` and ends at `total`

private:
    Vector2 originalSize; // unscaled
    Ref<Animator> animator;
    float originalSpeed = 1, originalTime = 0; // of the animator's state
    float initSpeed = -1;                      // of clips without an animator; below 0: not known yet

    void OnCreate() override;
};

} // namespace Client
