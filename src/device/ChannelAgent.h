#pragma once

#include "engine/android/Java.h"

namespace Kestrom {

// The publishing channel of this build, with its own account and payment services, as the phone's SDK layer offers it.
struct ChannelAgent {
    static std::string GetChannelID() { return Agent().Call<std::string>("getChannelID"); }
    static std::string GetAgentID() { return Agent().Call<std::string>("getAgentID"); }
    static std::string GetEncryptKey() { return Agent().Call<std::string>("resEncryptKey"); } // bytes with commas; empty: no cipher
    static bool GetOutlog() { return true; }                                                  // whether the channel allows log lines
    static std::string GetInitUrl() { return Agent().Call<std::string>("getInitUrl"); }       // addresses with commas
    static std::string GetInitData() { return Agent().Call<std::string>("getInitData"); }

private:
    static Engine::Java::Object& Agent(); // fetched when it is first needed
};

} // namespace Kestrom
