/*
 * Plays audio items through AudioManager and checks what comes of them: play counts, pooled
 * sources, volumes, clip names and rendered samples. Time moves when a test steps it: it starts
 * sounds, calls Run, where a frame lasts 1 / 20 = 0.05 s, and looks at the result in between. The
 * manager, the frame steps and the clock setting are shared by the whole process, so the fixture
 * sets up frames and clock and takes them down again with the scenes.
 */
#include "device/audio/AudioControllers.h"
#include "device/audio/AudioManager.h"
#include "engine/audio/AudioOutput.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"

#include <gtest/gtest.h>

using namespace Kestrom;

namespace {

// Sounds without a device, in frames of 50 ms.
class AudioManagerTest : public testing::Test {
protected:
    Ref<AudioItem> item = ScriptableObject::CreateInstance<AudioItem>();

    AudioManagerTest() {
        Time::captureFramerate = 20;
        Frame::AddSceneSteps();
        Frame::At(Phase::AfterLate, "sound", &AudioOutput::Step);
        // ModesPickTheVariants compares random picks with exact names, so the numbers have to
        // repeat at every run.
        Random::Seed(1);
        AddVariant(1);
    }
    ~AudioManagerTest() override {
        SceneManager::UnloadAll();
        Frame::Clear();
        Time::captureFramerate = 0;
    }

