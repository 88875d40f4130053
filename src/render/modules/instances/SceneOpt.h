#pragma once

#include "engine/scene/Component.h"

namespace QxGame::Code {

using namespace Engine;

// Draws equal things of its scene in groups. It does not work together with levels of detail.
class SceneOpt : public Behaviour {
    ENGINE_TYPE(SceneOpt, Behaviour)

private:
    void OnStart() override;
};

} // namespace QxGame::Code
