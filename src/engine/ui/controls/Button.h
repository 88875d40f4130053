/*
 * A control that reports being pressed through onClick; pointer clicks and submits both end in the
 * same private Click.
 */
#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Engine::UI {

class Button : public Selectable {
    ENGINE_TYPE(Button, Selectable)

public:
    struct ButtonClickedEvent : EngineEvent<> {};
    ButtonClickedEvent onClick;

    void OnPointerClick(PointerEventData& data) override;
    void OnSubmit(BaseEventData&) override { Click(); }

private:
    void Click();
};

} // namespace Engine::UI
