#pragma once

#include "engine/scene/Component.h"

namespace QxGame::Code {

using namespace Engine;

// Draws what stands in its scene many times in groups. Not together with levels of detail.
class SceneOpt : public Behaviour {
    ENGINE_TYPE(SceneOpt, Behaviour)

private:
    void OnStart() override;
};

} // namespace QxGame::Code
