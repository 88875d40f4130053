#pragma once

#include "engine/ui/events/GraphicRaycaster.h"

namespace Engine::Gui {

// Keeps presses on windows and controls from the game below them.
class GuiRaycaster final : public EventSystems::BaseRaycaster {
    ENGINE_TYPE(GuiRaycaster, EventSystems::BaseRaycaster)

public:
    void Raycast(EventSystems::PointerEventData& data, std::vector<EventSystems::RaycastResult>& list) override;

    static void Appear(); // on an object of its own, if there is none yet
    static void Vanish();
};

} // namespace Engine::Gui
