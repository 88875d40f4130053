#pragma once

#include "engine/ui/canvas/BatchBuilder.h"

namespace Engine {

// Writes a piece as the card gets it: in the root canvas, in its final colours, cut at its clip rectangle.
void CopyPiece(const CanvasPiece& piece, CanvasVertices& to);

} // namespace Engine
