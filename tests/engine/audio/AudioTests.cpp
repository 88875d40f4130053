/*
 * Runs the engine frame by frame against a loopback output and compares the mean level at each ear
 * with worked-out numbers; some tests close the output and watch the play head instead. The
 * fixture owns one source with a one-second tone, and Play takes it from the frame steps to the
 * rendered samples. The frame steps, the capture rate and the output are shared by the whole
 * program, so the constructor sets them up and the destructor takes them down again. Tests count
 * in frames of 10 ms: 100 of them are one second of sound.
 */
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/platform/Application.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <cmath>
#include <gtest/gtest.h>
#include <vorbis/vorbisenc.h>

using namespace Engine;

namespace {

// 48000 / 100 gives exactly 480 samples a frame, so the rendered sound and the game's time don't
// drift apart.
constexpr int frequency = 48000, framesASecond = 100;

// Frames of 10 ms whose sound is kept.
class AudioTest : public testing::Test {
protected:
    // Must stay above the source, whose initializer already uses it; both are made before the
    // constructor's body opens the output.
    Ref<SceneObject> object = SceneObject::Make("Source");
    AudioSource& source = *object->AddComponent<AudioSource>();

    AudioTest() {
        // OpenAL Soft reads this variable when it starts, so it is set before the output opens.
        // The 1 overrides a value from the shell.
        setenv("ALSOFT_DRIVERS", "null", 1); // a device that nobody hears
        // A frame counts as 10 ms however long it really takes, so tests need not wait.
        Time::captureFramerate = framesASecond;
        Frame::AddSceneSteps();
        Frame::At(Phase::AfterLate, "sound", &AudioOutput::Step);
        AudioOutput::OpenLoopback();
        source.SetClip(Tone(1).Get());
    }
    ~AudioTest() override {
        // The sources go while the output is still open. The steps are cleared last, or the next
        // test would add them a second time.
        SceneManager::UnloadAll();
        AudioOutput::Close();
        Frame::Clear();
        Time::captureFramerate = 0;
    }

    // The length is counted per channel, the data over all channels: one second in stereo is 48000
    // samples but 96000 values. The value is constant because the mean of a wave would be near
    // zero however loud it was.
    static Ref<AudioClip> Tone(float seconds, int channels = 1) {
        const int samples = static_cast<int>(seconds * frequency);
        const Ref<AudioClip> clip = AudioClip::Create("tone", samples, channels, frequency);
        clip->SetData(std::vector<float>(static_cast<size_t>(samples) * channels, 0.5f), 0);
        return clip;
    }

    struct Level {
        float left, right;
    };
    // The mean level of each of the next frames.
    static std::vector<Level> Play(int frames) {
        std::vector<Level> levels;
        for (int i = 0; i < frames; ++i) {
            // The frame runs before its sound is rendered, so that a change made just before Play
            // is already heard in the first level.
            Frame::Run();
            const auto samples = AudioOutput::Render(frequency / framesASecond);
            Level level{};
            // The samples alternate between left and right: 960 values are 480 for each ear, hence
            // the half in the count below.
            for (size_t at = 0; at < samples.size(); at += 2) level.left += samples[at], level.right += samples[at + 1];
            const float count = static_cast<float>(samples.size()) / 2;
            levels.push_back({level.left / count, level.right / count});
        }
        return levels;
    }
};

// A Vorbis file of a tone, which says that it has `claimed` samples.
std::string Vorbis(int samples, int claimed) {
    // The encoder's states build on one another in this order, and are cleared in the reverse
    // order at the end.
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, 1, frequency, 0.1f);
    vorbis_comment_init(&comment);
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    ogg_stream_init(&stream, 1);

