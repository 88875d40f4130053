#pragma once

#include "engine/android/Java.h"

namespace Engine {

// Stands in for the phone's SDK layer where there is none. It answers by a table, over which the setting `sdk` goes, and really does what a
// desktop can: clipboard, web pages, brightness. Its callbacks come from a thread of its own.
//     "sdk": { "com.kestrom.channel.ChannelAgent": {
//         "getChannelID": "dev",                                                   the answer; { "object": "class" } is an object
//         "login": { "returns": true, "after": 0.2, "calls": [["onLogin", "{}"]] } } }    callbacks, after so many seconds
// In the texts of callbacks "$1" is the first argument of the call. They go to the listener that the call was given, else to the one that
// the class got last by `setListener` or `setEventListener`.
struct SdkLayer {
    struct Call {
        std::string className, method;
        std::vector<Java::Value> arguments;
    };
    static std::vector<Call> Calls(); // the last 1000, in order

    // Calls the listener of that interface that was given last. On this thread, whichever it is.
    static void Raise(const std::string& interfaceName, std::string_view method, const std::vector<Java::Value>& arguments);

    // No callback comes after it, until the next call. Fields and calls are forgotten; the listeners of classes stay, as they are set once.
    static void Stop();
};

} // namespace Engine
