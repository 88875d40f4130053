/*
 * Keeps a picture in memory, on the card or in both, and moves it between them. Memory holds
 * either bytes borrowed from stored content or an own copy in pixels; Readable turns the first
 * into the second, or fetches the card's picture if there is neither. SetPixels and
 * SetRawTextureData change only memory and widen the changed area, which Apply or the first Upload
 * brings to the card. Whether the smaller levels are given or must be made by the card follows
 * from the number of bytes at hand.
 */
#include "engine/graphics/Texture2D.h"

#include "engine/graphics/Picture.h"
#include "engine/graphics/PixelCodec.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"

#include <stb/stb_rect_pack.h>

#include <algorithm>
#include <stdexcept>

namespace Engine {

ENGINE_DESCRIBE(Texture2D) {
    type.Field("format", &Texture2D::format)
        .Field("mipmaps", &Texture2D::mipmaps)
        .Field("linear", &Texture2D::linear)
        .Data<&Texture2D::TakeStored>();
}

Texture2D::Texture2D(int wantedWidth, int wantedHeight, TextureFormat format, bool mipmaps) : format(format), mipmaps(mipmaps) {
    Resize(wantedWidth, wantedHeight);
}

void Texture2D::Resize(int newWidth, int newHeight) {
    // The check comes before any change, so a refused size leaves the texture as it was. Sizes
    // below 1 count as 1.
    if (!CanHold(std::max(newWidth, 1), std::max(newHeight, 1)))
        throw std::invalid_argument("no texture can hold " + std::to_string(newWidth) + " x " + std::to_string(newHeight) + " pixels");
    // The card's texture has the old size, so the next Upload makes a new one.
    device.Release();
    width = std::max(newWidth, 1), height = std::max(newHeight, 1);
    mipmapCount = mipmaps && !PixelFormat::Of(format).Is(PixelFormat::Pointed) ? AllLevels(width, height) : 1;
    stored = {};
    pixels.assign(BytesOfLevel(0), std::byte{255});
}

size_t Texture2D::BytesOfLevel(int level) const {
    return PixelFormat::Of(format).BytesOf(std::max(1, width >> level), std::max(1, height >> level));
}

bool Texture2D::HasAllLevels() const {
    size_t all = 0;
    for (int level = 0; level < mipmapCount; ++level) all += BytesOfLevel(level);
    // For 4 x 4 pixels of 4 bytes and 3 levels, 64 + 16 + 4 = 84 bytes are needed.
    return Present().size() >= all;
}

// Keeps the bytes without a copy, which would take as long as all the rest of loading.
void Texture2D::TakeStored(const StoredData& data) {
    // The sizes come from content, and BytesOfLevel counts with them, so they are checked first.
    CheckStored();
    if (data.memory && data.bytes.size() >= BytesOfLevel(0)) {
        pixels = {};
        stored = data;
        if (!HasAllLevels()) stored.bytes = stored.bytes.first(BytesOfLevel(0));
        Change({0, 0, width, height});
    } else
        SetRawTextureData(data.bytes);
    // Comes last, as SetRawTextureData clears it. It lets Upload drop the bytes from memory.
    isStored = true;
}

void Texture2D::Forget() {
    pixels = {};
    stored = {};
}

void Texture2D::Upload() {
    // A texture that exists is brought up to date by Apply, not here.
    if (device) return;
    const bool hasAllLevels = HasAllLevels();
    // Levels can be left out only if the smaller ones are at hand. A width of 1024 has 11 levels;
    // with a limit of 1 the card gets 10, from 512 on. The clamp leaves at least one.
    droppedLevels = hasAllLevels ? std::clamp(mipmapLimit, 0, mipmapCount - 1) : 0;
    device.Create(GL_TEXTURE_2D, PixelFormat::Of(format), std::max(1, width >> droppedLevels), std::max(1, height >> droppedLevels), 1,
                  mipmapCount - droppedLevels);
    if (Present().size() >= BytesOfLevel(0)) Write({0, 0, width, height});
    if (!hasAllLevels) device.MakeLevels();
    if (isStored) Forget();
    changed = {};
}

// Writes this part of the first level, or everything if there are more levels.
void Texture2D::Write(const Area& area) {
    // Compressed formats store blocks, while OffsetOf counts single pixels. A given chain is
    // replaced as a whole, or the smaller levels would show the old picture.
    const bool isWhole = device.Format().Is(PixelFormat::Compressed) || (mipmapCount > 1 && HasAllLevels());
    if (!isWhole) {
        // Rows of the area lie a full texture width apart in memory. The setting holds for the
        // whole GL context, so it goes back to 0 for uploads whose rows lie close together.
        glPixelStorei(GL_UNPACK_ROW_LENGTH, width);
        device.Write(0, {area.left, area.bottom, 0, area.right - area.left, area.top - area.bottom},
                     &Present()[OffsetOf(area.left, area.bottom)]);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
        return;
    }
    const std::byte* from = Present().data();
    // The pointer moves past skipped levels too. With one dropped level, level 1 in memory becomes
    // level 0 on the card.
    for (int level = 0; level < (HasAllLevels() ? mipmapCount : 1); from += BytesOfLevel(level++))
        if (level >= droppedLevels)
            device.Write(level - droppedLevels, {.width = std::max(1, width >> level), .height = std::max(1, height >> level)}, from);
}

void Texture2D::Apply(bool makesMips, bool releases) {
    if (!Device::IsOpen()) return;
    // The changed area counts in full size, which doesn't match the smaller texture on the card,
    // so Upload makes it anew.
    if (droppedLevels && !changed.IsEmpty()) device.Release(); // the new picture is there in full
    if (!device)
        Upload();
    else if (!changed.IsEmpty()) {
        Write(std::exchange(changed, {}));
        if (makesMips && !HasAllLevels()) device.MakeLevels();
    }
    if (!releases) return;
    Forget();
    // From here on Readable raises an error, until SetRawTextureData brings new bytes.
    isReleased = true;
}

void Texture2D::OnCardChanged() {
    // The copy in memory is out of date now, but changes that wait for Apply would be lost with
    // it.
    if (changed.IsEmpty()) Forget();
}

// Fetches the card's picture if there is no copy.
std::vector<std::byte>& Texture2D::Readable() {
    if (isReleased) throw std::runtime_error("the pixels of " + name + " were released");
    // Callers may write into the result, so borrowed bytes become an own copy first.
    if (stored.memory) pixels.assign(stored.bytes.begin(), stored.bytes.end()), stored = {};
    if (!pixels.empty() || !device) return pixels;
    if (device.Format().Is(PixelFormat::Compressed)) throw std::runtime_error("only the card has the compressed pixels of " + name);
    const size_t step = PixelFormat::Of(format).bytes;
    for (int level = 0; level < mipmapCount; ++level) {
        const int columns = std::max(1, width >> level), rows = std::max(1, height >> level);
        // Dropped levels are made up from the finest one that the card has: with 1024 columns and
        // one dropped level, across is 512, and column 1023 takes 1023 * 512 / 1024 = 511. Levels
        // that the card has are taken pixel by pixel.
        const int present = std::max(0, level - droppedLevels), across = std::max(1, width >> (present + droppedLevels)),
                  up = std::max(1, height >> (present + droppedLevels));
        const std::vector<Color> colors = device.Read(present, {.width = across, .height = up});
        for (int y = 0; y < rows; ++y)
            for (int x = 0; x < columns; ++x) {
                pixels.resize(pixels.size() + step);
                PixelCodec::Write(format, colors[static_cast<size_t>(y * up / rows * across + x * across / columns)],
                                  &pixels[pixels.size() - step]);
            }
    }
    // Otherwise the next Upload would drop the copy again.
    isStored = false;
    return pixels;
}

size_t Texture2D::OffsetOf(int x, int y) const {
    return (static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)) * PixelFormat::Of(format).bytes;
}

