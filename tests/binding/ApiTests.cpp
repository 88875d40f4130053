/*
 * Compares what the binder exposes with the list in the docs, and checks that classes and
 * delegates lie at the paths that the module tree gives them. The fixture binds a script state and
 * collects the warnings and errors raised meanwhile. Since the bound classes carry no parameter
 * names, the names are carried over from the docs before the two texts are compared. A difference
 * leaves the new text in the build folder.
 */
#include "binding/ApiList.h"
#include "binding/EnumSettings.h"
#include "binding/LuaBinder.h"
#include "binding/ModuleTree.h"
#include "engine/data/Files.h"
#include "engine/platform/Debug.h"
#include "script/ScriptTest.h"

#include <regex>

using Script::Class;

namespace {

// Calls `take` with each line, and with the path of its class.
void EachLine(const std::string& text, auto&& take) {
    std::string owner;
    std::istringstream lines(text);
    // take sits in the loop's last clause, so it runs after the owner is updated, and a class line
    // is passed with its own path. "Engine.Camera: Engine.Behaviour" gives the owner
    // "Engine.Camera".
    for (std::string line; std::getline(lines, line); take(owner, line))
        if (!line.starts_with(' ')) owner = line.substr(0, line.find_first_of(":,"));
}

// Gives the parameters the names that they have in the list. Only people can know them.
std::string WithNames(const std::string& api, const std::string& list) {
    // Matches a name after a bracket or comma: "(x: number, y: number)" becomes "(number,
    // number)". The stripped line, together with its class, is the key to the full one, so equal
    // lines of two classes stay apart. A line without a match is kept unnamed.
    static const std::regex name(R"(([(,] ?)\w+: )");
    std::map<std::string, std::string> named;
    EachLine(list, [&](const std::string& owner, const std::string& line) { named[owner + std::regex_replace(line, name, "$1")] = line; });
    std::string text;
    EachLine(api, [&](const std::string& owner, const std::string& line) {
        const auto known = named.find(owner + line);
        text += (known == named.end() ? line : known->second) + "\n";
    });
    return text;
}

struct ApiTest : ScriptTest {
    static inline std::string errors; // of the binder

    ApiTest() {
        errors.clear();
        // Listens just while binding, so later messages of a test don't count as the binder's. The
        // text is static because Note has no object, and is therefore cleared for each test.
        Engine::Debug::messageReceived += &Note;
        Client::LuaBinder::Bind(*state);
        Engine::Debug::messageReceived -= &Note;
    }
    static void Note(const std::string& text, const std::string&, Engine::LogType type) {
        if (type != Engine::LogType::Log) errors += text + "\n";
    }
};

TEST_F(ApiTest, ScriptsSeeWhatIsListed) {
    EXPECT_EQ(errors, "[LuaBinder]no module holds Waker\n") // which is another test's
        << "src/binding/ModuleTree.cpp says in which module scripts find a class";
    const std::string list = Engine::Files::Read("docs/authors/api.txt");
    // Keeps the heading of the docs up to its first line break. The second one, which makes the
    // blank line, comes from ApiList.
    const std::string found = list.substr(0, list.find("\n\n") + 1) + WithNames(ApiList(), list);
    if (found == list) return;
    std::ofstream("build/api.txt") << found;
    ADD_FAILURE()
        << "docs/authors/api.txt isn't what scripts see. If that is on purpose, name the new parameters in build/api.txt and copy "
           "it there.";
}

TEST_F(ApiTest, ClassesLieWhereScriptsLookForThem) {
    size_t classes = 0, delegates = 0;
    for (const auto& row : Client::ModuleTree::Rows()) {
        Client::ModuleTree::Each(row.module, row.classes, [&](std::string_view name, const std::string& fullName) {
            ++classes;
            const std::string path = (row.module.empty() ? "" : std::string(row.module) + ".") + std::string(name);
            // Entries without a bound class are counted, as the totals below include them, but
            // can't be looked up in Lua.
            if (!Class::Find(fullName)) return;
            EXPECT_TRUE(Get<bool>("type(" + path + ") == 'table' and getmetatable(" + path + ") ~= nil")) << path;
        });
        Client::ModuleTree::Each(row.module, row.delegates, [&](std::string_view name, const std::string& fullName) {
            ++delegates;
            if (!Script::DelegateExposure::Find(fullName)) return;
            const std::string make = std::string(row.module) + "." + std::string(name);
            // Two delegates made from the same function must be equal, and one that also carries a
            // table must differ from them.
            EXPECT_TRUE(Get<bool>(make + "(print) == " + make + "(print) and " + make + "(print, {}) ~= " + make + "(print)")) << make;
        });
    }
    EXPECT_EQ(Client::ModuleTree::Rows().size(), 71u);
    EXPECT_EQ(classes, 390u);
    EXPECT_EQ(delegates, 175u + 34) << "34 have a second spelling";
    EXPECT_EQ(Client::EnumSettings::Entries().size(), 178u);
    EXPECT_EQ(Client::EnumSettings::KeyOf("Engine.LogType") + 3, 40003);
    EXPECT_EQ(Client::EnumSettings::TypeOf(2460016), "GroundType");
}

} // namespace
