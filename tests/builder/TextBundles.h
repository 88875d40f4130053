#pragma once

#include "builder/bundles/BundleWriter.h"
#include "builder/textassets/AssetReader.h"
#include "engine/data/FileWriter.h"
#include "engine/object/text/Text.h"

#include <stdexcept>

namespace Builder {

// Bundles of text assets that stand in the program itself, as tests need them:
//     TextBundles bundles;
//     bundles.Add("ui", "ui/shop.asset", R"({ "Shop": { "isOpen": true, "owner": "npc/smith.asset" } })");
//     bundles.Write("ui", folder / "ui");
class TextBundles {
public:
    TextBundles() {
        catalog.describe = [this](const std::string& asset) { return texts.at(asset); };
    }
    TextBundles(const TextBundles&) = delete;

    void Add(const std::string& bundle, const std::string& path, const std::string& text) {
        const std::string stored = ToLower("assets/" + path);
        std::vector<Described> objects = DescribeText(path, Authored::Parse(path, text, mistakes));
        AssetCatalog::Entry& entry = catalog.assets[stored] = {bundle, {}};
        for (const Described& object : objects) entry.objects.emplace_back(object.name, object.type);
        texts[stored] = std::move(objects);
    }

    // Raises with all that is wrong. What a bundle refers to must have been added, also in other bundles.
    void Write(const std::string& bundle, const std::string& file) {
        BundleWriter writer(bundle);
        for (const auto& [path, objects] : texts)
            if (catalog.assets[path].bundle == bundle) writer.Add(AssetReader::Read(path, objects, catalog).asset);
        std::string all;
        for (const std::string& mistake : mistakes.Errors()) all += mistake + "\n";
        if (!all.empty()) throw std::runtime_error(all);
        FileWriter::Write(file, writer.Finish([&](const std::string& asset) { return catalog.assets.at(asset).bundle; }));
    }

private:
    Mistakes mistakes;
    AssetCatalog catalog;
    std::map<std::string, std::vector<Described>> texts; // by path
};

} // namespace Builder
