#pragma once

#include "builder/bundles/Asset.h"

#include <optional>
#include <unordered_map>

namespace Engine {
class EngineEventBase;
}

namespace Builder {

// Additional data for a record, beside the objects themselves.
struct ObjectNotes {
    std::unordered_map<const Sys::Object*, Link> standIns;    // empty objects that stand for those of other assets
    std::unordered_map<const Sys::Object*, std::string> data; // pixels, vertices, samples ...
};

// Writes an object and everything that it refers to, except stand-ins. Fields with the values of a new object are left out.
class RecordWriter {
public:
    static Record Write(Object& object, const ObjectNotes& notes);
    // Describes everything on which records of a type depend: its fields with their kinds and defaults.
    static const std::string& Describe(const Type& type);

private:
    const ObjectNotes& notes;
    Record record;
    std::vector<Ref<Sys::Object>> objects;                    // as `record.parts`
    std::unordered_map<const Sys::Object*, uint64_t> numbers; // as written in references
    bool hasReferences = false;                               // one of the values so far leads to an object

    explicit RecordWriter(const ObjectNotes& notes) : notes(notes) {}
    void WriteFields(Sys::Object& object);
    void WriteValue(const ValueType& type, const void* value);
    void WriteReference(Sys::Object* object);
    void WriteEvent(const EngineEventBase& event);

    // A new object's fields in written form. Fields that refer to objects have none.
    using Defaults = std::vector<std::optional<std::string>>;
    static const Defaults& DefaultsOf(const Type& type);
};

} // namespace Builder
