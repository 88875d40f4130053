/*
 * Joins the values of a script's log call into one text and passes it to the client's log.
 * `FormatCPrint` does the joining, and `FormatPrint` may wrap the result with the caller, the
 * traceback and the scene. The switch and the scene names are read at each call, so a change shows
 * in the next message.
 */
#include "core/host/scripts/PrintFunctions.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "script/Any.h"
#include "script/State.h"

namespace Client {

namespace {

using Values = std::vector<Script::Printed>;

std::string FormatCPrint(const Values& values) {
    std::string text;
    for (const Script::Printed& value : values) {
        // Comparing addresses finds the first value, so the gap stands only between values.
        // Without values the text is empty.
        if (&value != &values.front()) text += "    ";
        text += value.text;
    }
    return text;
}

std::string FormatPrint(const Values& values) {
    if (!PrintFunctions::printTraceback) return FormatCPrint(values);
    const Script::State& state = *Script::State::Main();
    const Script::Caller caller = state.Where(1);
    // A source without a dot, such as "lib/startup", is shown as "lib/startup.lua".
    const char* ending = caller.source.find('.') == caller.source.npos ? ".lua" : "";
    return Format("[{0}{1}:{2}]:{3}\n{4}\n\t场景：{5}_{6}_{7}\n", caller.source, ending, caller.line, FormatCPrint(values),
                  state.Traceback(), PrintFunctions::engineSceneName, PrintFunctions::logicSceneName, PrintFunctions::logicSceneID);
}

void PrintLog(const Values& values) { Debug::Log(FormatPrint(values)); }

} // namespace

void PrintFunctions::AddTo(Script::State& state) {
    state.SetGlobal("print", &PrintLog);
    state.SetGlobal("print_log", &PrintLog);
    state.SetGlobal(
        "print_warning", +[](const Values& values) { Debug::LogWarning(FormatPrint(values)); });
    state.SetGlobal(
        "print_error", +[](const Values& values) { Debug::LogError(FormatPrint(values)); });
    state.SetGlobal(
        "c_print", +[](const Values& values) { Debug::Log(FormatCPrint(values)); });
}

} // namespace Client