void Texture2D::Check(int x, int y, int columns, int rows) const {
    // Subtracting from the width, instead of adding to x, keeps huge numbers from overflowing.
    if (x < 0 || y < 0 || columns < 0 || rows < 0 || x > width - columns || y > height - rows)
        throw std::out_of_range("these pixels lie outside of " + name);
}

std::vector<Color> Texture2D::GetPixels(int x, int y, int columns, int rows) {
    Check(x, y, columns, rows);
    Readable();
    std::vector<Color> colors;
    colors.reserve(static_cast<size_t>(columns) * static_cast<size_t>(rows));
    for (int row = y; row < y + rows; ++row)
        for (int column = x; column < x + columns; ++column) colors.push_back(PixelCodec::Read(format, &pixels[OffsetOf(column, row)]));
    return colors;
}

void Texture2D::SetPixels(int x, int y, int columns, int rows, std::span<const Color> colors) {
    Check(x, y, columns, rows);
    if (colors.size() < static_cast<size_t>(columns) * static_cast<size_t>(rows)) throw std::out_of_range("too few colours");
    // With these cut off, HasAllLevels is false for a texture with mipmaps, so Apply has the card
    // make them.
    Readable().resize(BytesOfLevel(0)); // the other levels are out of date
    isStored = false;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            PixelCodec::Write(format, colors[static_cast<size_t>(row * columns + column)], &pixels[OffsetOf(x + column, y + row)]);
    Change({x, y, x + columns, y + rows});
}

