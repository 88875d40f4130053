/*
 * Maps the sources that play onto a fixed set of OpenAL sources. Each frame `Advance` moves the
 * play heads, then `Follow` picks the sources worth hearing, frees voices whose source dropped
 * out, updates those that stay and starts the rest. Voices of clips held whole share one buffer
 * per clip in `buffers`; a streaming voice has small pieces of its own, refilled as they are
 * played. A nonzero `pieces[0]` marks a voice as streaming. The device's context must be current
 * during construction, `Follow` and destruction.
 */
#include "engine/audio/AudioVoices.h"

#include "engine/object/maths/Maths.h"
#include "engine/scene/Transform.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>
#include <cmath>
#include <numbers>

namespace Engine {

namespace {

constexpr float pieceSeconds = 0.5f;                     // of a clip that streams
constexpr float flatGain = std::numbers::sqrt2_v<float>; // a mono clip all around is halved between two speakers
constexpr float everywhere = 1e6f;

// The radius that makes a source at distance 1 sound from one point (`placed` = 1), from all around (0), or in between. OpenAL Soft spreads
// a source of radius r over 2 asin(r) radians, and from r = 1 on over 2 pi - pi / r.
float Radius(float placed) {
    // Both branches make the spread 2 pi (1 - placed). For 0.75 the radius is sin(pi / 4) = 0.71,
    // which spreads over pi / 2; for 0.25 it is 2, which spreads over 1.5 pi. They meet at 0.5
    // with radius 1.
    if (placed >= 0.5f) return std::sin(std::numbers::pi_v<float> * (1 - placed));
    return placed > 0 ? 1 / (2 * placed) : everywhere;
}

// The ears that hear each channel (left, right, both), for three channels and more. "-" is the bass, which the others contain, too.
constexpr std::string_view inWave[] = {"LRB", "LRLR", "LRBLR", "LRB-LR", "LRB-BLR", "LRB-LRLR"};
constexpr std::string_view inVorbis[] = {"LBR", "LRLR", "LBRLR", "LBRLR-", "LBRLRB-", "LBRLRLR-"};

// Each ear hears the mean of its channels, so that the sum is never clipped.
std::vector<int16_t> MixForTwo(std::span<const int16_t> samples, const AudioClip& clip) {
    const auto channels = static_cast<size_t>(clip.channels);
    // The tables begin at three channels, hence the 3. Beyond eight, channels go to the left and
    // right ear by turns.
    const std::string_view ears = channels > 8 ? "LR" : (clip.isVorbis ? inVorbis : inWave)[channels - 3];
    std::vector<int16_t> mix;
    mix.reserve(samples.size() / channels * 2);
    for (size_t at = 0; at + channels <= samples.size(); at += channels)
        for (const char ear : {'L', 'R'}) {
            // With "LRB" and the samples 300, 0, 600 the left ear gets (300 + 600) / 2 = 450 and
            // the right one (0 + 600) / 2 = 300. `count` is never 0, since every layout has a
            // channel for each ear.
            int sum = 0, count = 0;
            for (size_t i = 0; i < channels; ++i)
                if (const char own = ears[i % ears.size()]; own == ear || own == 'B') sum += samples[at + i], ++count;
            mix.push_back(static_cast<int16_t>(sum / count));
        }
    return mix;
}

void Fill(ALuint buffer, const AudioClip& clip, std::span<const int16_t> samples) {
    if (clip.channels > 2) {
        const std::vector<int16_t> mix = MixForTwo(samples, clip);
        return alBufferData(buffer, AL_FORMAT_STEREO16, mix.data(), static_cast<ALsizei>(mix.size() * sizeof(int16_t)), clip.frequency);
    }
    const ALenum format = clip.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
    alBufferData(buffer, format, samples.data(), static_cast<ALsizei>(samples.size_bytes()), clip.frequency);
}

} // namespace

AudioVoices::AudioVoices() {
    // `Loudness` already contains the distance, so OpenAL must not weaken the sound once more.
    alDistanceModel(AL_NONE);
    for (Voice& voice : voices) {
        alGenSources(1, &voice.handle);
        // `Place` gives positions as seen from the listener, so OpenAL's own listener stays where
        // it is.
        alSourcei(voice.handle, AL_SOURCE_RELATIVE, AL_TRUE);
        // The default limit is 1, which would cut off the `flatGain` of a mono clip at full
        // volume.
        alSourcef(voice.handle, AL_MAX_GAIN, 4);
    }
}

// OpenAL refuses to delete a buffer that a source still holds, so all voices are freed before the
// shared buffers go.
AudioVoices::~AudioVoices() {
    for (Voice& voice : voices) {
        Free(voice);
        alDeleteSources(1, &voice.handle);
    }
    for (auto& [id, buffer] : buffers) alDeleteBuffers(1, &buffer.handle);
}

void AudioVoices::Advance(double seconds) {
    auto& playing = AudioSource::playing;
    for (AudioSource* source : playing)
        if (source->IsPlaying()) source->Advance(seconds);
    // Only after the loop, which the removal would upset. Paused sources stay listed.
    std::erase_if(playing, [](const AudioSource* source) { return source->state == AudioSource::State::Stopped; });
}

// Which sources are heard.

float AudioVoices::Loudness(const AudioSource& source) {
    const AudioListener* listener = AudioListener::Current();
    float loudness = source.mute ? 0 : source.volume;
    if (source.outputAudioMixerGroup) loudness *= source.outputAudioMixerGroup->Gain();
    if (!listener) return loudness;
    const float distance = Maths::Distance(source.transform->GetPosition(), listener->transform->GetPosition());
    // Pressure falls with the inverse of the distance.
    const float held = std::clamp(distance, source.minDistance, std::max(source.minDistance, source.maxDistance));
    return loudness * Maths::Lerp(1.0f, held > 0 ? source.minDistance / held : 1, source.spatialBlend);
}

std::vector<AudioVoices::Wanted> AudioVoices::Choose() const {
    std::vector<Wanted> wanted;
    for (AudioSource* source : AudioSource::playing)
        if (source->IsPlaying() && source->clip && source->delay <= 0) wanted.push_back({source, Loudness(*source)});
    if (wanted.size() > Count) {
        // Puts the first `Count` in front without sorting them, which is enough for cutting off
        // the rest. Loudness decides only between equal priorities, so a silent source of a better
        // priority keeps its voice.
        std::ranges::nth_element(wanted, wanted.begin() + Count, [](const Wanted& a, const Wanted& b) {
            return a.source->priority != b.source->priority ? a.source->priority < b.source->priority : a.loudness > b.loudness;
        });
        wanted.resize(Count);
    }
    return wanted;
}

void AudioVoices::Follow() {
    std::vector<Wanted> wanted = Choose();
    for (Voice& voice : voices) {
        if (!voice.source) continue;
        // Compares addresses only. A disabled source has left `playing`, so its pointer must not
        // be followed before it is found here.
        const auto found = std::ranges::find(wanted, voice.source, &Wanted::source);
        if (found == wanted.end() || found->source->clip != voice.clip.Get()) {
            Free(voice);
            continue;
        }
        // What remains in `wanted` after this loop has no voice yet. The loop comes first so that
        // the voices it frees can be given out below.
        wanted.erase(found);
        if (std::exchange(voice.source->hasJumped, false)) Seek(voice);
        Refill(voice);
        Place(voice);
    }
    auto free = voices.begin();
    for (const Wanted& one : wanted) {
        free = std::find_if(free, voices.end(), [](const Voice& voice) { return !voice.source; });
        if (free == voices.end()) break;
        Start(*free, *one.source);
    }
    DropUnusedBuffers();
}

// A voice.

void AudioVoices::Start(Voice& voice, AudioSource& source) {
    voice.source = &source;
    voice.clip = source.clip.Get();
    // The `Seek` below goes to the play head anyway; a flag left standing would restart the voice
    // in the next frame.
    source.hasJumped = false;
    try {
        if (voice.clip->IsStreamed()) {
            if (voice.clip->isVorbis) voice.reader = std::make_unique<VorbisReader>(voice.clip->GetBytes());
            alGenBuffers(static_cast<ALsizei>(voice.pieces.size()), voice.pieces.data());
        }
    } catch (const std::exception&) {
        // The voice stays taken, with `pieces` all 0, so the stream is not opened anew each frame.
        // `Refill` and `Seek` leave such a voice alone.
        return; // a damaged stream is silent; its play head moves on
    }
    Place(voice);
    Seek(voice);
}

void AudioVoices::Free(Voice& voice) {
    if (!voice.source) return;
    // The order matters: a source takes no other buffer while it plays, and pieces cannot be
    // deleted while they are queued.
    alSourceStop(voice.handle);
    alSourcei(voice.handle, AL_BUFFER, 0); // lets go of queued pieces, too
    if (voice.pieces[0]) alDeleteBuffers(static_cast<ALsizei>(voice.pieces.size()), voice.pieces.data());
    const ALuint handle = voice.handle;
    // Resets everything but the OpenAL source, which is kept for the next sound.
    voice = Voice{.handle = handle};
}

void AudioVoices::Place(Voice& voice) {
    const AudioSource& source = *voice.source;
    const AudioListener* listener = AudioListener::Current();
    // A spread of 180 degrees halves the blend, and one of 360 makes the sound come from all
    // around.
    float placed = listener ? source.spatialBlend * (1 - source.spread / 360) : 0;
    Vector3 direction;
    if (listener && source.spatialBlend > 0) {
        const Vector3 way = source.transform->GetPosition() - listener->transform->GetPosition();
        direction = listener->transform->InverseTransformDirection(way).Normalized();
        // A source exactly at the listener has no direction, so it is heard from all around.
        if (direction == Vector3()) placed = 0;
    } else if (source.panStereo != 0) {
        placed = std::min(1.0f, std::abs(source.panStereo));
        direction.x = source.panStereo < 0 ? -1.0f : 1.0f;
    }
    const bool isMono = voice.clip->channels == 1;
    // Only the direction is passed on, at distance 1 as `Radius` expects. OpenAL's listener looks
    // along negative z, hence the sign.
    alSource3f(voice.handle, AL_POSITION, direction.x, direction.y, -direction.z);
    alSourcef(voice.handle, AL_SOURCE_RADIUS, Radius(placed));
    // A clip with more channels that is not placed goes straight to the speakers. A mono clip is
    // always placed, with a huge radius if it is flat, and `flatGain` makes up for the halving.
    alSourcei(voice.handle, AL_SOURCE_SPATIALIZE_SOFT, isMono || placed > 0 ? AL_TRUE : AL_FALSE);
    alSourcef(voice.handle, AL_GAIN, Loudness(source) * (isMono ? Maths::Lerp(flatGain, 1.0f, placed) : 1));
    alSourcef(voice.handle, AL_PITCH, source.ClampedPitch());
    // Looping a queue would repeat the queued pieces, not the clip. For streams `FillPiece` goes
    // back to the start instead.
    if (!voice.pieces[0]) alSourcei(voice.handle, AL_LOOPING, source.loop);
}

// Puts the voice where its source's play head stands.
void AudioVoices::Seek(Voice& voice) {
    const AudioClip& clip = *voice.clip;
    alSourceStop(voice.handle);
    if (!voice.pieces[0]) {
        // A stream without pieces is one that `Start` could not open.
        if (clip.IsStreamed()) return;
        alSourcei(voice.handle, AL_BUFFER, static_cast<ALint>(BufferOf(clip)));
        // The play head may stand at the very end, and an offset there is invalid: in a clip of
        // 88200 samples it is held at 88199.
        alSourcei(voice.handle, AL_SAMPLE_OFFSET, std::min(static_cast<ALint>(voice.source->time * clip.frequency), clip.samples - 1));
        alSourcePlay(voice.handle);
        return;
    }
    // Empties the queue, since a buffer cannot be filled while a source holds it.
    alSourcei(voice.handle, AL_BUFFER, 0);
    voice.next = static_cast<int>(voice.source->time * clip.frequency);
    if (voice.reader) voice.reader->Seek(voice.next);
    clip.MoveReader(voice.next);
    // Up to four pieces, two seconds, are queued in advance. A short rest of the clip needs fewer,
    // and the others stay unqueued.
    for (const ALuint piece : voice.pieces)
        if (FillPiece(voice, piece)) alSourceQueueBuffers(voice.handle, 1, &piece);
    alSourcePlay(voice.handle);
}

void AudioVoices::Refill(Voice& voice) {
    if (!voice.pieces[0]) return;
    ALint played = 0, state = AL_PLAYING;
    alGetSourcei(voice.handle, AL_BUFFERS_PROCESSED, &played);
    // Played pieces are filled with what comes next and queued again behind the others. One that
    // gets nothing stays out of the queue until the next `Seek`.
    for (; played > 0; --played) {
        ALuint piece;
        alSourceUnqueueBuffers(voice.handle, 1, &piece);
        if (FillPiece(voice, piece)) alSourceQueueBuffers(voice.handle, 1, &piece);
    }
    alGetSourcei(voice.handle, AL_SOURCE_STATE, &state);
    // OpenAL does not start again by itself when new pieces arrive. The play head has moved on
    // meanwhile, so the voice skips what was missed.
    if (state == AL_STOPPED && voice.next < voice.clip->samples) Seek(voice); // it had run dry
}

bool AudioVoices::FillPiece(Voice& voice, ALuint piece) {
    const AudioClip& clip = *voice.clip;
    if (voice.next >= clip.samples && voice.source->loop) {
        voice.next = 0;
        if (voice.reader) voice.reader->Seek(0);
        clip.MoveReader(0);
    }
    // Counted for one channel. At 44100 Hz a clip of 50000 samples comes in pieces of 22050, 22050
    // and 5900, after which `count` is 0 unless the clip loops.
    const int count = std::min(static_cast<int>(pieceSeconds * static_cast<float>(clip.frequency)), clip.samples - voice.next);
    if (count <= 0) return false;
    std::vector<int16_t> samples(static_cast<size_t>(count) * clip.channels);
    if (voice.reader) {
        samples.resize(voice.reader->Read(samples));
    } else if (clip.GetReader()) {
        std::vector<float> floats(samples.size());
        clip.GetReader()(floats);
        std::ranges::transform(floats, samples.begin(),
                               [](float value) { return static_cast<int16_t>(32767 * std::clamp(value, -1.0f, 1.0f)); });
    }
    if (samples.empty()) return false;
    voice.next += count;
    Fill(piece, clip, samples);
    return true;
}

// The device's copies of clips that do not stream.

ALuint AudioVoices::BufferOf(const AudioClip& clip) {
    // Creates an entry with handle 0 for a clip that is new here. The copy is then shared by all
    // voices of the clip until `Changes` differs.
    Buffer& buffer = buffers[clip.GetInstanceID()];
    if (buffer.handle && buffer.changes == clip.Changes()) return buffer.handle;
    if (buffer.handle) alDeleteBuffers(1, &buffer.handle);
    alGenBuffers(1, &buffer.handle);
    buffer.clip = const_cast<AudioClip*>(&clip);
    buffer.changes = clip.Changes();
    // `Samples` waits for the decoding job, so the first use of a clip may hold up the frame.
    Fill(buffer.handle, clip, clip.Samples());
    return buffer.handle;
}

void AudioVoices::DropUnusedBuffers() {
    std::erase_if(buffers, [](auto& entry) {
        if (entry.second.clip) return false;
        alDeleteBuffers(1, &entry.second.handle); // no voice holds it: those of missing clips have just been freed
        return true;
    });
}

} // namespace Engine
