/*
 * Plays encoded test videos with a VideoPlayer and checks what is seen, heard and logged after a
 * known number of frames. Brightening paints each picture in a gray that tells its number, and
 * Shown reads that number back from the player's texture, to be compared with GetFrame and
 * GetTime. The fixture hooks web requests, sound and videos into the phases of Frame::Run, which
 * the tests call to move everything on.
 */
#include "EncodedVideo.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

#include "binding/LuaBinder.h"
#include "builder/Build.h"
#include "engine/audio/AudioOutput.h"
#include "engine/content/AssetBundle.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Shader.h"
#include "engine/platform/Application.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "engine/video/VideoPlayer.h"
#include "script/ScriptTest.h"
#include "support/StepUntil.h"
#include "support/TemporaryFolder.h"
#include "support/WebServer.h"

#include <set>

namespace Engine::Video {

// Frames of 20 ms. The videos have 25 pictures a second, each a little brighter than the one before.
struct VideoTest : PictureTest {
    const TemporaryFolder folder;
    VideoPlayer& player = *SceneObject::Make("Player")->AddComponent<VideoPlayer>();
    // Static because the handlers set below are plain function pointers and can capture nothing.
    // It outlasts a test, so the constructor empties it.
    static inline std::string log;

    VideoTest() {
        setenv("ALSOFT_DRIVERS", "null", 1); // a device that nobody hears
        Frame::At(Phase::Begin, "web requests", &Web::Step);
        Frame::At(Phase::AfterLate, "sound", &AudioOutput::Step);
        Frame::At(Phase::AfterLate, "videos", &VideoPlayer::StepAll);
        player.prepareCompleted = +[](VideoPlayer*) { log += "prepared "; };
        player.started = +[](VideoPlayer*) { log += "started "; };
        log = {};
    }
    ~VideoTest() override {
        // The folder is a member and goes after this body, so the files are still there while the
        // scene is unloaded.
        SceneManager::UnloadAll();
        AudioOutput::Close();
    }

