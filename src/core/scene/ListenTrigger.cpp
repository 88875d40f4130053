/*
 * Passes the object of a 2D collider that enters on to the `triggerenter` delegate.
 */
#include "core/scene/ListenTrigger.h"

#include "engine/physics/plane/Collider2D.h"

namespace Client {

ENGINE_DESCRIBE(ListenTrigger) {}

void ListenTrigger::OnTriggerEnter2D(Collider2D& other) { Raise(triggerenter, other.sceneObject); }

} // namespace Client
