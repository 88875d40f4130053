/*
 * Parses texts into descriptions on Add, and turns those of one bundle into a bundle file on
 * Write.
 */
#include "builder/TextBundles.h"

#include "builder/AssetReader.h"
#include "builder/BundleWriter.h"
#include "engine/data/FileWriter.h"
#include "engine/object/text/Text.h"

#include <stdexcept>

namespace Builder {

TextBundles::TextBundles() {
    // Holds `this`, which is why the object can't be copied. `at` raises for an asset that wasn't
    // added.
    catalog.describe = [this](const std::string& asset) { return texts.at(asset); };
}

void TextBundles::Add(const std::string& bundle, const std::string& path, const std::string& text) {
    // "ui/Shop.asset" is stored as "assets/ui/shop.asset", while mistakes name the path as given.
    const std::string stored = ToLower("assets/" + path);
    std::vector<Described> objects = DescribeText(path, Authored::Parse(path, text, mistakes));
    Catalog::Entry& entry = catalog.assets[stored] = {bundle, {}};
    for (const Described& object : objects) entry.objects.emplace_back(object.name, object.type);
    texts[stored] = std::move(objects);
}

void TextBundles::Write(const std::string& bundle, const std::string& file) {
    BundleWriter writer(bundle);
    for (const auto& [path, objects] : texts)
        if (catalog.assets[path].bundle == bundle) writer.Add(AssetReader::Read(path, objects, catalog).asset);
    // Checked only now, as reading the objects can report mistakes, too. Those from Add count even
    // if they are about another bundle.
    std::string all;
    for (const std::string& mistake : mistakes.Errors()) all += mistake + "\n";
    if (!all.empty()) throw std::runtime_error(all);
    FileWriter::Write(file, writer.Finish([&](const std::string& asset) { return catalog.assets.at(asset).bundle; }));
}

} // namespace Builder
