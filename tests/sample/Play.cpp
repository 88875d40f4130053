/*
 * Builds the sample, sets up a content server for it and plays it inside the test process, frame
 * by frame. The constructor builds, listens to the log and starts the game; the destructor ends it
 * and prints timings. Between them a test sends touches, keys and scripts, and the helpers that
 * wait or give input let the game go on through Frames. Log messages gather in one list for the
 * whole process, which Log and Errors search.
 */
#include "sample/Play.h"

#include "builder/Build.h"
#include "client/Game.h"
#include "core/host/GameRoot.h"
#include "core/scene/GameLayers.h"
#include "core/scene/SceneExtensions.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Json.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/profiling/Profiler.h"
#include "engine/scene/Frame.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/controls/Button.h"
#include "engine/web/Transfer.h"
#include "script/State.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

#include <chrono>
#include <malloc.h>
#include <sys/resource.h>

using namespace Engine;

using Clock = std::chrono::steady_clock;

namespace {

struct Message {
    std::string text;
    LogType type;
};
// Outlives each Play, so the constructor empties it before it subscribes Receive.
std::vector<Message> messages;

void Receive(const std::string& text, const std::string&, LogType type) { messages.push_back({text, type}); }

void BuildSample(const std::string& cipherKey) {
    Client::GameLayers::Name();
    Builder::BuildOptions options{.project = "sample", .out = Play::out, .signingKey = "build/sample.key"};
    // The parameter is the key itself, the option the path of a file that holds it. With an empty
    // key the option keeps its default.
    if (!cipherKey.empty()) FileWriter::Write(options.cipherKey = "build/cipher.key", cipherKey);
    Builder::Build build(options);
    const bool isBuilt = build.Run();
    EXPECT_TRUE(isBuilt) << testing::PrintToString(build.mistakes.Errors());
}

// What the publishing channel answers.
std::string Channel(const std::string& cipherKey, const std::string& gameServer, const std::string& contentServer) {
    const Json::Value account = {{"userID", "1001"}, {"server", gameServer}};
    Json::Value agent;
    agent["getChannelID"] = "sample";
    agent["resEncryptKey"] = cipherKey;
    agent["getInitUrl"] = contentServer + "/init-query.php";
    agent["login"]["calls"][0] = Json::Value::array({"onLogin", account.dump()});
    return Json::Value{{"com.kestrom.channel.ChannelAgent", agent}}.dump();
}

} // namespace

// None that somebody else plays meanwhile: `./test` runs these tests in several processes.
const std::filesystem::path Play::out = [] {
    // Shard 2 plays in build/played-2; shard 0 and a run without shards use build/played.
    const char* part = std::getenv("GTEST_SHARD_INDEX");
    return std::string("build/played") + (part && part != std::string("0") ? "-" + std::string(part) : "");
}();

Play::Play(const std::string& cipherKey, const std::string& gameServer) : cipherKey(cipherKey), gameServer(gameServer) {
    mallopt(M_ARENA_MAX, 2); // else the threads of each game keep 40 MB that they have freed
    BuildSample(cipherKey);
    contentServer = std::make_unique<ContentServer>(out / "server");
    messages.clear();
    Debug::messageReceived += &Receive;
    Time::captureFramerate = 30;
    Profiler::SetEnabled(true);
    FileWriter::Write(data / "AssetCache/unziped.txt", ""); // nothing is left to unpack, which takes now more and now fewer frames
    Start();
}

Play::~Play() {
    End();
    Debug::messageReceived -= &Receive;
    Time::captureFramerate = 0;
    PrintFigures();
}

// Asks first and runs a frame only on a no, so a condition that already holds costs none. Gives
// false once more than 300 seconds are counted.
bool Play::Until(const std::function<bool()>& condition) {
    double seconds = 0;
    while (!condition()) {
        if (seconds > 5 * 60) return false;
        Frames(1);
        // A frame counts for 1 second at most: one that hangs for 20 adds 1, so a single hitch
        // cannot use up the time. The wait for data in Frames is not counted.
        seconds += std::min(frameTimes.back() / 1000, 1.0);
    }
    return true;
}

