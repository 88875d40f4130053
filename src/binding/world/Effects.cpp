/*
 * Describes EffectControl to scripts, with its playback calls and timing values.
 */
#include "binding/Table.h"
#include "world/effects/EffectControl.h"

namespace Client {

using Kestrom::EffectControl;

static void Bind(ClassTable<EffectControl>& type) {
    // WaitFinsh, Play, Stop and Duration stand before Plain(), the rest after it. Scripts must
    // spell WaitFinsh just as it is here.
    type.Function("WaitFinsh", &EffectControl::WaitFinsh)
        .Function("Play", &EffectControl::Play)
        .Function("Stop", &EffectControl::Stop)
        .Variable("Duration", &EffectControl::duration)
        .Plain()
        .Function("Pause", &EffectControl::Pause)
        .Function("Resume", &EffectControl::Resume)
        .Function("Reset", &EffectControl::Reset)
        .Variable("PlaybackSpeed", &EffectControl::GetPlaybackSpeed, &EffectControl::SetPlaybackSpeed);
}
EXPOSE(ClassTable, EffectControl)

} // namespace Client
