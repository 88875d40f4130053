#pragma once

#include "engine/ui/controls/Button.h"

namespace Client {

// The button by which players repair a client whose scripts don't start. After a question it lets the scripts clear what they have
// downloaded or, where they can't, does it itself and restarts the game.
class FixButtonComponent : public ScriptBehaviour {
    ENGINE_TYPE(FixButtonComponent, ScriptBehaviour)

public:
    Ref<UI::Button> button; // else that of the child "FixButton"
    Ref<SceneObject> messageBoxTemplate;

    static FixButtonComponent* Instance() { return instance.Get(); }
    void Show() const;
    void Hide() const;
    void SetOffset(float x, float y) const;
    void Destroy() const;

private:
    static inline WeakRef<FixButtonComponent> instance;
    Ref<SceneObject> messageBox; // survives scene loads

    void OnCreate() override;
    void OnDestroy() override;
    void Ask();
    void ClickOk() const;
    void ClickCancel() const;
};

} // namespace Client
