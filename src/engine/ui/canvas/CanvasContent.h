#pragma once

#include "engine/ui/canvas/CanvasPicture.h"

#include <memory>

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
        Camera* camera = nullptr; // null: every one, or the screen
        float scaleFactor = 0;    // pixels a unit; 0 in the world, where there are no whole ones
        Vector2 corner;           // the lower left one, on a whole pixel
        std::vector<const CanvasBatch*>& drawn;
        uint32_t& sequence;
    };

    explicit CanvasContent(Canvas& canvas) : canvas(canvas) {}

    void MarkHierarchy() { isHierarchyOld = true; } // other objects, or other components that count here
    void MarkPicture(const UI::Graphic& changed);   // another mesh, material or colour

    // Returns the visible ones, in the order in which they are drawn.
    std::span<UI::Graphic* const> GetGraphics();
    uint32_t GetSequence(int depth) const; // of the graphic's batches in the last frame, among those of all canvases

    void Draw(const Root& root, const Matrix4x4& toRoot = {}, float alpha = 1);

private:
    struct Node {
        uint32_t slot; // of its pose
        int parent;    // -1: the canvas itself
        int end = 0;   // of the nodes below it
        UI::Graphic* graphic = nullptr;
        uint32_t piece = 0, endPiece = 0; // of the graphic, and of the mask's end: among all of the canvas
        CanvasGroup* group = nullptr;
        UI::Mask* mask = nullptr;
        Canvas* nested = nullptr;
        float alpha = 1;
        Matrix4x4 toRoot;
    };
    // Either a nested canvas or the pieces between two of them: in the order in which they are drawn.
    struct Part {
        Canvas* nested = nullptr;
        size_t node = 0;                  // of the nested canvas
        CanvasPicture* picture = nullptr; // null without pieces: what cannot be seen can still be hit
        size_t firstPiece = 0;
        int endGraphic = 0;
        uint32_t sequence = 0; // when last drawn
    };

    Canvas& canvas;
    bool isHierarchyOld = true, isPictureOld = true;
    uint32_t atlasGrowths = 0; // at the last picture
    std::vector<Node> nodes;
    std::vector<UI::Graphic*> graphics;
    std::vector<uint32_t> graphicNodes; // where each has its node
    std::vector<uint32_t> changed;      // nodes whose pieces must be made again
    std::vector<Part> parts;
    std::vector<std::unique_ptr<CanvasPicture>> pictures; // of the parts, in order
    Vector2 corner;                                       // of the root at the last picture, as the next one
    float scaleFactor = 0;

    void FindNodes();
    void AddNode(const SceneObject& object, int parent);
    void MoveNodes(const Matrix4x4& toRoot, float alpha);
    void MarkNode(uint32_t node);
    static CanvasPiece MakePiece(const Node& node, Material* material, const Root& root);
    void MakePictures(const Root& root);
    bool ChangePieces(const Root& root); // false: all pieces must be made again
    bool ChangePiece(uint32_t number, const CanvasPiece& piece);
};

} // namespace Engine
