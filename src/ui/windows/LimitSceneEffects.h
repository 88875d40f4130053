#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

using namespace Engine;

// Effects of a figure that show only while it stands in a window.
class LimitSceneEffects final : public ScriptBehaviour {
    ENGINE_TYPE(LimitSceneEffects, ScriptBehaviour)

public:
    std::vector<Ref<SceneObject>> effects;

private:
    int curLayer = 0;

    void Check();
    void OnStart() override { Check(); }
    void OnFrame() override;
    void OnParentChanged() override { Check(); }
};

} // namespace Client
