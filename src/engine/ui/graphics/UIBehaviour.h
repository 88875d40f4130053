#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Engine {
class CanvasGroup;
class RectTransform;
} // namespace Engine

namespace Engine::EventSystems {

// The base of the components that screens are made of.
class UIBehaviour : public ScriptBehaviour {
    ENGINE_TYPE(UIBehaviour, ScriptBehaviour)

public:
    virtual bool IsActive() const { return IsActiveAndEnabled(); } // switched on, on an active object
    RectTransform* GetRectTransform() const;                       // null on a plain transform

protected:
    virtual void OnCanvasGroupChanged() {} // of a group here or above

private:
    friend class Engine::CanvasGroup;
    void TellGroupChanged();
};

} // namespace Engine::EventSystems
