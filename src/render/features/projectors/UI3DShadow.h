#pragma once

#include "render/features/projectors/ShadowProjector.h"

namespace Client {

// Gives a figure on a screen the shadow of a projector below it, by the light below it.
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
