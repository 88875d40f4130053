#pragma once

#include "engine/object/Actions.h"
#include "engine/physics/Receivers.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Notifies native code when something enters the area beside it.
class ListenTrigger : public ScriptBehaviour, public TriggerReceiver2D {
    ENGINE_TYPE(ListenTrigger, ScriptBehaviour)

public:
    ENGINE_DELEGATE_FAMILY(TriggerEnterDelegate, void, SceneObject*);
    TriggerEnterDelegate triggerenter; // gets the other one's object

private:
    void OnTriggerEnter2D(Collider2D& other) override;
};

} // namespace Client
