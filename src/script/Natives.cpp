#include "engine/object/maths/LayerMask.h"
#include "engine/object/maths/Quaternion.h"
#include "script/ClassTable.h"

// Native parts of the base scripts with the same names.

namespace Script {

using Engine::LayerMask;
using Engine::Maths;
using Engine::Quaternion;
using Engine::Vector3;

static void Bind(LibraryTable<Quaternion>& type) {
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

static void Bind(LibraryTable<LayerMask>& type) {
    type.Function("NameToLayer", &LayerMask::NameToLayer).Function("LayerToName", &LayerMask::LayerToName);
}
EXPOSE(LibraryTable, LayerMask, "LayerMask")

} // namespace Script
