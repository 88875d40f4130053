#pragma once

#include "engine/graphics/Texture.h"

#include <memory>
#include <optional>
#include <vector>

namespace Engine {

// The texture that holds the glyphs of a font in all sizes, one byte a pixel. It grows upwards as needed. Meshes stay valid then: their `v`
// counts in its greatest height, and is multiplied by `GetVScale` for a draw. The corner at (0, 0) is opaque, for plain areas.
class GlyphAtlas : public Texture {
    ENGINE_TYPE(GlyphAtlas, Texture)

public:
    struct Cell {
        int x, y, width, height;
        Rect GetUv() const;
        static Cell Of(const Rect& uv);
    };

    GlyphAtlas();

    float GetVScale() const;
    static inline uint32_t growths = 0; // of all atlases; changes when some `GetVScale` does

    std::optional<Cell> Add(int cellWidth, int cellHeight, const uint8_t* rows); // empty if it is full
    std::optional<Cell> AddFormer(const Cell& cell);                             // as it was before `Clear`
    void Clear();                                                                // the pixels can still be copied

private:
    struct Shelf {
        int y, height, used;
    };

    std::unique_ptr<uint8_t[]> pixels, former; // each for the last height, but written only where shelves are
    std::vector<Shelf> shelves;                // from the bottom
    int changedFrom = 0, changedTo = 0;        // rows that the card does not have
    int heightOnCard = 0;

    void Upload() override;
    std::optional<Cell> Take(int cellWidth, int cellHeight);
    int GetTop() const { return shelves.empty() ? 0 : shelves.back().y + shelves.back().height; }
    bool OpenShelf(int rows);
    std::optional<Cell> AddRows(int cellWidth, int cellHeight, const uint8_t* rows, int stride);
};

} // namespace Engine
