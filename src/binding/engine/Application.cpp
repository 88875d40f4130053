#include "binding/Table.h"
#include "engine/object/Limits.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/ScriptableObject.h"
#include "script/Any.h"

namespace Client {

static void Bind(LibraryTable<Time>& type) {
    type.Plain()
        .Static("time", &Time::GetTime)
        .Static("timeSinceLevelLoad", &Time::GetTimeSinceLevelLoad)
        .Static("deltaTime", &Time::GetDeltaTime)
        .Static("fixedTime", &Time::GetFixedTime)
        .Static("unscaledTime", &Time::GetUnscaledTime)
        .Static("unscaledDeltaTime", &Time::GetUnscaledDeltaTime)
        .Static(
            "fixedDeltaTime", [] { return Time::fixedDeltaTime; },
            [](double step) { Time::fixedDeltaTime = InLimits(0.0001, 10, step, "fixedDeltaTime"); })
        .Static(
            "maximumDeltaTime", [] { return Time::maximumDeltaTime; },
            [](double step) { Time::maximumDeltaTime = InLimits(0, 10, step, "maximumDeltaTime"); })
        .Static(
            "timeScale", [] { return Time::timeScale; }, [](double scale) { Time::timeScale = InLimits(0, 100, scale, "timeScale"); })
        .Static("frameCount", &Time::GetFrameCount)
        .Static("realtimeSinceStartup", &Time::GetRealtimeSinceStartup)
        .Static("captureFramerate", &Time::captureFramerate);
}
EXPOSE(LibraryTable, Time, "Engine.Time")

EXPOSE_ENUM("Engine.LogType", LogType)

static void Bind(ClassTable<ScriptableObject>& type) {
    type.Function<Ref<ScriptableObject>(const Type&)>("CreateInstance", &ScriptableObject::CreateInstance).Constructor([] {
        return ScriptableObject::CreateInstance(ScriptableObject::StaticType());
    });
}
EXPOSE(ClassTable, ScriptableObject)

} // namespace Client
