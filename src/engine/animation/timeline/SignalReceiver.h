#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/scene/Component.h"

namespace Engine::Playables {

// Reacts to the signals of a timeline.
class SignalReceiver : public Behaviour {
    ENGINE_TYPE(SignalReceiver, Behaviour)

public:
    void Hear(const std::string& signal);         // only while switched on
    EngineEvent<>& GetReactionAtIndex(int index); // raises if there is none

private:
    struct Reaction {
        std::string signal;
        EngineEvent<> reaction;

        static void Describe(TypeBuilder<Reaction>& type);
    };
    std::vector<Reaction> reactions;
};

} // namespace Engine::Playables
