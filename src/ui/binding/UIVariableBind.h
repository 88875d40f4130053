#pragma once

#include "ui/binding/UITables.h"

namespace Kestrom {

class Logger;

// Lets the widget beside it follow variables of the screen, those of the nearest table above. It binds once: when the table is created or,
// without a table, when it is created itself.
class UIVariableBind : public ScriptBehaviour {
    ENGINE_TYPE(UIVariableBind, ScriptBehaviour)

public:
    Ref<UIVariableTable> variableTable; // in place of the nearest one

    ~UIVariableBind() override; // stops listening only here, as it may be destroyed without ever having been active
    void Initialize();
    Ref<UIVariable> FindVariable(const std::string& name) const; // null without a table or a name

protected:
    UIVariableBind() = default;

    virtual void BindVariables() = 0;
    // Finds a variable and calls the listener whenever it changes, until the bind ends. A missing one is reported.
    Ref<UIVariable> Listen(const std::string& name, const Sys::Action<>& onChanged, const Sys::Action<>& onInitialized);
    Ref<UIVariable> Listen(const std::string& name, const Sys::Action<>& listener) { return Listen(name, listener, listener); }

    void OnCreate() override { Initialize(); }

private:
    struct Subscription {
        Ref<UIVariable> variable;
        Sys::Action<> onChanged, onInitialized;
    };
    bool isBound = false;
    Ref<UIVariableTable> table; // in use; a copy of the bind looks for its own
    std::vector<Subscription> subscriptions;
};

// The widget of a bind: the authored one, else that on its own object, looked up when it is first needed.
template <class T> T* WidgetOf(Ref<T>& widget, const Component& bind) {
    if (!widget) widget = bind.GetComponent<T>();
    return widget.Get();
}

} // namespace Kestrom
