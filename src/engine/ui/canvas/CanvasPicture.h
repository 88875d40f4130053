#pragma once

#include "engine/graphics/pipeline/CanvasBatch.h"
#include "engine/ui/canvas/LevelGrid.h"
#include "engine/ui/canvas/PieceCopy.h"

namespace Engine {

// Joins pieces of a canvas that use the same material and texture, if nothing between them overlaps them. The picture looks as if they had
// been drawn one by one. Single pieces can change without the others being touched.
class CanvasPicture {
public:
    void Build(std::span<const CanvasPiece> pieces);
    // False if other pieces would have to make room: then everything must be built again.
    bool Change(size_t index, const CanvasPiece& piece);
    void FinishChanges();

    std::span<CanvasBatch> GetBatches() { return std::span(batches).first(batchCount); }

private:
    struct Key { // pieces with the same one can be one draw
        Material* material;
        Texture* texture;
        bool isLong;
        bool operator==(const Key&) const = default;
    };
    struct Place {
        int level, key;
        uint32_t indexCount, firstVertex, vertexRoom;
    };

    std::vector<PieceBox> boxes; // apart from the places, as each change looks at all of them
    std::vector<Place> places;
    std::vector<Key> keys;
    std::vector<uint64_t> order; // level, key and index of each piece: so they are drawn, and so their vertex indices lie
    size_t waste = 0;            // vertices and keys that nobody uses any more

    CanvasVertices vertices;
    CanvasBuffers buffers;
    size_t firstChanged = SIZE_MAX, endChanged = 0; // of the vertex indices
    std::vector<CanvasBatch> batches;
    size_t batchCount = 0; // in use; the others keep their memory

    int KeyOf(const CanvasPiece& piece);
    uint64_t OrderOf(size_t index) const;
    size_t FirstIndexAt(uint64_t place) const; // in the order
    template <class V> void PutVertices(const std::vector<V>& made, std::vector<V>& all, Place& place);
    void PutIndices(size_t index, uint64_t former, std::span<const uint32_t> made);
    void MakeBatches();
};

} // namespace Engine
