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

    // What scripts may do to an event. Its components go on listening.
    void RemoveScriptListeners() { scripts = {}; }
    void Replace(const EngineEventBase& other) {
        authored = other.authored;
        scripts = other.scripts;
    }
    bool HasListeners() const { return !authored.empty() || !components.Entries().empty() || !scripts.Entries().empty(); }

protected:
    DelegateList components, scripts;

    void CallAuthored(const Argument& eventArgument) const;
};

// An event that content, components and scripts listen to. They hear it in this order, and those of a kind in the order of adding. An error
// of one is logged, the rest go on. Each control names its own type, as scripts know it:
//     struct ButtonClickedEvent : EngineEvent<> {};
template <class... A> class EngineEvent : public EngineEventBase {
public:
    using Listener = Delegate<void(A...)>;

    void AddListener(const Listener& listener) { components = components.Plus(listener.List()); }
    void AddFirstListener(const Listener& listener) { components = listener.List().Plus(components); }
    void AddScriptListener(const Listener& listener) { scripts = scripts.Plus(listener.List()); }
    void RemoveListener(const Listener& listener) {
        for (DelegateList* list : {&scripts, &components}) {
            const auto entries = list->Entries();
            for (size_t i = 0; i < entries.size(); ++i)
                if (DelegateList(entries[i]) == listener.List()) {
                    *list = list->Without(i);
                    return;
                }
        }
    }

    void Invoke(const std::type_identity_t<A>&... arguments) const {
        const Listener first(components), then(scripts); // authored listeners may end the object that holds the event
        if (!authored.empty()) CallAuthored(ToArgument(arguments...));
        Raise(first, arguments...);
        Raise(then, arguments...);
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
