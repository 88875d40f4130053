/*
 * Holds a style as bits, 1 for bold and 2 for italic, so that `|` adds styles and can never take
 * one away.
 */
#pragma once

#include "engine/object/Values.h"

namespace Engine {

// Two bits.
enum class FontStyle { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3 };
ENGINE_ENUM(FontStyle, Normal, Bold, Italic, BoldAndItalic)

constexpr FontStyle operator|(FontStyle a, FontStyle b) { return static_cast<FontStyle>(static_cast<int>(a) | static_cast<int>(b)); }
constexpr bool IsBold(FontStyle style) { return static_cast<int>(style) & 1; }
constexpr bool IsItalic(FontStyle style) { return static_cast<int>(style) & 2; }

} // namespace Engine
