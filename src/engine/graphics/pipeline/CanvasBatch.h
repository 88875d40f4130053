#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/device/Draw.h"

namespace Engine {

class Camera;

// Neighbouring pieces of a canvas that are one draw. Cameras draw them among their renderers, by the order and the distance of the canvas;
// the queues of their materials don't count.
struct CanvasBatch {
    static constexpr int queue = RenderQueue::transparent;

    Ref<Material> material;
    ShaderValues own; // the texture
    Geometry geometry;
    Matrix4x4 toWorld;
    Vector3 middle; // of the root canvas, which tells the distance
    int sortingOrder = 0;
    uint32_t sequence = 0; // among all batches of all canvases
    int layer = 0;
    Camera* onlyCamera = nullptr; // that sees it; null: all do

    static inline std::vector<const CanvasBatch*> all; // of this frame, filled by the UI
};

} // namespace Engine
