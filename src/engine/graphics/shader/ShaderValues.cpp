/*
 * Gives every name an id for the whole process and keeps sets of values and keywords under these
 * ids. A set is a pointer to a counted `Shared`: copying raises the count, and `Writable` makes a
 * separate copy before a change if others use it too. It also stamps a new version, so several
 * setters compare first and leave sharing and version alone if nothing changes. Values are sorted
 * by id, and the numbers of a set lie in one array into which its values point. Counts, versions
 * and the list of unused memory have no lock.
 */
#include "engine/graphics/shader/ShaderValues.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/object/ForGood.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

namespace Engine {

namespace {

// The keys of `ids` are views of the strings in `names`. A deque does not move its elements when
// it grows at the end, so these views and the references from `ShaderNames::Name` stay valid; a
// vector would break them.
struct NameTable {
    std::unordered_map<std::string_view, int> ids;
    std::deque<std::string> names{""}; // by id

    NameTable() {
        // Comes before any other name, so these get the ids 1 to 11, by which `TellsOfObject`
        // knows them.
        for (std::string_view name : ShaderNames::ofObjects) Add(name);
    }
    int Add(std::string_view name) {
        const int id = static_cast<int>(names.size());
        return ids.emplace(names.emplace_back(name), id), id;
    }
};

// Made at the first call, so names can be looked up even while statics elsewhere are being
// initialised.
NameTable& Names() {
    static auto& table = ForGood<NameTable>();
    return table;
}

// One counter for all sets, so two sets with separate contents do not get the same version. It is
// raised before use, which leaves 0 for empty sets.
uint64_t lastVersion = 0;

} // namespace

int ShaderNames::Id(std::string_view name) {
    // The empty name is not in `ids`, so it would be added with an id of its own.
    if (name.empty()) return 0;
    NameTable& table = Names();
    const auto known = table.ids.find(name);
    return known == table.ids.end() ? table.Add(name) : known->second;
}

const std::string& ShaderNames::Name(int id) {
    const auto& names = Names().names;
    // 0, negative and unknown ids all lead to the empty name.
    return names[id > 0 && static_cast<size_t>(id) < names.size() ? static_cast<size_t>(id) : 0];
}

struct ShaderValues::Shared {
    int users = 1;
    uint64_t version = 0;
    std::vector<Value> values; // by id
    std::vector<float> numbers;
    std::vector<int> keywords; // in order
    Shared* nextUnused = nullptr;

    // Sets are made and dropped in every frame, so their memory waits for the next one.
    static inline Shared* unused = nullptr;
    static Shared* Take() {
        if (!unused) return new Shared;
        Shared* taken = std::exchange(unused, unused->nextUnused);
        // `LetGo` has emptied the rest. The old version stays until `Writable` stamps a new one,
        // which it does right after taking.
        taken->users = 1;
        return taken;
    }
    void LetGo() {
        if (--users > 0) return;
        // `clear` keeps the memory of the vectors for the next user, but drops the references to
        // textures and buffers now.
        values.clear(), numbers.clear(), keywords.clear();
        nextUnused = std::exchange(unused, this);
    }

