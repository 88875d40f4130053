#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

using namespace Engine;

// Sets the distance up to which this camera draws the things on each layer.
class CameraCullingDistance final : public ScriptBehaviour {
    ENGINE_TYPE(CameraCullingDistance, ScriptBehaviour)

public:
    void UpdateDistances() const;
    void SetDistance(int layer, float distance);

private:
    std::vector<float> cullDistances = std::vector<float>(32); // by layer

    void OnStart() override { UpdateDistances(); }
};

} // namespace Client
