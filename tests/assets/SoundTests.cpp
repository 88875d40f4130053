#include "AssetsTest.h"
#include "assets/pools/AssetPools.h"
#include "device/audio/AudioManager.h"
#include "engine/audio/AudioOutput.h"

using namespace Kestrom;

namespace {

struct SoundTest : AssetsTest {
    SoundTest() { Frame::At(Phase::AfterLate, "sound", &AudioOutput::Step); }
    ~SoundTest() override { ScriptablePool::Instance().Forget(); }

    // One channel of silence, 1000 samples a second.
    void WriteWave(const std::string& path, uint32_t samples) {
        const auto number = [](uint32_t value, int bytes) {
            std::string text;
            for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
            return text;
        };
        Write(path, "RIFF" + number(36 + 2 * samples, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(1000, 4) +
                        number(2000, 4) + number(2, 2) + number(16, 2) + "data" + number(2 * samples, 4) + std::string(2 * samples, '\0'));
    }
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
    ScriptablePool::Instance().ClearAllUnused();
    EXPECT_EQ(OpenBundles(), 1u) << "it still plays";
    Frames(10);
    ScriptablePool::Instance().ClearAllUnused();
    Until([] { return OpenBundles() == 0; });
}

} // namespace
