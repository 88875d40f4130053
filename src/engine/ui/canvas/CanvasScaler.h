#pragma once

#include "engine/ui/graphics/UIBehaviour.h"

namespace Engine::UI {

// Lets a root canvas look the same on every screen: its units are those of a reference screen.
class CanvasScaler : public EventSystems::UIBehaviour {
    ENGINE_TYPE(CanvasScaler, EventSystems::UIBehaviour)

public:
    Vector2 referenceResolution = {1334, 750};
    float matchWidthOrHeight = 0; // 0: the width counts, 1: the height

    float GetFactor(const Vector2& screen) const; // pixels a unit
};

// A component beside a scaler that adjusts it each time before the canvas takes its size.
struct ScalerFitter {
    virtual void Fit(CanvasScaler& scaler) = 0;

protected:
    ~ScalerFitter() = default;
};

} // namespace Engine::UI
