/*
 * Builds a small project in a folder of its own, runs the game from the built package and gives
 * tests what was logged meanwhile. The constructor writes default files, which a test may
 * overwrite until Start() builds them; Frames() and Until() then play the game step by step.
 * Receive() appends each message to one list. Notes() and Errors() walk that list with a position
 * of their own, so reading one uses up nothing of the other, while Log() searches from the
 * beginning. List and positions outlive a single test, so the constructor resets them.
 */
#include "core/host/GameTest.h"

#include "client/Game.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "script/State.h"
#include "support/StepUntil.h"

using namespace Engine;
using Client::GameRoot;

namespace {

struct Message {
    std::string text;
    LogType type;
};
std::vector<Message> messages;
size_t notesRead = 0, errorsRead = 0;

void Receive(const std::string& text, const std::string&, LogType type) { messages.push_back({text, type}); }

} // namespace

GameTest::GameTest() {
    Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["content", "assets"],
        "scenes": ["Start.scene"], "enciphered": ["AssetBundle/LuaAssetBundle/*"] })");
    std::filesystem::create_directory(folder / "content");
    // The source path is relative to the working directory. Without options, copy takes the files
    // directly in the folder but not its subfolders.
    std::filesystem::copy("content/lua", folder / "content/lua");
    Write("assets/Start.scene", R"({ "objects": [{ "name": "Loading" },
        { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }] }] })");
    WriteScript("lib/startup.lua", "function GameUpdate() end  function GameLateUpdate() end");
    options.signingKey = folder / "private";
    messages.clear();
    notesRead = errorsRead = 0;
}

void GameTest::WriteStartUp(const std::string& text) {
    WriteScript("lib/startup.lua", "function note(...) print_log('> ' .. table.concat({...}, ' ')) end\n" + text);
}

void GameTest::Start() {
    ASSERT_TRUE(Build()) << mistakes;
    StartOptions start;
    start.package = options.out / "package";
    start.data = data;
    start.settings = settings;
    // Set after the build, so End() does not end a game that was never started.
    isRunning = true;
    Debug::messageReceived += &Receive;
    Time::captureFramerate = 10;
    EXPECT_TRUE(Client::Game::Start(start));
}

void GameTest::End() {
    // The exchange lets End() run twice, as when a test calls it and the destructor follows.
    // Listening stops last, so messages logged while the game ends still reach Errors().
    if (std::exchange(isRunning, false)) Client::Game::End();
    Debug::messageReceived -= &Receive;
    Time::captureFramerate = 0;
}

void GameTest::Frames(int count) {
    for (int i = 0; i < count; ++i) Frame::Run();
}

bool GameTest::Until(const std::function<bool()>& condition) { return StepUntil(condition, &Frame::Run); }

void GameTest::Run(const std::string& script) const { GameRoot::Instance()->GetLuaState()->Run(script, "test"); }

std::string GameTest::Notes() {
    std::string notes;
    for (; notesRead < messages.size(); ++notesRead)
        if (const std::string& text = messages[notesRead].text; text.starts_with("> "))
            notes += (notes.empty() ? "" : " ") + text.substr(2);
    return notes;
}

std::vector<std::string> GameTest::Errors() {
    std::vector<std::string> errors;
    for (; errorsRead < messages.size(); ++errorsRead) {
        const auto& [text, type] = messages[errorsRead];
        // Warnings count as errors here, because whatever is not a plain Log is taken.
        if (type != LogType::Log && !text.starts_with("[Script]there is no function")) errors.push_back(text);
    }
    return errors;
}

std::vector<std::string> GameTest::Log(const std::string& start) {
    std::vector<std::string> found;
    for (const Message& message : messages)
        if (message.text.starts_with(start)) found.push_back(message.text);
    return found;
}

void GameTest::Download() {
    // The build goes to another folder, so the package of the running game stays as it is.
    const auto out = std::exchange(options.out, folder / "newer");
    const auto cipher = std::exchange(options.cipherKey, {}); // what the server hands out is plain
    ASSERT_TRUE(Build()) << mistakes;
    std::filesystem::create_directories(data / "BundleCache");
    std::filesystem::copy(options.out / "package/AssetBundle/LuaAssetBundle", data / "BundleCache/LuaAssetBundle",
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    options.out = out, options.cipherKey = cipher;
}

std::filesystem::path GameTest::Downloaded(const std::string& start) const {
    const std::filesystem::path cache = data / "BundleCache/LuaAssetBundle";
    for (const auto& file : Files::List(cache, "*", true))
        if (file.lexically_relative(cache).string().starts_with(start)) return file;
    return {};
}
