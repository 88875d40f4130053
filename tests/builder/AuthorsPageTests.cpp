/*
 * Builds and plays games made from the examples in the authors' documentation, so that the pages
 * cannot drift away from what the engine does. The examples are cut out of the Markdown, written
 * to a project folder, built into a package and started without display or sound. The tests then
 * touch the screen, run frames and read the log and the scene. Another test checks the links
 * between pages, and the last one delivers a changed game to an installed app from a local server.
 * The paths to the pages are relative, so the tests must run from the root of the source tree.
 */
#include "builder/ProjectFolder.h"
#include "client/Game.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/content/Resources.h"
#include "engine/data/Files.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"
#include "engine/ui/text/Text.h"
#include "render/atmosphere/weather/WeatherSetting.h"
#include "support/ContentServer.h"
#include "support/GameServer.h"
#include "support/StepUntil.h"
#include "support/WebServer.h"

#include <fstream>
#include <regex>
#include <set>

using namespace Engine;

namespace {

struct AuthorsPageTest : ProjectFolder {
    // These are static since Note, which fills them, is a static function given to the message
    // event.
    static inline std::string log, errors;

    AuthorsPageTest() {
        // The link needs an absolute target: a relative one would be looked up from the folder
        // that holds the link.
        std::filesystem::create_directory_symlink(std::filesystem::absolute("content"), folder / "content");
        options.project = folder / "game";
    }
    // Does with the examples what their first lines say: "// assets/props/Crate.prefab" names a file, others add to one.
    void WriteExamples(std::string_view pages) {
        // What follows the last space of the title is the file, so these phrases need only say how
        // the text is used.
        constexpr std::string_view beginning = "at the beginning of ", addition = "at the end of ", object = "among the objects of ";
        // Goes from one opening fence to its closing one. The next search starts 4 characters
        // later, the length of "\n```", or the closing fence would be taken for an opening one.
        for (size_t start = pages.find("\n```"), end; start != pages.npos; start = pages.find("\n```", end + 4)) {
            end = pages.find("\n```", start + 4);
            // Skips the rest of the fence line, which may name a language. The first line inside
            // is the title and the text begins at the second.
            const size_t first = pages.find('\n', start + 1) + 1, second = pages.find('\n', first) + 1;
            const std::string_view text = pages.substr(second, end + 1 - second);
            std::string_view title = pages.substr(first, second - 1 - first);
            // Blocks without such a title are mere illustrations and make no file.
            if (!title.starts_with("// ") && !title.starts_with("-- ") && !title.starts_with("# ")) continue;
            title.remove_prefix(title.find(' ') + 1);
            // A title of a single word has no space: rfind gives npos, adding 1 wraps it to 0, and
            // the whole title is the name.
            const std::string file = "game/" + std::string(title.substr(title.rfind(' ') + 1));
            // Additions read the file as it is by now, so the order of the examples on the pages
            // matters. A plain example replaces the file and keeps its title line, which is a
            // comment there.
            if (title.starts_with(beginning))
                Write(file, std::string(text) + Files::Read(folder / file));
            else if (title.starts_with(addition))
                Write(file, Files::Read(folder / file) + std::string(text));
            else if (title.starts_with(object))
                Change(file, "\"objects\": [\n", "\"objects\": [\n" + std::string(text));
            else
                Write(file, pages.substr(first, end + 1 - first));
        }
    }
    void Change(const std::string& file, const std::string& what, const std::string& by) {
        Write(file, Replace(Files::Read(folder / file), what, by));
    }
    void Build() {
        Client::GameLayers::Name();
        Builder::Build build(options);
        // A failed ASSERT leaves just this function, not the test that called it. Warnings count
        // as failures too, as readers should get none from the examples.
        ASSERT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
        for (const Builder::Mistake& warning : build.mistakes.Warnings()) ADD_FAILURE() << warning.Text();
    }
    void Start(const std::string& app = "out/package", const std::string& setting = "sdk={}") {
        // A test may start the game more than once, and lines of an earlier run would pass for new
        // ones.
        log.clear(), errors.clear();
        // Listens before the game starts, so that messages from its start are caught as well.
        Debug::messageReceived += &Note;
        Time::captureFramerate = 10;
        StartOptions start;
        start.package = folder / app, start.data = folder / "data";
        // The screen is a quarter of 1280 x 720 in each direction, which Touch relies on.
        start.settings = {"display=none", "audio=none", "screen=[320,180]", setting};
        ASSERT_TRUE(Client::Game::Start(start));
    }
    static void End() {
        // The game ends before the listener is taken off, so errors on the way out are noticed
        // too.
        Client::Game::End();
        Time::captureFramerate = 0;
        Debug::messageReceived -= &Note;
        EXPECT_EQ(errors, "");
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    // On a screen of 1280 x 720. The real one is smaller, as it is drawn faster.
    static void Touch(TouchPhase phase, const Vector2& pixel) {
        // The frame that follows lets the game see this phase before the next one is sent.
        Input::Touch(0, phase, pixel / 4);
        Frames(1);
    }
    // Warnings go to the errors like the rest that is not a plain log line, and End expects none
    // of them.
    static void Note(const std::string& text, const std::string&, LogType type) { (type == LogType::Log ? log : errors) += text + "\n"; }
    static bool IsLogged(const char* line) { return log.find(line) != log.npos; }
};

// The first page holds the small game up to the heading "A screen". It is read before the tests
// start, and firstPage must stand first since smallGame is cut from it.
const std::string firstPage = Files::Read("docs/authors.md"), smallGame = firstPage.substr(0, firstPage.find("\n## A screen\n"));
const std::string newVersions = [] {
    const std::string page = Files::Read("docs/authors/line-saving-scenes.md");
    return page.substr(page.find("\n## New versions\n"));
}();

// All but the part that changes how a game begins.
std::string AllPages() {
    std::string pages = firstPage;
    // The section is taken out by its exact text, so the pages must be read the same way in both
    // places.
    for (const auto& path : Files::List("docs/authors", "*.md")) pages += Replace(Files::Read(path), newVersions, "\n");
    return pages;
}

// The names by which links find the parts of a page: "The web's end" is `the-webs-end`.
std::set<std::string> PartsOf(const std::filesystem::path& path) {
    std::set<std::string> parts;
    std::ifstream page(path);
    for (std::string line, name; std::getline(page, line);) {
        if (!line.starts_with("## ")) continue;
        name.clear();
        // Spaces become hyphens and capitals small letters; other signs such as apostrophes are
        // dropped.
        for (const char c : line.substr(3))
            if (c == ' ' || c == '-' || c == '_' || std::isalnum(c)) name += c == ' ' ? '-' : static_cast<char>(std::tolower(c));
        parts.insert(name);
    }
    return parts;
}

TEST(AuthorsPages, LinksLeadSomewhere) {
    std::vector<std::filesystem::path> pages = Files::List("docs/authors", "*.md");
    pages.insert(pages.end(), {"docs/authors.md", "README.md"});
    // The first group is the file and the second the part after "#". For "](#a-screen)" the file
    // is empty, which means the page itself.
    static const std::regex link(R"(\]\(([^)#]*)#?([^)]*)\))");
    for (const auto& page : pages) {
        const std::string text = Files::Read(page);
        for (std::sregex_iterator i(text.begin(), text.end(), link), end; i != end; ++i) {
            const std::string file = (*i)[1], part = (*i)[2];
            // Links are relative to the folder of the page they stand on, not to the working
            // directory.
            const std::filesystem::path target = file.empty() ? page : page.parent_path() / file;
            EXPECT_TRUE(std::filesystem::exists(target)) << page << ": " << i->str();
            EXPECT_TRUE(part.empty() || PartsOf(target).contains(part)) << page << ": " << i->str();
        }
    }
}

TEST_F(AuthorsPageTest, TheFirstFilesMakeAGameWithACleanLog) {
    WriteExamples(smallGame);
    Build();
    Start();
    Frames(3);
    // The crate starts unturned, so a changed rotation shows that the script of the example runs.
    EXPECT_NE(SceneObject::Find("Crate")->transform->GetRotation(), Quaternion());
    End();
}

TEST_F(AuthorsPageTest, AllExamplesMakeAGameThatRuns) {
    WriteExamples(AllPages());
    // The picture is 16 wide and 8 high, as its height follows from the number of pixels.
    WritePicture("game/assets/pictures/icons.png", 16, std::vector<Pixel>(16 * 8, {200, 100, 50, 255}));
    for (const char* name : {"ground", "emoji/smile", "fruit/apple"})
        WritePicture("game/art/" + std::string(name) + ".png", 2, std::vector<Pixel>(4, {100, 100, 100, 255}));
    // What the pages tell authors to copy from the sample.
    const std::pair<const char*, std::vector<const char*>> copies[] = {
        {"assets/audio", {"audio/bell.wav"}},
        {"assets/weather", {"materials/drops.png"}},
        {"assets/Resources/things", {"ui/things"}},
        {"assets/actors", {"actors/monster/goose.glb"}},
        {"assets/props", {"materials/grass.png", "materials/earth.png", "materials/tuft.png", "models/tuft.glb", "effects/mark.png"}},
        {"art", {"materials/hill.png", "materials/hillgrass.png", "materials/hillpath.png", "materials/hilltufts.png"}}};
    for (const auto& [to, files] : copies) {
        // The folder must exist, or copy would make a file of that name. A source that is a folder
        // itself gives the files in it, without its subfolders.
        std::filesystem::create_directories(folder / "game" / to);
        for (const std::filesystem::path file : files) std::filesystem::copy("sample/assets" / file, folder / "game" / to);
    }
    // Port 0 lets the system pick a free one, so tests do not meet on a fixed port. The port
    // chosen is written into the script below.
    const GameServer server({"luajit", folder / "game/server.lua", "0"});
    const WebServer web([](const httplib::Request&, httplib::Response& response) { response.set_content("sunny", "text/plain"); });
    // The scripts are packed by the build, so the addresses of both servers must be put in before
    // it.
    Change("game/assets/Game/Lua/game/line.lua", "7272", server.Port());
    Change("game/assets/Game/Lua/game/news.lua", "http://127.0.0.1:8000/", web.Url());
    Build();
    EXPECT_EQ(Load<Sprite>("pictures", "icons")->name, "shield");

    Start();
    const auto make = [](const char* name) { return Instantiate(Resources::Load<SceneObject>(name)); };
    const Ref<SceneObject> greeting = make("Greeting");
    make("Fighter")->GetComponent<Animator>()->Play("attack");
    EXPECT_TRUE(StepUntil([] { return SceneObject::Find("Slash(Clone)") != nullptr; }, &Frame::Run));
    // Thirty frames are three seconds, time enough for the goose to walk.
    Frames(30);
    EXPECT_GT(SceneObject::Find("Goose(Clone)")->transform->GetPosition().x, -2);
    EXPECT_EQ(greeting->transform->Find("Goose")->GetLocalPosition(), Vector3(2, 0, 5));
    EXPECT_TRUE(greeting->transform->Find("Sun")->sceneObject->IsActiveSelf());

    const auto textOf = [](const char* path) { return SceneObject::Find(path)->GetComponent<UI::Text>()->GetText(); };
    // A tap is a touch that begins and ends at the same place, with a frame for each phase.
    const auto tap = [](const Vector2& pixel) {
        for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) Touch(phase, pixel);
    };
    tap({1140, 70}); // the button
    EXPECT_EQ(textOf("Hud(Clone)/Turns"), "Turns: 1");
    EXPECT_EQ(textOf("Hud(Clone)/List/Container/Row(Clone)"), "Row 1");
    // Pushes the stick 60 pixels to the right and holds it for a few frames; the crate must
    // follow.
    Touch(TouchPhase::Began, {140, 140}); // the stick
    Touch(TouchPhase::Moved, {200, 140});
    Frames(3);
    Touch(TouchPhase::Ended, {200, 140});
    EXPECT_GT(SceneObject::Find("Crate")->transform->GetPosition().x, 0.05f);
    const Ref<SceneObject> hero = SceneObject::Find("Hero(Clone)");
    // Taken before the tap, to measure how far the hero goes because of it.
    const Vector3 place = hero->transform->GetPosition();
    tap({500, 300}); // beside them all
    EXPECT_TRUE(SceneObject::Find("Box(Clone)"));
    // The box lasts at least the frame after the tap and must be gone 3.5 seconds later.
    Frames(35);
    EXPECT_FALSE(SceneObject::Find("Box(Clone)"));
    EXPECT_GT((hero->transform->GetPosition() - place).Magnitude(), 1);
    EXPECT_TRUE(FindObjectOfType<SRPWeatherSystem::WeatherSetting>()->GetWeatherSystem()->enableRain);

