/*
 * Passes a component's name, switch and end on to its scene object; without one, changes of these
 * have no effect outside the component.
 */
#include "engine/scene/Callbacks.h"

namespace Engine {

ENGINE_DESCRIBE(Component) {}
ENGINE_DESCRIBE(Behaviour) { type.Field("enabled", &Behaviour::enabled); }

const std::string& Component::GetName() const { return sceneObject ? sceneObject->name : name; }

void Component::SetName(std::string text) {
    if (sceneObject) sceneObject->name = std::move(text);
}

void Component::ApplySwitch() {
    if (sceneObject) Callbacks::Refresh(*this);
}

void Component::OnEnding() {
    if (sceneObject) sceneObject->Remove(*this);
}

void Behaviour::SetEnabled(bool on) {
    // Set first, since `Refresh` reads it through `IsSwitchedOn`.
    enabled = on;
    ApplySwitch();
}

bool Behaviour::IsActiveAndEnabled() const { return enabled && sceneObject && sceneObject->IsActiveInHierarchy(); }

} // namespace Engine
