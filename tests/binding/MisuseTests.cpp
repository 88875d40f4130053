/*
 * Calls nearly everything that is bound for scripts, with poor and with fitting arguments, and
 * asks that the process survives. UseAll makes an object of a class and passes its members to Use,
 * which writes Lua statements with arguments from Value and hands them to Try. The Lua table made
 * keeps one object for each type name, so that later calls can pass it as an argument. The test
 * runs this for four rounds in a child process, whose exit code is the verdict.
 */
#include "binding/LuaBinder.h"
#include "binding/ModuleTree.h"
#include "engine/object/Type.h"
#include "engine/scene/Component.h"
#include "engine/scene/Frame.h"
#include "script/ScriptTest.h"

#include <iostream>
#include <set>

// Mistakes of scripts are errors of theirs, in words that scripts know, and never end the game.

using Script::Class;
using Script::Kind;
using Script::Member;
using Script::Role;

namespace {

// These reach files, preferences or the web, or end the program.
const std::set<std::string, std::less<>> leftOut = {
    "CommonUtils",     "DownloadBufferMgr",  "DownloadHandlerBundle", "EncryptMgr",
    "Engine.Debug",    "Engine.Application", "Engine.PlayerPrefs",    "GameRoot",
    "ImageTool",       "RuntimeAssetHelper", "RuntimeGUIMgr",         "Kestrom.Singleton_RuntimeGUIMgr",
    "StreamingAssets", "Sys.IO.Directory",   "Sys.IO.File",           "UtilClient",
    "WriteHandle",     "ZipUtils",
};

// Nothing stands for nil, zero or empty values, Odd for negative or non-finite ones, Fitting for
// plausible ones. Kinds that have no such variants give the same text for several tastes.
enum class Taste { Nothing, Odd, Fitting };

struct MisuseTest : ScriptTest {
    MisuseTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        Engine::Frame::Clear();
        Engine::Frame::AddSceneSteps();
        // pcall swallows ordinary errors, as those are the proper answer to misuse. A message that
        // contains ::_ holds an internal C++ name that means nothing to scripts, so it ends the
        // process with 1 and fails the test.
        Run("made = {} function try(action) local _, text = pcall(action) "
            "if type(text) == 'string' and text:find('::_', 1, true) then os.exit(1) end end");
        for (const Engine::Type* type : Engine::Type::All()) { // scripts get some, but cannot make them
            // Components need a scene object to sit on, so UseAll adds them later with
            // AddComponent.
            if (type->Is(Engine::Component::StaticType())) continue;
            state->SetGlobal("one", type->Create());
            Run("made['" + std::string(type->fullName) + "'] = one");
        }
    }

