#pragma once

#include "engine/ui/graphics/UIBehaviour.h"

namespace Engine::UI {

// Lets a root canvas keep its looks on every screen: it counts in the units of a reference screen.
class CanvasScaler : public EventSystems::UIBehaviour {
    ENGINE_TYPE(CanvasScaler, EventSystems::UIBehaviour)

public:
    Vector2 referenceResolution = {1334, 750};
    float matchWidthOrHeight = 0; // 0: the width counts, 1: the height

    float GetFactor(const Vector2& screen) const; // pixels a unit
};

// Beside a scaler: sets it each time before the canvas takes its size by it.
struct ScalerFitter {
    virtual void Fit(CanvasScaler& scaler) = 0;

protected:
    ~ScalerFitter() = default;
};

} // namespace Engine::UI
