/*
 * Opens the system's sound device in the background, gives it a context and a set of voices, and
 * runs the audio work of a frame. `Step` takes over a device that has been opened, looks now and
 * then whether it is still connected, moves the play heads and lets the voices follow them. The
 * play heads move on even while there is no device. The opening thread shares none of the state
 * below: it hands over its device through the future alone.
 */
#include "engine/audio/AudioOutput.h"

#include "engine/audio/AudioVoices.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>
#include <chrono>
#include <filesystem>
#include <future>
#include <optional>

namespace Engine {

namespace {

using Clock = std::chrono::steady_clock;

struct Device {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
};

Device current;
std::future<Device> opening; // the system takes its time, in which the game starts
std::optional<AudioVoices> voices;
Clock::time_point nextLook; // for the lost device, or for one to take its place
bool isPaused = false;
bool wasLost = false;

// Gives an empty `Device` on failure and closes a device that got no context, so callers never
// hold half a pair.
Device WithContext(ALCdevice* device, const ALCint* attributes) {
    ALCcontext* context = device ? alcCreateContext(device, attributes) : nullptr;
    if (device && !context) alcCloseDevice(device);
    return context ? Device{device, context} : Device();
}

bool Use(const Device& opened) {
    current = opened;
    if (!current.context) return false;
    // The voices create their OpenAL sources on construction, so the context must be current
    // first.
    alcMakeContextCurrent(current.context);
    voices.emplace();
    return true;
}

void BeginOpening() {
    // Without hardware only a sound server can play. The library's other drivers would fill the console with complaints.
    if (!std::filesystem::exists("/dev/snd")) setenv("ALSOFT_DRIVERS", "pulse", 0);
    opening = std::async(std::launch::async, [] { return WithContext(alcOpenDevice(nullptr), nullptr); });
}

void TakeOpened() {
    // Asks without waiting, so that no frame stalls. `get` empties the future, after which `valid`
    // is false until the next opening.
    if (!opening.valid() || opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    const bool isOpen = Use(opening.get());
    if (!isOpen && !wasLost) Debug::Log("[AudioOutput]no device, this run is silent");
    // After a loss a failed attempt leaves `wasLost` set, and `LookAfterDevice` tries again. A
    // failure at the start is not repeated.
    if (isOpen) wasLost = false;
}

// A device may go at any time: headphones are pulled out, a service restarts.
void LookAfterDevice() {
    const auto now = Clock::now();
    if (now < nextLook) return;
    nextLook = now + std::chrono::seconds(1);
    if (current.device) {
        ALCint isConnected = ALC_TRUE;
        if (alcIsExtensionPresent(current.device, "ALC_EXT_disconnect")) alcGetIntegerv(current.device, ALC_CONNECTED, 1, &isConnected);
        if (isConnected) return;
        AudioOutput::Close();
        // Must come after `Close`, which clears it.
        wasLost = true;
        Debug::LogWarning("[AudioOutput]the device is lost");
    } else if (wasLost && !opening.valid()) {
        BeginOpening();
        // With a loss noticed at second 0 the first attempt starts at about 1 and, if it fails,
        // the next at about 6.
        nextLook = now + std::chrono::seconds(5);
    }
}

void PauseDevice() {
    if (!current.device || !alcIsExtensionPresent(current.device, "ALC_SOFT_pause_device")) return;
    if (isPaused)
        alcDevicePauseSOFT(current.device);
    else
        alcDeviceResumeSOFT(current.device);
}

} // namespace

void AudioOutput::Open() {
    if (Settings::Get("audio", "device") != "none") BeginOpening();
}

void AudioOutput::OpenLoopback() {
    Close();
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY,
                                 48000,
                                 ALC_HRTF_SOFT,
                                 ALC_FALSE,
                                 ALC_OUTPUT_LIMITER_SOFT,
                                 ALC_FALSE,
                                 0};
    if (!Use(WithContext(alcLoopbackOpenDeviceSOFT(nullptr), attributes))) throw std::runtime_error("no loopback device");
}

// 480 samples come to 960 floats, which is 10 ms of sound. No play head moves here; that is up to
// `Step`.
std::vector<float> AudioOutput::Render(int samples) {
    std::vector<float> rendered(static_cast<size_t>(samples) * 2);
    alcRenderSamplesSOFT(current.device, rendered.data(), samples);
    return rendered;
}

void AudioOutput::Close() {
    // Waits for an opening under way and takes it over, so that its device is closed below, too.
    // Then voices, context and device go in this order, because each needs the next one until it
    // is gone.
    if (opening.valid()) Use(opening.get());
    voices.reset();
    alcMakeContextCurrent(nullptr);
    if (current.context) alcDestroyContext(current.context);
    if (current.device) alcCloseDevice(current.device);
    current = {};
    wasLost = false;
}

void AudioOutput::Step() {
    const bool wasPaused = std::exchange(isPaused, Application::isPaused);
    if (isPaused != wasPaused) PauseDevice();
    if (isPaused) return;
    TakeOpened();
    LookAfterDevice();
    // The first frame after a pause counts as 0 seconds, so the play heads go on from where they
    // stood.
    AudioVoices::Advance(wasPaused ? 0 : Time::GetUnscaledDeltaTime());
    if (voices) voices->Follow();
}

} // namespace Engine
