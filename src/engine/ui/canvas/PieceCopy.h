#pragma once

#include "engine/graphics/Material.h"
#include "engine/object/maths/Rect.h"
#include "engine/ui/canvas/CanvasBuffers.h"

namespace Engine {

// The mesh of one graphic on its way into a canvas.
struct CanvasPiece {
    const CanvasMesh* mesh; // an empty one: there is nothing to see
    Material* material;
    Texture* texture;
    const Matrix4x4* toRoot;
    Color tint;       // over the vertices' colours
    const Rect* clip; // in the root canvas; null: nothing is cut
    Vector2 shift;    // to whole pixels
    float vScale = 1; // of a texture that has grown since the mesh was made
};

// Writes a piece as the card gets it: in the root canvas, in its final colours, cut at its clip rectangle.
void CopyPiece(const CanvasPiece& piece, CanvasVertices& to);

} // namespace Engine
