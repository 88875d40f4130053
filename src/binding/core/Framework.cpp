/*
 * Exposes the scheduler, signal handles, layers, hashes, unzipping and text helpers to scripts.
 * Most bindings go straight to native members; lambdas fill in where a call has optional arguments
 * or where a table has no native class of its own.
 */
#include "binding/Table.h"
#include "core/Scheduler.h"
#include "core/Signal.h"
#include "core/files/MD5.h"
#include "core/files/ZipUtils.h"
#include "core/scene/GameLayers.h"
#include "engine/object/Actions.h"
#include "engine/object/text/Text16.h"

namespace Client {

using Kestrom::Scheduler;
using Kestrom::SignalHandle;

static void Bind(ClassTable<Scheduler>& type) {
    // The plus turns the lambda into a plain function pointer. Delay without seconds uses the
    // native default.
    type.Function(
            "Clear", +[] { Scheduler::Clear(); })
        .Function("Delay", [](const Sys::Action<>& task, float seconds) { Scheduler::Delay(task, seconds); })
        .Function("Delay", [](const Sys::Action<>& task) { Scheduler::Delay(task); });
}
EXPOSE(ClassTable, Scheduler)

static void Bind(ClassTable<SignalHandle>& type) { type.Function("Dispose", &SignalHandle::Dispose); }
EXPOSE(ClassTable, SignalHandle)
EXPOSE_DELEGATE("Kestrom.SignalDelegate", Kestrom::SignalDelegate)

static void Bind(LibraryTable<GameLayers>& type) {
    // The values come from the native members instead of being written out again, so scripts and
    // native code cannot disagree about a layer.
    type.Static("Default", &GameLayers::Default)
        .Static("Walkable", &GameLayers::Walkable)
        .Static("Clickable", &GameLayers::Clickable)
        .Static("UI", &GameLayers::UI)
        .Static("NpcModel", &GameLayers::NpcModel)
        .Static("Water", &GameLayers::Water)
        .Static("Road", &GameLayers::Road)
        .Static("UI3D", &GameLayers::UI3D)
        .Static("UI3DTerrain", &GameLayers::UI3DTerrain)
        .Static("UIScene", &GameLayers::UIScene)
        .Static("Safety", &GameLayers::Safety)
        .Static("Invisible", &GameLayers::Invisible);
}
EXPOSE(LibraryTable, GameLayers, "GameLayers")

static void Bind(LibraryTable<MD5>& type) {
    // The lambda fixes GetMD5FromFile to the form that takes a path alone.
    type.Function("GetMD5FromString", &MD5::GetMD5FromString).Function("GetMD5FromFile", [](const std::string& path) {
        return MD5::GetMD5FromFile(path);
    });
}
EXPOSE(LibraryTable, MD5, "MD5")

static void Bind(LibraryTable<MD52>& type) { type.Function("GetMD5", &MD52::GetMD5); }
EXPOSE(LibraryTable, MD52, "MD52")

static void Bind(LibraryTable<ZipUtils>& type) {
    using Text = const std::string&;
    using Action = const Sys::Action<>&;
    // Arguments can be left out from the right only: a call with file and folder reaches the last
    // form, while one with a password must also fill the place of the callback before it. The
    // lambdas are needed because a member pointer loses the default arguments.
    type.Function("UnZip", &ZipUtils::UnZip)
        .Function("UnZip",
                  [](Text file, Text folder, Action complete, Text password) { ZipUtils::UnZip(file, folder, complete, password); })
        .Function("UnZip", [](Text file, Text folder, Action complete) { ZipUtils::UnZip(file, folder, complete); })
        .Function("UnZip", [](Text file, Text folder) { ZipUtils::UnZip(file, folder); });
}
EXPOSE(LibraryTable, ZipUtils, "ZipUtils")

struct StringUtil;
// StringUtil is only a tag for the table; the work is done by Text16. Lua's own length operator
// counts bytes, so its results need not match these for text beyond ASCII, and scripts should not
// mix the two kinds of positions.
static void Bind(LibraryTable<StringUtil>& type) {
    type.Function("GetCharacterCount", [](std::string_view text) { return Text16::Length(text); })
        .Function("LastIndexOf", [](std::string_view text, std::string_view value) { return Text16::LastIndexOf(text, value); });
}
EXPOSE(LibraryTable, StringUtil, "StringUtil")

// Scripts only check whether it exists.
struct LuaConsole;
// The table stays empty because its presence is all that the check needs.
static void Bind(LibraryTable<LuaConsole>&) {}
EXPOSE(LibraryTable, LuaConsole, "LuaConsole")

} // namespace Client
