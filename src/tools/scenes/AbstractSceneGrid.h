#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

#include <functional>
#include <memory>

namespace Kestrom {

using namespace Engine;

// The heights of the four corners, relative to the grid's object. Left and right are the low and the high x, top and bottom the low and the
// high z.
class AbstractSceneCell {
public:
    float HeightLT = 0, HeightRT = 0, HeightLB = 0, HeightRB = 0;
    virtual ~AbstractSceneCell() = default;

protected:
    AbstractSceneCell() = default;
};

// A grid of cells on the ground below its object, for authors' tools. Derived classes define the content of cells and where they are
// stored. Rows lie along x, columns along z. Call `Initialize` first.
class AbstractSceneGrid : public ScriptBehaviour {
    ENGINE_TYPE(AbstractSceneGrid, ScriptBehaviour)

public:
    using CellList = std::vector<std::shared_ptr<AbstractSceneCell>>; // row by row
    static constexpr int SegmentX = 64, SegmentY = 64;                // cells that share a mesh

    Vector2 cellSize = {0.5f, 0.5f};
    float baseHeight = 0; // in the world, where there is no ground
    int groundMask = 256; // of layers
    bool editing = true;  // it is shown

    virtual int GetMaxRow() const { return 1280; } // the largest size that tools offer
    virtual int GetMaxColumn() const { return 1280; }
    int GetRow() const { return row; }
    int GetColumn() const { return column; }
    SceneObject* GetGridRoot() const { return gridRoot ? gridRoot->sceneObject : nullptr; }

    void Initialize();
    void SetGridVisible(bool visible);
    void Resize(int newRow, int newColumn); // at the far edges; raises if nothing would be left, as the next one does
    void Resize(int offsetX, int offsetY, int offsetR,
                int offsetC); // changes of the near and the far edges; the cells stay in their places
    void FitToGround();

    AbstractSceneCell* GetCell(int atRow, int atColumn) const; // null outside
    Vector3 GetCellPositionLT(int atRow, int atColumn) const { return GetCorner(atRow, atColumn, 0); }
    Vector3 GetCellPositionRT(int atRow, int atColumn) const { return GetCorner(atRow, atColumn, 1); }
    Vector3 GetCellPositionRB(int atRow, int atColumn) const { return GetCorner(atRow, atColumn, 2); }
    Vector3 GetCellPositionLB(int atRow, int atColumn) const { return GetCorner(atRow, atColumn, 3); }
    void FillGridColor(const std::function<Color(const AbstractSceneCell&)>& fill);
    void SetCellColor(int atRow, int atColumn, const Color32& color); // these two do nothing outside
    void UpdateCellHeight(int atRow, int atColumn);                   // after a change
    void UpdateMesh();

protected:
    virtual const CellList& GetCells() const = 0;
    virtual void SetCells(CellList cells) = 0;
    virtual std::shared_ptr<AbstractSceneCell> CreateCell() = 0;

private:
    struct Segment {
        int firstRow, firstColumn, endRow, endColumn;
        Ref<Mesh> cells, outlines;
        std::vector<Vector3> vertices; // four a cell, of both
        std::vector<Color> colors;
        bool isColored = false; // not grey
        Ref<MeshCollider> collider;
    };
    int row = 0, column = 0;
    Ref<Transform> gridRoot;
    std::vector<Segment> segments;

    Vector3 GetCorner(int atRow, int atColumn, size_t corner) const;
    void ResizeData(int newRow, int newColumn, int offsetX = 0, int offsetY = 0);
    void MoveUnderChildren(const Vector3& way);
    float PickHeight(float x, float z) const;
    void Build(Segment& segment, int x, int y);
    void Shape(Segment& segment) const;
    SceneObject& MakePart(const std::string& name, Mesh& mesh, const char* shader) const;
    Segment* Find(int atRow, int atColumn, size_t& vertex);
};

} // namespace Kestrom
