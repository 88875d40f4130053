/*
 * Connects the Java channel object with the static events of ChannelAgent. The first request that
 * needs the object fetches it and registers one listener; later requests reuse both. Answers come
 * back as tasks of SdkScheduler and raise whatever handlers the events hold at that moment, not
 * those that were set when the request was made.
 */
#include "device/ChannelAgent.h"

#include "core/log/LogSystem.h"
#include "device/SdkScheduler.h"

namespace Kestrom {

namespace Java = Engine::Java;

static std::shared_ptr<Java::Object> GetAgent() {
    const auto agent = Java::Class("com.kestrom.channel.ChannelAgent")->Call<std::shared_ptr<Java::Object>>("getInstance");
    using Values = SdkListener::Values;
    const std::shared_ptr<Java::Listener> listener = std::make_shared<SdkListener>(
        "com.kestrom.channel.ChannelListener",
        SdkListener::Handlers{{"onInitialized", [](const Values& values) { Raise(ChannelAgent::InitializedEvent, BoolAt(values, 0)); }},
                              {"onLogin", [](const Values& values) { Raise(ChannelAgent::LoginEvent, TextAt(values, 0)); }},
                              {"onReserve", [](const Values& values) { Raise(ChannelAgent::ReserveEvent, TextAt(values, 0)); }},
                              {"onLogout", [](const Values&) { Raise(ChannelAgent::LogoutEvent); }},
                              {"onExit", [](const Values&) { Raise(ChannelAgent::ExitEvent); }},
                              {"onPayCallback", [](const Values& values) {
                                   LogSystem::GetLogger("ChannelAgent").LogInfo("payment, success: {0}", BoolAt(values, 0));
                                   Raise(ChannelAgent::PayEvent, BoolAt(values, 0), TextAt(values, 1));
                               }}});
    agent->Call("setEventListener", listener);
    return agent;
}

// The Java listener stays registered, so later answers still arrive but find the events empty. New
// handlers can be set without connecting again.
void ChannelAgent::ForgetHandlers() {
    InitializedEvent = {}, LoginEvent = {}, ReserveEvent = {};
    LogoutEvent = {}, ExitEvent = {}, PayEvent = {};
}

// The static is initialized once, so the listener is in place before the first method of the
// channel is called.
Java::Object& ChannelAgent::Agent() {
    static const std::shared_ptr<Java::Object> agent = GetAgent();
    return *agent;
}

} // namespace Kestrom
