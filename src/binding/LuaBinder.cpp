/*
 * Fills a new script state with the classes and delegates that ModuleTree names. Bind first gives
 * the state a way to weigh objects, then opens the module of each row and enters its classes and
 * delegates, and last enters the Engine classes that wait for a require. Names that can't be
 * entered are logged and skipped, so binding goes on. Development builds also check the other way
 * round and report registered classes that no row names.
 */
#include "binding/LuaBinder.h"

#include "binding/ModuleTree.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/web/WWW.h"
#include "script/Modules.h"

#include <set>

namespace Client {

namespace {

using Script::Modules;

// Only logs, so one name without a registered type doesn't keep the following names from being
// entered.
void Check(bool isThere, std::string_view name) {
    if (!isThere) Debug::LogError("[LuaBinder]there is no " + std::string(name));
}

// Logs tables that no row of the tree names, as scripts can't find them. Types of the runtime itself are found elsewhere, and lists are
// only passed to scripts.
[[maybe_unused]] void LogUnreachable(const std::set<std::string, std::less<>>& named) {
    // Exempts names that are expected to be in no row, which would otherwise be reported on each
    // start of a development build.
    const auto isRuntimes = [](std::string_view name) {
        return name.starts_with("Script.") || name.starts_with("Sys.Collections.Generic.") || name == "Sys.Object" ||
               name == "Engine.Object" || name == "Quaternion" || name == "LayerMask";
    };
    // Goes over the registered classes, not the rows, and so finds what the checks in Bind can't:
    // a class that was exposed but never listed.
    for (const Script::Class* type : Script::Class::All())
        if (!named.contains(type->fullName) && !isRuntimes(type->fullName)) Debug::LogError("[LuaBinder]no module holds " + type->fullName);
}

// Roughly what is freed with an object that only scripts hold, in bytes.
size_t WeightOf(Sys::Object& object) {
    // Counts four bytes a pixel whatever the format, without mipmaps: 1024 x 1024 gives 4194304.
    // Starting with a size_t keeps the whole product in that type, so large textures don't
    // overflow an int.
    if (const auto* texture = Cast<Texture>(&object)) return size_t{4} * texture->width * texture->height;
    if (const auto* array = Cast<Script::Array>(&object)) return array->GetSize();
    if (const auto* mesh = Cast<Mesh>(&object)) return mesh->MemorySize();
    // A streamed clip counts the bytes it holds, any other two bytes per sample and channel: 44100
    // samples in 2 channels give 176400.
    if (const auto* clip = Cast<AudioClip>(&object))
        return clip->IsStreamed() ? clip->GetBytes().size() : size_t{2} * clip->samples * clip->channels;
    // A request may have no download handler, and then weighs nothing.
    if (const auto* request = Cast<Networking::WebRequest>(&object))
        return request->downloadHandler ? request->downloadHandler->GetData().size() : 0;
    if (const auto* www = Cast<WWW>(&object)) return www->GetBytes().size();
    // Objects of other types add no weight of their own.
    return 0;
}

} // namespace

// Enters everything in the order of the rows, in which an outer module stands before those nested
// in it.
void LuaBinder::Bind(Script::State& state) {
    state.SetWeightOf(&WeightOf);
    const float start = Time::GetRealtimeSinceStartup();
    std::set<std::string, std::less<>> named;
    for (const ModuleTree::Row& row : ModuleTree::Rows()) {
        // Done even for rows with two empty lists, such as Sys.Collections, so that those modules
        // are opened too.
        Modules::Open(row.module);
        ModuleTree::Each(row.module, row.classes, [&](std::string_view name, const std::string& fullName) {
            Check(Modules::EnterClass(row.module, name, fullName), fullName);
            // Noted even if entering failed, as the set records what the rows name. Delegates are
            // not noted, because LogUnreachable looks at classes only.
            named.insert(fullName);
        });
        ModuleTree::Each(row.module, row.delegates, [&](std::string_view name, const std::string& fullName) {
            Check(Modules::EnterDelegate(row.module, name, fullName), fullName);
        });
    }
    // These names belong to the Engine module but are entered separately from its row. They are
    // noted as well, or LogUnreachable would report them as held by no module.
    ModuleTree::Each("Engine", ModuleTree::OnRequire(), [&](std::string_view name, const std::string& fullName) {
        Check(Modules::EnterOnRequire("Engine", name, fullName), fullName);
        named.insert(fullName);
    });
#ifdef ENGINE_DEVELOPMENT
    // Must come after both loops, since a class not yet noted would be reported.
    LogUnreachable(named);
#endif
    // In development builds the time includes the search for unreachable classes.
    Debug::Log(Format("Register lua type cost time: {0}", Time::GetRealtimeSinceStartup() - start));
}

} // namespace Client
