/*
 * Plays sounds by asset name and checks that the bundle of a sound stays open while it plays and
 * can be closed afterwards. Sound advances with the frames, through a step that the fixture adds,
 * so the test counts frames.
 */
#include "AssetsTest.h"
#include "assets/pools/ScriptablePool.h"
#include "device/audio/AudioManager.h"
#include "engine/audio/AudioOutput.h"

using namespace Kestrom;

namespace {

struct SoundTest : AssetsTest {
    SoundTest() { Frame::At(Phase::AfterLate, "sound", &AudioOutput::Step); }
    // The pool is a singleton, so what one test loaded would otherwise reach the next.
    ~SoundTest() override { ScriptablePool::Instance().Forget(); }
};

TEST_F(SoundTest, ANamedSoundIsHeldWhileItPlays) {
    WriteWave("assets/sounds/creak.wav", 2000);
    Write("assets/sounds/creak.asset", R"({ "AudioItem": { "subItems": [{ "audioClip": "./creak.wav" }] } })");
    Write("assets/sounds/family.asset", R"({ "AudioGroup": {} })");
    StartClient();
    AudioManager::PlayAndForget(AssetID("sounds", "creak.asset"));
    AudioManager::PlayAndForget(AssetID("sounds", "none"));
    AudioManager::PlayAndForget(AssetID("sounds", "family.asset"));
    Until([] { return AudioManager::Instance().GetComponentInChildren<AudioSource>() != nullptr; });
    EXPECT_NE(log.find("PlayAndForget sounds: none failed"), log.npos) << log;
    Frames(35);
    EXPECT_NE(log.find("there is no item"), log.npos) << "a group is no sound";
    // The same call comes twice: here it must spare the clip that plays, and 10 frames later it
    // lets the bundle go.
    ScriptablePool::Instance().ClearAllUnused();
    EXPECT_EQ(OpenBundles(), 1u) << "it still plays";
    Frames(10);
    ScriptablePool::Instance().ClearAllUnused();
    Until([] { return OpenBundles() == 0; });
}

} // namespace
