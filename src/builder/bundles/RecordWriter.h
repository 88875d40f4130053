#pragma once

#include "builder/bundles/Asset.h"

#include <optional>
#include <unordered_map>

namespace Engine {
class EngineEventBase;
}

namespace Builder {

// What a record needs besides the objects themselves.
struct ObjectNotes {
    std::unordered_map<const Sys::Object*, Link> standIns;    // empty objects in the place of those of other assets
    std::unordered_map<const Sys::Object*, std::string> data; // pixels, vertices, samples ...
};

// Writes an object and all that it leads to but stand-ins: of each the fields that differ from those of a new object.
class RecordWriter {
public:
    static Record Write(Object& object, const ObjectNotes& notes);
    // All that records of a type depend on: its fields with their kinds and defaults.
    static const std::string& Describe(const Type& type);

private:
    const ObjectNotes& notes;
    Record record;
    std::vector<Ref<Sys::Object>> objects;                    // as `record.parts`
    std::unordered_map<const Sys::Object*, uint64_t> numbers; // as references tell them
    bool hasReferences = false;                               // one of the values so far leads to an object

    explicit RecordWriter(const ObjectNotes& notes) : notes(notes) {}
    void WriteFields(Sys::Object& object);
    void WriteValue(const ValueType& type, const void* value);
    void WriteReference(Sys::Object* object);
    void WriteEvent(const EngineEventBase& event);

    // How a new object's fields are written; none for those that lead to objects.
    using Defaults = std::vector<std::optional<std::string>>;
    static const Defaults& DefaultsOf(const Type& type);
};

} // namespace Builder
