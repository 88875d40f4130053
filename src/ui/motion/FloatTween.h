#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Lets its object bob up and down, in step with all others that do.
class FloatTween : public ScriptBehaviour {
    ENGINE_TYPE(FloatTween, ScriptBehaviour)

public:
    static inline int speed = 1; // ways up or down a second; counts for the next time that the first one starts
    float distance = 10;

    static void SetSpeed(int newSpeed) { speed = newSpeed; }

private:
    static inline float floatValue = 0; // where all of them are, from -1 to 1
    static inline int behaviourCount = 0;

    Vector3 originalPos, shown; // where it was at first, and where it is now

    static void StartOscillation();
    void OnEnable() override;
    void OnDisable() override { --behaviourCount; }
    void OnStart() override;
    void OnFrame() override;
};

} // namespace Client
