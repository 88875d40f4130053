/*
 * Converts single pixels between the bytes of a texture format and a Color. Both directions choose
 * by format and share one table of byte orders, so the two agree on where each part lies. Formats
 * without a case of their own raise an error. The caller must point at enough bytes for one pixel,
 * as no length is passed.
 */
#include "engine/graphics/PixelCodec.h"

#include "engine/graphics/Texture2D.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Engine {

namespace {

// Where red, green, blue and alpha lie among 4 bytes.
constexpr std::array<uint8_t, 4> OrderOf(TextureFormat format) {
    // Each entry is the index of the byte for red, green, blue and alpha in turn: BGRA32 has red
    // in byte 2 and blue in byte 0.
    switch (format) {
    case TextureFormat::ARGB32: return {1, 2, 3, 0};
    case TextureFormat::BGRA32: return {2, 1, 0, 3};
    default: return {0, 1, 2, 3};
    }
}

template <class T> T Load(const std::byte* from, size_t index = 0) {
    T value;
    // Copies bytes, as a pixel may lie at an address that isn't aligned for T. The index counts
    // values, not bytes.
    std::memcpy(&value, from + index * sizeof(T), sizeof(T));
    return value;
}

} // namespace

Color PixelCodec::Read(TextureFormat format, const std::byte* from) {
    switch (format) {
    case TextureFormat::Alpha8: return {1, 1, 1, Load<uint8_t>(from) / 255.0f};
    case TextureFormat::RGBA32:
    case TextureFormat::ARGB32:
    case TextureFormat::BGRA32: {
        const auto [r, g, b, a] = OrderOf(format);
        return Color32{Load<uint8_t>(from, r), Load<uint8_t>(from, g), Load<uint8_t>(from, b), Load<uint8_t>(from, a)};
    }
    case TextureFormat::RGBAHalf: {
        const auto part = [from](size_t index) { return static_cast<float>(Load<_Float16>(from, index)); };
        return {part(0), part(1), part(2), part(3)};
    }
    case TextureFormat::RFloat: return {Load<float>(from), 0, 0, 1};
    case TextureFormat::RGBAFloat: return Load<Color>(from);
    default: throw std::runtime_error("compressed pixels cannot be read");
    }
}

void PixelCodec::Write(TextureFormat format, const Color& color, std::byte* to) {
    const auto store = [to](const auto& value) { std::memcpy(to, &value, sizeof(value)); };
    // Formats with 8 bits a part take their values from here; half and float formats use the
    // colour itself, which keeps its finer steps.
    const Color32 bytes = color;
    switch (format) {
    case TextureFormat::Alpha8: return store(bytes.a);
    case TextureFormat::RGBA32:
    case TextureFormat::ARGB32:
    case TextureFormat::BGRA32: {
        const auto [r, g, b, a] = OrderOf(format);
        to[r] = std::byte{bytes.r}, to[g] = std::byte{bytes.g}, to[b] = std::byte{bytes.b}, to[a] = std::byte{bytes.a};
        return;
    }
    case TextureFormat::RGBAHalf: {
        const auto half = [](float part) { return static_cast<_Float16>(part); };
        return store(std::array{half(color.r), half(color.g), half(color.b), half(color.a)});
    }
    case TextureFormat::RFloat: return store(color.r);
    case TextureFormat::RGBAFloat: return store(color);
    default: throw std::runtime_error("compressed pixels cannot be written");
    }
}

} // namespace Engine
