#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/Canvas.h"

namespace Client {

// Keeps a panel that fills its parent clear of the notch and the round corners of the phone.
class SafeAreaAdpater : public ScriptBehaviour {
    ENGINE_TYPE(SafeAreaAdpater, ScriptBehaviour)

public:
    Vector2 referenceResolution; // what the screen measures, if the canvas does not know

    static SafeAreaAdpater* Bind(SceneObject& object) { return object.GetOrAddComponent<SafeAreaAdpater>(); }
    // Replaces the last callback. The new one is called at once if the panel has been moved already.
    void SetSafeAreaChangeCallBack(const Sys::Action<>& callback);
    static const Rect& GetRefSafeArea() { return referenceSafeArea; }

private:
    struct Phone {
        Rect safeArea; // in pixels, as is the screen
        Vector2 screen;

        bool operator==(const Phone&) const = default;
        Rect SafeAreaOf(const Vector2& units) const; // if the whole screen measures as many
    };
    static inline Phone phone;            // as it answered last; the same for all
    static inline Rect referenceSafeArea; // so is this
    struct Situation {
        Phone phone;
        Vector2 reference, all;

        bool operator==(const Situation&) const = default;
    } last;
    float lastCheckSafeAreaTime = 0;
    Vector2 lastScreen; // in pixels, at that time
    bool hasSafeArea = false;
    Sys::Action<> changed;

    RectTransform& Panel() const { return static_cast<RectTransform&>(*transform); }
    const Canvas* GetRootCanvas() const; // whose scaler counts
    Vector2 GetReference() const;
    Vector2 GetAll() const; // what the panel measures without a notch
    bool LayOut();          // whether the panel has moved

    void OnCreate() override;
    void OnFrame() override;
};

} // namespace Client
