/*
 * Answers scripts' searches by name from maps that are built out of the authored lists when they
 * are first needed and then kept. A table that has searched once therefore no longer looks at its
 * list. The variable table also turns live variables into plain records when it is stored and back
 * when it is restored, and on creation it starts the binds below it, whose searches come back to
 * its map. The event table makes its signals in the same late way and hands out pointers into its
 * own map.
 */
#include "ui/binding/UITables.h"

#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"
#include "engine/scene/AfterCopy.h"
#include "ui/binding/UIVariableBind.h"

namespace Kestrom {

// Content holds the plain records, not the live variables: BeforeStore fills them just in time,
// and AfterRestore empties them again.
ENGINE_DESCRIBE(UIVariableTable) {
    type.Field("variables", &UIVariableTable::authored)
        .BeforeStore<&UIVariableTable::BeforeStore>()
        .AfterRestore<&UIVariableTable::AfterRestore>();
}

ENGINE_DESCRIBE(UINameTable) {
    type.Field("binds", &UINameTable::binds);
    // Add first builds the copy's own lookup from its binds, so names found there keep their
    // object and just the remaining ones are taken over.
    AfterCopy<UINameTable, [](UINameTable& copy, const UINameTable& source, const Copies& copies) { // scripts may have added some
        // Add always builds the lookup, so without one no script can have added a name.
        if (!source.lookup) return;
        for (const auto& [name, widget] : *source.lookup) copy.Add(name, copies.InPlaceOf(widget.Get()));
    }>();
}
void UINameTable::BindPair::Describe(TypeBuilder<BindPair>& type) {
    type.Field("Name", &BindPair::Name).Field("Widget", &BindPair::Widget);
}

ENGINE_DESCRIBE(UIEventTable) { type.Field("events", &UIEventTable::events); }

// Finds the first of each name; the others are mistakes of the screen's author.
template <class V, class Pairs, class Name, class Value>
static std::map<std::string, V> MakeLookup(const Component& table, const Pairs& pairs, Name name, Value value) {
    // Three pairs of one name leave the first value in the map and log two errors, as try_emplace
    // changes nothing when the key is there.
    std::map<std::string, V> lookup;
    for (const auto& pair : pairs)
        if (!lookup.try_emplace(name(pair), value(pair)).second)
            Debug::LogError("[" + std::string(table.GetType().name) + "]" + table.GetName() + " has \"" + name(pair) + "\" twice", &table);
    return lookup;
}

// Variables.

void UIVariableTable::BeforeStore() {
    // Starting from an empty list keeps a second store from doubling the records. Null variables
    // are left out, so the list can come out shorter.
    authored.clear();
    for (const auto& variable : variables)
        if (variable) authored.push_back(variable->ToAuthored());
}

void UIVariableTable::AfterRestore() {
    variables.clear();
    // The exchange leaves authored empty, and the loop keeps the list it returned alive until the
    // last variable is made.
    for (const UIVariable::Authored& one : std::exchange(authored, {})) variables.push_back(New<UIVariable>(one));
}

Ref<UIVariable> UIVariableTable::FindVariable(const std::string& name) {
    // The map holds InTable references too, so a variable that is in the list and in the map
    // counts two tables and keeps its listeners until both have let go. A variable without a name
    // is filed under the empty text.
    if (!lookup)
        lookup = MakeLookup<UIVariable::InTable>(
            *this, variables, [](const auto& variable) { return variable->GetName().value_or(""); },
            [](const auto& variable) { return variable; });
    const auto found = lookup->find(name);
    return found == lookup->end() ? nullptr : Ref<UIVariable>(found->second);
}

// Tables of inner screens do the same for what is below them. Listeners of the widgets may change the screen meanwhile.
void UIVariableTable::OnCreate() {
    // The loop holds a reference of its own to each bind while that one starts. The nearest table
    // above starts a bind even if its variableTable names another, from which it then reads. Binds
    // that have already started ignore the call.
    for (const Ref<UIVariableBind> bind : GetComponentsInChildren<UIVariableBind>(true))
        if (bind && bind->GetComponentInParent<UIVariableTable>(true) == this) bind->Initialize();
}

// Names.

const UINameTable::Lookup& UINameTable::GetLookup() {
    if (!lookup)
        lookup = MakeLookup<Ref<SceneObject>>(
            *this, binds, [](const BindPair& pair) { return pair.Name; }, [](const BindPair& pair) { return pair.Widget; });
    return *lookup;
}

// GetLookup has to run first, as it fills the optional that the next line reads. Null means an
// unknown name or a pair without a widget.
SceneObject* UINameTable::Find(const std::string& name) {
    const auto found = GetLookup().find(name);
    return found == lookup->end() ? nullptr : found->second.Get();
}

// Counts the authored pairs, including repeated names but not those that Add brought in. With
// three pairs, 0 to 2 are valid and 3 raises.
const UINameTable::BindPair& UINameTable::GetBindPair(int index) const {
    if (index < 0 || index >= GetCount())
        throw std::out_of_range("[UINameTable]GetBindPair, " + GetName() + " names " + std::to_string(GetCount()) + " objects, none at " +
                                std::to_string(index));
    return binds[static_cast<size_t>(index)];
}

bool UINameTable::Add(const std::string& name, SceneObject* widget) {
    // The authored names must be in the map before the new one, or it could take the place of one
    // of them. The list stays as it is, which is why copies need the step in the description
    // above.
    GetLookup();
    return lookup->try_emplace(name, widget).second;
}

// Events.

Signal* UIEventTable::GetEventSignal(const std::string& name) {
    // A repeated event simply shares one signal. Map entries don't move and none is erased here,
    // so a returned pointer stays good as long as the table lives.
    if (signals.empty())
        for (const std::string& event : events) signals[event];
    const auto found = signals.find(name);
    return name.empty() || found == signals.end() ? nullptr : &found->second;
}

Signal* UIEventTable::Expect(const std::string& name, std::string_view intention) {
    static const Logger& logger = LogSystem::GetLogger("UIEventTable");
    Signal* signal = GetEventSignal(name);
    if (!signal) logger.LogWarning("{0} is trying to {1} event {2}, but it does not existed.", GetName(), intention, name);
    return signal;
}

// A missing event yields a new handle that belongs to no signal, so the caller needn't check for
// null. An empty callback is reported but still added.
Ref<SignalHandle> UIEventTable::ListenEvent(const std::string& name, const SignalDelegate& callback) {
    Signal* signal = Expect(name, "listen");
    if (signal && !callback)
        Debug::LogWarning("[UIEventTable]" + GetName() + ": the function that listens to event " + name + " is nil", this);
    return signal ? signal->Add(callback) : New<SignalHandle>();
}

void UIEventTable::ClearEvent(const std::string& name) {
    if (Signal* signal = Expect(name, "clear")) signal->Clear();
}

void UIEventTable::ClearAllEvents() {
    // Empties the signals but keeps them, so pointers handed out before still work.
    for (auto& [name, signal] : signals) signal.Clear();
}

} // namespace Kestrom

namespace Client {

ENGINE_DESCRIBE(ObjectRefTable) { type.Field("binds", &ObjectRefTable::binds); }
void ObjectRefTable::BindPair::Describe(TypeBuilder<BindPair>& type) {
    type.Field("Name", &BindPair::Name).Field("Asset", &BindPair::Asset);
}

std::map<std::string, Ref<Object>>& ObjectRefTable::GetLookup() {
    if (!lookup)
        lookup = Kestrom::MakeLookup<Ref<Object>>(
            *this, binds, [](const BindPair& pair) { return pair.Name; }, [](const BindPair& pair) { return pair.Asset; });
    return *lookup;
}

Object* ObjectRefTable::Find(const std::string& name) {
    const auto found = GetLookup().find(name);
    return found == lookup->end() ? nullptr : found->second.Get();
}

bool ObjectRefTable::Add(const std::string& name, Object* asset) {
    // The lookup must be complete before the list grows. If the pair were pushed first, a lookup
    // built afterwards would already contain it and the name would count as taken. Unlike in
    // UINameTable the pair also joins the described list.
    const bool isNew = GetLookup().try_emplace(name, asset).second;
    if (isNew) binds.push_back({name, asset});
    return isNew;
}

} // namespace Client
