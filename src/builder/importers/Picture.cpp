/*
 * Decodes PNG and JPEG files and adds them as a cube map, a volume, or a texture with sprites,
 * depending on which import settings are present. Pixels start with the top row; textures and
 * volumes are flipped before their mip levels are made, while the faces of cube maps keep their
 * order. AppendLevels writes the bytes of all levels one after another, the largest first, and
 * Halve makes each level from the one before.
 */
#include "builder/importers/Picture.h"

#include "builder/textassets/ValueReader.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture3D.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/object/text/Format.h"

#include <algorithm>

namespace Builder {

namespace {

// Tables for both conversions, as a picture has millions of values.
struct GammaTables {
    static constexpr int steps = 1 << 14;
    std::array<float, 256> toLinear;
    // One entry more than steps, since full light has the index 16384.
    std::array<uint8_t, steps + 1> toGamma;

    GammaTables() {
        for (int i = 0; i < 256; ++i) toLinear[i] = Color::ToLinear(i / 255.0f);
        for (int i = 0; i <= steps; ++i) toGamma[i] = static_cast<uint8_t>(std::lround(255 * Color::ToGamma(i / float(steps))));
    }
};

// Returns the next mip level. Colours are averaged as light, data and alpha as they are.
Pixels Halve(const Pixels& from, bool isLinear) {
    // Filled by the first call and shared by all later ones.
    static const GammaTables tables;
    // No side gets below 1, so 8 x 2 goes on as 4 x 1, 2 x 1 and 1 x 1.
    Pixels half{std::max(1, from.width / 2), std::max(1, from.height / 2), std::max(1, from.depth / 2), {}};
    half.bytes.reserve(size_t{4} * half.width * half.height * half.depth);
    for (int z = 0; z < half.depth; ++z)
        for (int y = 0; y < half.height; ++y)
            for (int x = 0; x < half.width; ++x)
                for (int channel = 0; channel < 4; ++channel) {
                    const bool isLight = !isLinear && channel < 3;
                    float sum = 0;
                    for (int i = 0; i < 8; ++i) {
                        // The three bits of i choose a pixel of a 2 x 2 x 2 block: 5 is the right
                        // one in the upper row of the second slice. In a flat picture At returns
                        // the same slice for both values of z, so 10, 20, 30 and 40 count twice
                        // and 200 / 8 still gives 25.
                        const uint8_t value = from.At(2 * x + (i & 1), 2 * y + (i >> 1 & 1), 2 * z + (i >> 2))[channel];
                        sum += isLight ? tables.toLinear[value] : value;
                    }
                    half.bytes.push_back(isLight ? tables.toGamma[std::lround(sum / 8 * GammaTables::steps)]
                                                 : static_cast<uint8_t>(std::lround(sum / 8)));
                }
    return half;
}

// Appends the picture with its mip levels, and returns their number.
int AppendLevels(std::string& data, Pixels pixels, bool hasMips, bool isLinear) {
    // The level just written is also the count so far: 8 x 2 pixels give 4 levels.
    for (int level = 1;; ++level) {
        data.append(reinterpret_cast<const char*>(pixels.bytes.data()), pixels.bytes.size());
        if (!hasMips || pixels.width * pixels.height * pixels.depth == 1) return level;
        pixels = Halve(pixels, isLinear);
    }
}

// Returns some columns of a picture.
Pixels Cut(const Pixels& from, int left, int width) {
    // The columns must lie within the picture, since At limits just the start of the copied row.
    // The result has one slice.
    Pixels part{width, from.height, 1, {}};
    for (int y = 0; y < from.height; ++y) part.bytes.insert(part.bytes.end(), from.At(left, y, 0), from.At(left, y, 0) + 4 * width);
    return part;
}

// Swaps rows from the outside in, and an odd middle row stays. It treats the first slice alone, so
// it has to run before slices are joined to a volume.
void FlipRows(Pixels& pixels) {
    const size_t row = size_t{4} * pixels.width;
    for (int y = 0; y < pixels.height / 2; ++y)
        std::swap_ranges(&pixels.bytes[y * row], &pixels.bytes[y * row] + row, &pixels.bytes[(pixels.height - 1 - y) * row]);
}

void AddCubemap(Import& import, const Pixels& pixels) {
    if (pixels.width != 6 * pixels.height) return import.Error("a cube map consists of six squares side by side");
    const bool hasMips = import.source.settings.Get("Cubemap", "mipmaps", true),
               isLinear = import.source.settings.Get("Cubemap", "linear", false);
    std::string data;
    int levels = 0;
    // Each face is followed by its own mip levels before the next face starts. A picture of 6144 x
    // 1024 gives six faces with 11 levels each.
    for (int face = 0; face < 6; ++face) levels = AppendLevels(data, Cut(pixels, face * pixels.height, pixels.height), hasMips, isLinear);
    import.Add<Cubemap>(import.name, {{"width", pixels.height}, {"height", pixels.height}, { "mipmapCount", levels }}, std::move(data));
}

void AddSlices(Import& import, const Pixels& pixels) {
    const int depth = import.source.settings.Get("Texture3D", "depth", 0);
    // A missing depth is 0 and ends here, before the remainder would divide by it. With a depth of
    // 16, a picture of 1024 x 64 gives 16 slices of 64 x 64.
    if (depth < 1 || pixels.width % depth) return import.Error("`depth` slices do not fit into the picture's width");
    Pixels volume{pixels.width / depth, pixels.height, depth, {}};
    for (int slice = 0; slice < depth; ++slice) {
        const Pixels part = Cut(pixels, slice * volume.width, volume.width);
        volume.bytes.insert(volume.bytes.end(), part.bytes.begin(), part.bytes.end());
    }
    AddVolume(import, std::move(volume));
}

void AddSprites(Import& import, int width, int height) {
    const std::string texture = "./" + import.source.file.filename().string();
    // Collected by name first, so a later entry replaces an earlier one of the same name.
    json cuts;
    for (const Authored& sprites : import.source.settings.For("sprites"))
        for (const auto& [name, value] : sprites->items()) {
            const std::vector<float> rect = ReadNumbers(sprites[name], 4, 4);
            if (rect.size() != 4) continue;
            // A rectangle is x, y, width and height: x = 100 and a width of 50 exceed 128 pixels.
            // This only warns, and the sprite is still added.
            if (rect[0] + rect[2] > static_cast<float>(width) || rect[1] + rect[3] > static_cast<float>(height))
                import.mistakes.Warning(sprites[name].Describe(Format("the picture has only {0} x {1} pixels", width, height)));
            cuts[name] = value;
        }
    // Without a usable rectangle, one sprite with the name of the import covers the whole picture.
    if (cuts.empty()) cuts[import.name] = {0, 0, width, height};
    for (const auto& [name, rect] : cuts.items()) import.Add<Sprite>(name, {{"texture", texture}, { "rect", rect }}, {});
}

} // namespace

Pixels Pixels::Decode(std::string_view file) {
    const std::optional<Picture> decoded = Picture::Decode(file);
    if (!decoded)
        throw std::runtime_error(
            "neither a whole PNG nor a whole JPEG file, or too large for a texture: save it again, with at most 8192 pixels a side");
    const auto* first = reinterpret_cast<const uint8_t*>(decoded->pixels.data());
    Pixels pixels{decoded->width, decoded->height, 1, {first, first + decoded->pixels.size()}};
    // The decoder's rows come in the opposite order to that of Pixels.
    FlipRows(pixels);
    return pixels;
}

Pixels Pixels::Read(const std::filesystem::path& file, Import& import) {
    // Stays outside the `try`, so that an error in reading the file keeps its own words.
    const std::string content = import.Read(file);
    try {
        return Decode(content);
    } catch (const std::runtime_error& error) {
        // The message of Decode has no subject, so that it can follow the file's name here.
        throw std::runtime_error(file.filename().string() + " is " + error.what());
    }
}

void AddTexture(Import& import, const std::string& name, Pixels pixels, bool isData) {
    // Noted now, as the pixels are moved away before the fields are written.
    const int width = pixels.width, height = pixels.height;
    FlipRows(pixels);
    std::string bytes;
    const int levels = AppendLevels(bytes, std::move(pixels), import.source.settings.Get("Texture2D", "mipmaps", true),
                                    import.source.settings.Get("Texture2D", "linear", isData));
    import.Add<Texture2D>(name, {{"width", width}, {"height", height}, {"mipmapCount", levels}, { "linear", isData }}, std::move(bytes));
}

// Stores rows in the order in which they come, so a caller that wants them flipped does that
// first. `isData` is the default for a missing `linear` setting.
void AddVolume(Import& import, Pixels volume, bool isData) {
    json fields = {{"width", volume.width}, {"height", volume.height}, {"depth", volume.depth}};
    std::string data;
    fields["mipmapCount"] = AppendLevels(data, std::move(volume), import.source.settings.Get("Texture3D", "mipmaps", true),
                                         import.source.settings.Get("Texture3D", "linear", isData));
    import.Add<Texture3D>(import.name, fields, std::move(data));
}

void ImportPicture(Import& import) {
    Pixels pixels = Pixels::Decode(import.Read());
    // A cube map takes precedence if the settings have both sections.
    if (import.source.settings.Has("Cubemap")) return AddCubemap(import, pixels);
    if (import.source.settings.Has("Texture3D")) {
        // Flips the picture while it is still flat; AddVolume doesn't do it.
        FlipRows(pixels);
        return AddSlices(import, pixels);
    }
    const int width = pixels.width, height = pixels.height;
    AddTexture(import, import.name, std::move(pixels));
    AddSprites(import, width, height);
}

} // namespace Builder
