#include "engine/graphics/Picture.h"

#include <stb/stb_image.h>
#include <stb/stb_image_write.h>

#include <algorithm>
#include <memory>

namespace Engine {

namespace {

void Append(void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<const char*>(data), static_cast<size_t>(size));
}

std::vector<std::byte> Flipped(const std::vector<std::byte>& pixels, int width, int height) {
    std::vector<std::byte> flipped;
    flipped.reserve(pixels.size());
    const ptrdiff_t row = ptrdiff_t{4} * width;
    for (int y = height - 1; y >= 0; --y) flipped.insert(flipped.end(), pixels.begin() + y * row, pixels.begin() + (y + 1) * row);
    return flipped;
}

} // namespace

std::optional<Picture> Picture::Decode(std::string_view file) {
    int width, height, channels;
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> decoded(
        stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(file.data()), static_cast<int>(file.size()), &width, &height, &channels, 4),
        stbi_image_free);
    if (!decoded) return {};
    const auto* first = reinterpret_cast<const std::byte*>(decoded.get());
    return Picture{width, height, Flipped({first, first + size_t{4} * width * height}, width, height)};
}

std::string Picture::EncodePng() const {
    std::string file;
    stbi_write_png_to_func(&Append, &file, width, height, 4, Flipped(pixels, width, height).data(), 4 * width);
    return file;
}

std::string Picture::EncodeJpg(int quality) const {
    std::string file;
    stbi_write_jpg_to_func(&Append, &file, width, height, 4, Flipped(pixels, width, height).data(), std::clamp(quality, 1, 100));
    return file;
}

} // namespace Engine
