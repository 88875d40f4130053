#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

using namespace Engine;

// Base of things that were placed for a screen of one size and adapt to others.
class ScreenSizeFollower : public ScriptBehaviour {
    ENGINE_TYPE(ScreenSizeFollower, ScriptBehaviour)

public:
    int baseScreenWidth = 1334, baseScreenHeight = 768;

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    int lastWidth = 0, lastHeight = 0;

    virtual void Follow(float /*width*/, float /*height*/) {}
};

// Stretches along the side of the screen that is longer than planned.
class ScreenSizeAdaptor : public ScreenSizeFollower {
    ENGINE_TYPE(ScreenSizeAdaptor, ScreenSizeFollower)

    Vector3 baseScale, stretched;

    void OnStart() override;
    void Follow(float width, float height) override;
};

// Keeps its distance from the left or right edge.
class ScreenSizeAnchor : public ScreenSizeFollower {
    ENGINE_TYPE(ScreenSizeAnchor, ScreenSizeFollower)

public:
    bool anchorToLeft = false;

private:
    WeakRef<Camera> camera;
    float offsetToAnchor = 0; // in widths of the screen that it was placed for
    bool isAdapted = false;   // to the screen as it is; so are its copies

    void OnStart() override;
    void Follow(float width, float height) override;
    float GetBaseRatio() const { return static_cast<float>(baseScreenWidth) / static_cast<float>(baseScreenHeight); }
};

} // namespace Client
