#pragma once

#include "engine/animation/timeline/PlayableDirector.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Plays a second timeline when the first one has reached its end. The first one must be set to hold there.
class CGNext final : public ScriptBehaviour {
    ENGINE_TYPE(CGNext, ScriptBehaviour)

public:
    Ref<Playables::PlayableDirector> current, next;

private:
    void OnFrame() override;
};

} // namespace Client