    // The last character of the clip's name is the variant's number, counted from 1, by which the
    // tests tell variants apart. Use the reference before adding another variant, as a growing
    // list may move its elements.
    AudioSubItem& AddVariant(float seconds) {
        AudioSubItem& variant = item->subItems.emplace_back();
        variant.audioClip = AudioClip::Create("clip " + std::to_string(item->subItems.size()), static_cast<int>(seconds * 1000), 1, 1000);
        return variant;
    }
    static void Run(float seconds) {
        // The added half rounds to the nearest frame, so 1.1 s gives 22 frames even where a float
        // product falls just short of the whole number.
        for (int i = 0; i < static_cast<int>(seconds * 20 + 0.5f); ++i) Frame::Run();
    }
    static std::vector<AudioSource*> Sources() { return AudioManager::Instance().GetComponentsInChildren<AudioSource>(true); }
    // Leaves out inactive sources, unlike Sources, so call it while a sound is there.
    static AudioSource& Heard() { return *AudioManager::Instance().GetComponentInChildren<AudioSource>(); }
};

TEST_F(AudioManagerTest, AllIsGivenBackWhenTheSoundsEnd) {
    for (int i = 0; i < 3; ++i) AudioManager::PlayAndForget(item.Get());
    EXPECT_EQ(item->GetPlayingCount(), 3);
    Run(1.1f);
    EXPECT_EQ(item->GetPlayingCount(), 0);
    EXPECT_EQ(Sources().size(), 3u);
    AudioManager::PlayAndForget(item.Get(), Vector3(1, 2, 3));
    EXPECT_EQ(Sources().size(), 3u) << "an idle source serves again";
    EXPECT_EQ(Heard().transform->GetPosition(), Vector3(1, 2, 3));
}

TEST_F(AudioManagerTest, ItemsAndGroupsLimitTheirPlays) {
    item->maxCount = 1;
    EXPECT_TRUE(AudioManager::Play(item.Get())->IsPlaying());
    EXPECT_FALSE(AudioManager::Play(item.Get())->IsPlaying());
    Run(1.1f);
    item->interval = 1000;
    EXPECT_FALSE(AudioManager::Play(item.Get())->IsPlaying());
    item->Reset();
    item->audioGroup = ScriptableObject::CreateInstance<AudioGroup>();
    item->audioGroup->interval = 1000;
    EXPECT_TRUE(AudioManager::Play(item.Get())->IsPlaying()) << "a first play waits for nothing";
    Run(1.1f);
    item->interval = item->maxCount = 0;
    EXPECT_FALSE(AudioManager::Play(item.Get())->IsPlaying());

    item->audioGroup = ScriptableObject::CreateInstance<AudioGroup>();
    item->audioGroup->maxCount = 2;
    const auto first = AudioManager::Play(item.Get());
    Run(0.2f);
    const auto second = AudioManager::Play(item.Get());
    EXPECT_FALSE(AudioManager::Play(item.Get())->IsPlaying());
    // The group is full with two plays. A new one now takes the place of the one with the least
    // time left: the first has about 0.8 s to go, the second its whole second.
    item->audioGroup->eliminationMode = EliminationMode::StopByLeftTime;
    EXPECT_TRUE(AudioManager::Play(item.Get())->IsPlaying());
    EXPECT_FALSE(first->IsPlaying()) << "it was nearest its end";
    EXPECT_TRUE(second->IsPlaying());
    Run(1.1f);
    EXPECT_EQ(item->audioGroup->GetPlayingCount(), 0);
}

TEST_F(AudioManagerTest, ModesPickTheVariants) {
    AddVariant(1), AddVariant(1).weight = 5;
    // Each play adds the number of the variant it started, read before a frame runs. The 1.1 s
    // that follow let the sound end, so the next play is heard alone.
    const auto picked = [&](int plays) {
        std::string names;
        for (int i = 0; i < plays; ++i) {
            AudioManager::PlayAndForget(item.Get());
            for (AudioSource* source : Sources())
                if (source->IsPlaying()) names += source->GetClip()->name.back();
            Run(1.1f);
        }
        return names;
    };
    EXPECT_EQ(picked(4), "1231");
    item->playMode = AudioPlayMode::RandomPick;
    EXPECT_EQ(picked(5), "33333");
    item->playMode = AudioPlayMode::ShufflePick;
    item->Reset();
    std::string pass = picked(3);
    std::ranges::sort(pass);
    EXPECT_EQ(pass, "123");
    item->playMode = AudioPlayMode::ShuffleLoop;
    // PlayAndForget hands out no player to stop an endless mode with, and here it starts nothing.
    EXPECT_EQ(picked(1), "");
    EXPECT_EQ(item->GetPlayingCount(), 0);
}

TEST_F(AudioManagerTest, FadesMultiply) {
    item->subItems[0].fadeInTime = 0.4f;
    item->subItems[0].fadeOutTime = 0.4f;
    const auto player = AudioManager::Play(item.Get());
    Run(0.2f);
    EXPECT_NEAR(Heard().GetVolume(), 0.5f, 0.01f);
    player->Stop();
    float last = Heard().GetVolume();
    for (int i = 0; i < 7; ++i) {
        Run(0.05f);
        // Both fades keep running and are multiplied: 0.1 s after the stop they give 0.75 * 0.75 =
        // 0.5625, the highest product on the way, which the limit just lets through.
        EXPECT_LE(Heard().GetVolume(), 0.57f) << "a sound that is stopped never swells";
        last = Heard().GetVolume();
    }
    EXPECT_LT(last, 0.2f);
    Run(0.1f);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(AudioManagerTest, DelayAndFadesAreHeard) {
    AudioOutput::OpenLoopback();
    AudioSubItem& variant = item->subItems[0];
    variant.audioClip->SetData(std::vector<float>(1000, 0.5f), 0);
    variant.delay = 0.2f, variant.fadeInTime = 0.5f, variant.fadeOutTime = 0.2f;
    const auto player = AudioManager::Play(item.Get());
    for (int frame = 1; frame <= 20; ++frame) {
        Run(0.05f);
        const float time = static_cast<float>(frame) * 0.05f;
        // The fade-in counts from the play and not from the end of the delay, so the sound enters
        // at 0.25 / 0.5 = 0.5. The stop at 0.7 s ends it at 0.9 s, with half left at 0.8 s.
        // Comparing with 0.21 keeps rounding from moving the frame at 0.2 s.
        const float expected = time < 0.21f ? 0 : std::min(1.0f, time / 0.5f) * std::clamp((0.9f - time) / 0.2f, 0.0f, 1.0f);
        EXPECT_NEAR(AudioOutput::Render(2400).back() / 0.5f, expected, 0.01f) << time;
        if (frame == 14) player->Stop();
    }
    AudioOutput::Close();
}

TEST_F(AudioManagerTest, ASequenceKeepsItsPlaceAndWraps) {
    item->playMode = AudioPlayMode::SequenceLoop;
    AddVariant(0.5f);
    const auto player = AudioManager::Play(item.Get(), Vector3(5, 0, 0));
    std::string names;
    for (int i = 0; i < 80; ++i) {
        Run(0.05f);
        if (!Heard().GetClip()) continue;
        const char name = Heard().GetClip()->name.back();
        if (names.empty() || names.back() != name) names += name;
        ASSERT_EQ(Heard().transform->GetPosition(), Vector3(5, 0, 0));
    }
    EXPECT_EQ(names.substr(0, 4), "1212");
    player->Stop();
    Run(0.1f);
    EXPECT_EQ(item->GetPlayingCount(), 0);
}

TEST_F(AudioManagerTest, ASequenceWithoutSoundsIsOver) {
    Transform* root = SceneObject::Make("Root")->transform;
    const auto pool = New<AudioSourcePool>(root, root);
    // An empty list has no next variant to go to, so the first Update has to end the player.
    const auto player = New<AudioSequenceController>(item.Get(), pool.Get(), pool->Allocate("").Get(), std::vector<AudioSubItem>());
    player->Update();
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(AudioManagerTest, AnEndlessSoundEndsWithItsItem) {
    AddVariant(1);
    const Ref<AudioItem> other = std::exchange(item, ScriptableObject::CreateInstance<AudioItem>());
    other->playMode = AudioPlayMode::SequenceLoop;
    AddVariant(0.5f);
    const auto endless = AudioManager::Play(other.Get());
    AudioManager::PlayAndForget(item.Get());
    DestroyNow(other.Get());
    Run(1.2f);
    EXPECT_FALSE(endless->IsPlaying());
    EXPECT_EQ(item->GetPlayingCount(), 0);
}

TEST_F(AudioManagerTest, AGroupIsNotSilencedByItemsThatGoWhileTheyPlay) {
    const Ref<AudioGroup> group = item->audioGroup = ScriptableObject::CreateInstance<AudioGroup>();
    group->maxCount = 1;
    AudioManager::PlayAndForget(item.Get());
    // The play is still under way when its item goes. Were it not given back to the group, the
    // limit of 1 would refuse the last play below.
    DestroyNow(std::exchange(item, ScriptableObject::CreateInstance<AudioItem>()).Get());
    Run(1.2f);
    AddVariant(1);
    item->audioGroup = group;
    EXPECT_TRUE(AudioManager::Play(item.Get())->IsPlaying());
}

TEST_F(AudioManagerTest, SoundsFollowAndRoutinesWaitForThem) {
    static bool isOver;
    isOver = false;
    const Ref<SceneObject> bird = SceneObject::Make("Bird");
    bird->transform->SetPosition({500, 0, 0});
    // The lambda is gone after this statement while the routine lives on, so it captures nothing:
    // the player comes as a parameter, which the routine keeps, and isOver is static.
    AudioManager::Instance().StartRoutine([](Ref<IAudioPlayer> player) -> Routine {
        const Ref<WaitObject> end = player->WaitFinish();
        co_await end;
        isOver = true;
    }(AudioManager::Play(item.Get(), bird->transform)));
    EXPECT_EQ(Heard().transform->GetPosition(), Vector3(500, 0, 0)) << "from the first moment on";
    bird->transform->SetPosition({0, 9, 0});
    Run(0.1f);
    EXPECT_EQ(Heard().transform->GetPosition(), Vector3(0, 9, 0));
    DestroyNow(bird.Get());
    // The sound plays on without its bird: 0.6 s of the 1 s clip have passed here, 1.1 s after the
    // next run.
    Run(0.5f);
    EXPECT_FALSE(isOver);
    Run(0.5f);
    EXPECT_TRUE(isOver);
}

} // namespace
