#include "builder/ProjectFolder.h"
#include "client/Game.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

struct AuthorsPageTest : ProjectFolder {
    static inline std::string errors;

    // Examples begin with a line like "```json assets/props/Crate.prefab".
    void WriteExamples() {
        const std::string page = Files::Read("docs/authors.md");
        std::string path, text;
        for (const std::string_view line : Split(page, '\n')) {
            const bool isEdge = line.starts_with("```");
            if (isEdge && path.empty())
                path = line.substr(std::min(line.find(' ') + 1, line.size()));
            else if (isEdge)
                Write("game/" + std::exchange(path, ""), std::exchange(text, ""));
            else if (!path.empty())
                text.append(line) += '\n';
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
