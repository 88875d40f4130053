/*
 * Finds for each box the lowest level that keeps it above the earlier boxes it overlaps, where
 * boxes with the same key may share a level. Begin lays the grid over the whole area; then Add
 * must get the boxes in drawing order, as it compares each with those already in its cells.
 */
#include "engine/ui/canvas/LevelGrid.h"

#include "engine/object/maths/Maths.h"

namespace Engine {

void LevelGrid::Begin(const PieceBox& all) {
    // An area without width or height gets factor 0, which puts all boxes in the first column or
    // row.
    const auto perUnit = [](float length) { return length > 0 ? size / length : 0; };
    start = {all.left, all.bottom};
    cellsPerUnit = {perUnit(all.right - all.left), perUnit(all.top - all.bottom)};
    for (auto& cell : cells) cell.clear();
    piled.clear();
}

template <class F> void LevelGrid::ForEachCell(const PieceBox& box, F function) {
    // The far edge of the area comes out as size and is put in the last cell.
    const auto cell = [](float position) { return std::clamp(Maths::ToInt(position), 0, size - 1); };
    const int left = cell((box.left - start.x) * cellsPerUnit.x), right = cell((box.right - start.x) * cellsPerUnit.x);
    const int bottom = cell((box.bottom - start.y) * cellsPerUnit.y), top = cell((box.top - start.y) * cellsPerUnit.y);
    for (int y = bottom; y <= top; ++y)
        for (int x = left; x <= right; ++x) function(cells[y * size + x]);
}

bool LevelGrid::IsOverlapped(const Pile& pile, const PieceBox& box) const {
    if (!pile.around.Overlaps(box)) return false;
    for (uint32_t i = pile.last; i != none; i = piled[i].before)
        if (piled[i].box.Overlaps(box)) return true;
    return false;
}

// Starts at the highest pile of each cell, so the lower ones are rarely compared.
int LevelGrid::FindLevel(int key, const PieceBox& box) {
    int level = 0;
    ForEachCell(box, [&](const std::vector<Pile>& cell) {
        // Piles below the level found so far could raise it no further. Overlapping a pile on
        // level 2 gives 2 with the same key and 3 with another.
        for (auto pile = cell.rbegin(); pile != cell.rend() && pile->level >= level; ++pile) {
            const int least = pile->level + (pile->key != key);
            if (least > level && IsOverlapped(*pile, box)) level = least;
        }
    });
    return level;
}

void LevelGrid::AddTo(std::vector<Pile>& cell, int level, int key, const PieceBox& box) {
    const std::pair own(level, key);
    const auto comparedTo = [&](const Pile& pile) { return std::pair(pile.level, pile.key) <=> own; };
    auto pile = cell.end();
    while (pile != cell.begin() && comparedTo(pile[-1]) >= 0) --pile;
    // Keeps the piles of a cell sorted by level, then key, which FindLevel relies on.
    if (pile == cell.end() || comparedTo(*pile) != 0) pile = cell.insert(pile, {level, key, none, box});
    pile->around.Add(box);
    piled.push_back({box, pile->last});
    pile->last = static_cast<uint32_t>(piled.size() - 1);
}

int LevelGrid::Add(int key, const PieceBox& box) {
    // An empty box overlaps nothing and is not kept.
    if (box.IsEmpty()) return 0;
    const int level = FindLevel(key, box);
    ForEachCell(box, [&](std::vector<Pile>& cell) { AddTo(cell, level, key, box); });
    return level;
}

} // namespace Engine