    Value* Find(int id) {
        const auto found = std::ranges::lower_bound(values, id, {}, &Value::id);
        return found != values.end() && found->id == id ? &*found : nullptr;
    }
    // Closes the gap in `numbers` and moves back what lay behind it. With values at 0 (4 numbers),
    // 4 (16) and 20 (1), removing the second brings the third to 4. Afterwards `of` points at
    // numbers that are not its own, so the caller has to replace or erase it.
    void RemoveNumbers(const Value& of) {
        if (of.kind != Value::Kind::Numbers) return;
        numbers.erase(numbers.begin() + of.first, numbers.begin() + of.first + of.count);
        for (Value& value : values)
            if (value.kind == Value::Kind::Numbers && value.first > of.first) value.first -= of.count;
    }
};

ShaderValues::ShaderValues(const ShaderValues& other) : shared(other.shared) {
    if (shared) ++shared->users;
}

void ShaderValues::Clear() {
    if (shared) std::exchange(shared, nullptr)->LetGo();
}

// Every change goes through here. It may replace `shared`, so a pointer found before the call can
// belong to the old contents and has to be looked up again.
ShaderValues::Shared& ShaderValues::Writable() {
    if (!shared) shared = Shared::Take();
    if (shared->users > 1) {
        Shared* copy = Shared::Take();
        copy->values = shared->values, copy->numbers = shared->numbers, copy->keywords = shared->keywords;
        shared->LetGo();
        shared = copy;
    }
    shared->version = ++lastVersion;
    return *shared;
}

const ShaderValues::Value* ShaderValues::Find(int id) const { return shared ? shared->Find(id) : nullptr; }
std::span<const ShaderValues::Value> ShaderValues::All() const {
    return shared ? std::span<const Value>(shared->values) : std::span<const Value>();
}
std::span<const int> ShaderValues::Keywords() const { return shared ? std::span<const int>(shared->keywords) : std::span<const int>(); }
bool ShaderValues::HasKeyword(int id) const { return std::ranges::binary_search(Keywords(), id); }
uint64_t ShaderValues::Version() const { return shared ? shared->version : 0; }

bool ShaderValues::operator==(const ShaderValues& other) const {
    const auto isSame = [&](const Value& a, const Value& b) {
        if (a.id != b.id || a.kind != b.kind) return false;
        // Compared by content, since `first` depends on the order in which the values were set.
        if (a.kind == Value::Kind::Numbers) return std::ranges::equal(Numbers(a), other.Numbers(b));
        return a.object.Address() == b.object.Address() && a.otherwise == b.otherwise && a.first == b.first && a.count == b.count;
    };
    // A set that was never written to equals one from which everything was removed.
    return shared == other.shared || (std::ranges::equal(All(), other.All(), isSame) && std::ranges::equal(Keywords(), other.Keywords()));
}

// `first` counts within the numbers of one set, so the value must come from this set.
std::span<const float> ShaderValues::Numbers(const Value& value) const {
    return std::span(shared->numbers).subspan(value.first, value.count);
}

std::span<const float> ShaderValues::Numbers(int id) const {
    const Value* value = Find(id);
    return value && value->kind == Value::Kind::Numbers ? Numbers(*value) : std::span<const float>();
}

void ShaderValues::SetNumbers(int id, std::span<const float> numbers) {
    if (id <= 0) return;
    const Value* known = Find(id);
    if (!known || known->kind != Value::Kind::Numbers || known->count != numbers.size()) {
        Shared& to = Writable();
        // The old numbers go first, because the new ones are placed at the end of what remains.
        // `Set` leaves this to its caller when the new value is numbers.
        if (Value* old = to.Find(id)) to.RemoveNumbers(*old);
        Set({.id = id, .first = static_cast<uint32_t>(to.numbers.size()), .count = static_cast<uint32_t>(numbers.size())});
        to.numbers.insert(to.numbers.end(), numbers.begin(), numbers.end());
    } else if (!std::ranges::equal(Numbers(*known), numbers)) {
        Shared& to = Writable();
        // The same count fits into the old place, so no other value has to move.
        std::ranges::copy(numbers, to.numbers.begin() + to.Find(id)->first);
    }
}

void ShaderValues::SetTexture(int id, Texture* texture, int level) {
    // Removed rather than stored as null, because a texture value without an object stands for a
    // default texture.
    if (!texture) return Remove(id);
    const Value* known = Find(id);
    // Setting the same texture at every draw thus keeps the version and the sharing.
    if (known && known->object == texture && known->first == static_cast<uint32_t>(level)) return;
    Set({.id = id, .kind = Value::Kind::Texture, .first = static_cast<uint32_t>(level), .object = texture});
}

void ShaderValues::SetTexture(int id, DefaultTexture texture) { Set({.id = id, .kind = Value::Kind::Texture, .otherwise = texture}); }

void ShaderValues::SetBuffer(int id, GraphicsBuffer* buffer) {
    if (!buffer) return Remove(id);
    const Value* known = Find(id);
    if (!known || known->kind != Value::Kind::Buffer || !(known->object == buffer))
        Set({.id = id, .kind = Value::Kind::Buffer, .object = buffer});
}

void ShaderValues::SetConstantBuffer(int id, GraphicsBuffer* buffer, uint32_t offset, uint32_t size) {
    if (!buffer) return Remove(id);
    Set({.id = id, .kind = Value::Kind::ConstantBuffer, .first = offset, .count = size, .object = buffer});
}

void ShaderValues::Set(Value value) {
    if (value.id <= 0) return;
    Shared& to = Writable();
    const auto found = std::ranges::lower_bound(to.values, value.id, {}, &Value::id);
    if (found == to.values.end() || found->id != value.id)
        to.values.insert(found, std::move(value));
    else {
        // If numbers give way to a texture or buffer, their place in the array has to be closed
        // while the old value still tells where it is.
        if (value.kind != Value::Kind::Numbers) to.RemoveNumbers(*found);
        *found = std::move(value);
    }
}

void ShaderValues::SetKeyword(int id, bool isOn) {
    // Past this line the keyword is certainly missing if it is to be added and present if it is to
    // be erased, so `found` fits both cases.
    if (id <= 0 || HasKeyword(id) == isOn) return;
    auto& keywords = Writable().keywords;
    const auto found = std::ranges::lower_bound(keywords, id);
    if (isOn)
        keywords.insert(found, id);
    else
        keywords.erase(found);
}

void ShaderValues::Remove(int id) {
    // An id that is not there must cause neither a copy nor a new version.
    if (!Find(id)) return;
    Shared& from = Writable();
    Value* value = from.Find(id);
    // Before the value is erased, as it tells which numbers to take out.
    from.RemoveNumbers(*value);
    from.values.erase(from.values.begin() + (value - from.values.data()));
}

} // namespace Engine
