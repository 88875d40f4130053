#include "engine/graphics/PixelCodec.h"

#include "engine/graphics/Texture2D.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Engine {

namespace {

float FromHalf(uint16_t half) {
    const int exponent = half >> 10 & 31, fraction = half & 1023;
    const float size = exponent == 31  ? (fraction ? NAN : INFINITY)
                       : exponent == 0 ? std::ldexp(static_cast<float>(fraction), -24)
                                       : std::ldexp(static_cast<float>(fraction + 1024), exponent - 25);
    return half >> 15 ? -size : size;
}

uint16_t ToHalf(float value) {
    const auto sign = static_cast<uint16_t>(std::signbit(value) << 15);
    if (std::isnan(value)) return sign | 0x7E00;
    const float size = std::abs(value);
    if (size >= 65520) return sign | 0x7C00;
    int exponent;
    std::frexp(size, &exponent);
    const int shift = std::max(exponent - 1, -14); // of the value's highest digit; below it the steps stay equal
    const auto steps = static_cast<int>(std::nearbyint(std::ldexp(size, 10 - shift)));
    return static_cast<uint16_t>(sign + (steps < 1024 ? steps : ((shift + 15) << 10) + steps - 1024)); // 2048 steps: the next exponent
}

// Where red, green, blue and alpha lie among 4 bytes.
constexpr std::array<uint8_t, 4> OrderOf(TextureFormat format) {
    switch (format) {
    case TextureFormat::ARGB32: return {1, 2, 3, 0};
    case TextureFormat::BGRA32: return {2, 1, 0, 3};
    default: return {0, 1, 2, 3};
    }
}

template <class T> T Load(const std::byte* from, size_t index = 0) {
    T value;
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
    case TextureFormat::RGBAHalf:
        return {FromHalf(Load<uint16_t>(from)), FromHalf(Load<uint16_t>(from, 1)), FromHalf(Load<uint16_t>(from, 2)),
                FromHalf(Load<uint16_t>(from, 3))};
    case TextureFormat::RFloat: return {Load<float>(from), 0, 0, 1};
    case TextureFormat::RGBAFloat: return Load<Color>(from);
    default: throw std::runtime_error("compressed pixels cannot be read");
    }
}

void PixelCodec::Write(TextureFormat format, const Color& color, std::byte* to) {
    const auto store = [to](const auto& value) { std::memcpy(to, &value, sizeof(value)); };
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
    case TextureFormat::RGBAHalf: return store(std::array{ToHalf(color.r), ToHalf(color.g), ToHalf(color.b), ToHalf(color.a)});
    case TextureFormat::RFloat: return store(color.r);
    case TextureFormat::RGBAFloat: return store(color);
    default: throw std::runtime_error("compressed pixels cannot be written");
    }
}

} // namespace Engine
