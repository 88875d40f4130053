/*
 * Makes the video player available to scripts. Bind fills a table that pairs the names scripts use
 * with member functions, getter and setter pairs, and events of VideoPlayer, so reading or writing
 * a property in a script ends in a call on the player itself. Playback is not handled here. The
 * delegate types follow under their full dotted names.
 */
#include "binding/Table.h"
#include "engine/video/VideoPlayer.h"

namespace Client {

using Video::VideoPlayer;

static void Bind(ClassTable<VideoPlayer>& type) {
    // The quoted names are what scripts write, so renaming one breaks the scripts that use it,
    // even though the C++ still compiles. ReadOnly entries have no setter, while Variable entries
    // name both directions.
    type.Function("Prepare", &VideoPlayer::Prepare)
        .Function("Play", &VideoPlayer::Play)
        .Function("Pause", &VideoPlayer::Pause)
        .Function("Stop", &VideoPlayer::Stop)
        .NoConstructor()
        .Sealed()
        .Variable("source", &VideoPlayer::GetSource, &VideoPlayer::SetSource)
        .Variable("url", &VideoPlayer::GetUrl, &VideoPlayer::SetUrl)
        .Variable("clip", &VideoPlayer::GetClip, &VideoPlayer::SetClip)
        .Variable("targetTexture", &VideoPlayer::GetTargetTexture, &VideoPlayer::SetTargetTexture)
        .ReadOnly("texture", &VideoPlayer::GetTexture)
        .Fields("playOnAwake")
        .ReadOnly("isPlaying", &VideoPlayer::IsPlaying)
        .Variable("time", &VideoPlayer::GetTime, &VideoPlayer::SetTime)
        .Variable("frame", &VideoPlayer::GetFrame, &VideoPlayer::SetFrame)
        .ReadOnly("frameCount", &VideoPlayer::GetFrameCount)
        .ReadOnly("frameRate", &VideoPlayer::GetFrameRate)
        .ReadOnly("length", &VideoPlayer::GetLength)
        .ReadOnly("width", &VideoPlayer::GetWidth)
        .ReadOnly("height", &VideoPlayer::GetHeight)
        .Event("prepareCompleted", &VideoPlayer::prepareCompleted)
        .Event("started", &VideoPlayer::started)
        .Constructs<VideoPlayer::EventHandler>("EventHandler");
}
EXPOSE(ClassTable, VideoPlayer)
EXPOSE_DELEGATE("Engine.Video.VideoPlayer.EventHandler", VideoPlayer::EventHandler)
EXPOSE_DELEGATE("Engine.Video.VideoPlayer.ErrorEventHandler", VideoPlayer::ErrorEventHandler)
EXPOSE_DELEGATE("Engine.Video.VideoPlayer.TimeEventHandler", VideoPlayer::TimeEventHandler)
EXPOSE_DELEGATE("Engine.Video.VideoPlayer.FrameReadyEventHandler", VideoPlayer::FrameReadyEventHandler)

} // namespace Client
