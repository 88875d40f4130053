#pragma once

#include "engine/android/Java.h"

namespace Engine {

// Stands in for the phone's SDK layer where there is none. It answers from a table, which the setting `sdk` can override, and really does
// what a desktop can: clipboard, web pages, brightness. Its callbacks come from a thread of its own.
//     "sdk": { "com.kestrom.channel.ChannelAgent": {
//         "getChannelID": "dev",                                                   the answer; { "object": "class" } is an object
//         "login": { "returns": true, "after": 0.2, "calls": [["onLogin", "{}"]] } } }    callbacks, after this many seconds
// In the texts of callbacks "$1" is the first argument of the call. They go to the listener that was passed to the call, or else to the one
// set last for the class by `setListener` or `setEventListener`.
struct SdkLayer {
    struct Call {
        std::string className, method;
        std::vector<Java::Value> arguments;
    };
    static std::vector<Call> Calls(); // the last 1000, in order

    // Calls the latest listener for this interface, on the calling thread.
    static void Raise(const std::string& interfaceName, std::string_view method, const std::vector<Java::Value>& arguments);

    // Ends all callbacks until the next call. Forgets fields and calls, but not the listeners of classes, which are set only once.
    static void Stop();
};

} // namespace Engine
