#include "binding/EnumSettings.h"
#include "binding/LuaBinder.h"
#include "binding/ModuleTree.h"
#include "engine/object/Type.h"
#include "script/ScriptTest.h"

#include <set>

// ScriptApi.txt lists all that scripts see.

using Script::Class;
using Script::Role;

namespace {

using Names = std::set<std::string>;

struct Api {
    std::vector<std::string> order;
    std::map<std::string, Names> members; // by path
};

std::vector<std::string> Words(const std::string& line) {
    std::istringstream words(line);
    return {std::istream_iterator<std::string>(words), {}};
}

Api Wanted() {
    Api api;
    std::ifstream file("tests/binding/ScriptApi.txt");
    for (std::string line; std::getline(file, line);) {
        if (line[0] != ' ') {
            api.order.push_back(line);
            api.members[line];
            continue;
        }
        const auto words = Words(line);
        const bool isStatic = words[0] == "statics:";
        for (size_t i = 1; i < words.size(); ++i) api.members[api.order.back()].insert((isStatic ? "static " : "") + words[i]);
    }
    return api;
}

// The members of a table in the form of the list.
Names MembersOf(const Class& type) {
    Names names;
    std::map<std::string, std::string> variables;
    for (const Script::Member* member : type.members) {
        const bool isStatic = member->role == Role::StaticGet || member->role == Role::StaticSet;
        const bool isVariable = isStatic || member->role == Role::Get || member->role == Role::Set;
        if (!isVariable)
            names.insert(member->name);
        else if (member->call == &Script::PushEvent)
            variables[(isStatic ? "static " : "") + std::string(member->name)] = "event";
        else if (auto& access = variables[(isStatic ? "static " : "") + std::string(member->name)]; access != "event")
            access += member->role == Role::Get || member->role == Role::StaticGet ? "r" : "w";
    }
    for (const auto& [name, access] : variables) names.insert(name + ":" + access);
    for (const auto& [name, number] : type.constants)
        names.insert(type.form == Class::Form::Enumeration ? name + ("=" + std::to_string(static_cast<int>(number)))
                                                           : "static " + std::string(name) + ":constant");
    for (const auto& [name, delegate] : type.delegates) names.insert(name);
    if (type.hasEquality || (type.type && type.type->Is(Engine::Object::StaticType()))) names.insert("__eq");
    return names;
}

std::map<std::string, std::string> FullNames() {
    std::map<std::string, std::string> names;
    const auto add = [&](std::string_view module) {
        return [&names, module](std::string_view name, const std::string& fullName) {
            names[(module.empty() ? "" : std::string(module) + ".") + std::string(name)] = fullName;
        };
    };
    for (const auto& row : Client::ModuleTree::Rows()) Client::ModuleTree::Each(row.module, row.classes, add(row.module));
    Client::ModuleTree::Each("Engine", Client::ModuleTree::OnRequire(), add("Engine"));
    return names;
}

struct ApiTest : ScriptTest {
    ApiTest() { Client::LuaBinder::Bind(*state); }
};

TEST_F(ApiTest, ScriptsSeeWhatIsListed) {
    const Api wanted = Wanted();
    const auto fullNames = FullNames();
    for (const std::string& path : wanted.order) {
        const Class* type = Class::Find(fullNames.at(path));
        ASSERT_TRUE(type) << path;
        const Names& listed = wanted.members.at(path);
        Names found = MembersOf(*type);
        if (type->form == Class::Form::Struct) found.insert("__eq"); // all structs have it
        for (const std::string& name : listed) EXPECT_TRUE(found.contains(name)) << path << " lacks " << name;
        for (const std::string& name : found)
            EXPECT_TRUE(listed.contains(name) || (name == "__eq" && type->form == Class::Form::Struct))
                << path << " has " << name << ", which is not listed";
    }
}

TEST_F(ApiTest, ClassesLieWhereScriptsLookForThem) {
    size_t classes = 0, delegates = 0;
    for (const auto& row : Client::ModuleTree::Rows()) {
        Client::ModuleTree::Each(row.module, row.classes, [&](std::string_view name, const std::string& fullName) {
            ++classes;
            const std::string path = (row.module.empty() ? "" : std::string(row.module) + ".") + std::string(name);
            if (!Class::Find(fullName)) return;
            EXPECT_TRUE(Get<bool>("type(" + path + ") == 'table' and getmetatable(" + path + ") ~= nil")) << path;
        });
        Client::ModuleTree::Each(row.module, row.delegates, [&](std::string_view name, const std::string& fullName) {
            ++delegates;
            if (!Script::DelegateExposure::Find(fullName)) return;
            const std::string make = std::string(row.module) + "." + std::string(name);
            EXPECT_TRUE(Get<bool>(make + "(print) == " + make + "(print) and " + make + "(print, {}) ~= " + make + "(print)")) << make;
        });
    }
    EXPECT_EQ(Client::ModuleTree::Rows().size(), 70u);
    EXPECT_EQ(classes, 384u);
    EXPECT_EQ(delegates, 175u + 34) << "34 have a second spelling";
    EXPECT_EQ(Client::EnumSettings::Entries().size(), 178u);
    EXPECT_EQ(Client::EnumSettings::KeyOf("Engine.LogType") + 3, 40003);
    EXPECT_EQ(Client::EnumSettings::TypeOf(2460016), "GroundType");
}

} // namespace
