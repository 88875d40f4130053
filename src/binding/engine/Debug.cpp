#include "engine/platform/Debug.h"
#include "binding/Table.h"
#include "engine/object/text/Format.h"
#include "script/Any.h"

namespace Client {

using Script::Any;

static void Bind(ClassTable<Debug>& type) {
    type.Function("Break", [] {}) // only useful with other debuggers
        .Function("Log", [](const Any& message) { Debug::Log(message.ToString()); })
        .Function("Log", [](const Any& message, Object* context) { Debug::Log(message.ToString(), context); })
        .Function("Assert", [](bool condition) { Debug::Assert(condition); })
        .Function("Assert", [](bool condition, const Any& message) { Debug::Assert(condition, message.ToString()); })
        .Constructor<>()
        .Static("isDebugBuild", &Debug::IsDebugBuild);
}
EXPOSE(ClassTable, Debug, "Engine.Debug")

// Logs a single value, or a format with its values.
static void Log(const Any& first, const std::vector<Any>& rest) {
    const std::vector<FormatArgument> arguments(rest.begin(), rest.end());
    Debug::Log(rest.empty() ? first.ToString() : FormatList(first.ToString(), arguments));
}

struct Debugger;
static void Bind(LibraryTable<Debugger>& type) { type.Function("Log", &Log); }
EXPOSE(LibraryTable, Debugger, "Debugger")

} // namespace Client
