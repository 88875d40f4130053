#include "binding/Table.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/ScriptableObject.h"
#include "script/Any.h"

namespace Client {

static void SetTimeScale(double scale) {
    if (!(scale >= 0 && scale <= 100)) throw std::out_of_range(Format("timeScale is 0 to 100, not {0}", scale));
    Time::timeScale = scale;
}

static void Bind(LibraryTable<Time>& type) {
    type.Static("time", &Time::GetTime)
        .Static("timeSinceLevelLoad", &Time::GetTimeSinceLevelLoad)
        .Static("deltaTime", &Time::GetDeltaTime)
        .Static("fixedTime", &Time::GetFixedTime)
        .Static("unscaledTime", &Time::GetUnscaledTime)
        .Static("unscaledDeltaTime", &Time::GetUnscaledDeltaTime)
        .Static("fixedDeltaTime", &Time::fixedDeltaTime)
        .Static("maximumDeltaTime", &Time::maximumDeltaTime)
        .Static(
            "timeScale", [] { return Time::timeScale; }, &SetTimeScale)
        .Static("frameCount", &Time::GetFrameCount)
        .Static("realtimeSinceStartup", &Time::GetRealtimeSinceStartup)
        .Static("captureFramerate", &Time::captureFramerate);
}
EXPOSE(LibraryTable, Time, "Engine.Time")

static void Bind(EnumTable<LogType>& type) {
    type.Value("Error", LogType::Error)
        .Value("Assert", LogType::Assert)
        .Value("Warning", LogType::Warning)
        .Value("Log", LogType::Log)
        .Value("Exception", LogType::Exception);
}
EXPOSE(EnumTable, LogType, "Engine.LogType")

static void Bind(ClassTable<ScriptableObject>& type) {
    type.Function<Ref<ScriptableObject>(const Type&)>("CreateInstance", &ScriptableObject::CreateInstance).Constructor([] {
        return ScriptableObject::CreateInstance(ScriptableObject::StaticType());
    });
}
EXPOSE(ClassTable, ScriptableObject)

} // namespace Client
