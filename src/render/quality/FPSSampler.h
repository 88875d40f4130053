#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Measures the frames per second and reports them after each period.
class FPSSampler : public ScriptBehaviour {
    ENGINE_TYPE(FPSSampler, ScriptBehaviour)

public:
    float samplePeriod = 60;         // seconds; another one counts from the next period on
    float thresholdDeltaTime = 0.1f; // no frame counts for more, so that loading does not spoil the result
    Sys::Action<int> FPSEvent;

private:
    float timeLeft = 0, time = 0; // of this period
    int frames = 0;

    void OnCreate() override { Begin(); }
    void OnFrame() override;
    void Begin();
};

} // namespace Client
