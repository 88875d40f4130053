#pragma once

#include "assets/AssetID.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Notes an effect; scripts play it by other means.
class ActorAttachEffect final : public ScriptBehaviour {
    ENGINE_TYPE(ActorAttachEffect, ScriptBehaviour)

public:
    Kestrom::AssetID effectAsset;
    Ref<Transform> attachTransform;
    Vector3 position, scale = Vector3::one;
    bool playOnAwake = false;

    void PlayEffect() {}
    void StopEffect() {}
};

} // namespace Client
