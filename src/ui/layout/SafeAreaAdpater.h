#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Client {

// Keeps a panel that fills its parent clear of the notch and the round corners of the phone.
class SafeAreaAdpater : public ScriptBehaviour {
    ENGINE_TYPE(SafeAreaAdpater, ScriptBehaviour)

public:
    Vector2 referenceResolution; // the safe area counts in its units; none: that of the canvas scaler above

    static SafeAreaAdpater* Bind(SceneObject& object) { return object.GetOrAddComponent<SafeAreaAdpater>(); }
    // Takes the place of the former one. It is called at once if the panel has been moved already.
    void SetSafeAreaChangeCallBack(const Sys::Action<>& callback);
    static const Rect& GetRefSafeArea() { return referenceSafeArea; }

private:
    static inline Rect referenceSafeArea; // the same for all
    Rect lastSafeArea;                    // pixels, as the phone told
    Vector2 lastScreen;
    float lastCheckSafeAreaTime = 0;
    bool hasSafeArea = false;
    Sys::Action<> changed;

    RectTransform& Panel() const { return static_cast<RectTransform&>(*transform); }
    bool LayOut(); // whether the panel has moved

    void OnCreate() override;
    void OnFrame() override;
};

} // namespace Client
