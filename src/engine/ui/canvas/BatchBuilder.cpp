#include "engine/ui/canvas/BatchBuilder.h"

#include "engine/ui/canvas/PieceCopy.h"

#include <algorithm>

namespace Engine {

// Around the piece as it will be seen.
void BatchBuilder::FindBoxes(std::span<const CanvasPiece> pieces) {
    boxes.clear();
    Box all{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const CanvasPiece& piece : pieces) {
        Box box{INFINITY, INFINITY, -INFINITY, -INFINITY};
        for (const CanvasMesh::Vertex& vertex : piece.mesh->vertices) {
            const Vector3 place = piece.toRoot->MultiplyPoint3x4(vertex.position);
            box = {std::min(box.left, place.x), std::min(box.bottom, place.y), std::max(box.right, place.x), std::max(box.top, place.y)};
        }
        box.left += piece.shift.x, box.right += piece.shift.x, box.bottom += piece.shift.y, box.top += piece.shift.y;
        if (const Rect* clip = piece.clip)
            box = {std::max(box.left, clip->x), std::max(box.bottom, clip->y), std::min(box.right, clip->GetXMax()),
                   std::min(box.top, clip->GetYMax())};
        boxes.push_back(box);
        all = {std::min(all.left, box.left), std::min(all.bottom, box.bottom), std::max(all.right, box.right), std::max(all.top, box.top)};
    }
    const auto perUnit = [](float length) { return length > 0 ? gridSize / length : 0; };
    gridStart = {all.left, all.bottom};
    cellsPerUnit = {perUnit(all.right - all.left), perUnit(all.top - all.bottom)};
}

BatchBuilder::Cells BatchBuilder::CellsOf(const Box& box) const {
    const auto cell = [](float place) { return std::clamp(Maths::ToInt(place), 0, gridSize - 1); };
    return {cell((box.left - gridStart.x) * cellsPerUnit.x), cell((box.bottom - gridStart.y) * cellsPerUnit.y),
            cell((box.right - gridStart.x) * cellsPerUnit.x), cell((box.top - gridStart.y) * cellsPerUnit.y)};
}

uint32_t BatchBuilder::KeyOf(const CanvasPiece& piece) {
    const bool isLong = !piece.mesh->rests.empty();
    const auto isSame = [&](const Run& run) {
        return run.material == piece.material && run.texture == piece.texture && run.isLong == isLong;
    };
    const auto known = std::find_if(keyed.rbegin(), keyed.rend(), isSame); // neighbours tend to be alike
    if (known != keyed.rend()) return static_cast<uint32_t>(keyed.rend() - known - 1);
    keyed.push_back({piece.material, piece.texture, isLong, 0, 0});
    return static_cast<uint32_t>(keyed.size() - 1);
}

// A piece has to come after all earlier ones that it overlaps; among those of its own key the order of the list is enough.
uint32_t BatchBuilder::FindLevel(uint32_t piece) {
    const Box& box = boxes[piece];
    const Cells range = CellsOf(box);
    uint32_t level = 0;
    for (int y = range.bottom; y <= range.top; ++y)
        for (int x = range.left; x <= range.right; ++x) {
            auto& cell = cells[y * gridSize + x];
            for (const uint32_t other : cell) {
                const uint32_t least = levels[other] + (keys[other] != keys[piece]);
                if (least > level && boxes[other].Overlaps(box)) level = least;
            }
            cell.push_back(piece);
        }
    return level;
}

std::span<const BatchBuilder::Run> BatchBuilder::Build(std::span<const CanvasPiece> pieces, CanvasVertices& vertices) {
    FindBoxes(pieces);
    levels.clear(), keys.clear(), order.clear(), keyed.clear(), runs.clear();
    for (auto& cell : cells) cell.clear();
    for (uint32_t i = 0; i < pieces.size(); ++i) {
        keys.push_back(KeyOf(pieces[i]));
        levels.push_back(0);
        levels[i] = FindLevel(i);
        order.push_back(uint64_t{levels[i]} << 44 | uint64_t{keys[i]} << 24 | i);
    }
    std::ranges::sort(order);
    for (const uint64_t entry : order) {
        const CanvasPiece& piece = pieces[entry & 0xFFFFFF];
        const Run& like = keyed[entry >> 24 & 0xFFFFF];
        const auto first = static_cast<uint32_t>(vertices.indices.size());
        CopyPiece(piece, vertices);
        const auto count = static_cast<uint32_t>(vertices.indices.size()) - first;
        if (!count) continue;
        if (!runs.empty() && runs.back().material == like.material && runs.back().texture == like.texture &&
            runs.back().isLong == like.isLong)
            runs.back().count += count;
        else
            runs.push_back({like.material, like.texture, like.isLong, first, count});
    }
    return runs;
}

} // namespace Engine
