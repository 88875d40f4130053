/*
 * Connects a bind to a table once and undoes its subscriptions when it ends. Initialize chooses
 * the table before it calls BindVariables, because the derived binds search it there through
 * Listen. Listen hands later changes to the listeners but doesn't call them for the present value.
 */
#include "ui/binding/UIVariableBind.h"

#include "core/log/LogSystem.h"

namespace Kestrom {

ENGINE_DESCRIBE(UIVariableBind) { type.Field("variableTable", &UIVariableBind::variableTable); }

void UIVariableBind::Initialize() {
    // The flag is set before binding, so a call that comes back in meanwhile returns at once too.
    if (std::exchange(isBound, true)) return;
    table = variableTable ? variableTable.Get() : GetComponentInParent<UIVariableTable>(true);
    BindVariables();
}

Ref<UIVariable> UIVariableBind::FindVariable(const std::string& name) const {
    return name.empty() || !table ? nullptr : table->FindVariable(name);
}

Ref<UIVariable> UIVariableBind::Listen(const std::string& name, const Sys::Action<>& onChanged, const Sys::Action<>& onInitialized) {
    if (name.empty()) return nullptr;
    const Ref<UIVariable> variable = FindVariable(name);
    if (!variable) {
        LogSystem::GetLogger(GetType().name).LogWarning("{0} can not find a variable {1}", GetName(), name);
        return nullptr;
    }
    variable->OnValueChanged += onChanged;
    variable->OnValueInitialized += onInitialized;
    // Removal needs the same delegates again, and the reference keeps the variable alive for the
    // destructor even if its table has gone.
    subscriptions.push_back({variable, onChanged, onInitialized});
    return variable;
}

UIVariableBind::~UIVariableBind() {
    for (const Subscription& one : subscriptions) {
        one.variable->OnValueChanged -= one.onChanged;
        one.variable->OnValueInitialized -= one.onInitialized;
    }
}

} // namespace Kestrom