    std::string file;
    ogg_page page;
    const auto write = [&] {
        // Flushing gives out pages even when they are not full, so nothing stays behind in the
        // stream; it returns 0 once no packet waits.
        while (ogg_stream_flush(&stream, &page))
            for (const auto& [bytes, size] : {std::pair(page.header, page.header_len), std::pair(page.body, page.body_len)})
                file.append(reinterpret_cast<const char*>(bytes), static_cast<size_t>(size));
    };
    ogg_packet headers[3], packet;
    vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
    // The sound has to begin on a page of its own after the three headers, which this flush brings
    // about.
    write();
    float* values = vorbis_analysis_buffer(&encoder, samples)[0];
    for (int i = 0; i < samples; ++i) values[i] = 0.5f * std::sin(static_cast<float>(i) * 0.05f);
    vorbis_analysis_wrote(&encoder, samples);
    // Writing zero samples tells the encoder that the sound is over; the last packet then carries
    // the end mark that is looked for below.
    vorbis_analysis_wrote(&encoder, 0);
    while (vorbis_analysis_blockout(&encoder, &block) == 1) {
        vorbis_analysis(&block, nullptr);
        vorbis_bitrate_addblock(&block);
        while (vorbis_bitrate_flushpacket(&encoder, &packet)) {
            // The last granule position of a Vorbis stream gives its length in samples. With 20000
            // encoded and 400000 claimed, the file says 8.3 seconds but holds 0.4.
            if (packet.e_o_s) packet.granulepos = claimed;
            ogg_stream_packetin(&stream, &packet);
        }
    }
    write();
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

// The claimed length may decide how much GetData fills, but not how much memory the clip takes:
// the boasting clip keeps fewer than 30000 samples and still answers for 400000, with silence
// after the real ones.
TEST_F(AudioTest, CompressedSoundsTakeTheMemoryThatTheyFill) {
    const Ref<AudioClip> honest = AudioClip::FromBytes(Vorbis(20000, 20000)), boasting = AudioClip::FromBytes(Vorbis(20000, 400000));
    ASSERT_TRUE(honest && boasting);
    EXPECT_EQ(honest->Samples().size(), 20000u);
    std::vector<float> values(400000);
    ASSERT_TRUE(honest->GetData(std::span(values).first(20000), 0));
    EXPECT_NEAR(*std::ranges::max_element(values), 0.5f, 0.1f);
    EXPECT_LT(boasting->Samples().size(), 30000u);
    ASSERT_TRUE(boasting->GetData(values, 0)) << "the rest is silent";
    EXPECT_NEAR(*std::ranges::max_element(values), 0.5f, 0.1f);
    EXPECT_EQ(values.back(), 0);

    // An Ogg page header of 27 bytes, one segment length and the 30 bytes of the first Vorbis
    // header make 58: the first page alone.
    std::string tiny = Vorbis(0, 0).substr(0, 58);
    // The length is given because the text holds zero bytes, at which it would otherwise end.
    tiny.replace(0, 14, std::string("OggS\0\4\xFF\xFF\xFF\x7F\0\0\0\0", 14));
    EXPECT_FALSE(AudioClip::FromBytes(tiny)) << "2^31 samples in one page";
}

// The clip fills frames 0 to 99. Frame 98 must still sound and frame 101 be silent, which leaves
// the end a little room. At the end the play head returns to 0.
TEST_F(AudioTest, ASoundStartsAtOnceAndEndsWithItsClip) {
    source.Play();
    const auto levels = Play(102);
    EXPECT_GT(levels[0].left, 0.3f);
    EXPECT_GT(levels[98].left, 0.3f);
    EXPECT_NEAR(levels[101].left, 0, 0.01f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.GetTime(), 0);
}

// Wakes before the source below it.
struct Starter : Behaviour {
    ENGINE_TYPE(Starter, Behaviour)

public:
    // If set, the source is destroyed in the same call that started it, and nothing may be heard
    // of it.
    bool ends = false;

private:
    void OnEnable() override {
        auto* source = GetComponentInChildren<AudioSource>();
        source->Play();
        if (ends) DestroyNow(source);
    }
};
ENGINE_DESCRIBE(Starter) {}

TEST_F(AudioTest, ASoundMayStartBeforeItsSourceWakes) {
    for (const bool ends : {false, true}) {
        const Ref<SceneObject> window = SceneObject::Make("Window");
        // While the window is inactive nothing in it wakes, so the child, its source and its clip
        // are all in place when SetActive runs OnEnable.
        window->SetActive(false);
        window->AddComponent<Starter>()->ends = ends;
        auto& own = *SceneObject::Make("Own", window->transform)->AddComponent<AudioSource>();
        // What is heard then comes from the Starter's call and not from the source's own waking.
        own.playOnAwake = false;
        own.SetClip(Tone(1).Get());
        window->SetActive(true);
        EXPECT_NEAR(Play(1).front().left, ends ? 0 : 0.5f, 0.1f);
        DestroyNow(window.Get());
        Play(1);
    }
}

// 0.2 seconds are 20 frames: frame 18 is silent and frame 21 sounds. The source counts as playing
// during the wait, too.
TEST_F(AudioTest, ADelayIsHeard) {
    source.PlayDelayed(0.2f);
    EXPECT_TRUE(source.IsPlaying());
    const auto levels = Play(30);
    EXPECT_NEAR(levels[18].left, 0, 0.01f);
    EXPECT_GT(levels[21].left, 0.3f);
}

TEST_F(AudioTest, PlaceAndBlendDivideASoundBetweenTheEars) {
    SceneObject::Make("Ears")->AddComponent<AudioListener>();
    object->transform->SetPosition({1, 0, 0});
    source.loop = true;
    source.Play();
    // The halfway blend is not the average of its ends: that would be 0.5 and 1, not 0.37 and
    // 1.11.
    const std::tuple<float, float, float> cases[] = {{0, 1, 1}, {0.5f, 0.37f, 1.11f}, {1, 0, 1}}; // blend, left, right
    for (const auto& [blend, left, right] : cases) {
        source.spatialBlend = blend;
        // The last of 20 frames is taken, so a change of gain has time to settle. Dividing by the
        // tone's 0.5 leaves the gain alone.
        const Level level = Play(20).back();
        EXPECT_NEAR(level.left / 0.5f, left, 0.02f) << blend;
        EXPECT_NEAR(level.right / 0.5f, right, 0.02f) << blend;
    }
    // The blend is still 1 from the last case, so distance counts in full: 1 / 4 = 0.25.
    object->transform->SetPosition({4, 0, 0});
    EXPECT_NEAR(Play(20).back().right / 0.5f, 0.25f, 0.01f) << "a quarter at four times the distance";
}

// One channel is 1 and the others are 0, so the level is the weight of that channel in the mix. Of
// six channels, number 2 goes to both ears with a third each, and number 3 is left out.
TEST_F(AudioTest, ManyChannelsAreMixedForTwoEars) {
    struct Case {
        int channels, loud;
        float left, right;
    };
    for (const auto& [channels, loud, left, right] :
         {Case{3, 0, 0.5f, 0}, {4, 3, 0, 0.5f}, {6, 2, 1 / 3.0f, 1 / 3.0f}, {6, 3, 0, 0}, {8, 5, 0, 0.25f}, {10, 9, 0, 0.2f}}) {
        for (const bool streams : {false, true}) {
            // Counts channels from the start of the span, so a reader must be asked for whole
            // samples of all channels.
            const auto fill = [channels, loud](std::span<float> into) {
                for (size_t i = 0; i < into.size(); ++i) into[i] = i % static_cast<size_t>(channels) == static_cast<size_t>(loud);
            };
            // A fifth of a second is 20 frames: frame 10 lies within the clip and frame 25 behind
            // its end, streamed or not.
            const auto clip = AudioClip::Create("many", frequency / 5, channels, frequency, streams, fill);
            source.SetClip(clip.Get());
            source.Play();
            const auto levels = Play(30);
            EXPECT_NEAR(levels[10].left, left, 0.02f) << channels << " " << loud;
            EXPECT_NEAR(levels[10].right, right, 0.02f) << channels << " " << loud;
            EXPECT_NEAR(levels[25].left + levels[25].right, 0, 0.01f) << "as long as it says";
        }
    }
}

TEST_F(AudioTest, GroupsMixersAndVolumesMultiply) {
    const auto parent = ScriptableObject::CreateInstance<Audio::AudioMixerGroup>(),
               group = ScriptableObject::CreateInstance<Audio::AudioMixerGroup>();
    const auto mixer = ScriptableObject::CreateInstance<Audio::AudioMixer>();
    group->parent = parent;
    // The name belongs to the parent while the source plays into the child, so the volume has to
    // come down through the chain.
    mixer->exposed.push_back({"Music", parent});
    EXPECT_TRUE(mixer->SetFloat("Music", -20));
    EXPECT_FALSE(mixer->SetFloat("Nobody", 0));
    source.SetOutputAudioMixerGroup(group.Get());
    source.SetVolume(0.5f);
    source.loop = true;
    source.Play();
    // -20 dB is a factor of 0.1, and 0.1 times the volume of 0.5 is 0.05.
    EXPECT_NEAR(Play(10).back().left / 0.5f, 0.05f, 0.002f);
    source.SetOutputAudioMixerGroup(nullptr);
    EXPECT_NEAR(Play(10).back().left / 0.5f, 0.5f, 0.01f) << "it plays on";
    source.SetOutputAudioMixerGroup(group.Get());
    mixer->SetFloat("Music", -80);
    // Exactly zero is asked for: -80 dB as a plain factor of 0.0001 would leave a trace.
    EXPECT_EQ(Play(10).back().left, 0);
}

TEST_F(AudioTest, LongReadersStreamAndLoop) {
    static int position;
    const auto clip = AudioClip::Create(
        "stream", 3 * frequency, 2, frequency, true, [](std::span<float> into) { std::ranges::fill(into, 0.25f); },
        [](int sample) { position = sample; });
    source.SetClip(clip.Get());
    source.loop = true;
    // Set before Play, so the reader must be told to start at sample 48000 rather than 0.
    source.SetTime(1);
    source.Play();
    EXPECT_GT(Play(1)[0].left, 0.2f);
    EXPECT_EQ(position, frequency);
    // From second 1 of 3, the seam comes after about 200 frames. The 350 cross it once, and no
    // frame may fall silent there.
    for (const Level level : Play(350)) ASSERT_GT(level.left, 0.2f);
    EXPECT_EQ(position, 0) << "it began anew";
}

TEST_F(AudioTest, WithoutADeviceAllPlayHeadsMove) {
    AudioOutput::Close();
    source.Play();
    // The first frame starts the sound and the other 50 move the play head to 0.5.
    for (int i = 0; i < 51; ++i) Frame::Run();
    EXPECT_NEAR(source.GetTime(), 0.5f, 0.001f);
    source.Pause();
    Frame::Run();
    EXPECT_NEAR(source.GetTime(), 0.5f, 0.001f);
    source.Play();
    Frame::Run();
    Application::isPaused = true; // in the background
    for (int i = 0; i < 30; ++i) Frame::Run();
    EXPECT_NEAR(source.GetTime(), 0.5f, 0.001f);
    Application::isPaused = false;
    // Half a second is left, which takes 50 frames; the rest is for starting again.
    for (int i = 0; i < 52; ++i) Frame::Run();
    EXPECT_FALSE(source.IsPlaying());

    source.loop = true;
    source.Play();
    source.pitch = NAN; // as after 0 / 0 in a script
    Frame::Run();
    Frame::Run();
    source.pitch = 1;
    // Had the play head become NaN it would stay so, and this comparison would be false.
    EXPECT_LT(source.GetTime(), 0.1f);
    source.SetTime(NAN);
    EXPECT_EQ(source.GetTime(), 0);
}

TEST_F(AudioTest, TheGameGoesOnWhileTheDeviceOpens) {
    AudioOutput::Close();
    source.loop = true;
    source.Play();
    // 150 frames are one and a half rounds of the looping clip; a whole number of rounds could
    // bring the play head back to where it was and look like a standstill.
    for (const int frames : {0, 2, 150}) { // closed before it is open, or after
        AudioOutput::Open();
        const float before = source.GetTime();
        for (int i = 0; i < frames; ++i) Frame::Run();
        EXPECT_EQ(source.GetTime() == before, frames == 0);
        AudioOutput::Close();
    }
}

TEST_F(AudioTest, ASoundEndsWithItsClip) {
    // First the clip goes before any frame has taken up the sound, then after one has. The Ref
    // still held does not keep the sound alive.
    for (int framesBefore = 0; framesBefore < 2; ++framesBefore) {
        const Ref<AudioClip> clip = Tone(1);
        source.SetClip(clip.Get());
        source.Play();
        Play(framesBefore);
        DestroyNow(clip.Get());
        Play(2);
        EXPECT_FALSE(source.IsPlaying());
    }
}

TEST_F(AudioTest, TheMostImportantSourcesAreHeard) {
    source.priority = 200;
    source.loop = true;
    source.Play();
    // With the fixture's source there are 65, one too many to be heard together. The others are
    // muted but still compete, so any level comes from the fixture's source. A lower number is
    // more important, and the change to 0 must win a place while all are playing.
    for (int i = 0; i < 64; ++i) {
        auto& other = *SceneObject::Make("Other")->AddComponent<AudioSource>();
        other.SetClip(source.GetClip());
        other.mute = other.loop = true;
        other.Play();
    }
    EXPECT_NEAR(Play(5).back().left, 0, 0.01f);
    source.priority = 0;
    EXPECT_GT(Play(5).back().left, 0.3f);
}

} // namespace
