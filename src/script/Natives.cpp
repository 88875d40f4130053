/*
 * Exposes rotation functions and layer lookups to scripts as two library tables. The Bind
 * functions list the entries, and EXPOSE names the table that holds them. Lambdas wrap engine
 * functions where a script needs another signature.
 */
#include "engine/object/maths/LayerMask.h"
#include "engine/object/maths/Quaternion.h"
#include "script/Any.h"
#include "script/ClassTable.h"
#include "script/Lua.h"

// Native parts of the base scripts with the same names.

namespace Script {

using Engine::LayerMask;
using Engine::Maths;
using Engine::Quaternion;
using Engine::Vector3;

static void Bind(LibraryTable<Quaternion>& type) {
    // Euler has two overloads, given by explicit signatures because its address alone would be
    // ambiguous. The number of arguments, three or one, tells them apart.
    type.Plain()
        .Function<Quaternion(float, float, float)>("Euler", &Quaternion::Euler)
        .Function<Quaternion(const Vector3&)>("Euler", &Quaternion::Euler)
        .Function("AngleAxis", &Quaternion::AngleAxis)
        .Function("LookRotation", &Quaternion::LookRotation)
        .Function("LookRotation", [](const Vector3& forward) { return Quaternion::LookRotation(forward); })
        .Function("FromToRotation", &Quaternion::FromToRotation)
        .Function(
            "EulerAngles", +[](Quaternion rotation) { return rotation.EulerAngles(); })
        .Function(
            "Angle", +[](Quaternion a, Quaternion b) { return Maths::Angle(a, b); })
        .Function(
            "Lerp", +[](Quaternion a, Quaternion b, float t) { return Maths::Lerp(a, b, t); })
        .Function(
            "Slerp", +[](Quaternion a, Quaternion b, float t) { return Maths::Slerp(a, b, t); });
}
EXPOSE(LibraryTable, Quaternion, "Quaternion")

static int32_t GetMask(const std::vector<Printed>& names) {
    // Bits are joined with "or": two names with bits 1 and 8 give 9, a repeated name changes
    // nothing, and no names give 0.
    int32_t mask = 0;
    for (const Printed& name : names) {
        const int layer = LayerMask::NameToLayer(name.text);
        // This function gets no Lua state, so it uses `running`, which the call from the script
        // has set. The warning doesn't end the loop.
        if (layer < 0) WarnHere(running, "there is no layer \"" + name.text + "\"");
        mask |= LayerMask::Bit(layer);
    }
    return mask;
}

// Not marked as plain, unlike the rotations: these functions handle text, for which plain calls
// have no form.
static void Bind(LibraryTable<LayerMask>& type) {
    type.Function("GetMask", &GetMask).Function("NameToLayer", &LayerMask::NameToLayer).Function("LayerToName", &LayerMask::LayerToName);
}
EXPOSE(LibraryTable, LayerMask, "LayerMask")

} // namespace Script
