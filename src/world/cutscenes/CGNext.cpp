/*
 * Checks in each frame whether the playing timeline has come within 0.0001 of its end, then stops
 * it and starts the next one.
 */
#include "world/cutscenes/CGNext.h"

#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(CGNext) { type.Field("current", &CGNext::current).Field("next", &CGNext::next); }

void CGNext::OnFrame() {
    if (!current || !next || current->GetState() != Playables::PlayState::Playing) return;
    if (std::abs(current->GetTime() - current->GetDuration()) >= 0.0001) return;
    current->Stop();
    next->Play();
    Debug::Log("Play: " + next->GetName(), this);
}

} // namespace Client
