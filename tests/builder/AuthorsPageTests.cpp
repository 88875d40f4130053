#include "builder/ProjectFolder.h"
#include "client/Game.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/content/Resources.h"
#include "engine/data/Base64.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

struct AuthorsPageTest : ProjectFolder {
    static inline std::string errors;

    // The first line of an example names its file: "// assets/props/Crate.prefab", "-- assets/Game/Lua/lib/startup.lua".
    void WriteExamples() {
        const std::string page = Files::Read("docs/authors.md");
        for (size_t start = page.find("\n```"), end; start != page.npos; start = page.find("\n```", end + 4)) {
            end = page.find("\n```", start + 4);
            const std::string example = page.substr(page.find('\n', start + 1) + 1, end - page.find('\n', start + 1));
            Write("game/" + example.substr(3, example.find('\n') - 3), example);
        }
    }
    // A bone that is turned in some ways.
    void WriteModel(const std::string& path, const std::vector<std::string>& clips) {
        const float values[] = {0, 1, 0, 0, 0, 1, 0, 1, 0, 0}; // two times, two rotations
        const std::string bytes(reinterpret_cast<const char*>(values), sizeof(values));
        std::string animations;
        for (const std::string& clip : clips)
            animations +=
                (animations.empty() ? "" : ",") + (R"({ "name": ")" + clip) +
                R"(", "samplers": [{ "input": 0, "output": 1 }], "channels": [{ "sampler": 0, "target": { "node": 0, "path": "rotation" } }] })";
        Write(path, R"({ "asset": { "version": "2.0" }, "scenes": [{ "nodes": [0] }], "nodes": [{ "name": "Body" }], "animations": [)" +
                        animations +
                        R"(], "accessors": [{ "bufferView": 0, "componentType": 5126, "count": 2, "type": "SCALAR" },
            { "bufferView": 0, "byteOffset": 8, "componentType": 5126, "count": 2, "type": "VEC4" }],
            "bufferViews": [{ "buffer": 0, "byteLength": 40 }], "buffers": [{ "byteLength": 40, "uri": "data:application/octet-stream;base64,)" +
                        Base64::Encode(bytes) + "\" }] }");
    }
    static void Note(const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log && type != LogType::Warning) errors += text + "\n";
    }
};

TEST_F(AuthorsPageTest, TheExamplesMakeAGameThatRuns) {
    std::filesystem::create_directory_symlink(std::filesystem::absolute("content"), folder / "content");
    options.project = folder / "game";
    WritePicture("game/assets/pictures/icons.png", 16, std::vector<Pixel>(16 * 8, {200, 100, 50, 255}));
    Client::GameLayers::Name();
    for (const char* name : {"art/hill", "art/meadow", "art/cliff", "assets/props/grass", "assets/props/rock"})
        WritePicture("game/" + std::string(name) + ".png", 2, std::vector<Pixel>(4, {100, 100, 100, 255}));
    WriteModel("game/assets/actors/goose.gltf", {"stand", "walk", "flap"});
    WriteExamples();
    ASSERT_TRUE(Build()) << mistakes;
    EXPECT_EQ(Load<Sprite>("pictures", "icons")->name, "shield");

    errors.clear();
    Debug::messageReceived += &Note;
    Time::captureFramerate = 10;
    StartOptions start;
    start.package = options.out / "package", start.data = folder / "data";
    start.settings = {"display=none", "audio=none"};
    ASSERT_TRUE(Client::Game::Start(start));
    const Ref<SceneObject> goose = Instantiate(Resources::Bundle().LoadAsset<SceneObject>("goose"));
    goose->AddComponent<Animator>()->SetController(Resources::Bundle().LoadAsset<RuntimeAnimatorController>("goose").Get());
    const Ref<SceneObject> greeting = Instantiate(Resources::Bundle().LoadAsset<SceneObject>("Greeting"));
    Instantiate(Resources::Bundle().LoadAsset<SceneObject>("Fighter"))->GetComponent<Animator>()->Play("attack");
    for (int i = 0; i < 500 && !SceneObject::Find("Slash(Clone)"); ++i) Frame::Run();
    EXPECT_TRUE(SceneObject::Find("Slash(Clone)"));
    for (int i = 0; i < 30; ++i) Frame::Run();
    EXPECT_NE(SceneObject::Find("Crate")->transform->GetRotation(), Quaternion());
    EXPECT_NE(goose->transform->Find("Body")->GetLocalRotation(), Quaternion());
    EXPECT_EQ(greeting->transform->Find("Goose")->GetLocalPosition(), Vector3(2, 0, 5));
    EXPECT_TRUE(greeting->transform->Find("Sun")->sceneObject->IsActiveSelf());
    Client::Game::End();
    Time::captureFramerate = 0;
    Debug::messageReceived -= &Note;
    EXPECT_EQ(errors, "");
}

} // namespace
