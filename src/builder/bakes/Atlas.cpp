/*
 * Packs the pictures of a folder into one square texture, and adds a sprite for each and an atlas
 * that lists them. Sprites and atlas refer to objects of the same file by name.
 */
#include "builder/bakes/Bake.h"
#include "builder/bakes/PictureFolder.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Sprite.h"

#include <stb/stb_rect_pack.h>

#include <algorithm>

namespace Builder {

namespace {

constexpr int border = 2, largest = 4096; // pixels that repeat a picture's edge, for blends with its neighbours; of a side

// Finds places for all pictures in a square, and returns its side; 0 if they don't fit.
int Pack(std::vector<stbrp_rect>& places) {
    // Tries 64, 128 and so on up to 4096, each time from the start, so the smallest side that fits
    // wins.
    for (int side = 64; side <= largest; side *= 2) {
        // With as many nodes as pixels in width, the packer needn't round widths. The context
        // points into this vector, which must outlive the packing.
        std::vector<stbrp_node> nodes(static_cast<size_t>(side));
        stbrp_context context;
        stbrp_init_target(&context, side, side, nodes.data(), side);
        if (stbrp_pack_rects(&context, places.data(), static_cast<int>(places.size()))) return side;
    }
    return 0;
}

} // namespace

void BakeAtlas(const Authored& parameters, Import& import) {
    const std::vector<NamedPicture> parts = ReadPictureFolder(parameters, import);
    if (parts.empty()) return;
    std::vector<stbrp_rect> places;
    // A picture of 60 x 28 pixels takes 64 x 32. The packer keeps the order, so places[i] belongs
    // to parts[i].
    for (const auto& [partName, pixels] : parts) places.push_back({.w = pixels.width + 2 * border, .h = pixels.height + 2 * border});
    const int side = Pack(places);
    if (!side) return parameters["folder"].Error("the pictures do not fit into a texture of " + std::to_string(largest) + " pixels a side");

    Pixels sheet{side, side, 1, std::vector<uint8_t>(size_t{4} * side * side)};
    const std::string path = "./" + import.source.file.filename().string();
    json sprites = json::array();
    for (const NamedPicture& part : parts) sprites.push_back(path + "#" + part.name);
    import.Add<SpriteAtlas>(import.name, {{ "sprites", sprites }}, {});
    for (size_t i = 0; i < parts.size(); ++i) {
        const auto& [partName, pixels] = parts[i];
        parts[i].Draw(sheet, places[i].x, places[i].y, border);
        // The packer counts from the top, the sprite's rect from the bottom. With side 128, y 10
        // and height 20, the rect starts at 128 - 10 - 2 - 20 = 96.
        const json rect = {places[i].x + border, side - places[i].y - border - pixels.height, pixels.width, pixels.height};
        import.Add<Sprite>(partName, {{"texture", path}, {"rect", rect}, { "packed", true }}, {});
    }
    AddTexture(import, import.name, std::move(sheet));
}

} // namespace Builder
