#include "binding/Table.h"
#include "ui/binding/ValueBinds.h"

namespace Client {

using namespace Kestrom;

// The result of `UINameTable.Lookup`: objects by name.
class ObjectsByName final : public Sys::Object {
    ENGINE_TYPE(ObjectsByName, Sys::Object)

public:
    Ref<UINameTable> table;
};
ENGINE_DESCRIBE(ObjectsByName) {}

static void Bind(ClassTable<ObjectsByName>& type) {
    type.ReadOnly("Count", [](ObjectsByName& objects) { return static_cast<int>(objects.table->GetLookup().size()); })
        .Index([](ObjectsByName& objects, const std::string& name) { return objects.table->Find(name); });
}
EXPOSE(ClassTable, ObjectsByName, "Sys.Collections.Generic.Dictionary<string, SceneObject>")

// Wraps a method whose first argument is a name. Unlike other texts it must not be nil, as that is a mistake in the script.
template <auto F> struct ByName;
template <class R, class T, class... A, R (T::*F)(const std::string&, A...)> struct ByName<F> {
    static R Call(T& table, const std::optional<std::string>& name, A... rest) {
        if (!name) throw std::invalid_argument("the name is nil");
        return (table.*F)(*name, rest...);
    }
};

static void Bind(ClassTable<UINameTable>& type) {
    type.Function("Find", &ByName<&UINameTable::Find>::Call)
        .Function("Add", &ByName<&UINameTable::Add>::Call)
        .Function("GetCount", &UINameTable::GetCount)
        .Function("GetBindPair2",
                  [](UINameTable& table, int index, std::string& name, Ref<SceneObject>& widget) {
                      name = table.GetBindPair(index).Name;
                      widget = table.GetBindPair(index).Widget;
                  })
        .ReadOnly("Lookup", [](UINameTable& table) {
            const Ref<ObjectsByName> objects = New<ObjectsByName>();
            objects->table = &table;
            return objects;
        });
}
EXPOSE(ClassTable, UINameTable)

static void Bind(ClassTable<UIEventTable>& type) {
    type.Function("ListenEvent", &ByName<&UIEventTable::ListenEvent>::Call)
        .Function("ClearEvent", &ByName<&UIEventTable::ClearEvent>::Call)
        .Function("ClearAllEvents", &UIEventTable::ClearAllEvents);
}
EXPOSE(ClassTable, UIEventTable)

static void Bind(ClassTable<UIVariableTable>& type) {
    using Variables = std::vector<Ref<UIVariable>>;
    type.Function("FindVariable", &ByName<&UIVariableTable::FindVariable>::Call)
        .Variable(
            "variables", [](UIVariableTable& table) { return Variables(table.variables.begin(), table.variables.end()); },
            [](UIVariableTable& table, const Variables& variables) {
                table.variables = {variables.begin(), variables.end()};
            });
}
EXPOSE(ClassTable, UIVariableTable)

// Numbers without a fraction stay exact, which a float would not keep above 2^24.
static void SetNumber(UIVariable& variable, double value) {
    if (value == std::floor(value) && std::abs(value) < 0x1p63)
        variable.SetValue(static_cast<int64_t>(value));
    else
        variable.SetValue(static_cast<float>(value));
}

static void Bind(ClassTable<UIVariable>& type) {
    type.Function("GetBoolean", &UIVariable::GetBoolean)
        .Function("GetInteger", &UIVariable::GetInteger)
        .Function("GetFloat", &UIVariable::GetFloat)
        .Function("GetString", &UIVariable::GetString)
        .Function("SetInteger", &UIVariable::SetInteger)
        .Function("SetFloat", &UIVariable::SetFloat)
        .Function("SetString", &UIVariable::SetString)
        .Function("SetValue", [](UIVariable& variable, bool value) { variable.SetValue(value); })
        .Function("SetValue", &SetNumber)
        .Function("SetValue", [](UIVariable& variable, int64_t value) { variable.SetValue(value); })
        .Function("SetValue", [](UIVariable& variable, const std::optional<std::string>& value) { variable.SetValue(value); })
        .Function("SetAsset", &UIVariable::SetAsset)
        .Function("SetAsset",
                  [](UIVariable& variable, const std::string& bundle, const std::string& asset) {
                      variable.SetAsset({bundle, asset});
                  })
        .Constructor<>()
        .ReadOnly("Name", &UIVariable::GetName)
        .ReadOnly("Type", &UIVariable::GetVariableType)
        .Event("OnValueChanged", &UIVariable::OnValueChanged);
}
EXPOSE(ClassTable, UIVariable)

static void Bind(ClassTable<UIVariableBind>& type) { type.Function("FindVariable", &UIVariableBind::FindVariable); }
EXPOSE(ClassTable, UIVariableBind)

static void Bind(ClassTable<UIVariableBindSlider>& type) { type.Variable("TweenSpeed", &UIVariableBindSlider::tweenSpeed); }
EXPOSE(ClassTable, UIVariableBindSlider)

static void Bind(ClassTable<ObjectRefTable>& type) {
    type.Function("Find", &ByName<&ObjectRefTable::Find>::Call).Function("Add", &ByName<&ObjectRefTable::Add>::Call);
}
EXPOSE(ClassTable, ObjectRefTable)

} // namespace Client
