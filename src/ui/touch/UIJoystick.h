#pragma once

#include "engine/gestures/Gesture.h"
#include "engine/object/Actions.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Scene.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/Canvas.h"

#include <optional>

namespace Client {

// The stick that steers the hero: one finger moves a thumb within a circle. It notices fingers wherever they are, even while nothing of it
// is shown, and leaves the others alone.
class UIJoystick : public ScriptBehaviour {
    ENGINE_TYPE(UIJoystick, ScriptBehaviour)

public:
    // Where a finger may take the stick. `Dynamic`: anywhere beside the user interface, by a swipe; the stick comes to the finger.
    // `LocalDynamic`: the same in the lower left corner of the screen. Elsewhere the finger must come to the stick.
    enum class JoystickMode { Fixed = 0, Dynamic = 1, LocalDynamic = 2 };

    Ref<SceneObject> visibleRoot;
    Ref<RectTransform> thumb, bg; // else the children of these names
    float radius = 80;            // how far the thumb goes
    JoystickMode mode = JoystickMode::Fixed;
    float eventInterval = 0.1f; // seconds of real time from `OnDragUpdate` to `OnDragUpdate`
    bool rotateBG = false;      // towards the thumb
    bool isAutoFade = false;    // `Dynamic`: hides what is shown when it is let go. To show it again is up to the listeners

    Sys::Action<float, float> OnDragBegin, OnDragUpdate, OnDragEnd; // where the thumb is
    Sys::Action<bool, int> OnIsTouched;                             // by which finger

    void SetDynamicRange(float range) { screenRatio = range; } // the side of the corner of `LocalDynamic`, in longer sides of the screen
    void Release();

private:
    Ref<Canvas> canvas;
    Ref<RectTransform> thumbParent;
    bool hearsSwipes = false;
    float screenRatio = 0;
    std::optional<int> finger;
    double lastEventTime = 0;
    Former<Vector2> home; // of what is shown, from its start on
    Vector2 offset;

    bool IsInCorner(const Vector2& screen) const;
    bool Take(const Vector2& screen);
    void ListenToGestures(bool isOn);

    void OnDragBeginHandler(Touch::Gesture* gesture);
    void OnDragHandler(Touch::Gesture* gesture);
    void OnDragEndHandler(Touch::Gesture* gesture);
    void OnChangeScene(Scene, Scene) { Release(); }

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;
};
ENGINE_ENUM(UIJoystick::JoystickMode, Fixed, Dynamic, LocalDynamic)

} // namespace Client