    static EncodedVideo Brightening() {
        return {.paint = [](int frame, int, int) {
            // Picture 24 gets 212. From picture 30 on the value wraps, 260 to 4, so Shown tells
            // the number only of the first 30.
            const auto gray = static_cast<uint8_t>(20 + 8 * frame);
            return Color32{gray, gray, gray, 255};
        }};
    }
    std::string Write(const std::string& file) const {
        FileWriter::Write(folder / "video.ogv", file);
        return folder / "video.ogv";
    }
    // The picture that is seen, by its brightness.
    int Shown() const {
        // Picture 10 has gray 100, and (100 - 16) / 8 is 10. Taking off 16 and not 20 puts each
        // gray in the middle of its step: 96 to 103 all give 10, which makes up for coding losses.
        // Without a texture it is -1.
        return player.GetTexture() ? (Maths::RoundToInt(255 * player.GetTexture()->GetPixels(5, 5, 1, 1)[0].g) - 16) / 8 : -1;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
};

TEST_F(VideoTest, PicturesKeepTimeWithTheirSound) {
    EncodedVideo video = Brightening();
    video.hear = [](float seconds) { return seconds < 0.4f ? 0 : 0.5f; };
    player.SetUrl(Write(video.Encode()));
    // The first round has a sound output and prepares the player. The second uses the prepared
    // player again with the output closed, so it only starts.
    for (const bool isHeard : {true, false}) {
        if (isHeard) AudioOutput::OpenLoopback();
        player.Play();
        Frame::Run();
        EXPECT_EQ(std::exchange(log, ""), isHeard ? "prepared started " : "started ");
        int frame = 0, heardAt = -1;
        for (; player.IsPlaying() && frame < 100; ++frame) {
            ASSERT_NEAR(player.GetTime(), 0.02 * frame, 0.021) << isHeard;
            // The small addition keeps a time that rounding left just below the start of a picture
            // from being cut to the one before.
            ASSERT_EQ(player.GetFrame(), Maths::ToInt(player.GetTime() * 25 + 1e-3));
            ASSERT_EQ(Shown(), player.GetFrame());
            // The sound turns loud at 0.4 s, which is picture 10. At 48000 a second 960 samples
            // are 20 ms, one frame.
            if (isHeard && heardAt < 0 && AudioOutput::Render(960).back() > 0.2f) heardAt = Shown();
            Frame::Run();
        }
        EXPECT_NEAR(frame, 50, 1);
        EXPECT_EQ(Shown(), 24) << "the last one stays";
        EXPECT_NEAR(heardAt, isHeard ? 10 : -1, isHeard) << "the flash is seen when the bang is heard";
        AudioOutput::Close();
    }
}

TEST_F(VideoTest, PlayersStopAndJump) {
    player.SetUrl(Write(Brightening().Encode()));
    EXPECT_EQ(player.GetWidth() + player.GetFrameCount() + player.GetFrame(), 0u);
    player.Prepare();
    Frames(3);
    EXPECT_EQ(std::exchange(log, ""), "prepared ");
    EXPECT_EQ(player.GetWidth() * 1000 + player.GetHeight(), 64048u);
    EXPECT_EQ(player.GetFrameCount(), 25u);
    EXPECT_EQ(player.GetLength(), 1);
    EXPECT_EQ(Shown(), 0);
    // GetFrame answers at once, the texture follows with the next frame. The jumps go far and near
    // in both directions: 14 after 15 cannot be reached by decoding on, only from an earlier key
    // picture.
    for (const int frame : {20, 3, 4, 15, 14, 0, 24}) {
        player.SetFrame(frame);
        EXPECT_EQ(player.GetFrame(), frame);
        Frame::Run();
        EXPECT_EQ(Shown(), frame);
    }
    player.SetTime(0.5);
    player.Play();
    // The first frame after Play does not move the time, so five of them make 0.5 + 4 * 0.02 =
    // 0.58 s, and 0.58 * 25 = 14.5 is picture 14.
    Frames(5);
    EXPECT_EQ(Shown(), 14);
    player.Pause();
    Frames(5);
    EXPECT_EQ(Shown(), 14);
    player.Play();
    // Again one frame stands still: 0.58 + 2 * 0.02 = 0.62 s, picture 15.
    Frames(3);
    EXPECT_EQ(Shown(), 15);
    player.SetTime(99);
    Frame::Run();
    EXPECT_TRUE(!player.IsPlaying() && Shown() == 24);
    player.Play();
    Frames(5);
    EXPECT_EQ(Shown(), 2) << "again from the start";
    player.Stop();
    Frame::Run();
    EXPECT_TRUE(!player.IsPlaying() && Shown() == 0 && player.GetTime() == 0);

    player.Play();
    player.SetEnabled(false);
    EXPECT_TRUE(!player.IsPlaying() && !player.GetTexture());
    player.SetEnabled(true);
    // Picture 2 is up from 0.08 to 0.12 s.
    Frames(6); // one of them prepares
    EXPECT_EQ(Shown(), 2) << "enabling plays";
}

// Nobody waits for the thread that decodes.
TEST_F(VideoTest, PicturesComeInRealTime) {
    player.SetUrl(Write(Brightening().Encode()));
    Time::captureFramerate = 0;
    player.Play();
    std::vector<int> shown;
    // Playing may end before the last picture is seen, hence the second condition. With 5000
    // rounds of at least 2 ms the loop gives up only after ten seconds or more.
    const auto playsOn = [&] { return player.IsPlaying() || Shown() < 24; };
    for (int i = 0; i < 5000 && playsOn(); ++i) {
        Frame::Run();
        shown.push_back(Shown());
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EXPECT_TRUE(std::ranges::is_sorted(shown));
    EXPECT_EQ(shown.back(), 24);
    EXPECT_GT(std::set(shown.begin(), shown.end()).size(), 3u);
}

TEST_F(VideoTest, DamagedOnesAreAnErrorAndNothingElse) {
    EncodedVideo video = Brightening();
    video.hear = [](float) { return 0.5f; };
    const std::string whole = video.Encode();
    const auto expectError = [&](const std::string& url, const std::string& what) {
        player.SetUrl(url);
        player.Play();
        StepUntil([&] { return !player.IsPlaying(); }, &Frame::Run);
        // These frames give a second complaint the time to turn up, as there must be exactly one.
        Frames(3);
        const auto errors = std::exchange(complaints, {});
        ASSERT_EQ(errors.size(), 1u) << what;
        EXPECT_TRUE(errors[0].starts_with("[VideoPlayer]" + url + ", ")) << errors[0];
        EXPECT_TRUE(!player.IsPlaying() && !player.GetTexture());
    };
    expectError(folder / "missing.ogv", "missing");
    expectError(Write(""), "empty");
    expectError(Write("no video"), "text");
    expectError(Write(whole.substr(0, whole.size() / 2)), "cut off");
    // Flips all bits of one byte at about forty places spread over the file. Ogg pages carry a
    // checksum, so even a single changed byte can be noticed.
    for (size_t at = 5; at < whole.size(); at += whole.size() / 40) {
        std::string damaged = whole;
        damaged[at] = static_cast<char>(~damaged[at]);
        expectError(Write(damaged), "damaged at " + std::to_string(at));
    }
    WebServer server([&](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/video")
            response.set_content(whole, "video/ogg");
        else
            response.status = 404;
    });
    expectError(server.Url("/none"), "not on the server");
    player.SetUrl(server.Url("/video"));
    player.Play();
    // The same player has to work after all those errors. A picture lasts two frames, so none is
    // skipped and 3 is the first to end the wait.
    StepUntil([&] { return Shown() >= 3; }, &Frame::Run);
    EXPECT_EQ(Shown(), 3);
}

TEST_F(VideoTest, VideosAreSeenInTheScene) {
    constexpr int width = 90, height = 60; // not whole blocks
    const EncodedVideo video{.width = width, .height = height, .frameCount = 10, .paint = [](int frame, int x, int y) {
                                 // The ball moves 7 pixels to the right with each picture; in
                                 // picture 6 its middle is at x = 52, y = 40.
                                 const int ballX = x - 10 - 7 * frame, ballY = y - 40;
                                 if (ballX * ballX + ballY * ballY < 60) return Color32{250, 220, 60, 255};
                                 return y < 20 ? Color32{60, 140, 60, 255} : Color32{static_cast<uint8_t>(2 * x), 120, 220, 255};
                             }};
    FileWriter::Write(folder / "project/project.json", R"({ "company": "Us", "product": "Test", "version": "1", "roots": ["assets"] })");
    FileWriter::Write(folder / "project/assets/films/Ball.ogv", video.Encode());
    FileWriter::Write(folder / "project/assets/films/Broken.ogv", "no video");
    Builder::Build broken({.project = folder / "project", .out = folder / "out"});
    // The broken film has to fail the build with a single mistake. Once it is removed, the same
    // folders must build.
    EXPECT_FALSE(broken.Run());
    ASSERT_EQ(broken.mistakes.Errors().size(), 1u);
    std::filesystem::remove(folder / "project/assets/films/Broken.ogv");
    Builder::Build build({.project = folder / "project", .out = folder / "out"});
    ASSERT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
    const Ref<AssetBundle> films = AssetBundle::LoadFromFile(folder / "out/server/films");
    player.SetClip(films->LoadAsset<VideoClip>("Ball").Get());
    const Ref<RenderTexture> copy = New<RenderTexture>(RenderTextureDescriptor{.width = 30, .height = 20});
    player.SetTargetTexture(copy.Get());
    player.Prepare();
    Frame::Run();
    player.SetFrame(6);
    Frame::Run();

    UseScreen(200, 100);
    const auto show = [](Texture* texture, float x) {
        SceneObject& plate = MakeThing(PrimitiveType::Cube, {x, 0, 0});
        plate.transform->SetLocalScale({1.8f, 1.2f, 0.01f});
        const Ref<Material> picture = New<Material>(*Shader::Find("effects/Effect"));
        picture->SetMainTexture(texture);
        picture->SetFloat("_CullMode", 2);
        plate.GetComponent<Renderer>()->SetSharedMaterial(picture.Get());
    };
    // The plates have the 3 to 2 shape of the video and reach from -1.9 to -0.1 and from 0.1 to
    // 1.9, side by side without touching.
    show(player.GetTexture(), -1);
    show(copy.Get(), 1);
    Camera& camera = MakeCamera({0, 0, -5}, {});
    camera.orthographic = true;
    camera.orthographicSize = 1;
    Frame::Run();
    ExpectPicture("video");
    // The player's clip comes from this bundle, so it stays loaded until the last frame has run.
    films->Unload(true);
}

TEST_F(VideoTest, ScriptsPlayVideos) {
    struct Scripts : ScriptTest {
        Scripts() {
            Client::LuaBinder::Bind(*state);
            state->Start();
        }
        // An empty body lets the fixture be made as a local object, since gtest leaves TestBody
        // abstract.
        void TestBody() override {}
    } scripts;
    // This is the module that require("url") loads in the script below, with the path as its
    // value.
    scripts.files["url"] = "return '" + Write(Brightening().Encode()) + "'";
    scripts.Run(R"(
        local VideoPlayer = Engine.Video.VideoPlayer
        player = Engine.SceneObject.New("film"):AddComponent(typeof(VideoPlayer))
        player.url = require("url")
        calls = ""
        local function note(what) return VideoPlayer.EventHandler(function(of) calls = calls .. what .. of.width .. " " end) end
        player.prepareCompleted = player.prepareCompleted + note("prepared")
        player.started = player.started + note("started")
        player:Play())");
    // The first frame prepares and starts at 0, ten more make 0.2 s, and 0.2 * 25 is picture 5.
    Frames(11);
    EXPECT_EQ(scripts.Get("calls"), "prepared64 started64 ");
    EXPECT_TRUE(scripts.Get<bool>("player.frame == 5 and player.frameCount == 25 and player.length == 1"));
    EXPECT_TRUE(scripts.Get<bool>("player.isPlaying and player.texture.height == 48 and math.abs(player.time - 0.2) < 0.001"));
    EXPECT_NE(scripts.ErrorOf("player.started = function() end"), "");
    // 0.5 * 25 = 12.5 is cut to picture 12.
    scripts.Run("player.time = 0.5 player:Pause()");
    EXPECT_TRUE(scripts.Get<bool>("player.frame == 12 and not player.isPlaying"));
}

TEST_F(VideoTest, ASteadyFrameAllocatesNothing) {
    EncodedVideo video = Brightening();
    video.frameCount = 75;
    player.SetUrl(Write(video.Encode()));
    player.Play();
    // These frames are for what is allocated once at the start. The 75 pictures last 150 frames,
    // so the 60 counted ones end at frame 90, with the video still playing.
    Frames(30);
    const size_t before = CountAllocations();
    Frames(60);
    EXPECT_EQ(CountAllocations() - before, 0u);
    EXPECT_GT(player.GetFrame(), 40);
}

} // namespace Engine::Video
