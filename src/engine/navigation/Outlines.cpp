#include "engine/navigation/Outlines.h"

#include <algorithm>
#include <bit>

namespace Engine::AI {

namespace {

constexpr int side = TileCells::side;
constexpr uint8_t beyond = 255; // the cells of other tiles
constexpr CellCorner directions[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

CellCorner operator+(const CellCorner& a, const CellCorner& b) { return {a.x + b.x, a.z + b.z}; }
CellCorner operator-(const CellCorner& a, const CellCorner& b) { return {a.x - b.x, a.z - b.z}; }
CellCorner operator*(const CellCorner& a, int factor) { return {a.x * factor, a.z * factor}; }
int Cross(const CellCorner& a, const CellCorner& b) { return a.x * b.z - a.z * b.x; } // above 0: b points further to the left

class Tracer {
public:
    explicit Tracer(const TileCells& cells) : cells(cells) {
        for (int z = 0; z <= side; ++z)
            for (int x = 0; x <= side; ++x) FindBorders({x, z});
        // First what ends where three areas meet or at a corner of the tile; the rest are rings.
        for (const bool rings : {false, true})
            for (int z = 0; z <= side; ++z)
                for (int x = 0; x <= side; ++x)
                    while (BordersAt({x, z}) && (rings || IsEnd({x, z}))) Follow({x, z});
        std::ranges::sort(outlines, {}, [](const Outline& line) { return line.from.z; });
    }

    std::vector<Outline> outlines;

private:
    enum { End = 16 };
    const TileCells& cells;
    std::array<uint8_t, (side + 1) * (side + 1)> borders{}; // a bit for each direction in which a corner has one that nobody has followed
    std::vector<CellCorner> line;
    uint8_t left = 0, right = 0; // of the line

    uint8_t& EntryOf(const CellCorner& corner) { return borders[static_cast<size_t>(corner.z * (side + 1) + corner.x)]; }
    int BordersAt(const CellCorner& corner) { return EntryOf(corner) & ~End; }
    bool IsEnd(const CellCorner& corner) { return EntryOf(corner) & End; }
    uint8_t CellAt(int x, int z) const { return x < 0 || z < 0 || x >= side || z >= side ? beyond : cells.At(x, z); }

    void FindBorders(const CellCorner& at) {
        const uint8_t around[] = {CellAt(at.x, at.z), CellAt(at.x - 1, at.z), CellAt(at.x - 1, at.z - 1), CellAt(at.x, at.z - 1)};
        int found = 0;
        for (int i = 0; i < 4; ++i) found |= (around[i] != around[(i + 3) % 4]) << i;
        const bool isTileCorner = at.x % side == 0 && at.z % side == 0;
        EntryOf(at) = static_cast<uint8_t>(found | (isTileCorner || std::popcount(static_cast<unsigned>(found)) > 2 ? End : 0));
    }

    void Follow(CellCorner at) {
        line = {at};
        do {
            const int direction = std::countr_zero(static_cast<unsigned>(BordersAt(at)));
            const CellCorner next = at + directions[direction];
            if (line.size() == 1) {
                const CellCorner cell = {std::min(at.x, next.x), std::min(at.z, next.z)}; // above a level border, right of an upright one
                const uint8_t here = CellAt(cell.x, cell.z),
                              there = direction % 2 ? CellAt(cell.x - 1, cell.z) : CellAt(cell.x, cell.z - 1);
                const bool isHereLeft = direction == 0 || direction == 3;
                left = isHereLeft ? here : there, right = isHereLeft ? there : here;
            }
            EntryOf(at) &= static_cast<uint8_t>(~(1 << direction));
            EntryOf(next) &= static_cast<uint8_t>(~(1 << (direction + 2) % 4));
            line.push_back(at = next);
        } while (BordersAt(at) && !IsEnd(at));
        for (size_t from = 0, to; from + 1 < line.size(); from = to) {
            to = FarthestFrom(from);
            Add(line[from], line[to]);
        }
    }

    // Up to which corner the line can run straight: between the middles of the cells on both sides. From the second step on it may touch
    // those of one side, as else slopes of one to one would keep their steps.
    size_t FarthestFrom(size_t start) const {
        size_t farthest = start + 1;
        CellCorner leftmost{}, rightmost{};
        for (size_t i = start; i + 1 < line.size(); ++i) {
            const CellCorner step = line[i + 1] - line[i], across = {-step.z, step.x};
            const CellCorner middle = line[i] + line[i + 1] - line[start] * 2; // twice as far, so that all are whole numbers
            if (i == start || Cross(leftmost, middle + across) < 0) leftmost = middle + across;
            if (i == start || Cross(rightmost, middle - across) > 0) rightmost = middle - across;
            if (Cross(rightmost, leftmost) <= 0) break;
            const CellCorner end = line[i + 1] - line[start];
            const int toLeft = Cross(end, leftmost), toRight = Cross(rightmost, end);
            const bool isStep = i - start < 3;
            if (toLeft >= (isStep || left < right) && toRight >= (isStep || left > right)) farthest = i + 1;
        }
        return farthest;
    }

    void Add(const CellCorner& from, const CellCorner& to) {
        if (to.z > from.z) outlines.push_back({from, to, left, right});
        if (to.z < from.z) outlines.push_back({to, from, right, left});
    }
};

} // namespace

std::vector<Outline> TraceOutlines(const TileCells& cells) { return Tracer(cells).outlines; }

} // namespace Engine::AI
