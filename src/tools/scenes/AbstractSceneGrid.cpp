/*
 * Keeps a grid of cells with four corner heights each and shows it as meshes of up to 64 x 64
 * cells, which can be resized, coloured and laid on the ground. The cells, stored by the derived
 * class, are the source; the segments hold copies of their heights as vertices. Initialize
 * provides the cells and gridRoot, without which UpdateMesh builds nothing. Cells, segments and
 * vertices are all in row order, and Find relies on that to get from a cell to its vertices.
 */
#include "tools/scenes/AbstractSceneGrid.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/text/Format.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/MeshCollider.h"

namespace Kestrom {

ENGINE_DESCRIBE(AbstractSceneGrid) {
    type.Field("row", &AbstractSceneGrid::row)
        .Field("column", &AbstractSceneGrid::column)
        .Field("cellSize", &AbstractSceneGrid::cellSize)
        .Field("baseHeight", &AbstractSceneGrid::baseHeight)
        .Field("groundMask", &AbstractSceneGrid::groundMask)
        .Field("editing", &AbstractSceneGrid::editing);
}

namespace {

constexpr const char* rootName = "SceneGridRoot";
constexpr int hidden = 61; // for authors' tools, which neither show nor save it

struct Corner {
    int row, column;
    float AbstractSceneCell::*height;
};
// This order, once round the cell, is shared by the vertices, the index lists in Build and the
// corner numbers that GetCorner takes. Rows follow each other along x, so the right corners are
// those towards the next row.
constexpr Corner corners[] = {{0, 0, &AbstractSceneCell::HeightLT},
                              {1, 0, &AbstractSceneCell::HeightRT},
                              {1, 1, &AbstractSceneCell::HeightRB},
                              {0, 1, &AbstractSceneCell::HeightLB}};

// Repeats the pattern for each group of four vertices: {2, 1, 0, 0, 3, 2} becomes 6, 5, 4, 4, 7, 6
// for the second cell.
std::vector<int> MakeIndices(size_t vertices, std::initializer_list<int> ofCell) {
    std::vector<int> indices;
    indices.reserve(vertices / 4 * ofCell.size());
    for (int first = 0; first < static_cast<int>(vertices); first += 4)
        for (const int index : ofCell) indices.push_back(first + index);
    return indices;
}

} // namespace

void AbstractSceneGrid::Initialize() {
    // Also covers a list whose length doesn't fit row and column; a size of 0 becomes 32.
    if (GetCells().empty() || GetCells().size() != static_cast<size_t>(row) * static_cast<size_t>(column))
        ResizeData(row ? row : 32, column ? column : 32);
    if (!gridRoot) gridRoot = transform->Find(rootName);
    if (!gridRoot) {
        gridRoot = SceneObject::Make(rootName)->transform;
        gridRoot->SetParent(transform, false);
    }
    gridRoot->sceneObject->hideFlags = hidden;
    gridRoot->SetLocalPosition(Vector3::zero);
    gridRoot->SetLocalRotation(Quaternion::identity);
    gridRoot->SetLocalScale(Vector3::one);
    if (segments.empty()) UpdateMesh();
    SetGridVisible(editing);
}

void AbstractSceneGrid::SetGridVisible(bool visible) {
    if (gridRoot) gridRoot->sceneObject->SetActive(visible);
}

void AbstractSceneGrid::Resize(int newRow, int newColumn) {
    ResizeData(newRow, newColumn);
    UpdateMesh();
}

// Negative offsets cut cells off. With 32 rows, offsetX 2 and offsetR 1 give 35; the old row 0
// becomes row 2, and with cells of 0.5 the object moves by -1 along x to make up for it. The move
// follows the world's axes, so it suits a grid that is neither rotated nor scaled.
void AbstractSceneGrid::Resize(int offsetX, int offsetY, int offsetR, int offsetC) {
    ResizeData(row + offsetX + offsetR, column + offsetY + offsetC, offsetX, offsetY);
    if (offsetX || offsetY) MoveUnderChildren({-static_cast<float>(offsetX) * cellSize.x, 0, -static_cast<float>(offsetY) * cellSize.y});
    UpdateMesh();
}

// The loops count in the old grid, starting at minus the offsets, and kept cells remain the same
// objects. The size check throws before anything changes. The name old refers to the stored list
// and the index needs the old column, so SetCells and the new sizes come last.
void AbstractSceneGrid::ResizeData(int newRow, int newColumn, int offsetX, int offsetY) {
    if (newRow < 1 || newColumn < 1) throw std::invalid_argument(Format("a grid of {0} x {1} cells has none", newRow, newColumn));
    const CellList& old = GetCells();
    CellList cells;
    cells.reserve(static_cast<size_t>(newRow) * static_cast<size_t>(newColumn));
    for (int i = -offsetX; i < newRow - offsetX; ++i)
        for (int j = -offsetY; j < newColumn - offsetY; ++j) {
            const auto at = static_cast<size_t>(i * column + j);
            const bool isKept = i >= 0 && i < row && j >= 0 && j < column && at < old.size() && old[at];
            cells.push_back(isKept ? old[at] : CreateCell());
        }
    SetCells(std::move(cells));
    row = newRow, column = newColumn;
}

// Moves the grid's object, but keeps its other children at their places in the world.
void AbstractSceneGrid::MoveUnderChildren(const Vector3& way) {
    // Places are noted before the move, because children move along with their parent. gridRoot is
    // left out and does move.
    std::vector<std::pair<Ref<SceneObject>, Vector3>> places;
    for (const Ref<SceneObject>& child : transform->Children())
        if (child->transform != gridRoot.Get()) places.emplace_back(child, child->transform->GetPosition());
    transform->SetPosition(transform->GetPosition() + way);
    for (const auto& [child, position] : places) child->transform->SetPosition(position);
}

// Returns a world height, from a ray that starts at y 10000 and reaches down to -90000. The
// nearest hit decides, unless it belongs to a direct child of this object or to the grid's meshes;
// then all hits are searched for the highest other one. baseHeight stands in where there is none.
float AbstractSceneGrid::PickHeight(float x, float z) const {
    const Ray down = {{x, 10000, z}, Vector3::down};
    const Query query = {100000, groundMask};
    const auto isBelow = [this](const RaycastHit& hit) {
        const Transform& place = *hit.collider->transform;
        return place.GetParent() == transform || (gridRoot && place.IsChildOf(*gridRoot));
    };
    RaycastHit nearest;
    if (!Physics::Raycast(down, nearest, query)) return baseHeight;
    if (!isBelow(nearest)) return nearest.point.y;
    float height = -std::numeric_limits<float>::infinity();
    for (const RaycastHit& hit : Physics::RaycastAll(down, query))
        if (!isBelow(hit)) height = std::max(height, hit.point.y);
    return std::isfinite(height) ? height : baseHeight;
}

void AbstractSceneGrid::FitToGround() {
    if (GetCells().empty()) return;
    // The grid's own colliders would stop the rays. They get their new shape at the end.
    for (const Segment& segment : segments)
        if (segment.collider) segment.collider->SetSharedMesh(nullptr);
    const Vector3 origin = transform->GetPosition();
    // One ray for each corner, not four for each cell: 33 x 33 = 1089 for 32 x 32 cells. Corner
    // (r, c) is at r * width + c, so cell (0, 0) reads 0, 33, 34 and 1.
    const auto width = static_cast<size_t>(column) + 1;
    std::vector<float> heights; // of corners, which neighbours share
    heights.reserve((static_cast<size_t>(row) + 1) * width);
    for (int r = 0; r <= row; ++r)
        for (int c = 0; c <= column; ++c)
            heights.push_back(PickHeight(origin.x + cellSize.x * static_cast<float>(r), origin.z + cellSize.y * static_cast<float>(c)) -
                              origin.y);
    for (int r = 0; r < row; ++r)
        for (int c = 0; c < column; ++c) {
            AbstractSceneCell& cell = *GetCell(r, c);
            for (const Corner& corner : corners)
                cell.*corner.height = heights[static_cast<size_t>(r + corner.row) * width + static_cast<size_t>(c + corner.column)];
        }
    if (segments.empty()) UpdateMesh();
    for (Segment& segment : segments) Shape(segment);
}

AbstractSceneCell* AbstractSceneGrid::GetCell(int atRow, int atColumn) const {
    // Checked on each axis, as column 32 of row 0 would otherwise give cell (1, 0) in a grid 32
    // wide.
    if (atRow < 0 || atRow >= row || atColumn < 0 || atColumn >= column) return nullptr;
    const auto at = static_cast<size_t>(atRow * column + atColumn);
    return at < GetCells().size() ? GetCells()[at].get() : nullptr;
}

Vector3 AbstractSceneGrid::GetCorner(int atRow, int atColumn, size_t corner) const {
    const auto& [rowAfter, columnAfter, height] = corners[corner];
    const AbstractSceneCell* cell = GetCell(atRow, atColumn);
    // Outside the grid the position still follows from the numbers, with the height borrowed from
    // cell (0, 0).
    if (!cell) cell = GetCell(0, 0);
    return {cellSize.x * static_cast<float>(atRow + rowAfter), cell ? cell->*height : 0,
            cellSize.y * static_cast<float>(atColumn + columnAfter)};
}

// Meshes.

void AbstractSceneGrid::UpdateMesh() {
    if (!gridRoot) return;
    while (gridRoot->GetChildCount() > 0) DestroyNow(gridRoot->GetChild(0)->sceneObject);
    segments.clear();
    // Rounds up: 100 x 70 cells give 2 x 2 segments, the last of 36 x 6. The reference from
    // emplace_back is good only during its Build, as the next one may move the vector's content.
    for (int x = 0; x * SegmentX < row; ++x)
        for (int y = 0; y * SegmentY < column; ++y) Build(segments.emplace_back(), x, y);
}

void AbstractSceneGrid::Build(Segment& segment, int x, int y) {
    segment.firstRow = x * SegmentX, segment.endRow = std::min(segment.firstRow + SegmentX, row);
    segment.firstColumn = y * SegmentY, segment.endColumn = std::min(segment.firstColumn + SegmentY, column);
    const int count = 4 * (segment.endRow - segment.firstRow) * (segment.endColumn - segment.firstColumn);
    segment.vertices.resize(static_cast<size_t>(count));
    segment.cells = New<Mesh>(), segment.outlines = New<Mesh>();
    Shape(segment);
    // The two triangles share the diagonal from 0 to 2 and wind the same way. The collider is
    // added only after the indices are set, so that it gets a complete mesh.
    segment.cells->SetTriangles(MakeIndices(segment.vertices.size(), {2, 1, 0, 0, 3, 2}));
    segment.outlines->SetIndices(MakeIndices(segment.vertices.size(), {0, 1, 1, 2, 2, 3, 3, 0}), MeshTopology::Lines, 0);
    const std::string number = Format("{0}-{1}", x, y);
    SceneObject& part = MakePart("GridCell: " + number, *segment.cells, "Kestrom/Editor/GridCell");
    segment.collider = part.AddComponent<MeshCollider>();
    segment.collider->SetSharedMesh(segment.cells.Get());
    MakePart("GridOutline: " + number, *segment.outlines, "Kestrom/Editor/GridOutline");
}

// Shapes the segment as the cells are now, all in grey.
void AbstractSceneGrid::Shape(Segment& segment) const {
    auto vertex = segment.vertices.begin();
    for (int r = segment.firstRow; r < segment.endRow; ++r)
        for (int c = segment.firstColumn; c < segment.endColumn; ++c) {
            const AbstractSceneCell& cell = *GetCell(r, c);
            for (const Corner& corner : corners)
                *vertex++ = {cellSize.x * static_cast<float>(r + corner.row), cell.*corner.height,
                             cellSize.y * static_cast<float>(c + corner.column)};
        }
    segment.cells->SetVertices(segment.vertices);
    segment.cells->RecalculateBounds();
    segment.outlines->SetVertices(segment.vertices);
    segment.outlines->SetBounds(segment.cells->GetBounds());
    // Grey is written only for new segments and for those coloured since, so reshaping drops the
    // colours.
    if (std::exchange(segment.isColored, false) || segment.colors.empty()) {
        segment.colors.assign(segment.vertices.size(), Color32{128, 128, 128, 255});
        segment.cells->Set<Color>(VertexInput::Color, segment.colors);
    }
    if (segment.collider) segment.collider->SetSharedMesh(segment.cells.Get());
}

SceneObject& AbstractSceneGrid::MakePart(const std::string& name, Mesh& mesh, const char* shader) const {
    SceneObject& part = *SceneObject::Make(name);
    part.tag = "EditorOnly";
    part.transform->SetParent(gridRoot.Get(), false);
    mesh.name = name;
    MeshRenderer* renderer = part.AddComponent<MeshRenderer>();
    if (Shader* found = Shader::Find(shader)) renderer->SetSharedMaterial(New<Material>(*found).Get());
    part.AddComponent<MeshFilter>()->SetSharedMesh(&mesh);
    return part;
}

AbstractSceneGrid::Segment* AbstractSceneGrid::Find(int atRow, int atColumn, size_t& vertex) {
    if (!GetCell(atRow, atColumn)) return nullptr;
    if (segments.empty()) UpdateMesh();
    // In a grid of 100 x 70, across is 2. Cell (70, 65) is in segment 1 * 2 + 1 = 3, which is 70 -
    // 64 = 6 wide, and its first vertex is 4 * (6 * 6 + 1) = 148.
    const int across = (column + SegmentY - 1) / SegmentY, index = atRow / SegmentX * across + atColumn / SegmentY;
    if (segments.empty()) return nullptr;
    Segment& segment = segments[static_cast<size_t>(index)];
    const int width = segment.endColumn - segment.firstColumn;
    vertex = static_cast<size_t>(4 * ((atRow - segment.firstRow) * width + atColumn - segment.firstColumn));
    return &segment;
}

void AbstractSceneGrid::FillGridColor(const std::function<Color(const AbstractSceneCell&)>& fill) {
    if (segments.empty()) UpdateMesh();
    for (Segment& segment : segments) {
        auto color = segment.colors.begin();
        for (int r = segment.firstRow; r < segment.endRow; ++r)
            for (int c = segment.firstColumn; c < segment.endColumn; ++c) color = std::fill_n(color, 4, Color32(fill(*GetCell(r, c))));
        segment.cells->Set<Color>(VertexInput::Color, segment.colors);
        segment.isColored = true;
    }
}

void AbstractSceneGrid::SetCellColor(int atRow, int atColumn, const Color32& color) {
    size_t vertex = 0;
    Segment* segment = Find(atRow, atColumn, vertex);
    if (!segment) return;
    std::fill_n(segment->colors.begin() + static_cast<ptrdiff_t>(vertex), 4, color);
    // Uploads the colours of the whole segment for one cell; for many cells FillGridColor does it
    // once a segment.
    segment->cells->Set<Color>(VertexInput::Color, segment->colors);
    segment->isColored = true;
}

void AbstractSceneGrid::UpdateCellHeight(int atRow, int atColumn) {
    size_t vertex = 0;
    Segment* segment = Find(atRow, atColumn, vertex);
    if (!segment) return;
    // Neighbours have their own copies of a shared corner, in their cells as in the vertices, so
    // they need their own call.
    for (const Corner& corner : corners) segment->vertices[vertex++].y = GetCell(atRow, atColumn)->*corner.height;
    segment->cells->SetVertices(segment->vertices);
    segment->outlines->SetVertices(segment->vertices);
}

} // namespace Kestrom
