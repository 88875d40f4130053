#pragma once

#include "engine/scene/Callbacks.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class Collider;
class Collider2D;

// What any component may be besides its base, to hear of visitors: in the trigger beside it or, if it is the visitor, of the triggers that
// it comes to. Visitors are `CharacterController`s and what belongs to a `Rigidbody`. Each entrance has its exit.
struct TriggerReceiver {
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {} // also when one of the two is switched off or destroyed

protected:
    ~TriggerReceiver() = default;
};

// The same in the plane: one of two areas that begin to overlap is a trigger.
struct TriggerReceiver2D {
    virtual void OnTriggerEnter2D(Collider2D& other) = 0;

    static inline int count = 0; // nobody looks for overlaps while there is none

protected:
    TriggerReceiver2D() { ++count; }
    ~TriggerReceiver2D() { --count; }
};

// Calls all enabled ones on the object.
template <class Receiver, class Other>
void Tell(const SceneObject& object, void (Receiver::*method)(Other&), Other& other, const char* callback) {
    for (size_t i = 0; i < object.Components().size(); ++i) { // which the call may change
        Component* component = object.Components()[i].Get();
        auto* receiver = Cast<Receiver>(component);
        if (!receiver || !component->IsSwitchedOn() || !object.IsActiveInHierarchy()) continue;
        try {
            (receiver->*method)(other);
        } catch (const std::exception&) {
            CallbackErrors::Report(*component, callback);
        }
    }
}

} // namespace Engine
