/*
 * Finds the rectangle of a component by a cast, and logs exceptions from its group callback so
 * that they do not reach the caller.
 */
#include "engine/ui/graphics/UIBehaviour.h"

#include "engine/object/Delegate.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Engine::EventSystems {

ENGINE_DESCRIBE(UIBehaviour) {}

RectTransform* UIBehaviour::GetRectTransform() const { return Cast<RectTransform>(transform); }

void UIBehaviour::TellGroupChanged() {
    try {
        OnCanvasGroupChanged();
    } catch (const std::exception& error) {
        LogListenerError(error, this);
    }
}

} // namespace Engine::EventSystems
