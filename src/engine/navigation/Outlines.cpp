#include "engine/navigation/Outlines.h"

#include <algorithm>
#include <bit>
#include <cstddef>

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
        // First the lines that end where three areas meet or at a corner of the tile; the rest are rings.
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
    uint8_t left = 0, right = 0;      // of the line
    std::vector<size_t> pieces, ends; // from each corner of the line on: how many are needed, and where the first one ends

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
        int lastDirection = -1;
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
            if (direction == lastDirection)
                line.back() = next;
            else
                line.push_back(next);
            lastDirection = direction, at = next;
        } while (BordersAt(at) && !IsEnd(at));
        Straighten();
    }

    // Reduces the line to as few straight pieces as possible. They end at corners or half-way between two.
    void Straighten() {
        for (size_t i = line.size() - 1; i-- > 0;) {
            const CellCorner way = line[i + 1] - line[i], half = {way.x / 2, way.z / 2};
            if (half.x || half.z) line.insert(line.begin() + static_cast<ptrdiff_t>(i) + 1, line[i] + half);
        }
        pieces.assign(line.size(), 0);
        ends.resize(line.size());
        for (size_t from = line.size() - 1; from-- > 0;) {
            pieces[from] = SIZE_MAX;
            ForEachEnd(from, [&](size_t end) {
                if (pieces[end] < pieces[from]) pieces[from] = pieces[end] + 1, ends[from] = end;
            });
        }
        for (size_t from = 0; from + 1 < line.size(); from = ends[from]) Add(line[from], line[ends[from]]);
    }

    // Visits the corners at which a straight piece can end. The piece runs between the middles of the cells on both sides. From the second
    // step on it may touch those of one side, because otherwise slopes of 45 degrees would keep their steps.
    template <class F> void ForEachEnd(size_t start, F visit) const {
        CellCorner leftmost{}, rightmost{};
        for (size_t i = start; i + 1 < line.size(); ++i) {
            const CellCorner way = line[i + 1] - line[i], step = {std::clamp(way.x, -1, 1), std::clamp(way.z, -1, 1)};
            const CellCorner across = {-step.z, step.x};
            // Only the first and the last cell of each row matter. All distances are doubled, so that they are whole numbers.
            for (const CellCorner& middle : {(line[i] - line[start]) * 2 + step, (line[i + 1] - line[start]) * 2 - step}) {
                if (leftmost.x == 0 || Cross(leftmost, middle + across) < 0) leftmost = middle + across;
                if (rightmost.x == 0 || Cross(rightmost, middle - across) > 0) rightmost = middle - across;
            }
            if (Cross(rightmost, leftmost) <= 0) return;
            const CellCorner end = line[i + 1] - line[start];
            const int toLeft = Cross(end, leftmost), toRight = Cross(rightmost, end);
            const bool isStep = i - start < 3;
            if (toLeft >= (isStep || left < right) && toRight >= (isStep || left > right)) visit(i + 1);
        }
    }

    void Add(const CellCorner& from, const CellCorner& to) {
        if (to.z > from.z) outlines.push_back({from, to, left, right});
        if (to.z < from.z) outlines.push_back({to, from, right, left});
    }
};

} // namespace

std::vector<Outline> TraceOutlines(const TileCells& cells) { return Tracer(cells).outlines; }

} // namespace Engine::AI
