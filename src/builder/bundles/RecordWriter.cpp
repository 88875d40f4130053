/*
 * Flattens an object and those reachable from it into one record. `Write` goes through a list of
 * objects and writes their fields, while `WriteReference` adds newly met objects to the end of
 * that list, so cycles end and long chains don't deepen the calls. Values are bytes without names;
 * a new object's fields are written by the same code, and equal bytes mean that a field can be
 * left out.
 */
#include "builder/bundles/RecordWriter.h"

#include "builder/bundles/Bytes.h"
#include "engine/content/BundleFormat.h"
#include "engine/object/EngineEvent.h"

namespace Builder {

Record RecordWriter::Write(Object& object, const ObjectNotes& notes) {
    RecordWriter writer(notes);
    writer.record.name = object.name;
    // Makes the main object the first of `objects`. The number that this puts into the values
    // isn't wanted and is cleared.
    writer.WriteReference(&object);
    writer.record.values.clear();
    for (size_t i = 0; i < writer.objects.size(); ++i) writer.WriteFields(*writer.objects[i]); // the list grows meanwhile
    // Data follows the fields of all parts, in the order of the parts; `hasData` tells which of
    // them have some.
    for (const auto& part : writer.objects)
        if (auto data = notes.data.find(part.Get()); data != notes.data.end()) AppendText(writer.record.values, data->second);
    return std::move(writer.record);
}

void RecordWriter::WriteFields(Sys::Object& object) {
    const Type& type = object.GetType();
    const Defaults& defaults = DefaultsOf(type);
    const bool isMain = record.parts.empty();
    Record::Part part{&type, {}, notes.data.contains(&object)};
    // Runs before the fields are read, here and in `DefaultsOf`, so that both sides of the
    // comparison have been through it.
    if (type.beforeStore) type.beforeStore(object);
    for (uint32_t i = 0; i < type.fields.size(); ++i) {
        const Field& field = type.fields[i];
        if (isMain && field.name == "name") continue; // the record has it already
        const size_t start = record.values.size();
        WriteValue(*field.type, field.In(&object));
        // The value is written first and cut off again if its bytes are those of the default. A
        // field without a default is always kept.
        if (defaults[i] && std::string_view(record.values).substr(start) == *defaults[i])
            record.values.resize(start);
        else
            part.fields.push_back(i);
    }
    record.parts.push_back(std::move(part));
}

// Works out the defaults once per type. The map has no lock, so only one thread at a time may call
// this. The returned references stay valid, as an `unordered_map` doesn't move its elements.
const RecordWriter::Defaults& RecordWriter::DefaultsOf(const Type& type) {
    static std::unordered_map<const Type*, Defaults> all;
    auto [known, isNew] = all.try_emplace(&type);
    if (!isNew) return known->second;

    const Ref<Sys::Object> fresh = type.Create();
    if (type.beforeStore) type.beforeStore(*fresh);
    Defaults defaults;
    for (const Field& field : type.fields) {
        const ObjectNotes none;
        RecordWriter writer(none);
        writer.WriteValue(*field.type, field.In(fresh.Get()));
        // An object's number depends on the record, so bytes that hold one can't be compared. A
        // null reference is always written as 0 and does count as a default.
        defaults.push_back(writer.hasReferences ? std::nullopt : std::optional(std::move(writer.record.values)));
    }
    return known->second = std::move(defaults);
}

// Goes down into elements and nested fields, but takes only the name of `value.type`, so types
// that refer to each other don't recurse for ever.
static void DescribeValue(const ValueType& value, std::string& text) {
    text += " " + std::to_string(static_cast<int>(value.kind));
    if (value.element) DescribeValue(*value.element, text);
    if (value.type) text += value.type->fullName;
    if (value.enumeration)
        for (const auto& [name, number] : value.enumeration->values) text += " " + std::string(name) + "=" + std::to_string(number);
    if (value.fields)
        for (const Field& field : *value.fields) DescribeValue(*field.type, text += " " + std::string(field.name));
}

const std::string& RecordWriter::Describe(const Type& type) {
    static std::unordered_map<const Type*, std::string> all;
    auto [known, isNew] = all.try_emplace(&type, type.fullName);
    if (!isNew) return known->second;
    const Defaults& defaults = DefaultsOf(type);
    for (size_t i = 0; i < type.fields.size(); ++i) {
        DescribeValue(*type.fields[i].type, known->second += "\n" + std::string(type.fields[i].name));
        known->second += " " + defaults[i].value_or("");
    }
    return known->second;
}

void RecordWriter::WriteValue(const ValueType& type, const void* value) {
    std::string& out = record.values;
    if (const uint32_t size = BundleFormat::PlainSize(type.kind)) {
        out.append(static_cast<const char*>(value), size);
        return;
    }
    switch (type.kind) {
    case Kind::Text: AppendText(out, *static_cast<const std::string*>(value)); break;
    case Kind::Enumeration: {
        // Always four bytes: a smaller enumeration fills the first bytes of the zeroed number, so
        // a one-byte 3 becomes 3, 0, 0, 0.
        int32_t number = 0;
        std::memcpy(&number, value, std::min<size_t>(type.size, sizeof(number)));
        AppendPlain(out, number);
        break;
    }
    case Kind::Reference:
    case Kind::WeakReference: WriteReference(type.get(value)); break;
    case Kind::Event: WriteEvent(*static_cast<const EngineEventBase*>(value)); break;
    case Kind::List:
    case Kind::Array: {
        const auto [first, count] = type.items(const_cast<void*>(value));
        if (type.kind == Kind::List) AppendSize(out, count);
        for (size_t i = 0; i < count; ++i) WriteValue(*type.element, static_cast<const char*>(first) + i * type.element->size);
        break;
    }
    default:
        for (const Field& field : *type.fields) WriteValue(*field.type, field.In(value));
    }
}

// Null is 0, objects of this record have odd numbers and links even ones: the first two objects
// get 1 and 3, the first two links 2 and 4. An object that is met again keeps its number.
void RecordWriter::WriteReference(Sys::Object* object) {
    if (!object) return AppendSize(record.values, 0);
    hasReferences = true;
    auto [number, isNew] = numbers.try_emplace(object);
    if (isNew) {
        if (auto standIn = notes.standIns.find(object); standIn != notes.standIns.end()) {
            record.links.push_back(standIn->second);
            number->second = 2 * record.links.size();
        } else {
            objects.emplace_back(object);
            number->second = 2 * objects.size() - 1;
        }
    }
    AppendSize(record.values, number->second);
}

void RecordWriter::WriteEvent(const EngineEventBase& event) {
    AppendSize(record.values, event.authored.size());
    for (const AuthoredListener& listener : event.authored) {
        WriteReference(listener.target.Get());
        AppendText(record.values, listener.method);
        AppendPlain(record.values, static_cast<uint8_t>(listener.mode));
        // The index tells which type of argument follows; for `std::monostate` nothing does.
        AppendPlain(record.values, static_cast<uint8_t>(listener.argument.index()));
        std::visit(
            [this]<class T>(const T& argument) {
                if constexpr (!std::is_same_v<T, std::monostate>) WriteValue(ValueTypeOf<T>(), &argument);
            },
            listener.argument);
    }
}

} // namespace Builder
