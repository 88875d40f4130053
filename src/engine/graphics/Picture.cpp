/*
 * Decodes PNG and JPEG bytes into pixels of red, green, blue and alpha, and encodes such pixels as
 * either kind. Decoding looks at the first bytes of the file, then reads its header and refuses
 * impossible sizes before it takes memory for the pixels. The PNG decoder and both encoders work
 * from the top row down, so their pixels pass through a flip.
 */
#include "engine/graphics/Picture.h"

#include "engine/graphics/Texture.h"

#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <turbojpeg.h>

#include <algorithm>
#include <memory>

namespace Engine {

namespace {

// The encoders may call this several times for one file, so each piece goes behind the last.
void Append(void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<const char*>(data), static_cast<size_t>(size));
}

std::vector<std::byte> Flipped(const std::byte* pixels, int width, int height) {
    std::vector<std::byte> flipped;
    const size_t row = size_t{4} * width;
    flipped.reserve(row * height);
    // Starts behind the last row and steps back: with 2 x 2 pixels a row takes 8 bytes, so bytes 8
    // to 15 go first, then 0 to 7.
    for (const std::byte* from = pixels + row * height; from != pixels; from -= row) flipped.insert(flipped.end(), from - row, from);
    return flipped;
}

const unsigned char* Bytes(std::string_view file) { return reinterpret_cast<const unsigned char*>(file.data()); }

std::optional<Picture> DecodePng(std::string_view file) {
    const auto size = static_cast<int>(file.size());
    int width, height, channels;
    if (!stbi_info_from_memory(Bytes(file), size, &width, &height, &channels) || !Texture::CanHold(width, height)) return {};
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> decoded(
        stbi_load_from_memory(Bytes(file), size, &width, &height, &channels, 4), stbi_image_free);
    if (!decoded) return {};
    return Picture{width, height, Flipped(reinterpret_cast<const std::byte*>(decoded.get()), width, height)};
}

// Turns printers' colours (CMYK) into RGB. Photo editors store them inverted.
void ToRgb(std::vector<std::byte>& pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        const int black = std::to_integer<int>(pixels[i + 3]);
        // Inverted, 255 means no ink, so the parts multiply like brightness: 200 with a black of
        // 128 gives 200 * 128 / 255 = 100.
        for (size_t part = i; part < i + 3; ++part) pixels[part] = std::byte(std::to_integer<int>(pixels[part]) * black / 255);
        pixels[i + 3] = std::byte{255};
    }
}

std::optional<Picture> DecodeJpg(std::string_view file) {
    const std::unique_ptr<void, decltype(&tjDestroy)> reader(tjInitDecompress(), tjDestroy);
    int width = 0, height = 0, sampling, colors = TJCS_RGB;
    // A header that cannot be read leaves the width at 0, which the check below refuses.
    tjDecompressHeader3(reader.get(), Bytes(file), file.size(), &width, &height, &sampling, &colors);
    constexpr size_t mostPixelsAByte = 1000; // if there were more, most of the picture would be made up
    // CanHold comes before the product, as sides of at most 8,192 keep it within an int. A file of
    // 100 bytes may state up to 100,000 pixels.
    if (width < 1 || !Texture::CanHold(width, height) || static_cast<size_t>(width * height) > mostPixelsAByte * file.size()) return {};

    const bool isPrinted = colors == TJCS_CMYK || colors == TJCS_YCCK;
    Picture picture{width, height, std::vector<std::byte>(size_t{4} * width * height)};
    const int error = tjDecompress2(reader.get(), Bytes(file), file.size(), reinterpret_cast<unsigned char*>(picture.pixels.data()), width,
                                    0, height, isPrinted ? TJPF_CMYK : TJPF_RGBA, TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS);
    // A mere warning, as for a file that ends early, keeps what was decoded.
    if (error && tjGetErrorCode(reader.get()) == TJERR_FATAL) return {};
    if (isPrinted) ToRgb(picture.pixels);
    return picture;
}

} // namespace

std::optional<Picture> Picture::Decode(std::string_view file) {
    return file.starts_with("\x89PNG") ? DecodePng(file) : file.starts_with("\xFF\xD8") ? DecodeJpg(file) : std::nullopt;
}

std::string Picture::EncodePng() const {
    std::string file;
    stbi_write_png_to_func(&Append, &file, width, height, 4, Flipped(pixels.data(), width, height).data(), 4 * width);
    return file;
}

std::string Picture::EncodeJpg(int quality) const {
    std::string file;
    stbi_write_jpg_to_func(&Append, &file, width, height, 4, Flipped(pixels.data(), width, height).data(), std::clamp(quality, 1, 100));
    return file;
}

} // namespace Engine
