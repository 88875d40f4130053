#pragma once

#include "engine/graphics/Material.h"
#include "engine/ui/canvas/CanvasBuffers.h"

namespace Engine {

// The mesh of one graphic on its way into a canvas.
struct CanvasPiece {
    const CanvasMesh* mesh;
    Material* material;
    Texture* texture;
    const Matrix4x4* toRoot;
    Color tint;       // over the vertices' colours
    const Rect* clip; // in the root canvas; none: nothing is cut
    Vector2 shift;    // to whole pixels
    float vScale = 1; // of a texture that has grown since the mesh was made
};

// Joins pieces of a canvas that use the same material and texture, across others between them as long as they do not overlap: the picture
// is that of drawing them one by one.
class BatchBuilder {
public:
    struct Run {
        Material* material;
        Texture* texture;
        bool isLong;
        uint32_t firstIndex, count;
    };

    // Adds the pieces to the vertices and gives what is to be drawn, in this order. Good until the next call.
    std::span<const Run> Build(std::span<const CanvasPiece> pieces, CanvasVertices& vertices);

private:
    struct Box {
        float left, bottom, right, top;
        bool Overlaps(const Box& other) const {
            return left < other.right && right > other.left && bottom < other.top && top > other.bottom;
        }
        void Add(const Box& other) {
            left = std::min(left, other.left), bottom = std::min(bottom, other.bottom);
            right = std::max(right, other.right), top = std::max(top, other.top);
        }
    };
    // Pieces of one level and key in one cell of a grid over the canvas, linked from the last one back.
    struct Pile {
        uint32_t level, key, last;
        Box around;
    };
    struct PiledPiece {
        uint32_t piece, before;
    };
    static constexpr uint32_t none = ~0u;
    static constexpr int gridSize = 8;

    std::vector<Box> boxes;
    std::vector<uint32_t> levels, keys;
    std::vector<uint64_t> order; // level, key, piece
    std::vector<Run> keyed;      // by key: what belongs to it
    std::vector<Run> runs;
    std::vector<Pile> cells[gridSize * gridSize]; // the highest pile last
    std::vector<PiledPiece> piled;
    Vector2 gridStart, cellsPerUnit;

    void FindBoxes(std::span<const CanvasPiece> pieces);
    uint32_t KeyOf(const CanvasPiece& piece);
    template <class F> void ForEachCell(const Box& box, F function);
    bool IsOverlapped(const Pile& pile, const Box& box) const;
    uint32_t FindLevel(uint32_t piece);
    void AddTo(std::vector<Pile>& cell, uint32_t piece);
};

} // namespace Engine
