#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Enables the animator beside it after `delayTime` seconds. Each frame counts as one physics step, however long it takes.
class DelayAnimator final : public ScriptBehaviour {
    ENGINE_TYPE(DelayAnimator, ScriptBehaviour)

    float delayTime = 5;
    float startTime = 0;
    bool needDelay = true;
    Ref<Animator> ani;

    void OnStart() override;
    void OnFrame() override;
};

} // namespace Client
