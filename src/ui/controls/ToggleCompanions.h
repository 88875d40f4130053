#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/AfterCopy.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/motion/Visibility.h"

// Components beside a toggle that show its state on something else.

namespace Kestrom {

class ToggleCompanion : public ScriptBehaviour {
    ENGINE_TYPE(ToggleCompanion, ScriptBehaviour)

protected:
    Ref<UI::Toggle> toggle;

    ToggleCompanion() = default;
    virtual void Follow(bool isOn) = 0;
    void FollowAgain() {
        if (toggle) Follow(toggle->IsOn());
    }
    void OnCreate() override;
    void OnDestroy() override;
};

// Shows some objects while the toggle is on, and others while it is off. Objects in `activesOnly` are shown, but never hidden again; those
// in `deactivesOnly` are hidden, but never shown again.
class ToggleActivator : public ToggleCompanion {
    ENGINE_TYPE(ToggleActivator, ToggleCompanion)

public:
    std::vector<Ref<SceneObject>> actives, deactives, activesOnly, deactivesOnly;
    TransitionModeEnum transitionMode = TransitionModeEnum::Instant;
    float transitionTime = 0.1f;

private:
    void Follow(bool isOn) override;
    void Show(const std::vector<Ref<SceneObject>>& objects, bool isShown);
    void OnEnable() override { FollowAgain(); }
};

// Sets a parameter of an animator while the toggle is on.
class ToggleAnimator : public ToggleCompanion {
    ENGINE_TYPE(ToggleAnimator, ToggleCompanion)

public:
    Ref<Animator> animator;
    std::string stateName; // of the parameter, a bool

private:
    void OnEnable() override { FollowAgain(); }
    void Follow(bool isOn) override;
    bool IsReady() const { return animator && animator->IsInitialized() && animator->IsActiveAndEnabled(); }
    Routine FollowOnceReady();
};

// Gives a graphic another colour while the toggle is on.
class ToggleColor : public ToggleCompanion {
    ENGINE_TYPE(ToggleColor, ToggleCompanion)

public:
    Ref<UI::Graphic> graphic;
    Color toggledColor = Color::white;
    float transitTime = 0.1f;
    bool autoHide = true; // switched off while its colour is invisible

private:
    Former<Color> usual; // while off
    Color colorFrom, colorTo;
    float leftTime = -1;

    void OnCreate() override;
    void OnEnable() override { FollowAgain(); }
    void OnFrame() override;
    void Follow(bool isOn) override;
    void Arrive();
};

class ToggleInteractable : public ToggleCompanion {
    ENGINE_TYPE(ToggleInteractable, ToggleCompanion)

public:
    std::vector<Ref<UI::Selectable>> actives, deactives;

private:
    void OnEnable() override { FollowAgain(); }
    void Follow(bool isOn) override;
};

// Gives an image another sprite while the toggle is on.
class ToggleSprite : public ToggleCompanion {
    ENGINE_TYPE(ToggleSprite, ToggleCompanion)

public:
    Ref<UI::Image> image;
    Ref<Sprite> toggledSprite;

protected:
    void OnCreate() override;

private:
    Former<Ref<Sprite>> usual;

    void Follow(bool isOn) override;
};

// Does the same with the toggle's own image.
class UIToggleSprite : public ToggleSprite {
    ENGINE_TYPE(UIToggleSprite, ToggleSprite)
    void OnCreate() override;
};

} // namespace Kestrom
