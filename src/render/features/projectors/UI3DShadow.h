#pragma once

#include "render/features/projectors/ShadowProjector.h"

namespace Client {

// Gives a figure on a screen a shadow. The projector and the light are found among this object's children.
class UI3DShadow : public ScriptBehaviour {
    ENGINE_TYPE(UI3DShadow, ScriptBehaviour)

public:
    void SetTarget(Transform* followed); // whose shadow it is

private:
    Ref<Transform> target;
    WeakRef<ShadowProjector> projector;

    void OnStart() override;
};

} // namespace Client
