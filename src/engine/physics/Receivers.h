#pragma once

#include "engine/scene/Callbacks.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class Collider;
class Collider2D;

// A second base for components that want to know of visitors: in the trigger on their own object or, if that is the visitor, in the
// triggers that it enters. Visitors are `CharacterController`s and what belongs to a `Rigidbody`. Each entrance is followed by an exit.
struct TriggerReceiver {
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {} // also when one of the two is switched off or destroyed

protected:
    ~TriggerReceiver() = default;
};

// The same in the plane, for two areas that begin to overlap. One of them must be a trigger.
struct TriggerReceiver2D {
    virtual void OnTriggerEnter2D(Collider2D& other) = 0;

    static inline int count = 0; // nobody looks for overlaps while there is none

protected:
    TriggerReceiver2D() { ++count; }
    ~TriggerReceiver2D() { --count; }
};

// Calls the method of all enabled receivers on the object.
template <class Receiver, class Other>
void CallReceivers(const SceneObject& object, void (Receiver::*method)(Other&), Other& other, const char* callback) {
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
