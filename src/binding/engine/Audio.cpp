#include "binding/Table.h"
#include "engine/audio/AudioSource.h"
#include "engine/object/Actions.h"

namespace Client {

// The callback gets an array of the required length and fills it.
ENGINE_DELEGATE_FAMILY(PCMReaderCallback, void, Sys::Object*);
ENGINE_DELEGATE_FAMILY(PCMSetPositionCallback, void, int);

// Errors in scripts are logged, and the sound goes on: the device requests its data together with those of all other sounds.
static AudioClip::Reader ReaderOf(const PCMReaderCallback& callback) {
    if (!callback) return {};
    return [callback](std::span<float> into) {
        const auto array = New<Script::ArrayOf<float>>(std::vector<float>(into.size()));
        Raise(callback, array.Get());
        std::ranges::copy(array->items, into.begin());
    };
}

static std::function<void(int)> SetterOf(const PCMSetPositionCallback& callback) {
    if (!callback) return {};
    return [callback](int position) { Raise(callback, position); };
}

static void Bind(ClassTable<AudioClip>& type) {
    using Samples = std::vector<float>;
    type.Function("GetData",
                  [](AudioClip& clip, Samples& data, int offset) { // copies everything from there on
                      if (offset < 0 || offset > clip.samples) return false;
                      data.resize(static_cast<size_t>(clip.samples - offset) * clip.channels);
                      return clip.GetData(data, offset);
                  })
        .Function("SetData", [](AudioClip& clip, const Samples& data, int offset) { return clip.SetData(data, offset); })
        .Function("Create", [](const std::string& name, int samples, int channels, int frequency,
                               bool stream) { return AudioClip::Create(name, samples, channels, frequency, stream); })
        .Function("Create",
                  [](const std::string& name, int samples, int channels, int frequency, bool stream, const PCMReaderCallback& reader) {
                      return AudioClip::Create(name, samples, channels, frequency, stream, ReaderOf(reader));
                  })
        .Function("Create",
                  [](const std::string& name, int samples, int channels, int frequency, bool stream, const PCMReaderCallback& reader,
                     const PCMSetPositionCallback& setPosition) {
                      return AudioClip::Create(name, samples, channels, frequency, stream, ReaderOf(reader), SetterOf(setPosition));
                  })
        .ReadOnly("length", &AudioClip::GetLength)
        .ReadOnly("samples", &AudioClip::samples)
        .ReadOnly("loadState", &AudioClip::GetLoadState)
        .Constructs<PCMReaderCallback>("PCMReaderCallback")
        .Constructs<PCMSetPositionCallback>("PCMSetPositionCallback");
}
EXPOSE(ClassTable, AudioClip)
EXPOSE_DELEGATE("Engine.AudioClip.PCMReaderCallback", PCMReaderCallback)
EXPOSE_DELEGATE("Engine.AudioClip.PCMSetPositionCallback", PCMSetPositionCallback)

static void Bind(ClassTable<AudioBehaviour>& type) { type.NoConstructor(); }
EXPOSE(ClassTable, AudioBehaviour)

static void Bind(ClassTable<AudioSource>& type) {
    type.Function("Play", &AudioSource::Play)
        .Function("Stop", &AudioSource::Stop)
        .Function("Pause", &AudioSource::Pause)
        .NoConstructor()
        .Variable("volume", &AudioSource::GetVolume, &AudioSource::SetVolume)
        .Fields("pitch loop playOnAwake panStereo spatialBlend reverbZoneMix bypassEffects bypassListenerEffects bypassReverbZones "
                "dopplerLevel spread priority mute minDistance maxDistance")
        .Variable("time", &AudioSource::GetTime, &AudioSource::SetTime)
        .Variable("clip", &AudioSource::GetClip, &AudioSource::SetClip)
        .ReadOnly("isPlaying", &AudioSource::IsPlaying);
}
EXPOSE(ClassTable, AudioSource)

using Audio::AudioMixer;
static void Bind(ClassTable<AudioMixer>& type) {
    type.Function("SetFloat", &AudioMixer::SetFloat).Function("GetFloat", &AudioMixer::GetFloat).Fields("updateMode");
}
EXPOSE(ClassTable, AudioMixer)

} // namespace Client
