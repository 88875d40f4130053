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
#include <optional>

namespace Engine {

namespace {

using Clock = std::chrono::steady_clock;

ALCdevice* device = nullptr;
ALCcontext* context = nullptr;
std::optional<AudioVoices> voices;
Clock::time_point nextLook; // for the lost device, or for one to take its place
bool isPaused = false;
bool wasLost = false;

bool Use(ALCdevice* opened, const ALCint* attributes) {
    device = opened;
    context = device ? alcCreateContext(device, attributes) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        AudioOutput::Close();
        return false;
    }
    voices.emplace();
    return true;
}

bool OpenDevice() {
    // Where there is no hardware only a server may play; the library's other drivers would fill the console with complaints.
    if (!std::filesystem::exists("/dev/snd")) setenv("ALSOFT_DRIVERS", "pulse", 0);
    return Use(alcOpenDevice(nullptr), nullptr);
}

// A device may go at any time: headphones are pulled out, a service restarts.
void LookAfterDevice() {
    const auto now = Clock::now();
    if (now < nextLook) return;
    nextLook = now + std::chrono::seconds(1);
    if (device) {
        ALCint isConnected = ALC_TRUE;
        if (alcIsExtensionPresent(device, "ALC_EXT_disconnect")) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
        if (isConnected) return;
        AudioOutput::Close();
        wasLost = true;
        Debug::LogWarning("[AudioOutput]the device is lost");
    } else if (wasLost) {
        wasLost = !OpenDevice();
        nextLook = now + std::chrono::seconds(5);
    }
}

void PauseDevice() {
    if (!device || !alcIsExtensionPresent(device, "ALC_SOFT_pause_device")) return;
    if (isPaused)
        alcDevicePauseSOFT(device);
    else
        alcDeviceResumeSOFT(device);
}

} // namespace

void AudioOutput::Open() {
    if (Settings::Get("audio", "device") == "none") return;
    if (!OpenDevice()) Debug::Log("[AudioOutput]no device, this run is silent");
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
    if (!Use(alcLoopbackOpenDeviceSOFT(nullptr), attributes)) throw std::runtime_error("no loopback device");
}

std::vector<float> AudioOutput::Render(int samples) {
    std::vector<float> rendered(static_cast<size_t>(samples) * 2);
    alcRenderSamplesSOFT(device, rendered.data(), samples);
    return rendered;
}

void AudioOutput::Close() {
    voices.reset();
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(std::exchange(context, nullptr));
    if (device) alcCloseDevice(std::exchange(device, nullptr));
    wasLost = false;
}

void AudioOutput::Step() {
    const bool wasPaused = std::exchange(isPaused, Application::isPaused);
    if (isPaused != wasPaused) PauseDevice();
    if (isPaused) return;
    LookAfterDevice();
    AudioVoices::Advance(wasPaused ? 0 : Time::GetUnscaledDeltaTime());
    if (voices) voices->Follow();
}

} // namespace Engine
