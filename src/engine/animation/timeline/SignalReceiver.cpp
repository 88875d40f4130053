/*
 * Runs the reactions that are listed for a signal's name, in list order; several entries may
 * answer to the same one.
 */
#include "engine/animation/timeline/SignalReceiver.h"

namespace Engine::Playables {

void SignalReceiver::Reaction::Describe(TypeBuilder<Reaction>& type) {
    type.Field("signal", &Reaction::signal).Field("reaction", &Reaction::reaction);
}

ENGINE_DESCRIBE(SignalReceiver) { type.Field("reactions", &SignalReceiver::reactions); }

// Any reaction may end this component.
void SignalReceiver::Hear(const std::string& signal) {
    // Tested first in each round, so that no member is touched once a reaction has ended this
    // component.
    const Ref<SignalReceiver> self = this;
    for (size_t i = 0; self && IsActiveAndEnabled() && i < reactions.size(); ++i)
        if (reactions[i].signal == signal) reactions[i].reaction.Invoke();
}

EngineEvent<>& SignalReceiver::GetReactionAtIndex(int index) { return reactions.at(static_cast<size_t>(index)).reaction; }

} // namespace Engine::Playables