void Texture2D::Change(const Area& area) {
    // One box spans all changes: 0 to 2 and 6 to 8 give 0 to 8. An empty box has no left or bottom
    // that may count.
    const bool isFirst = changed.IsEmpty();
    changed = {isFirst ? area.left : std::min(area.left, changed.left), isFirst ? area.bottom : std::min(area.bottom, changed.bottom),
               std::max(area.right, changed.right), std::max(area.top, changed.top)};
}

Color Texture2D::Sample(float u, float v) {
    Readable();
    // Pixel centres lie at halves: with a width of 4, u = 0.5 gives x = 1.5, an even mix of
    // columns 1 and 2. Below, floor takes -0.5 to -1, where a cast would give 0.
    const float x = u * static_cast<float>(width) - 0.5f, y = v * static_cast<float>(height) - 0.5f;
    const auto left = static_cast<int>(std::floor(x)), bottom = static_cast<int>(std::floor(y));
    const auto wrap = [this](int index, int size) {
        if (wrapMode == TextureWrapMode::Clamp) return std::clamp(index, 0, size - 1);
        // Adding turns brings negative remainders into range. With a size of 4, index -1 becomes 3
        // when repeating; mirrored, it becomes 7 of 8 and then 0.
        const int turns = wrapMode == TextureWrapMode::Mirror ? 2 * size : size, inside = (index % turns + turns) % turns;
        return inside < size ? inside : turns - 1 - inside;
    };
    const auto at = [&](int column, int row) {
        return PixelCodec::Read(format, &pixels[OffsetOf(wrap(column, width), wrap(row, height))]);
    };
    const float right = x - static_cast<float>(left);
    return Maths::Lerp(Maths::Lerp(at(left, bottom), at(left + 1, bottom), right),
                       Maths::Lerp(at(left, bottom + 1), at(left + 1, bottom + 1), right), y - static_cast<float>(bottom));
}

std::span<const std::byte> Texture2D::GetRawTextureData() { return Readable(); }

void Texture2D::SetRawTextureData(std::span<const std::byte> bytes) {
    if (bytes.size() < BytesOfLevel(0)) throw std::invalid_argument("too few bytes for the picture " + name);
    stored = {};
    pixels.assign(bytes.begin(), bytes.end());
    // Extra bytes that don't make up all levels are cut off.
    if (!HasAllLevels()) pixels.resize(BytesOfLevel(0));
    isReleased = isStored = false;
    Change({0, 0, width, height});
}

void Texture2D::ReadPixels(const Rect& from, int x, int y) {
    RenderTexture& source = RenderTexture::active ? *RenderTexture::active : Device::Screen();
    const int left = std::clamp(Maths::RoundToInt(from.x), 0, source.width),
              bottom = std::clamp(Maths::RoundToInt(from.y), 0, source.height);
    // Cuts the area to what both the source and this texture hold: 100 columns from 1900 on in a
    // source of 1920 leave 20.
    const int columns = std::min({Maths::RoundToInt(from.width), source.width - left, width - x}),
              rows = std::min({Maths::RoundToInt(from.height), source.height - bottom, height - y});
    if (columns > 0 && rows > 0) SetPixels(x, y, columns, rows, source.OnCard().Read(0, {left, bottom, 0, columns, rows}));
}

