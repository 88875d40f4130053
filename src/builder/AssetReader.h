#pragma once

#include "builder/Catalog.h"
#include "builder/RecordWriter.h"
#include "builder/ValueReader.h"

#include <functional>

namespace Engine {
struct AuthoredListener;
struct MaterialValue;
} // namespace Engine

namespace Builder {

// Makes the objects of one asset from their description, and records of them. Main thread.
class AssetReader final : ValueReader {
public:
    static Asset ReadAsset(const std::string& path, const std::vector<Described>& objects, const Catalog& catalog);

private:
    const std::string& path; // "assets/ui/login.prefab"
    const Catalog& catalog;
    ObjectNotes notes;
    std::vector<Ref<Sys::Object>> made; // all but stand-ins
    std::map<std::tuple<std::string, std::string, const Type*>, Ref<Sys::Object>> standIns;
    std::vector<std::function<void()>> later; // what needs all objects of the asset

    AssetReader(const std::string& path, const Catalog& catalog) : path(path), catalog(catalog) {}
    Ref<Sys::Object> Make(const Type& type, const std::string& name, const Authored& fields);
    Ref<Sys::Object> MakePart(const Authored& value, const Type& wanted);
    std::string PathOf(std::string_view reference) const;
    Sys::Object* FindHere(const Authored& value, const Type& wanted) const;
    Sys::Object* FindElsewhere(const Authored& value, const Type& wanted);

    void ReadReference(const Authored& value, const ValueType& type, void* to) override;
    void ReadEvent(const Authored& value, EngineEventBase& to) override;
    bool ReadSpecial(const Authored& value, const ValueType& type, void* to) override;
    void ReadArgument(const Authored& value, AuthoredListener& listener);
    void ReadMaterialValues(const Authored& values, std::vector<MaterialValue>& to);
    bool ReadAssetName(const Authored& value, const std::vector<Field>& fields, void* to);
};

// What a text asset, a file with one of the four endings for data, holds; nothing if that is wrong. The name may have capitals.
std::vector<Described> DescribeText(const std::string& path, const Authored& content);
// The type in { "Type": { fields } }; reports why there is none.
const Type* TypeOf(const Authored& value, const Type& wanted);

} // namespace Builder
