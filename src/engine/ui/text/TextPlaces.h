#pragma once

#include "engine/ui/text/TextGenerator.h"

namespace Engine {

// UTF-16 units of a text.
struct TextRange {
    int start = 0, end = 0;
    bool operator==(const TextRange&) const = default;
};

// Where the characters of a laid-out text stand, in its pixels. It has a quad for each unit (`GlyphQuads::EveryUnit`).
struct TextPlaces {
    const TextGenerator& layout;

    int GetLength() const { return static_cast<int>(layout.vertices.size() / 4) - 1; } // the last quad stands behind the text
    float GetX(int index) const;
    size_t FindRow(int index) const;
    TextRange GetRow(size_t row) const;             // without the feed at its end
    int FindIndex(const Vector2& point) const;      // the nearest one
    int FindIndexBeside(int index, int rows) const; // in a row above (-1) or below

private:
    int FindIndexInRow(size_t row, float x) const;
};

} // namespace Engine
