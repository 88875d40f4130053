/*
 * Builds the tree of described classes and answers questions about it. Static `Type` objects enter
 * themselves in a list before `main`; `Seal` then sorts that list, numbers the types depth first
 * and fills them from their bases. Lookups by name and the range of derived types read the tables
 * that `Seal` leaves, so they need it to have run. `InterfaceOffsets` uses the same numbers as
 * indices.
 */
#include "engine/object/Type.h"

#include "engine/object/text/Text.h"

#include <algorithm>
#include <unordered_map>

namespace Engine {

namespace {

// In a function, as types register themselves before `main`.
std::vector<Type*>& Registered() {
    static std::vector<Type*> types;
    return types;
}
std::vector<const Type*> sealed;                          // depth first
std::unordered_map<std::string_view, const Type*> byName; // full and short; null where several types share a short name

std::string ScriptName(std::string_view cppName) {
    std::string text(cppName);
    for (std::string_view part : {"{anonymous}::", "(anonymous namespace)::", "Client::"}) text = Replace(text, part, "");
    return Replace(text, "::", ".");
}

} // namespace

Type::Type(std::string_view cppName, const Type* base, Ref<Sys::Object> (*create)(), void (*describe)(Type&))
    : base(base), create(create), describe(describe), fullNameText(ScriptName(cppName)) {
    fullName = fullNameText;
    // The search for the last dot stops at '<', as template arguments may have dots, too:
    // "A.List<B.C>" gives "List<B.C>". Without a dot, `rfind` returns npos, and adding 1 wraps to
    // 0, which keeps the whole name.
    name = fullName.substr(fullName.substr(0, fullName.find('<')).rfind('.') + 1);
    Registered().push_back(this);
}

void Type::Seal() {
    auto& types = Registered();
    if (sealed.size() == types.size()) return;
    // Siblings are thus numbered by name and not by the order in which source files happened to
    // register them.
    std::sort(types.begin(), types.end(), [](const Type* a, const Type* b) { return a->fullName < b->fullName; });
    std::unordered_map<const Type*, std::vector<Type*>> below;
    for (Type* type : types) below[type->base].push_back(type);

    sealed.clear();
    auto visit = [&](auto& self, Type& type) -> void {
        type.number = static_cast<uint32_t>(sealed.size());
        sealed.push_back(&type);
        if (type.base) {
            type.fields = type.base->fields;
            type.callbacks = type.base->callbacks;
            type.beforeStore = type.base->beforeStore;
            type.afterRestore = type.base->afterRestore;
            type.takeData = type.base->takeData;
            type.required = type.base->required;
            type.onePerObject = type.base->onePerObject;
        }
        // Comes after the copies above, as it appends to the inherited lists and may replace the
        // hooks, and before the derived types, which copy the result.
        type.describe(type);
        for (Type* derived : below[&type]) self(self, *derived);
        // The whole subtree is in `sealed` by now: a type numbered 3 with two types beneath it
        // leaves 6 entries, so 6 - 1 - 3 = 2. `Is` and `Derived` rely on this unbroken range.
        type.below = static_cast<uint32_t>(sealed.size()) - 1 - type.number;
    };
    for (Type* root : below[nullptr]) visit(visit, *root);

    byName.clear();
    for (const Type* type : sealed) {
        auto [entry, isNew] = byName.try_emplace(type->name, type);
        if (!isNew) entry->second = nullptr;
    }
    // Comes last, so that a full name without a namespace wins over an equal short name, even one
    // that several types share.
    for (const Type* type : sealed) byName[type->fullName] = type;
}

std::span<const Type* const> Type::All() { return sealed; }

std::span<const Type* const> Type::Derived() const { return std::span(sealed).subspan(number + 1, below); }

std::vector<Object*> Type::AllObjects() const {
    std::vector<Object*> all = objects;
    for (const Type* type : Derived()) all.insert(all.end(), type->objects.begin(), type->objects.end());
    std::ranges::sort(all, {}, &Object::GetInstanceID);
    return all;
}

const Type* Type::Find(std::string_view name) {
    auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

const Method* Type::FindMethod(std::string_view name) const {
    for (const Type* type = this; type; type = type->base)
        for (const Method& method : type->methods)
            if (method.name == name) return &method;
    return nullptr;
}

// The bases' fields come first, so of two equal names the base's is found, while `FindMethod`
// prefers the derived class.
const Field* Type::FindField(std::string_view name) const {
    for (const Field& field : fields)
        if (field.name == name) return &field;
    return nullptr;
}

// Runs the slow cast and notes the distance for the object's exact type. New slots are 0, which
// means `Unknown`. Before `Seal` nothing is noted, as all types still have the number 0.
void* InterfaceOffsets::Ask(Sys::Object& object) {
    void* found = cast(object);
    if (offsets.size() < sealed.size()) offsets.resize(sealed.size());
    if (!sealed.empty())
        offsets[object.GetType().Number()] =
            found ? static_cast<int32_t>(static_cast<char*>(found) - reinterpret_cast<char*>(&object)) : Lacking;
    return found;
}

Enumeration::Enumeration(std::string_view cppName, std::string_view names, std::vector<int64_t> numbers)
    : name(cppName.substr(cppName.rfind(':') + 1)), fullName(ScriptName(cppName)) {
    for (int64_t number : numbers) {
        // For "Default, Clamp" the comma is at 7: the name is "Default" and the rest starts at
        // "Clamp". The names are views into the given text, which must outlive the enumeration.
        const size_t end = names.find(',');
        values.push_back({names.substr(0, end), number});
        names = end == std::string_view::npos ? "" : names.substr(names.find_first_not_of(' ', end + 1));
    }
}

const Enumeration::Value* Enumeration::Find(std::string_view name) const {
    for (const Value& value : values)
        if (value.name == name) return &value;
    return nullptr;
}

const Enumeration::Value* Enumeration::Find(int64_t number) const {
    for (const Value& value : values)
        if (value.number == number) return &value;
    return nullptr;
}

} // namespace Engine
