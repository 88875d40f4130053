#pragma once

#include "engine/object/Type.h"

#include <string>
#include <vector>

namespace Builder {

using namespace Engine;

// A reference to an object of another asset.
struct Link {
    std::string asset; // "assets/ui/icon.png"
    std::string name;
    const Type* type = nullptr;

    static void Transfer(auto& self, auto& stream) { stream(self.asset, self.name, self.type); }
};

// An object with its inline parts, in a form that can be written into any bundle.
struct Record {
    struct Part {
        const Type* type = nullptr;
        std::vector<uint32_t> fields; // those that were written, as indices into `type->fields`
        bool hasData = false;

        static void Transfer(auto& self, auto& stream) { stream(self.type, self.fields, self.hasData); }
    };
    std::string name;
    std::vector<Part> parts; // the object itself first
    std::string values;      // of all parts, then their data; see `BundleFormat`
    std::vector<Link> links;

    static void Transfer(auto& self, auto& stream) { stream(self.name, self.parts, self.values, self.links); }
};

// The result of importing a source.
struct Asset {
    std::string path;            // "assets/ui/icon.png", lower case
    uint32_t scene = 0;          // as in `BundleFormat::AssetEntry`
    std::vector<Record> objects; // the main one first
    std::vector<Record> levels;  // of detail, of scenes: an asset in a bundle of its own, which is loaded when it is needed

    // "scenes/map/field" -> "scenes/map/field_lods", and there "field.lods".
    static std::string LevelsOf(const std::string& bundle) { return bundle + "_lods"; }
    Asset TakeLevels() { return {path.substr(0, path.rfind('.')) + ".lods", 0, std::move(levels), {}}; }

    static void Transfer(auto& self, auto& stream) { stream(self.path, self.scene, self.objects, self.levels); }
};

} // namespace Builder
