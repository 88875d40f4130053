#pragma once

#include "engine/content/BundleFile.h"
#include "engine/object/Type.h"

#include <forward_list>
#include <set>

namespace Engine {

// Makes objects from a bundle's records by the description of their types. For each bundle, stored fields are matched once with the running
// types. Those that a type lacks or has with another kind are skipped with a warning. Objects of unknown types read as null.
class RecordReader {
public:
    explicit RecordReader(std::shared_ptr<const BundleFile> file) : file(std::move(file)), plans(this->file->shapes.size()) {}

    // Fills `first`, which has the type of the record's object, and makes its parts. Returns the parts that may outlive it: all but those
    // that belong to a scene object. Raises if the record is damaged.
    std::vector<WeakRef<Object>> Read(const BundleFile::Record& record, Object& first, std::span<Sys::Object* const> links);

    void Warn(const std::string& text); // once for each text

private:
    friend class RecordPass;

    // Where a stored value goes.
    struct Step {
        const ValueType* type; // null: nowhere, it is skipped
        uint32_t offset;       // from the start of the object or record
        uint32_t plainSize;    // of fields that lie in the record as they do in memory, one behind the other
        uint32_t form;
    };
    struct Plan {
        const std::vector<Field>* fields; // of the object's type, or of the struct
        std::vector<Step> steps;
    };

    const std::vector<Step>& StepsFor(uint32_t shape, const std::vector<Field>& fields);
    std::vector<Step> Match(uint32_t shape, const std::vector<Field>& fields);
    bool Fits(uint32_t form, const ValueType& type) const;
    std::shared_ptr<const BundleFile> file;
    std::vector<std::forward_list<Plan>> plans; // by shape; more than one only where structs have equal fields
    std::set<std::string> warnings;
};

} // namespace Engine