    tap({1140, 650}); // the shop opens
    Frames(5);
    tap({640, 500}); // the first ware
    EXPECT_EQ(textOf("Shop(Clone)/Window/Coins"), "You have 5 coins");

    // Answers from the servers arrive at no fixed frame, so this waits for the lines instead of
    // counting frames.
    EXPECT_TRUE(StepUntil([&] { return IsLogged("Ann: Hello") && IsLogged("News: sunny"); }, &Frame::Run));
    EXPECT_TRUE(IsLogged("The crate was hit"));
    // Putting the crate at the door is what leads to the next scene.
    SceneObject::Find("Crate")->transform->SetPosition(SceneObject::Find("Door")->transform->GetPosition());
    EXPECT_TRUE(StepUntil([] { return SceneManager::GetActiveScene().GetName() == "House"; }, &Frame::Run));
    EXPECT_EQ(PlayerPrefs::GetInt("coins"), 1);
    End();
}

TEST_F(AuthorsPageTest, TheSmallGameGetsNewVersions) {
    WriteExamples(smallGame);
    // What the page tells authors to do.
    const std::string scripts = "game/assets/Game/Lua/", startUp = Files::Read(folder / scripts / "lib/startup.lua");
    // The script is cut at this comment: what comes before stays as the start-up, and the rest
    // becomes a script that can be replaced later.
    const size_t game = startUp.find("-- The game itself.");
    Write(scripts + "lib/startup.lua", startUp.substr(0, game));
    Write(scripts + "game/play.lua", startUp.substr(game));
    const std::string scene = "game/assets/scenes/Start.scene";
    // A dot does not match a line break, so each match is one object's line together with the
    // break before it.
    Write(scene, std::regex_replace(Files::Read(folder / scene), std::regex("\n  \\{ \"name\": \"(Loading|GameRoot)\".*"), ""));
    // The page names the files to copy in braces, as in "game/{a,b}". The 6 is the length of
    // "game/{", so the list starts right behind the brace.
    const size_t list = newVersions.find("game/{") + 6;
    for (const std::string_view name : Split(std::string_view(newVersions).substr(list, newVersions.find('}', list) - list), ','))
        std::filesystem::copy(Format("sample/assets/Game/Lua/game/{0}.lua", name), folder / scripts / "game");
    // Comes after the copies, so an example can also add to one of them.
    WriteExamples(newVersions);
    Write("key", std::string(32, 'k'));
    options.signingKey = folder / "key";
    Build();
    // The app is a copy of the first package and stays as it is; the second build changes just the
    // output folder, which the server reads.
    std::filesystem::copy(options.out / "package", folder / "app", std::filesystem::copy_options::recursive);

    const ContentServer server(options.out / "server");
    const auto play = [&](const char* line) {
        Start("app", R"(sdk={"com.kestrom.channel.ChannelAgent":{"getInitUrl":")" + server.Url() + "/init-query.php\"}}");
        // Start has fixed the clock at ten frames a second; here real time must pass while the
        // game waits.
        Time::captureFramerate = 0; // players wait for the server, but not for long
        EXPECT_TRUE(StepUntil([&] { return IsLogged(line); }, &Frame::Run));
        // The height is read before the game ends, as the crate goes with it.
        const float height = SceneObject::Find("Crate")->transform->GetPosition().y;
        Frames(3);
        End();
        return height;
    };
    EXPECT_EQ(play("the game has started"), 0.5f);
    // One change is in a script and one in a scene. The app was not copied again, so both can
    // reach it through the server alone.
    Change(scripts + "game/play.lua", "the game has started", "the second version has started");
    Change(scene, "[0, 0.5, 0]", "[0, 2, 0]");
    Build();
    EXPECT_EQ(play("the second version has started"), 2);
}

} // namespace
