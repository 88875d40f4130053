#pragma once

#include <array>
#include <string_view>

namespace Engine {

// What the lines `@state` say, as the numbers that they use.
enum class StatePart : uint8_t {
    BlendSource,
    BlendTarget,
    BlendSourceAlpha,
    BlendTargetAlpha, // clang-format off
    BlendOperation, DepthTest, DepthWrite, Cull, ColorMask,
    OffsetSlope, OffsetUnits,
    Stencil, StencilTest, StencilOperation, StencilReadMask, StencilWriteMask,
    Count, // clang-format on
};

class PassState {
public:
    constexpr float operator[](StatePart part) const { return values[static_cast<size_t>(part)]; }
    constexpr float& operator[](StatePart part) { return values[static_cast<size_t>(part)]; }
    bool operator==(const PassState&) const = default;

private:
    std::array<float, static_cast<size_t>(StatePart::Count)> values = {1, 0, 1, 0, 0, 4, 1, 2, 15, 0, 0, 0, 8, 0, 255, 255};
};

} // namespace Engine
