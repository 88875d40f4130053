#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Client {

using namespace Engine;

// Layers of a picture that slide as the player tilts the phone.
class GravitySensor : public ScriptBehaviour {
    ENGINE_TYPE(GravitySensor, ScriptBehaviour)

public:
    struct Node {
        Ref<Transform> rect;
        Vector2 range;              // how far it goes, to either side
        std::optional<Vector3> pos; // where it lies at rest, from the start on

        static void Describe(TypeBuilder<Node>& type);
    };

    float speed = 2; // the share of the way that it makes in a second
    std::vector<Node> nodeList;

private:
    Vector3 lastAcc; // smoothed

    void OnStart() override;
    void OnFrame() override;
};

} // namespace Client
