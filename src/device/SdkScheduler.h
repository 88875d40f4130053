#pragma once

#include "core/Scheduler.h"
#include "engine/android/Java.h"

#include <map>

namespace Kestrom {

// Runs the callbacks of the phone's SDK layer, which come from other threads, on the main thread: once a frame, in order.
class SdkScheduler : public SceneScheduler<SdkScheduler> {
    ENGINE_TYPE(SdkScheduler, ScriptBehaviour)

public:
    static void LogError(const std::exception& error);
};

// Receives the calls of the SDK layer. Each method of the interface has a handler, which runs on the main thread.
class SdkListener final : public Engine::Java::Listener {
public:
    using Values = std::vector<Engine::Java::Value>;
    using Handlers = std::map<std::string, std::function<void(const Values&)>, std::less<>>;

    SdkListener(std::string interfaceName, Handlers handlers) : Listener(std::move(interfaceName)), handlers(std::move(handlers)) {}

    void Called(std::string_view method, const Values& arguments) override;

private:
    const Handlers handlers;
};

// These return an argument of a call.
inline bool BoolAt(const SdkListener::Values& values, size_t index) { return Engine::Java::As<bool>(values.at(index)); }
inline int IntAt(const SdkListener::Values& values, size_t index) { return Engine::Java::As<int32_t>(values.at(index)); }
inline std::string TextAt(const SdkListener::Values& values, size_t index) { return Engine::Java::As<std::string>(values.at(index)); }

} // namespace Kestrom