    // Gives Lua source text, not a value, for one argument. Objects and structs are looked up in
    // made by full name, so they come out as nil as long as nothing of that name has been made.
    static std::string Value(const Script::Parameter& wanted, Taste taste) {
        const bool isFitting = taste == Taste::Fitting;
        switch (wanted.kind) {
        case Kind::Bool: return isFitting ? "true" : "false";
        case Kind::Number: return isFitting ? "3" : taste == Taste::Odd ? "-1" : "0";
        case Kind::Text: return isFitting ? "'abc'" : "''";
        case Kind::Vector2: return "Vector2.New(1, 2)";
        // 0/0 is not a number and 1/0 is infinite in Lua; both get past a plain type check.
        case Kind::Vector3: return taste == Taste::Odd ? "Vector3.New(0/0, 1/0, 3)" : "Vector3.New(1, 2, 3)";
        case Kind::Vector4: return "Vector4.New(1, 2, 3, 4)";
        case Kind::Quaternion: return "Quaternion.New(0, 0, 0, 1)";
        case Kind::Color: return "Color.New(1, 0, 0, 1)";
        case Kind::Ray: return "Ray.New(Vector3.New(0, 0, 1), Vector3.New(0, 0, 0))";
        case Kind::LayerMask: return "LayerMask.New(1)";
        case Kind::Int64: return "int64(3)";
        case Kind::Enumeration:
            // -1 serves both tastes other than Fitting, so conversion from a number outside the
            // usual values is tried as well.
            return !wanted.enumeration ? "nil" : wanted.enumeration().fullName + ".IntToEnum(" + (isFitting ? "1" : "-1") + ")";
        case Kind::Type: return "typeof(Engine.Camera)";
        case Kind::Any: return isFitting ? "1" : "nil";
        case Kind::Array: return isFitting ? "{}" : "nil";
        case Kind::Table: return "{}";
        case Kind::Function: return "print";
        case Kind::Delegate: return isFitting ? "function() return 1 end" : "nil";
        // A fitting optional is a fitting value of the type it wraps, hence the recursion.
        case Kind::Optional: return isFitting ? Value(*wanted.element, taste) : "nil";
        case Kind::Struct: return "made['" + wanted.value->Name() + "']";
        case Kind::Object: return isFitting && wanted.type ? "made['" + std::string(wanted.type().fullName) + "']" : "nil";
        default: return "nil";
        }
    }
    void Try(const std::string& statement) {
        // Has to be written before the statement runs, or a crash would leave no trace of its
        // cause.
        std::cerr << statement << "\n"; // the last one has crashed
        Run("try(function() " + statement + " end)");
    }
    void Use(const std::string& path, const Member& member) {
        // Members with an object go through the global it, with a colon for functions so that the
        // object is passed along; the others go through the class path with a dot.
        const std::string name =
            (member.hasObject ? "it" : path) + (member.hasObject && member.role == Role::Function ? ":" : ".") + member.name;
        if (member.role == Role::Get || member.role == Role::StaticGet) return Try("tostring(" + name + ")");
        for (const Taste taste : {Taste::Nothing, Taste::Odd, Taste::Fitting}) {
            if (member.role == Role::Indexer) {
                // Arguments count from 1 in parameters. For an indexer 1 is the key and 2 the
                // value to write, so a count of 1 means a read.
                const std::string place = "it[" + Value(member.parameters[1], taste) + "]";
                Try(member.count == 1 ? "tostring(" + place + ")" : place + " = " + Value(member.parameters[2], taste));
                continue;
            }
            std::string arguments;
            // For a function that takes a number and a bool this gives "0, false", then "-1,
            // false", then "3, true". Without parameters the text stays empty and the call is
            // simply repeated.
            for (int i = 1; i <= member.count; ++i) arguments += (i > 1 ? ", " : "") + Value(member.parameters[i], taste);
            const bool isVariable = member.role == Role::Set || member.role == Role::StaticSet;
            Try(isVariable ? name + " = " + arguments : name + "(" + arguments + ")");
        }
    }
    void UseAll(const std::string& path, const Class& type, bool isOnScreen) {
        // type.type is null for bound classes that are not engine types; those are made with New
        // and go by their own fullName.
        const bool isComponent = type.type && type.type->Is(Engine::Component::StaticType());
        const std::string fullName = type.type ? std::string(type.type->fullName) : type.fullName;
        // Cleared first, so that a class that cannot be made doesn't get the object of the class
        // before it.
        Run("it = nil");
        Run("object = Engine.SceneObject.New('it')");
        if (isOnScreen) Run("object:AddComponent(typeof(Engine.RectTransform)) object.transform:SetParent(screen.transform)");
        Try(isComponent ? "it = object:AddComponent(typeof(" + path + "))" : "it = " + path + ".New()");
        // A new object replaces the remembered one. If making it failed, the remembered one is
        // used instead; if there is none, it stays nil and calls on it end as caught errors.
        Run("made['" + fullName + "'] = it or made['" + fullName + "'] it = made['" + fullName + "']");
        // Each entry heads a chain of members linked by next, so the inner loop is needed to reach
        // those behind the first.
        for (const Member* first : type.members)
            for (const Member* member = first; member; member = member->next)
                if (member->name[0] != '_') Use(path, *member);
        // Odd values may do their harm only when the object is next updated, so a few frames run
        // before the next class.
        for (int i = 0; i < 3; ++i) Engine::Frame::Run();
    }
};

// In a process of its own, as it leaves everything in a mess.
TEST_F(MisuseTest, NothingThatScriptsCallCrashes) {
    // In this style the child starts the program afresh and runs the test up to EXPECT_EXIT, so
    // the fixture is built there too.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto useEverything = [this] {
        int round = 0;
        const auto in = [&](std::string_view module) {
            // module is copied because it is a parameter of the outer lambda, gone by the time the
            // inner one is called. round is taken by reference, so its current value counts.
            return [&, module](std::string_view name, const std::string& fullName) {
                const std::string path = (module.empty() ? "" : std::string(module) + ".") + std::string(name);
                const Class* type = Class::Find(fullName);
                // leftOut holds full script paths: module Sys.IO and name File make Sys.IO.File,
                // which is skipped. The first round works off screen, the later ones under the
                // canvas.
                if (type && !leftOut.contains(path)) UseAll(path, *type, round > 0);
            };
        };
        // These modules load on require, so their names are split at the spaces and required
        // before the rounds visit them as part of Engine.
        Run("for name in ('" + std::string(Client::ModuleTree::OnRequire()) + "'):gmatch('%S+') do require('Engine.' .. name) end");
        Run("screen = Engine.SceneObject.New('screen') screen:AddComponent(typeof(Engine.Canvas))");
        for (; round < 4; ++round) { // from the second on there is an object of each class, at last a destroyed one
            // Destroying the sceneObject takes a component's owner along. The dead objects stay in
            // made as arguments until UseAll makes a new one of their class.
            if (round == 2) Run("for _, one in pairs(made) do try(function() Engine.Object.Destroy(one.sceneObject or one) end) end");
            for (const auto& row : Client::ModuleTree::Rows()) Client::ModuleTree::Each(row.module, row.classes, in(row.module));
            Client::ModuleTree::Each("Engine", Client::ModuleTree::OnRequire(), in("Engine"));
        }
        // Leaves at once, without running destructors on the wrecked state. Reaching this line
        // gives the 0 that the test waits for; a crash or the exit in try does not.
        std::_Exit(0);
    };
    EXPECT_EXIT(useEverything(), testing::ExitedWithCode(0), "");
}

} // namespace