void Play::Frames(int count) {
    for (int frame = 0; frame < count; ++frame) {
        const auto start = Clock::now();
        Frame::Run();
        frameTimes.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
        // Outside the measured time, so that waiting for the network does not spoil the figures.
        Networking::Transfer::WaitForData(0.01f);
    }
}

void Play::Start() {
    const std::string address = contentServer ? contentServer->Url() : "http://127.0.0.1:1";
    StartOptions options;
    options.package = out / "package";
    options.data = data.path;
    options.settings = {"language=ChineseSimplified", "contentUrl=" + address, "sdk=" + Channel(cipherKey, gameServer, address)};
    // Set before the start, so that End also runs after one that failed. End clears it, so the
    // destructor does nothing more if the test has ended the game itself.
    isRunning = true;
    EXPECT_TRUE(Client::Game::Start(options));
}

void Play::End() {
    if (std::exchange(isRunning, false)) Client::Game::End();
}

// Looks below the UI layer first, then in the whole scene. Throws rather than give null, so
// callers may use the result at once.
SceneObject& Play::At(const std::string& part) {
    const Transform* found = SceneObject::Find("GameRoot/UILayer")->transform->Find(part); // inactive ones, too
    if (!found)
        if (const SceneObject* other = SceneObject::Find(part)) found = other->transform;
    if (!found) throw std::out_of_range("there is no " + part);
    return *found->sceneObject;
}

Vector2 Play::OnScreen(const std::string& part) {
    const auto& rectangle = *At(part).GetComponent<RectTransform>();
    const Vector3 middle = Kestrom::RectTransformExtensions::GetWorldCenter(rectangle);
    const Vector3 point = RectTransformUtility::WorldToScreenPoint(Canvas::Of(rectangle)->GetCamera(), middle);
    return {point.x, point.y};
}

Vector2 Play::OnScreen(const Vector3& point) {
    const Vector3 pixel = Camera::Main()->WorldToScreenPoint(point);
    return {pixel.x, pixel.y};
}

void Play::Tap(const std::string& part) { Tap(OnScreen(part)); }
void Play::Tap(const Vector2& pixel) {
    // The game sees the press in one frame and the release in the next.
    for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
        Input::Touch(0, phase, pixel);
        Frames(1);
    }
}

void Play::Type(const std::string& text) {
    Input::Type(text);
    Frames(1);
}

// A failed assertion leaves only this method, not the test, so a caller that needs the player has
// to check for him again.
void Play::Enter(const std::string& name) {
    const auto& button = *At("Login/Window/Enter").GetComponent<UI::Button>();
    ASSERT_TRUE(Until([&] { return button.IsInteractable(); }));
    Tap("Login/Window/Name");
    // No frame runs until Type has added the name, so the selection, its release and the text
    // reach the game together.
    for (const KeyCode key : {KeyCode::LeftControl, KeyCode::A}) Input::Key(key, true); // the last name goes
    for (const KeyCode key : {KeyCode::LeftControl, KeyCode::A}) Input::Key(key, false);
    Type(name);
    Run("Engine.PlayerPrefs.SetInt('guided', 9)"); // he needs no guide
    Tap("Login/Window/Enter");
    ASSERT_TRUE(Until([] { return At("Hud/Window").IsActiveInHierarchy() && !At("Login/Window").IsActiveInHierarchy(); }));
}

