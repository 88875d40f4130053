#pragma once

#include "engine/object/Delegate.h"
#include "engine/object/Type.h"

namespace Engine {

// A listener that content names: an object and one of its described methods.
struct AuthoredListener {
    enum class Mode { EventArguments = 0, None = 1, FixedArgument = 2 };

    Ref<Object> target;
    std::string method;
    Mode mode = Mode::EventArguments;
    Argument argument;

    void Call(const Argument& eventArgument) const;
};

class EngineEventBase {
public:
    std::vector<AuthoredListener> authored;

    void RemoveAllListeners() { listeners = {}; } // those added at run time
    bool HasListeners() const { return !authored.empty() || !listeners.Entries().empty(); }

protected:
    DelegateList listeners;

    void CallAuthored(const Argument& eventArgument) const;
};

// An event that content and code listen to: authored listeners first, then those added at run time, in order of adding. An error of one is
// logged, the rest go on. Each control names its own type, as scripts know it:
//     struct ButtonClickedEvent : EngineEvent<> {};
template <class... A> class EngineEvent : public EngineEventBase {
public:
    using Listener = Delegate<void(A...)>;

    void AddListener(const Listener& listener) { listeners = listeners.Plus(listener.List()); }
    void AddFirstListener(const Listener& listener) { listeners = listener.List().Plus(listeners); }
    void RemoveListener(const Listener& listener) {
        const auto entries = listeners.Entries();
        for (size_t i = 0; i < entries.size(); ++i)
            if (DelegateList(entries[i]) == listener.List()) {
                listeners = listeners.Without(i);
                return;
            }
    }

    void Invoke(const std::type_identity_t<A>&... arguments) const {
        const Listener now(listeners); // authored listeners may end the object that holds the event
        if (!authored.empty()) CallAuthored(ToArgument(arguments...));
        Raise(now, arguments...);
    }

private:
    static Argument ToArgument(const auto&... arguments) {
        if constexpr (sizeof...(arguments) == 1 && (std::is_constructible_v<Argument, decltype(arguments)> && ...))
            return Argument(arguments...);
        else
            return {};
    }
};

} // namespace Engine
