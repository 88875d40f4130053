#include "builder/bakes/Bake.h"
#include "builder/importers/Picture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/object/text/Text.h"

#include <stb/stb_rect_pack.h>

#include <algorithm>

namespace Builder {

namespace {

constexpr int border = 2, largest = 4096; // pixels that repeat a picture's edge, for blends with its neighbours; of a side

struct Part {
    std::string name;
    Pixels pixels;
};

std::vector<Part> ReadPictures(Import& import, const std::filesystem::path& folder) {
    import.filesRead.push_back(folder); // others may come
    std::vector<std::filesystem::path> files;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        const std::string ending = ToLower(file.path().extension().string());
        if (ending == ".png" || ending == ".jpg") files.push_back(file.path());
    }
    std::ranges::sort(files);
    std::vector<Part> parts;
    for (const std::filesystem::path& file : files) parts.push_back({file.stem(), Pixels::Decode(import.Read(file))});
    return parts;
}

// The side of the square in which they found their places; 0 if there is none.
int Pack(std::vector<stbrp_rect>& places) {
    for (int side = 64; side <= largest; side *= 2) {
        std::vector<stbrp_node> nodes(static_cast<size_t>(side));
        stbrp_context context;
        stbrp_init_target(&context, side, side, nodes.data(), side);
        if (stbrp_pack_rects(&context, places.data(), static_cast<int>(places.size()))) return side;
    }
    return 0;
}

void Draw(const Pixels& part, const stbrp_rect& place, Pixels& sheet) {
    for (int y = 0; y < place.h; ++y)
        for (int x = 0; x < place.w; ++x) {
            const uint8_t* from = part.At(std::max(0, x - border), std::max(0, y - border));
            std::copy_n(from, 4, &sheet.bytes[4 * (static_cast<size_t>(place.y + y) * static_cast<size_t>(sheet.width) + place.x + x)]);
        }
}

} // namespace

void BakeAtlas(const Authored& parameters, Import& import) {
    const Authored name = parameters["folder"];
    const std::filesystem::path folder = import.source.file.parent_path() / (name->is_string() ? name->get<std::string>() : "");
    if (!name->is_string() || !std::filesystem::is_directory(folder)) return parameters.Error("`folder` is no folder of pictures");
    const std::vector<Part> parts = ReadPictures(import, folder);
    std::vector<stbrp_rect> places;
    for (const auto& [partName, pixels] : parts) places.push_back({.w = pixels.width + 2 * border, .h = pixels.height + 2 * border});
    const int side = Pack(places);
    if (!side) return name.Error("the pictures do not fit into a texture of " + std::to_string(largest) + " pixels a side");

    Pixels sheet{side, side, 1, std::vector<uint8_t>(size_t{4} * side * side)};
    const std::string path = "./" + import.source.file.filename().string();
    json sprites = json::array();
    for (const Part& part : parts) sprites.push_back(path + "#" + part.name);
    import.Add<SpriteAtlas>(import.name, {{ "sprites", sprites }}, {});
    for (size_t i = 0; i < parts.size(); ++i) {
        const auto& [partName, pixels] = parts[i];
        Draw(pixels, places[i], sheet);
        const json rect = {places[i].x + border, side - places[i].y - border - pixels.height, pixels.width, pixels.height};
        import.Add<Sprite>(partName, {{"texture", path}, {"rect", rect}, { "packed", true }}, {});
    }
    AddTexture(import, import.name, std::move(sheet));
}

} // namespace Builder
