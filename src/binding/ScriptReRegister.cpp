/*
 * Gives scripts a ScriptProfile class that opens and closes named profiler sections. The two
 * native functions pass through globals for a moment, until a short script moves them into the
 * class.
 */
#include "binding/ScriptReRegister.h"

#include "binding/Table.h"
#include "core/Profilings.h"

namespace Client {

using SrpEngine::Analyze::ProfilingLevel;
using SrpEngine::Analyze::Profilings;

struct ScriptProfile {};
static void Bind(ClassTable<ScriptProfile>& type) { type.Constructor<>(); }
EXPOSE(ClassTable, ScriptProfile, "ScriptProfile")

static std::vector<std::string> openSections; // scripts end a section without naming it

void ScriptReRegister::Register(Script::State& state) {
    state.SetGlobal(
        "begin_section", +[](const std::string& name) { Profilings::Begin(openSections.emplace_back(name), ProfilingLevel::Level1); });
    state.SetGlobal(
        "end_section", +[] {
            // An end without a begin does nothing.
            if (openSections.empty()) return;
            // Sections nest: after begins of A and B, the first end closes B. The name is needed
            // here, so the pop comes last.
            Profilings::End(openSections.back(), ProfilingLevel::Level1);
            openSections.pop_back();
        });
    state.Run("ScriptProfile.AddProfileBeginSample, ScriptProfile.AddProfileEndSample = begin_section, end_section\n"
              "begin_section, end_section = nil",
              "ScriptReRegister");
}

} // namespace Client
