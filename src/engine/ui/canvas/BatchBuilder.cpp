/*
 * Turns the pieces of a canvas, given in drawing order, into few runs of indices. Each piece gets
 * a box, a key for its material, texture and kind of vertex, and a level above the earlier pieces
 * of other keys that it overlaps. Sorting by level, then key, then place in the list brings like
 * pieces together without changing what covers what. A coarse grid of piles spares comparing each
 * piece with all earlier ones.
 */
#include "engine/ui/canvas/BatchBuilder.h"

#include "engine/ui/canvas/PieceCopy.h"

#include <algorithm>

namespace Engine {

// Around the piece as it will be seen.
void BatchBuilder::FindBoxes(std::span<const CanvasPiece> pieces) {
    boxes.clear();
    Box all{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const CanvasPiece& piece : pieces) {
        // Starts inside out, so that a piece without vertices overlaps nothing and does not widen
        // the whole.
        Box box{INFINITY, INFINITY, -INFINITY, -INFINITY};
        for (const CanvasMesh::Vertex& vertex : piece.mesh->vertices) {
            const Vector3 position = piece.toRoot->MultiplyPoint3x4(vertex.position);
            box = {std::min(box.left, position.x), std::min(box.bottom, position.y), std::max(box.right, position.x),
                   std::max(box.top, position.y)};
        }
        // The shift comes before the clip, which is already in the root's coordinates.
        box.left += piece.shift.x, box.right += piece.shift.x, box.bottom += piece.shift.y, box.top += piece.shift.y;
        if (const Rect* clip = piece.clip)
            box = {std::max(box.left, clip->x), std::max(box.bottom, clip->y), std::min(box.right, clip->GetXMax()),
                   std::min(box.top, clip->GetYMax())};
        boxes.push_back(box);
        all.Add(box);
    }
    // For a width of 400 this gives 0.02 cells a unit, so a point 250 from the left falls into
    // column 5. A width of 0 gives 0, which puts everything into the first column instead of
    // dividing by zero.
    const auto perUnit = [](float length) { return length > 0 ? gridSize / length : 0; };
    gridStart = {all.left, all.bottom};
    cellsPerUnit = {perUnit(all.right - all.left), perUnit(all.top - all.bottom)};
}

template <class F> void BatchBuilder::ForEachCell(const Box& box, F function) {
    // The far edge of the whole would land in cell 8, one past the end, so it is held at 7.
    const auto cell = [](float position) { return std::clamp(Maths::ToInt(position), 0, gridSize - 1); };
    const int left = cell((box.left - gridStart.x) * cellsPerUnit.x), right = cell((box.right - gridStart.x) * cellsPerUnit.x);
    const int bottom = cell((box.bottom - gridStart.y) * cellsPerUnit.y), top = cell((box.top - gridStart.y) * cellsPerUnit.y);
    for (int y = bottom; y <= top; ++y)
        for (int x = left; x <= right; ++x) function(cells[y * gridSize + x]);
}

uint32_t BatchBuilder::KeyOf(const CanvasPiece& piece) {
    const bool isLong = !piece.mesh->rests.empty();
    const auto isSame = [&](const Run& run) {
        return run.material == piece.material && run.texture == piece.texture && run.isLong == isLong;
    };
    const auto known = std::find_if(keyed.rbegin(), keyed.rend(), isSame); // neighbours tend to be alike
    // Turns the reverse position into an index: with three keys a match at `rbegin` gives 3 - 0 -
    // 1 = 2.
    if (known != keyed.rend()) return static_cast<uint32_t>(keyed.rend() - known - 1);
    keyed.push_back({piece.material, piece.texture, isLong, 0, 0});
    return static_cast<uint32_t>(keyed.size() - 1);
}

bool BatchBuilder::IsOverlapped(const Pile& pile, const Box& box) const {
    // The box around the whole pile rules out most work before the pieces are followed one by one.
    if (!pile.around.Overlaps(box)) return false;
    for (uint32_t i = pile.last; i != none; i = piled[i].before)
        if (boxes[piled[i].piece].Overlaps(box)) return true;
    return false;
}

// A piece has to come after all earlier ones that it overlaps; among those of its own key the order of the list is enough. Where many lie
// over each other the highest pile tells enough.
uint32_t BatchBuilder::FindLevel(uint32_t piece) {
    uint32_t level = 0;
    ForEachCell(boxes[piece], [&](const std::vector<Pile>& cell) {
        // Piles are sorted by level, so the search ends at the first one below `level`: it could
        // ask for `level` at most. For example, text over an image over text of the same key gets
        // the levels 0, 1 and 2; if the last text misses the image, it goes back to level 0 and
        // joins the first.
        for (auto pile = cell.rbegin(); pile != cell.rend() && pile->level >= level; ++pile) {
            const uint32_t least = pile->level + (pile->key != keys[piece]);
            if (least > level && IsOverlapped(*pile, boxes[piece])) level = least;
        }
    });
    return level;
}

void BatchBuilder::AddTo(std::vector<Pile>& cell, uint32_t piece) {
    const std::pair own(levels[piece], keys[piece]);
    const auto comparedTo = [&](const Pile& pile) { return std::pair(pile.level, pile.key) <=> own; };
    auto pile = cell.end();
    while (pile != cell.begin() && comparedTo(pile[-1]) >= 0) --pile;
    // Keeps the cell sorted by level and key, with one pile for each pair, as `FindLevel` relies
    // on that order.
    if (pile == cell.end() || comparedTo(*pile) != 0) pile = cell.insert(pile, {own.first, own.second, none, boxes[piece]});
    pile->around.Add(boxes[piece]);
    piled.push_back({piece, pile->last});
    pile->last = static_cast<uint32_t>(piled.size() - 1);
}

std::span<const BatchBuilder::Run> BatchBuilder::Build(std::span<const CanvasPiece> pieces, CanvasVertices& vertices) {
    FindBoxes(pieces);
    levels.clear(), keys.clear(), order.clear(), keyed.clear(), runs.clear(), piled.clear();
    for (auto& cell : cells) cell.clear();
    for (uint32_t i = 0; i < pieces.size(); ++i) {
        keys.push_back(KeyOf(pieces[i]));
        // Needs the key from the line above, and comes before the piece enters the cells, so that
        // it meets just earlier pieces.
        levels.push_back(FindLevel(i));
        ForEachCell(boxes[i], [&](std::vector<Pile>& cell) { AddTo(cell, i); });
        // Packs 20 bits of level, 20 of key and 24 of index, so comparing the numbers compares
        // these three in turn. Indices must stay below 16,777,216, or they would run into the key.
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
        // Also joins across levels: if one level ends with the key that the next begins with,
        // their indices lie side by side and one draw covers both.
        if (!runs.empty() && runs.back().material == like.material && runs.back().texture == like.texture &&
            runs.back().isLong == like.isLong)
            runs.back().count += count;
        else
            runs.push_back({like.material, like.texture, like.isLong, first, count});
    }
    return runs;
}

} // namespace Engine
