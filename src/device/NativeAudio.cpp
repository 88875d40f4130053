/*
 * Drives a Java player and a Java recorder, with one slot each for the action of the latest
 * caller. A start replaces the slot and then calls Java; the completion comes later as a task and
 * raises what the slot holds by then. The Java listeners are set once, at first use, and read the
 * slots instead of holding an action.
 */
#include "device/NativeAudio.h"

#include "device/SdkScheduler.h"

namespace Kestrom {

namespace Java = Engine::Java;
using Values = SdkListener::Values;

// Raising doesn't empty the slots: an action stays until the next start or ForgetCaller(). Both
// ways of recording share the second one.
static Sys::Action<> playerComplete;
static AudioRecorder::Complete recorderComplete;

// Returns the class, and calls `onComplete` at its completions from now on.
static std::shared_ptr<Java::Object> Listen(const std::string& name, std::function<void(const Values&)> onComplete) {
    // The interface must be named like the class with "Listener" added, as in
    // com.kestrom.android.AudioPlayerListener.
    const std::shared_ptr<Java::Listener> listener =
        std::make_shared<SdkListener>(name + "Listener", SdkListener::Handlers{{"onComplete", std::move(onComplete)}});
    const auto type = Java::Class(name);
    type->Call("setListener", listener);
    return type;
}

static Java::Object& Player() {
    static const auto player = Listen("com.kestrom.android.AudioPlayer", [](const Values&) { Raise(playerComplete); });
    return *player;
}
static Java::Object& Recorder() {
    static const auto recorder = Listen("com.kestrom.android.AudioRecorder", [](const Values& values) {
        Raise(recorderComplete, BoolAt(values, 0), IntAt(values, 1), TextAt(values, 2));
    });
    return *recorder;
}

void AudioPlayer::Play(const std::string& uri, const Sys::Action<>& complete) {
    playerComplete = complete;
    Player().Call("play", uri);
}
void AudioPlayer::Stop() { Player().Call("stop"); }
// The sound plays on; only its answer is dropped.
void AudioPlayer::ForgetCaller() { playerComplete = {}; }

// The action stays set even if this returns false.
bool AudioRecorder::Start(const Complete& complete) {
    recorderComplete = complete;
    return Recorder().Call<bool>("start");
}
std::string AudioRecorder::Stop() { return Recorder().Call<std::string>("stop"); }

bool AudioRecorder::StartRecorder(const Complete& complete) {
    recorderComplete = complete;
    return Recorder().Call<bool>("startRecorder");
}
void AudioRecorder::StopRecorder() { Recorder().Call("stopRecorder"); }
void AudioRecorder::ForgetCaller() { recorderComplete = {}; }

} // namespace Kestrom