// Stops what moves by itself, so that two runs can give the same picture. Nothing is set back
// afterwards, neither the shared materials nor the scripts.
void Play::HoldStill() {
    for (const Renderer* renderer : FindObjectsOfType<Renderer>())
        for (const auto& material : renderer->GetSharedMaterials()) material->SetFloat("_SwayStrength", 0);
    for (const Animation* animation : FindObjectsOfType<Animation>())
        for (const Ref<AnimationState>& state : animation->GetStates()) state->speed = 0, state->time = 0;
    for (ParticleSystem* smoke : FindObjectsOfType<ParticleSystem>())
        if (smoke->main.loop) smoke->Simulate(15);
    for (Animator* figure : FindObjectsOfType<Animator>())
        for (const auto& [name, state] :
             {std::pair{"1201001(Clone)", "idle"}, {"231000(Clone)", "idle"}, {"horse(Clone)", "stand"}, {"Flag ", "wave"}})
            if (figure->GetName().starts_with(name)) figure->Play(state), figure->speed = 0;
    // The handlers of moves go, so no such message shifts a figure again. The geese lose their
    // Update and are posed at home by number: the third turns 150 degrees and rests, a sixth would
    // stand.
    Run(R"(
        require("game.sky").SetTime(480) -- noon of a dry day
        local net = require "game.net"
        net.on.move:Clear()
        for _, guest in ipairs {"Ada", "Bo", "Cleo", "Dan", "Eve"} do
            net.on.leave:Fire {name = guest}
            Engine.Object.Destroy(Engine.SceneObject.Find(guest)) -- he still dissolves
        end
        local geese = require "game.geese"
        function geese.Update() end
        for i, goose in ipairs(geese.flock) do
            goose.transform:SetPositionAndRotation(goose.home, Quaternion.Euler(0, 50 * i, 0))
            goose.animator:Play(({"stand", "peck", "rest", "walk", "peck"})[i] or "stand", 0, 0.3)
            goose.animator.speed = 0
        end)");
}

void Play::AddPerson(const std::string& coat, const std::string& hat, const Vector2& place, const Vector2& point) {
    // The wait below looks for this name, so two people need different coats: else the first would
    // be found in place of the second.
    const std::string name = "In a " + coat;
    Run(Format(R"(
        StartRoutine(function()
            local person = require "game.figure"("231000", "{0}")
            person:Wear {{"{1}", "{2}"}}
            person:Place({3}, {4})
            person:Face(Vector3.New({5}, 0, {6}))
        end))",
               name, coat, hat, place.x, place.y, point.x, point.y));
    ASSERT_TRUE(Until([&] { return SceneObject::Find(name); }));
}

void Play::Run(const std::string& script) { Client::GameRoot::Instance()->GetLuaState()->Run(script, "test"); }

// Its scripts live from the frame on in which they bring the camera.
bool Play::IsFieldThere() { return SceneObject::Find("GameRoot/CameraFollow(Clone)"); }

void Play::Picture(const std::string& name, const std::source_location& test) {
    ASSERT_TRUE(Until(&IsFieldThere)) << "it comes from the content server";
    HoldStill();
    Frames(10); // fades have ended
    // The sine is 0 every 1.57 seconds. At 30 frames per second its angle moves by 0.067 a frame,
    // less than the 0.1 between the limits, so no pass is skipped.
    ASSERT_TRUE(Until([] { return std::abs(std::sin(2 * Time::GetTime())) < 0.05f; }));
    Frames(1);
    PictureTest::ExpectPicture(name, test);
}

std::vector<std::string> Play::Log(const std::string& start) {
    std::vector<std::string> found;
    for (const Message& message : messages)
        if (message.text.starts_with(start)) found.push_back(message.text);
    return found;
}

// Whatever is not of type Log counts, not just errors in the narrow sense.
std::vector<std::string> Play::Errors() {
    std::vector<std::string> found;
    for (const Message& message : messages)
        if (message.type != LogType::Log) found.push_back(message.text);
    return found;
}

void Play::PrintFigures() {
    if (frameTimes.empty()) return;
    // Loses the order of the frames, whose latest Until reads from the end, so this has to wait
    // until the game is over.
    std::ranges::sort(frameTimes);
    rusage usage;
    // The peak is that of the whole process, so earlier tests in it count, too. Linux gives it in
    // kilobytes.
    getrusage(RUSAGE_SELF, &usage);
    const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
    std::printf("[Play]%s: %zu frames, median %.3f ms, longest %.3f ms, at most %ld MB\n", test->name(), frameTimes.size(),
                frameTimes[frameTimes.size() / 2], frameTimes.back(), usage.ru_maxrss / 1024);

    const std::string report = Profiler::Report();
    const auto lines = Split(report, '\n');
    // Five lines at most, and never the last piece: of 8 pieces 5 are printed, of 3 only 2.
    for (size_t i = 0; i < std::min<size_t>(lines.size() - 1, 5); ++i) // the dearest
        std::printf("[Play]  %.*s\n", static_cast<int>(lines[i].size()), lines[i].data());
}
