#include "binding/LuaBinder.h"

#include "binding/ModuleTree.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "script/Modules.h"

#include <set>

namespace Client {

namespace {

using Script::Modules;

// What could not be entered, for the log.
struct Missing {
    std::string names;
    int count = 0, all = 0;

    void Note(bool isThere, std::string_view name) {
        ++all;
        if (isThere) return;
        names += (count++ ? ", " : "") + std::string(name);
    }
    void Log(std::string_view what) const {
        if (count) Debug::Log(Format("[LuaBinder]script {0} not built yet: {1} of {2}: {3}", what, count, all, names));
    }
};

// Tables that no row of the tree names: nobody could find them. What the runtime itself offers has its own places, and lists are handed
// over.
[[maybe_unused]] void LogUnreachable(const std::set<std::string, std::less<>>& named) {
    const auto isRuntimes = [](std::string_view name) {
        return name.starts_with("Script.") || name.starts_with("Sys.Collections.Generic.") || name == "Sys.Object" ||
               name == "Engine.Object" || name == "Quaternion" || name == "LayerMask";
    };
    for (const Script::Class* type : Script::Class::All())
        if (!named.contains(type->fullName) && !isRuntimes(type->fullName) && !type->enumeration)
            Debug::LogError("[LuaBinder]no module holds " + type->fullName);
}

} // namespace

void LuaBinder::Bind(Script::State&) {
    const float start = Time::GetRealtimeSinceStartup();
    Missing types, delegates;
    std::set<std::string, std::less<>> named;
    for (const ModuleTree::Row& row : ModuleTree::Rows()) {
        Modules::Open(row.module);
        ModuleTree::Each(row.module, row.classes, [&](std::string_view name, const std::string& fullName) {
            types.Note(Modules::EnterClass(row.module, name, fullName), fullName);
            named.insert(fullName);
        });
        ModuleTree::Each(row.module, row.delegates, [&](std::string_view name, const std::string& fullName) {
            delegates.Note(Modules::EnterDelegate(row.module, name, fullName), fullName);
        });
    }
    ModuleTree::Each("Engine", ModuleTree::OnRequire(), [&](std::string_view name, const std::string& fullName) {
        types.Note(Modules::EnterOnRequire("Engine", name, fullName), fullName);
        named.insert(fullName);
    });
#ifdef ENGINE_DEVELOPMENT
    types.Log("types");
    delegates.Log("delegate types");
    LogUnreachable(named);
#endif
    Debug::Log(Format("Register lua type cost time: {0}", Time::GetRealtimeSinceStartup() - start));
}

} // namespace Client
