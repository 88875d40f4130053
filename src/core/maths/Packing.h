#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/Vectors.h"

#include <array>

// Packs values for shaders, which use the same formulas.

namespace Kestrom {

struct Endian {
    static constexpr uint16_t ReverseBytes(uint16_t value) { return __builtin_bswap16(value); }
    static constexpr uint32_t ReverseBytes(uint32_t value) { return __builtin_bswap32(value); }
    static constexpr uint64_t ReverseBytes(uint64_t value) { return __builtin_bswap64(value); }
};

} // namespace Kestrom

namespace SrpEngine {

// Nothing is clamped: a value that is too large spills into the neighbouring bits.
struct Packing {
    static constexpr uint32_t Pack1616To32(std::array<uint32_t, 2> data) { return data[0] << 16 | (data[1] & 0xFFFF); }
    static constexpr std::array<uint32_t, 2> UnPack32To1616(uint32_t data) { return {data >> 16, data & 0xFFFF}; }

    // Extracts up to 31 bits.
    static constexpr uint32_t BitFieldExtract(uint32_t data, uint32_t offset, uint32_t bits) { return data >> (offset & 31) & Mask(bits); }
    // These pack numbers from 0 to 1.
    static constexpr uint32_t UnpackInt(float value, uint32_t bits) { return Nearest(value, Mask(bits)); }
    static constexpr uint32_t PackFloatToUInt(float value, uint32_t offset, uint32_t bits) {
        return UnpackInt(value, bits) << (offset & 31);
    }
    static constexpr float UnpackUIntToFloat(uint32_t data, uint32_t offset, uint32_t bits) {
        return 1 / static_cast<float>(Mask(bits)) * static_cast<float>(BitFieldExtract(data, offset, bits));
    }

    static constexpr uint32_t PackToR10G10B10A2(const Vector4& rgba) { // red in the lowest bits
        return Nearest(rgba.x, 1023) | Nearest(rgba.y, 1023) << 10 | Nearest(rgba.z, 1023) << 20 | Nearest(rgba.w, 3) << 30;
    }
    static constexpr Vector4 UnpackFromR10G10B10A2(uint32_t rgba) {
        const auto part = [rgba](int offset) { return static_cast<float>(rgba >> offset & 1023) * 0.0009775171f; };
        return {part(0), part(10), part(20), static_cast<float>(rgba >> 30) * 0.33333334f};
    }

    // Packs a unit vector with z >= 0 as a point on a folded octahedron.
    static Vector2 PackNormalHemiOctEncode(const Vector3& normal) {
        const float scale = 1 / (std::abs(normal.x) + std::abs(normal.y) + std::abs(normal.z));
        const float x = normal.x * scale, y = normal.y * scale;
        return {x + y, x - y};
    }
    static Vector3 UnpackNormalHemiOctEncode(const Vector2& packed) {
        const float x = (packed.x + packed.y) * 0.5f, y = (packed.x - packed.y) * 0.5f;
        return Vector3{x, y, 1 - (std::abs(x) + std::abs(y))}.Normalized();
    }

private:
    static constexpr uint32_t Mask(uint32_t bits) { return ~(~0u << (bits & 31)); }
    static constexpr uint32_t Nearest(float value, uint32_t most) {
        return static_cast<uint32_t>(Maths::ToInt(static_cast<double>(value * static_cast<float>(most)) + 0.5));
    }
};

} // namespace SrpEngine
