#pragma once

#include "engine/object/Actions.h"
#include "engine/object/Listeners.h"
#include "engine/object/Type.h"
#include "script/Any.h"

namespace Kestrom {

// Gets the values with which a signal is raised. A script function gets each value as an argument.
ENGINE_DELEGATE_FAMILY(SignalDelegate, void, const std::vector<Script::Any>&);

// One subscription. An empty one stands for a missing signal.
class SignalHandle : public Sys::Object {
    ENGINE_TYPE(SignalHandle, Sys::Object)

public:
    SignalHandle() = default;
    template <class H> explicit SignalHandle(H subscription) : remove([subscription] { subscription.Remove(); }) {} // to any `Listeners`

    void Dispose() { // harmless when it is over already
        if (remove) remove();
    }

private:
    std::function<void()> remove;
};

// An event that its owner knows by a name. Subscribers are called in order; an error ends the call and reaches the caller.
class Signal {
public:
    Ref<SignalHandle> Add(SignalDelegate callback) {
        return callback ? New<SignalHandle>(subscribers.Add(std::move(callback))) : New<SignalHandle>();
    }
    void Invoke(const std::vector<Script::Any>& arguments) {
        subscribers.ForEach([&](const SignalDelegate& callback) { callback(arguments); });
    }
    void Clear() { subscribers.Clear(); }

private:
    Listeners<SignalDelegate> subscribers;
};

} // namespace Kestrom
