#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Engine {
class Material;
}
namespace Script {
class State;
}

namespace Kestrom {

// The scripts' memory and the frame rate in the lower left corner.
class Statistics : public ScriptBehaviour {
    ENGINE_TYPE(Statistics, ScriptBehaviour)

public:
    Script::State* LuaState = nullptr; // shown while it belongs to the running game

private:
    float passed = 0;
    int frames = 0, fps = 0;

    void OnFrame() override;
    void OnGui() override;
};

} // namespace Kestrom

namespace Client {

// Switches the clipping of the shader beside it on and off.
class FeatureTest : public ScriptBehaviour {
    ENGINE_TYPE(FeatureTest, ScriptBehaviour)

private:
    Ref<Material> material; // shared by all objects that have it

    void OnCreate() override;
    void OnGui() override;
};

} // namespace Client
