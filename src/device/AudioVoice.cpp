#include "device/AudioVoice.h"

#include "device/SdkScheduler.h"

#include <algorithm>
#include <deque>

namespace Kestrom {

namespace Java = Engine::Java;

namespace {

enum class Operation { Initialize, Record, Play };
struct Pending {
    Operation operation;
    AudioVoice::Complete complete;
    std::string openID;
    int number;
};
std::deque<Pending> pending; // the oldest first; only what the service has taken, and results come in later tasks

// Ends an operation, if it is still pending.
void Finish(std::deque<Pending>::iterator operation, bool isGood, const std::string& first, const std::string& second) {
    if (operation == pending.end()) return;
    const AudioVoice::Complete complete = operation->complete;
    pending.erase(operation);
    Raise(complete, isGood, first, second);
}
auto Oldest(Operation operation) { return std::ranges::find(pending, operation, &Pending::operation); }

void Await(Operation operation, const AudioVoice::Complete& complete, const std::string& openID = "") {
    static int lastNumber = 0;
    pending.push_back({operation, complete, openID, ++lastNumber});
    if (operation == Operation::Play) return; // a sound takes as long as it likes, and there is only one
    constexpr float longestWait = 30;         // seconds; later results would go to the wrong caller
    const auto giveUp = [number = lastNumber] {
        Finish(std::ranges::find(pending, number, &Pending::number), false, "timeout", "The voice service does not answer.");
    };
    SdkScheduler::Delay(giveUp, longestWait);
}
void ForgetSound() {
    std::erase_if(pending, [](const Pending& one) { return one.operation == Operation::Play; });
}

Java::Object& Voice() {
    static const std::shared_ptr<Java::Object> voice = [] {
        using Values = SdkListener::Values;
        const std::shared_ptr<Java::Listener> listener = std::make_shared<SdkListener>(
            "com.kestrom.android.AudioVoiceListener",
            SdkListener::Handlers{
                {"onInitCallback",
                 [](const Values& values) {
                     const auto operation = Oldest(Operation::Initialize);
                     const std::string openID = operation == pending.end() ? "" : operation->openID;
                     Finish(operation, BoolAt(values, 0), openID, TextAt(values, 1));
                 }},
                {"onRecorderCallback",
                 [](const Values& values) { Finish(Oldest(Operation::Record), true, TextAt(values, 0), TextAt(values, 1)); }},
                {"onPlayerCallback", [](const Values&) { Finish(Oldest(Operation::Play), true, "0", "0"); }},
                // The service doesn't say which operation failed, so this ends the oldest.
                {"onErrorCallback", [](const Values& values) { Finish(pending.begin(), false, TextAt(values, 0), TextAt(values, 1)); }}});
        const auto type = Java::Class("com.kestrom.android.AudioVoice");
        type->Call("setListener", listener);
        return type;
    }();
    return *voice;
}

} // namespace

void AudioVoice::InitFeesVoice(const std::string& appID, const std::string& appKey, const std::string& openID,
                               const std::string& serverInfo, int language, const Complete& complete) {
    Voice().Call("initVoice", appID, appKey, openID, serverInfo, language);
    Await(Operation::Initialize, complete, openID);
}

void AudioVoice::StartRecorder() { Voice().Call("startRecorder"); }
bool AudioVoice::StartRecorder2() { return Voice().Call<bool>("startRecorder2"); }

void AudioVoice::StopRecorder(const Complete& complete) {
    Voice().Call("stopRecorder");
    Await(Operation::Record, complete);
}

void AudioVoice::StartPlay(const std::string& fileID, const Complete& complete) {
    Voice().Call("startPlay", fileID);
    // There is one player, which may not report the end of a sound that it stopped. So only the latest caller gets an answer.
    ForgetSound();
    Await(Operation::Play, complete);
}

void AudioVoice::StopPlay() {
    Voice().Call("stopPlay");
    ForgetSound();
}

void AudioVoice::ForgetCallers() { pending.clear(); }

} // namespace Kestrom
