#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/layout/ILayout.h"

namespace Client {

// Keeps a panel that fills its parent clear of the notch and the round corners of the phone. It is a part of the layout, so that the panel
// has its margins before anybody asks for sizes, whatever has changed them.
class SafeAreaAdpater : public ScriptBehaviour, public UI::ILayoutController {
    ENGINE_TYPE(SafeAreaAdpater, ScriptBehaviour)

public:
    Vector2 referenceResolution; // what the screen measures, if the canvas does not know

    static SafeAreaAdpater* Bind(SceneObject& object) { return object.GetOrAddComponent<SafeAreaAdpater>(); }
    // Replaces the last callback. The new one is called at once if the panel has margins already.
    void SetSafeAreaChangeCallBack(const Sys::Action<>& callback);
    static const Rect& GetRefSafeArea() { return referenceSafeArea; }

    void SetLayoutHorizontal() override { KeepClear(); }
    void SetLayoutVertical() override {}
    bool SizesItself() const override { return true; }

private:
    struct Margins {
        Vector2 min, max; // the panel's offsets

        bool operator==(const Margins&) const = default;
    };
    static inline Rect referenceSafeArea; // the same for all
    std::optional<Margins> margins;       // as they were set last: the panel may slide meanwhile
    bool hasMoved = false;                // and nobody knows
    Sys::Action<> changed;

    RectTransform& Panel() const { return static_cast<RectTransform&>(*transform); }
    const Canvas* GetRootCanvas() const; // whose scaler counts
    Vector2 GetReference() const;
    Vector2 GetAll() const; // what the panel measures without a notch
    void KeepClear();
    void TellMove();

    void OnCreate() override;
    void OnEnable() override { OnFrame(); }
    void OnFrame() override;
    void OnLateFrame() override { TellMove(); } // as the layout may have moved it
};

} // namespace Client