bool Texture2D::LoadImage(std::string_view file) {
    const std::optional<Picture> picture = Picture::Decode(file);
    if (!picture) return false;
    // Comes before Resize, which counts bytes and levels by the format.
    format = TextureFormat::RGBA32;
    Resize(picture->width, picture->height);
    SetRawTextureData(picture->pixels);
    Apply();
    return true;
}

Picture Texture2D::ToPicture() {
    if (format == TextureFormat::RGBA32) {
        const auto& first = Readable();
        return {width, height, {first.begin(), first.begin() + static_cast<ptrdiff_t>(BytesOfLevel(0))}};
    }
    Picture picture{width, height, {}};
    for (const Color32 color : GetPixels())
        for (const uint8_t part : {color.r, color.g, color.b, color.a}) picture.pixels.push_back(std::byte{part});
    return picture;
}

std::string Texture2D::EncodeToPNG() { return ToPicture().EncodePng(); }
std::string Texture2D::EncodeToJPG(int quality) { return ToPicture().EncodeJpg(quality); }

std::vector<Rect> Texture2D::PackTextures(std::span<Texture2D* const> textures, int padding, int maxSize) {
    std::vector<stbrp_rect> cells(textures.size());
    std::vector<stbrp_node> nodes(static_cast<size_t>(std::max(maxSize, 1)));
    const auto fits = [&](int size, int shrink) {
        // Each cell includes one padding a side length: 300 pixels at a shrink of 2 and a padding
        // of 2 take 152.
        for (size_t i = 0; i < cells.size(); ++i)
            cells[i] = {.w = std::max(1, textures[i]->width / shrink) + padding, .h = std::max(1, textures[i]->height / shrink) + padding};
        stbrp_context context;
        // The target is larger by one padding, as the last cells need none at the border.
        stbrp_init_target(&context, size + padding, size + padding, nodes.data(), size);
        return stbrp_pack_rects(&context, cells.data(), static_cast<int>(cells.size())) != 0;
    };
    int size = 1, shrink = 1;
    // Grows the target first, doubling up to maxSize, and only then halves the textures. Once
    // shrink has reached maxSize too, it gives up.
    while (!fits(size, shrink)) {
        if (size < maxSize)
            size = std::min(2 * size, maxSize);
        else if (shrink < maxSize)
            shrink *= 2;
        else
            throw std::invalid_argument("so many textures don't fit into one");
    }

    std::vector<Rect> rects;
    Resize(size, size);
    // Resize fills everything with 255, so the gaps between the cells must be cleared.
    SetPixels(std::vector<Color>(static_cast<size_t>(size) * static_cast<size_t>(size), Color::clear));
    for (size_t i = 0; i < cells.size(); ++i) {
        const int columns = cells[i].w - padding, rows = cells[i].h - padding;
        // Sampling at the centres of the new pixels meets the old ones exactly at full size; from
        // 8 columns to 4, the first mixes columns 0 and 1 evenly.
        std::vector<Color> colors;
        for (int y = 0; y < rows; ++y)
            for (int x = 0; x < columns; ++x)
                colors.push_back(textures[i]->Sample((static_cast<float>(x) + 0.5f) / static_cast<float>(columns),
                                                     (static_cast<float>(y) + 0.5f) / static_cast<float>(rows)));
        SetPixels(cells[i].x, cells[i].y, columns, rows, colors);
        const auto side = static_cast<float>(size);
        // Fractions of the side, without the padding: a cell at 256 of 1024 starts at 0.25.
        rects.push_back({static_cast<float>(cells[i].x) / side, static_cast<float>(cells[i].y) / side, static_cast<float>(columns) / side,
                         static_cast<float>(rows) / side});
    }
    Apply();
    return rects;
}

} // namespace Engine
