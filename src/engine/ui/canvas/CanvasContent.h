#pragma once

#include "engine/graphics/pipeline/CanvasBatch.h"
#include "engine/ui/canvas/BatchBuilder.h"

namespace Engine {

class Canvas;
class CanvasGroup;
class SceneObject;
namespace UI {
class Graphic;
class Mask;
} // namespace UI

// What a canvas shows: the objects below it, down to the next canvases, and the batches made of their graphics.
class CanvasContent {
public:
    // How all canvases below one root are drawn, and where the batches of this frame go.
    struct Root {
        Matrix4x4 toWorld;
        Vector3 middle;
        Camera* camera = nullptr; // none: every one, or the screen
        float scaleFactor = 0;    // pixels a unit; 0 in the world, where there are no whole ones
        Vector2 corner;           // the lower left one, on a whole pixel
        std::vector<const CanvasBatch*>& drawn;
        uint32_t& sequence;
    };

    explicit CanvasContent(Canvas& canvas) : canvas(canvas) {}

    void MarkHierarchy() { isHierarchyOld = true; } // other objects, or other components that count here
    void MarkPicture() { isPictureOld = true; }     // another mesh, material or colour

    // Shown ones in the order in which they are drawn.
    std::span<UI::Graphic* const> GetGraphics();
    uint32_t GetSequence(int depth) const; // of the graphic's batches in the last frame, among those of all canvases

    void Draw(const Root& root, const Matrix4x4& toRoot = {}, float alpha = 1);

private:
    struct Node {
        uint32_t slot; // of its pose
        int parent;    // -1: the canvas itself
        int end = 0;   // of the nodes below it
        UI::Graphic* graphic = nullptr;
        CanvasGroup* group = nullptr;
        UI::Mask* mask = nullptr;
        Canvas* nested = nullptr;
        float alpha = 1;
        Matrix4x4 toRoot;
    };
    // Either a nested canvas or a run of batches: in the order in which they are drawn.
    struct Part {
        Canvas* nested;
        size_t node, firstBatch, endBatch;
        int endGraphic;
        uint32_t sequence = 0; // when last drawn
    };

    Canvas& canvas;
    bool isHierarchyOld = true, isPictureOld = true;
    uint32_t atlasGrowths = 0; // at the last picture
    std::vector<Node> nodes;
    std::vector<UI::Graphic*> graphics;
    std::vector<CanvasPiece> pieces;
    std::vector<Part> parts;
    std::vector<CanvasBatch> batches;
    size_t batchCount = 0; // in use; the others keep their memory
    CanvasVertices vertices;
    CanvasBuffers buffers;

    void FindNodes();
    void AddNode(const SceneObject& object, int parent);
    bool MoveNodes(const Matrix4x4& toRoot, float alpha); // true if anything looks different now
    void MakeBatches(const Root& root);
    void AddPiece(const Node& node, Material* material, const Root& root);
    void EndPart(std::vector<size_t>& waiting, int endGraphic);
};

} // namespace Engine
