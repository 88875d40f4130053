#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <string>

namespace Kestrom {

// A set of shader keywords, each of which has a number in the whole game. Iterating over it yields the numbers in order.
class ShaderKeywords {
public:
    static constexpr int MaxKeywordCount = 32;
    enum Known { MainColor, TintColor, Rim }; // which the client switches itself

    void SetKeyword(int index) { keywords |= Bit(index); }
    void UnsetKeyword(int index) { keywords &= ~Bit(index); }
    void ToggleKeyword(int index) { keywords ^= Bit(index); }
    bool HasKeyword(int index) const { return (keywords & Bit(index)) != 0; }
    void Merge(ShaderKeywords other) { keywords |= other.keywords; }
    bool IsEmpty() const { return !keywords; }
    auto operator<=>(const ShaderKeywords&) const = default;

    struct Iterator {
        uint32_t rest;
        int operator*() const { return std::countr_zero(rest); }
        Iterator& operator++() { return rest &= rest - 1, *this; }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() const { return {keywords}; }
    Iterator end() const { return {0}; }

    static const std::string& GetKeywordName(int index) { return KeywordNames.at(static_cast<size_t>(index)); }
    static void SetKeywordName(int index, std::string name) { KeywordNames.at(static_cast<size_t>(index)) = std::move(name); }

private:
    uint32_t keywords = 0;

    static inline std::array<std::string, MaxKeywordCount> KeywordNames{"ENABLE_MAIN_COLOR", "ENABLE_TINT_COLOR", "ENABLE_RIM"};

    static uint32_t Bit(int index); // 0 beyond the last number, which is reported
};

} // namespace Kestrom
