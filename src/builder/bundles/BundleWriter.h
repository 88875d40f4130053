#pragma once

#include "builder/bundles/Asset.h"
#include "engine/content/BundleFormat.h"

#include <functional>
#include <unordered_map>

namespace Builder {

// Writes assets in the file format that the client loads. Equal assets give equal bytes, in whatever order they are added.
class BundleWriter {
public:
    // Returns the name of the bundle that holds an asset.
    using BundleOf = std::function<std::string(const std::string& asset)>;

    explicit BundleWriter(std::string name);
    void Add(Asset asset) { assets.push_back(std::move(asset)); }
    std::string Finish(const BundleOf& bundleOf);

private:
    // An array of the index. A run of entries that occurs several times is written once.
    template <class T> struct Array {
        std::vector<T> entries;
        std::unordered_map<std::string, uint32_t> indices; // of runs, by their bytes

        uint32_t IndexOf(std::span<const T> run);
    };

    std::string name;
    std::vector<Asset> assets;
    std::vector<std::string> blocks; // the records, packed; as `objects`
    std::vector<BundleFormat::ObjectEntry> objects;
    std::vector<BundleFormat::AssetEntry> entries;
    std::vector<BundleFormat::Link> links;
    Array<BundleFormat::Shape> shapes;
    Array<BundleFormat::FieldEntry> fields;
    Array<BundleFormat::ValueForm> forms;
    Array<BundleFormat::TextOffset> types;
    Array<char> texts;

    void AddEntries(const Asset& asset, const BundleOf& bundleOf);
    BundleFormat::TextOffset TextOf(std::string_view text);
    BundleFormat::TypeNumber NumberOf(const Type& type) { return types.IndexOf(std::array{TextOf(type.fullName)}); }
    uint32_t FormOf(const ValueType& type);
    uint32_t ShapeOf(BundleFormat::TypeNumber type, std::span<const Field* const> written, bool hasData);
    std::string Index() const;
};

} // namespace Builder
