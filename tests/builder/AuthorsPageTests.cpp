#include "builder/ProjectFolder.h"
#include "client/Game.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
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
    static void Note(const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log && type != LogType::Warning) errors += text + "\n";
    }
};

TEST_F(AuthorsPageTest, TheExamplesMakeAGameThatRuns) {
    std::filesystem::create_directory_symlink(std::filesystem::absolute("content"), folder / "content");
    options.project = folder / "game";
    WritePicture("game/assets/pictures/icons.png", 16, std::vector<Pixel>(16 * 8, {200, 100, 50, 255}));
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
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_NE(SceneObject::Find("Crate")->transform->GetRotation(), Quaternion());
    Client::Game::End();
    Time::captureFramerate = 0;
    Debug::messageReceived -= &Note;
    EXPECT_EQ(errors, "");
}

} // namespace
