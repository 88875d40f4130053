#pragma once

#include "engine/ui/events/EventData.h"
#include "engine/ui/graphics/UIBehaviour.h"

namespace Engine::EventSystems {

// Finds what lies under a pointer.
class BaseRaycaster : public UIBehaviour {
    ENGINE_TYPE(BaseRaycaster, UIBehaviour)

public:
    // Adds its hits, the topmost first.
    virtual void Raycast(PointerEventData& data, std::vector<RaycastResult>& list) = 0;

    static std::span<BaseRaycaster* const> All(); // enabled ones

protected:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine::EventSystems

namespace Engine::UI {

class Graphic;

// Finds the graphics of the canvas that it sits on. Those of canvases below belong to their own raycasters.
class GraphicRaycaster : public EventSystems::BaseRaycaster {
    ENGINE_TYPE(GraphicRaycaster, EventSystems::BaseRaycaster)

public:
    void Raycast(EventSystems::PointerEventData& data, std::vector<EventSystems::RaycastResult>& list) override;

    static bool IsNeededBy(const Component& component); // clicks are meant for it; texts with links may do without
    // For a touch that nobody takes as a click: tells who would do so if his canvas had a raycaster.
    static void WarnOfMissingOne(const EventSystems::PointerEventData& data);
};

} // namespace Engine::UI
