/*
 * Sorts the pieces into levels and joins neighbours with the same key into batches. Build does
 * this for all pieces at once; Change then moves a single piece within the order and rewrites its
 * vertices. The order and the vertex indices always run in step, so positions in one are found by
 * counting through the other. After a round of changes FinishChanges must follow, since only it
 * uploads the indices and makes the batches again.
 */
#include "engine/ui/canvas/CanvasPicture.h"

namespace Engine {

static PieceBox BoxAround(const CanvasPiece& piece) {
    PieceBox box;
    for (const CanvasMesh::Vertex& vertex : piece.mesh->vertices) {
        const Vector3 position = piece.toRoot->MultiplyPoint3x4(vertex.position);
        box.Add({position.x, position.y, position.x, position.y});
    }
    box.left += piece.shift.x, box.right += piece.shift.x, box.bottom += piece.shift.y, box.top += piece.shift.y;
    // The clip is applied after the shift, so it does not move with the piece. A box from 0 to 10
    // clipped to 20 to 30 would get left 20 and right 10; such a crossed box becomes a default
    // one.
    if (const Rect* clip = piece.clip)
        box = {std::max(box.left, clip->x), std::max(box.bottom, clip->y), std::min(box.right, clip->GetXMax()),
               std::min(box.top, clip->GetYMax())};
    return box.IsEmpty() ? PieceBox() : box;
}

int CanvasPicture::KeyOf(const CanvasPiece& piece) {
    const Key key{piece.material, piece.texture, !piece.mesh->rests.empty()};
    const auto known = std::find(keys.rbegin(), keys.rend(), key); // neighbours tend to be alike
    if (known != keys.rend()) return static_cast<int>(keys.rend() - known - 1);
    keys.push_back(key);
    return static_cast<int>(keys.size() - 1);
}

static constexpr uint64_t indexMask = 0xFFFFFF;

// Packed so that plain number order is level, then key, then index. The index has the low 24 bits,
// the key the next 20 and the level those above, so there is room for 16777216 pieces and 1048576
// keys.
uint64_t CanvasPicture::OrderOf(size_t index) const {
    return static_cast<uint64_t>(places[index].level) << 44 | static_cast<uint64_t>(places[index].key) << 24 | index;
}

void CanvasPicture::Build(std::span<const CanvasPiece> pieces) {
    static LevelGrid grid;
    boxes.clear(), places.clear(), keys.clear(), order.clear(), vertices.Clear();
    waste = 0, firstChanged = SIZE_MAX, endChanged = 0;
    PieceBox all;
    // The grid needs the box around everything before the first piece is added.
    for (const CanvasPiece& piece : pieces) all.Add(boxes.emplace_back(BoxAround(piece)));
    grid.Begin(all);
    for (size_t i = 0; i < pieces.size(); ++i) {
        const int key = KeyOf(pieces[i]);
        places.push_back({.level = grid.Add(key, boxes[i]), .key = key});
        order.push_back(OrderOf(i));
    }
    std::ranges::sort(order);
    for (const uint64_t entry : order) {
        Place& place = places[entry & indexMask];
        const bool isLong = keys[static_cast<size_t>(place.key)].isLong;
        const auto countVertices = [&] { return isLong ? vertices.longs.size() : vertices.shorts.size(); };
        const size_t firstVertex = countVertices(), firstIndex = vertices.indices.size();
        CopyPiece(pieces[entry & indexMask], vertices);
        place.firstVertex = static_cast<uint32_t>(firstVertex);
        place.vertexRoom = static_cast<uint32_t>(countVertices() - firstVertex);
        place.indexCount = static_cast<uint32_t>(vertices.indices.size() - firstIndex);
    }
    buffers.Upload(vertices);
    MakeBatches();
}

// Changes.

// The piece must stay above the earlier ones that it overlaps now, and below the later ones.
bool CanvasPicture::Change(size_t index, const CanvasPiece& piece) {
    static CanvasVertices made;
    // Too much left behind by earlier changes: building again clears it out.
    if (waste > 1000 + places.size()) return false;
    const size_t keyCount = keys.size();
    const int key = KeyOf(piece);
    waste += keys.size() - keyCount;
    const PieceBox box = BoxAround(piece);
    int lowest = 0, highest = INT_MAX;
    for (size_t i = 0; i < boxes.size(); ++i) {
        if (!boxes[i].Overlaps(box) || i == index) continue;
        // Within a level the key decides the order, so overlapping pieces with different keys need
        // different levels; with the same key the index keeps them right. An earlier one on level
        // 2 and a later one on level 4, both with other keys, leave just level 3. Were the later
        // one on 3, nothing would fit.
        const int gap = places[i].key != key;
        if (i < index)
            lowest = std::max(lowest, places[i].level + gap);
        else
            highest = std::min(highest, places[i].level - gap);
    }
    if (lowest > highest) return false;

    Place& place = places[index];
    // Taken before the place changes, as PutIndices needs it to find the old entry.
    const uint64_t former = OrderOf(index);
    const bool isLong = keys[static_cast<size_t>(key)].isLong;
    // The old room is in the list of the other form and of no use in this one.
    if (keys[static_cast<size_t>(place.key)].isLong != isLong) waste += std::exchange(place.vertexRoom, 0);
    boxes[index] = box;
    place.level = lowest, place.key = key;
    made.Clear();
    CopyPiece(piece, made);
    isLong ? PutVertices(made.longs, vertices.longs, place) : PutVertices(made.shorts, vertices.shorts, place);
    // Only after PutVertices, which may have moved the first vertex.
    for (uint32_t& vertex : made.indices) vertex += place.firstVertex;
    PutIndices(index, former, made.indices);
    return true;
}

// Puts the vertices where the old ones were, or behind all others if there are more now.
template <class V> void CanvasPicture::PutVertices(const std::vector<V>& made, std::vector<V>& all, Place& place) {
    // Room never shrinks here: a piece that goes from 4 vertices to 8 moves to the end and wastes
    // 4, but going back to 4 and up to 8 again it stays there.
    if (made.size() > place.vertexRoom) {
        waste += std::exchange(place.vertexRoom, static_cast<uint32_t>(made.size()));
        place.firstVertex = static_cast<uint32_t>(all.size());
        all.resize(all.size() + made.size());
    }
    std::ranges::copy(made, all.begin() + place.firstVertex);
    buffers.Update(all, place.firstVertex, made.size());
}

size_t CanvasPicture::FirstIndexAt(uint64_t place) const {
    // With index counts 6, 6 and 12, the third entry starts at 12.
    size_t first = 0;
    for (auto entry = order.begin(); entry != order.end() && *entry < place; ++entry) first += places[*entry & indexMask].indexCount;
    return first;
}

void CanvasPicture::PutIndices(size_t index, uint64_t former, std::span<const uint32_t> made) {
    const auto at = [this](size_t position) { return vertices.indices.begin() + static_cast<ptrdiff_t>(position); };
    const uint64_t now = OrderOf(index);
    uint32_t& count = places[index].indexCount;
    size_t first = FirstIndexAt(former);
    firstChanged = std::min(firstChanged, first);
    if (now == former && count == made.size()) {
        std::ranges::copy(made, at(first));
        endChanged = std::max(endChanged, first + count);
        return;
    }
    vertices.indices.erase(at(first), at(first + count));
    // The old entry must go before the new position is counted, or its indices, already erased,
    // would count too.
    order.erase(std::ranges::lower_bound(order, former));
    first = FirstIndexAt(now);
    vertices.indices.insert(at(first), made.begin(), made.end());
    order.insert(std::ranges::lower_bound(order, now), now);
    count = static_cast<uint32_t>(made.size());
    firstChanged = std::min(firstChanged, first);
    endChanged = SIZE_MAX; // all behind them have moved
}

void CanvasPicture::FinishChanges() {
    if (firstChanged == SIZE_MAX) return;
    // The end may be SIZE_MAX or lie behind a list that has since become shorter, so both limits
    // are cut to its size.
    const size_t end = std::min(std::exchange(endChanged, 0), vertices.indices.size());
    const size_t first = std::min(std::exchange(firstChanged, SIZE_MAX), end);
    buffers.Update(vertices.indices, first, end - first);
    MakeBatches();
}

void CanvasPicture::MakeBatches() {
    static const int mainTexture = ShaderNames::Id("_MainTex");
    batchCount = 0;
    uint32_t first = 0, end = 0;
    int key = -1;
    const auto finish = [&] {
        if (first == end) return;
        if (batchCount == batches.size()) batches.emplace_back();
        CanvasBatch& batch = batches[batchCount++];
        const Key& shared = keys[static_cast<size_t>(key)];
        batch.material = shared.material;
        batch.own.SetTexture(mainTexture, shared.texture);
        batch.geometry = buffers.GetGeometry(shared.isLong, first, end - first);
    };
    for (const uint64_t entry : order) {
        const Place& place = places[entry & indexMask];
        // Pieces without indices do not break a run: counts 6, 0 and 6 with keys 0, 1 and 0 give
        // one batch of 12.
        if (!place.indexCount) continue;
        if (place.key != key) {
            finish();
            first = end, key = place.key;
        }
        end += place.indexCount;
    }
    finish();
    for (size_t i = batchCount; i < batches.size(); ++i) batches[i].material = nullptr, batches[i].own.Clear();
}

} // namespace Engine
