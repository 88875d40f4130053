#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

namespace Engine {

// A set of layers, which are numbered from 0 to 31.
struct LayerMask {
    int32_t value = 0;

    static inline std::array<std::string, 32> names; // filled once at start; empty = unused

    static int NameToLayer(std::string_view name); // exact; -1 for an unknown name
    static std::string_view LayerToName(int layer);
    static LayerMask GetMask(std::initializer_list<std::string_view> names);
    static constexpr int32_t Bit(int layer) { return layer < 0 || layer > 31 ? 0 : static_cast<int32_t>(1u << layer); }

    constexpr bool Contains(int layer) const { return value & Bit(layer); }
    bool operator==(const LayerMask& other) const = default;
};

} // namespace Engine
