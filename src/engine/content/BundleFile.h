#pragma once

#include "engine/content/BundleFormat.h"
#include "engine/object/Type.h"

#include <memory>
#include <span>
#include <string>

namespace Engine {

// An open bundle file, the plain container. Any thread may read it.
class BundleFile {
public:
    // An unpacked record.
    struct Record {
        std::shared_ptr<std::byte[]> memory;
        size_t size = 0;
    };
    static constexpr uint32_t None = ~0u;

    // Reads the file once and checks it: what opens is whole. Raises if it is missing, damaged or no bundle.
    explicit BundleFile(const std::string& path);
    ~BundleFile();
    BundleFile(const BundleFile&) = delete;

    std::string_view Text(BundleFormat::TextOffset text) const { return texts + text; }
    std::string_view Name() const { return Text(0); }
    const std::string& Path() const { return path; }
    const Type* TypeOf(uint32_t object) const { return types[objects[object].type]; } // null if this client has no such type
    bool IsOf(uint32_t object, const Type& type) const { return TypeOf(object) && TypeOf(object)->Is(type); }

    // Raises if the file was cut short meanwhile.
    Record Read(uint32_t object) const;

    // The first asset by path that answers to the name and holds an object of the type. No scenes.
    uint32_t FindAsset(std::string_view name, const Type& type) const;
    // All assets, by path, whose path without extension is folder + name: "assets/resources/" + "ui/Loading".
    std::vector<uint32_t> FindAssets(std::string_view folder, std::string_view name, const Type& type) const;
    uint32_t FindScene(std::string_view name) const;
    // The object to which a link of this bundle, or of another one, leads.
    uint32_t FindObject(std::string_view assetPath, std::string_view name, const Type* type) const;

    std::span<const BundleFormat::ObjectEntry> objects;
    std::span<const BundleFormat::AssetEntry> assets;
    std::span<const BundleFormat::Link> links;
    std::span<const BundleFormat::Shape> shapes;
    std::span<const BundleFormat::FieldEntry> fields;
    std::span<const BundleFormat::ValueForm> forms;
    std::vector<const Type*> types; // null where unknown

private:
    std::string path;
    int handle = -1;
    uint64_t start = 0; // where in the opened file the bundle begins
    std::shared_ptr<const std::byte[]> index;
    std::span<const BundleFormat::NameEntry> names;
    const char* texts = nullptr;

    void ReadAt(uint64_t offset, std::byte* to, size_t size) const;
    Record Unpack(uint64_t offset, uint32_t storedSize, uint32_t size) const;
    void CheckFile(uint64_t length, BundleFormat::Header& header) const;
    void ReadIndex(const BundleFormat::Header& header);
    void CheckIndex(size_t textBytes) const;
    bool HasObject(uint32_t asset, const Type& type) const;
    template <class F> uint32_t FirstNamed(std::string_view name, F accept) const;
};

} // namespace Engine
