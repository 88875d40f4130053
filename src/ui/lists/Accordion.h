#pragma once

#include "engine/scene/AfterCopy.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/Leaving.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"

#include <optional>

namespace Kestrom {

// Sits above headers of sections and says how these open.
class Accordion : public ScriptBehaviour {
    ENGINE_TYPE(Accordion, ScriptBehaviour)

public:
    enum class Transition { Instant = 0, Tween = 1 };

    Transition transitionType = Transition::Instant;
    float transitionDuration = 0.3f; // seconds
};

ENGINE_ENUM(Accordion::Transition, Instant, Tween)

// A header that opens the panel below it while it is on, and scrolls the view around so that the section can be seen.
class AccordionElement : public UI::Toggle {
    ENGINE_TYPE(AccordionElement, UI::Toggle)

public:
    Ref<UI::LayoutElement> content; // the panel

    void Refresh() { Follow(IsOn()); }
    float GetExpandedHeight() const;
    void SetHeight(float height) {
        if (content) content->SetPreferredHeight(height);
    }

private:
    // How the height of the panel and the gaps in it change.
    struct Change {
        float heightFrom, heightTo, gapFrom, gapTo;
    };

    Ref<UI::HorizontalOrVerticalLayoutGroup> contentLayout;
    Ref<Accordion> accordion;
    Ref<UI::ScrollRect> scrollRect;
    Former<float> gap; // in the open panel
    bool isMoving = false, isOpening = false;
    std::optional<EventSystems::Leaving> leaving; // the panel while it closes
    float length = 0, left = 0;                   // seconds of the movement
    int askedIn = 0;                              // that frame
    std::optional<Change> change;                 // known once the panel has been laid out
    std::optional<float> scrollTarget;
    bool isScrollDue = false; // it may have got another target

    void OnCreate() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void Follow(bool isOn);
    void Show(bool isOn); // at once
    void Move();
    void Scroll();
    void FindScrollTarget();
};

} // namespace Kestrom
