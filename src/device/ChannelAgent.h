#pragma once

#include "device/ChannelUserInfo.h"
#include "engine/android/Java.h"
#include "engine/object/Actions.h"

namespace Kestrom {

// The publishing channel of this build, with its own account and payment services, as offered by the phone's SDK layer. It answers through
// the events, on the main thread.
struct ChannelAgent {
    static inline Sys::Action<bool> InitializedEvent;  // whether it worked
    static inline Sys::Action<std::string> LoginEvent; // the channel's answer as JSON, also for the next one
    static inline Sys::Action<std::string> ReserveEvent;
    static inline Sys::Action<> LogoutEvent, ExitEvent;
    static inline Sys::Action<bool, std::string> PayEvent; // whether it is paid, and what for, as JSON

    static void ForgetHandlers(); // for scripts that end

    static std::string GetChannelID() { return Agent().Call<std::string>("getChannelID"); }
    static std::string GetAgentID() { return Agent().Call<std::string>("getAgentID"); }
    static std::string GetEncryptKey() { return Agent().Call<std::string>("resEncryptKey"); } // bytes with commas; empty: no cipher
    static bool GetOutlog() { return true; }                                                  // whether the channel allows log lines
    static std::string GetInitUrl() { return Agent().Call<std::string>("getInitUrl"); }       // addresses with commas
    static std::string GetInitData() { return Agent().Call<std::string>("getInitData"); }

    static void Initialize() { Agent().Call("initialize"); }
    static void Login(const ChannelUserInfo& user) { Send("login", user); }
    static void Logout(const ChannelUserInfo& user) { Send("logout", user); }
    static void Reserve(const std::string& content) { Agent().Call("reserve", content); }
    static void Pay(const ChannelUserInfo& user, const std::string& orderID, const std::string& productID, double amount) {
        Agent().Call("pay", user.GetJson(), orderID, productID, amount);
    }
    static void ReportEnterZone(const ChannelUserInfo& user) { Send("reportEnterZone", user); }
    static void ReportCreateRole(const ChannelUserInfo& user) { Send("reportCreateRole", user); }
    static void ReportLoginRole(const ChannelUserInfo& user) { Send("reportLoginRole", user); }
    static void ReportLogoutRole(const ChannelUserInfo& user) { Send("reportLogoutRole", user); }
    static void ReportLevelUp(const ChannelUserInfo& user) { Send("reportLevelUp", user); }
    static void OpenGameCommunity(const ChannelUserInfo& user) { Send("gameCommunity", user); }

private:
    static Engine::Java::Object& Agent(); // fetched when it is first needed
    static void Send(const char* method, const ChannelUserInfo& user) { Agent().Call(method, user.GetJson()); }
};

} // namespace Kestrom
