#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace SRPWeatherSystem {

using namespace Engine;

// Walks by the keys W, S, A and D, and looks round by J, L, I and K.
class CharacterControllerDemo : public ScriptBehaviour {
    ENGINE_TYPE(CharacterControllerDemo, ScriptBehaviour)

public:
    float speed = 2; // units a second

private:
    void OnFrame() override;
};

} // namespace SRPWeatherSystem
