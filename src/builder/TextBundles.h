#pragma once

#include "builder/Catalog.h"

namespace Builder {

// Bundles of text assets that stand in the program itself, as tests need them:
//     TextBundles bundles;
//     bundles.Add("ui", "ui/shop.asset", R"({ "Shop": { "isOpen": true, "owner": "npc/smith.asset" } })");
//     bundles.Write("ui", folder / "ui");
class TextBundles {
public:
    TextBundles();
    TextBundles(const TextBundles&) = delete;
    void Add(const std::string& bundle, const std::string& path, const std::string& text);
    // Raises with all that is wrong. What a bundle refers to must have been added, also in other bundles.
    void Write(const std::string& bundle, const std::string& file);

private:
    Mistakes mistakes;
    Catalog catalog;
    std::map<std::string, std::vector<Described>> texts; // by path
};

} // namespace Builder
