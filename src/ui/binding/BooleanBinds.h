/*
 * Declares binds that turn conditions on variables into one boolean and show it on a widget.
 * UIVariableBindBool holds the conditions and evaluates them; its subclasses add the widget, the
 * settings for its two states and an OnValueChanged that applies the result. Through BindVariables
 * the base has OnValueChanged called at the start and on variable changes, so subclasses need no
 * registration of their own.
 */
#pragma once

#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/MeshEffects.h"
#include "ui/binding/UIVariableBind.h"
#include "ui/effects/MaterialEffects.h"
#include "ui/motion/Visibility.h"

namespace Kestrom {

// Knows whether its variables are as the screen's author wants them: all of them, or any.
class UIVariableBindBool : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindBool, UIVariableBind)

public:
    enum class BooleanLogic { And = 0, Or = 1 };
    enum class CompareModeEnum { Less = 0, LessEqual = 1, Equal = 2, Great = 3, GreatEqual = 4 };

    // One variable, and how it must compare with a number. A boolean must simply be true.
    struct VariableRef {
        std::string variableName;
        // Applies to integers and floats; booleans ignore it.
        CompareModeEnum compareMode = CompareModeEnum::Equal;
        // Read only for an integer variable, as referenceFloat is only for a float one.
        int referenceInt = 0;
        float referenceFloat = 0;
        // Negates the outcome, except for a missing variable or an unsupported type, which stay
        // false.
        bool reverse = false;
        Ref<UIVariable> variable; // found when the bind starts

        bool GetResult() const;
        static void Describe(TypeBuilder<VariableRef>& type);
    };

    BooleanLogic booleanLogic = BooleanLogic::And;
    std::vector<VariableRef> variables;

    bool GetResult() const;

protected:
    // Must apply the whole current result, since it is not told which variable has changed.
    virtual void OnValueChanged() = 0;

private:
    void BindVariables() override;
};

// Repeats the enumerators, so both lists must be kept in step.
ENGINE_ENUM(UIVariableBindBool::BooleanLogic, And, Or)
ENGINE_ENUM(UIVariableBindBool::CompareModeEnum, Less, LessEqual, Equal, Great, GreatEqual)

// Shows and hides its object, at once or by fading the canvas group.
class UIVariableBindActive : public UIVariableBindBool {
    ENGINE_TYPE(UIVariableBindActive, UIVariableBindBool)

public:
    TransitionModeEnum transitionMode = TransitionModeEnum::Instant;
    // Has no effect in Instant mode or without a canvas group.
    float transitionTime = 0.1f;
    Ref<CanvasGroup> canvasGroup;

private:
    void OnValueChanged() override;
};

class UIVariableBindColor : public UIVariableBindBool {
    ENGINE_TYPE(UIVariableBindColor, UIVariableBindBool)

public:
    // disabledColor is used for the shadow as well as for the graphic.
    Color enabledColor = {1, 1, 1, 1}, disabledColor = {0.5f, 0.5f, 0.5f, 1};
    Ref<UI::Graphic> graphic;
    Ref<UI::Shadow> shadow;
    // Overwritten with the shadow's own colour if no shadow was assigned and one is found.
    Color shadowColor; // while enabled

private:
    void OnValueChanged() override;
};

class UIVariableBindGray : public UIVariableBindBool {
    ENGINE_TYPE(UIVariableBindGray, UIVariableBindBool)

public:
    int enabledGray = 0, disabledGray = 255;
    Ref<UIGrayscale> grayscale;

private:
    void OnValueChanged() override;
};

class UIVariableBindImageBool : public UIVariableBindBool {
    ENGINE_TYPE(UIVariableBindImageBool, UIVariableBindBool)

public:
    Ref<Sprite> on, off;
    Ref<UI::Image> image;

private:
    void OnValueChanged() override;
};

class UIVariableBindInteractable : public UIVariableBindBool {
    ENGINE_TYPE(UIVariableBindInteractable, UIVariableBindBool)

public:
    Ref<UI::Selectable> selectable;

private:
    void OnValueChanged() override;
};

class UIVariableBindToggle : public UIVariableBindBool {
    ENGINE_TYPE(UIVariableBindToggle, UIVariableBindBool)

public:
    Ref<UI::Toggle> toggle;

private:
    void OnValueChanged() override;
};

} // namespace Kestrom
