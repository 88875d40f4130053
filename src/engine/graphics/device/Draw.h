#pragma once

#include "engine/graphics/shader/ShaderValues.h"

#include <optional>

namespace Engine {

class RenderTexture;
struct ShaderPass;

// What shaders read of a vertex. The numbers are the attributes' locations.
enum class VertexInput : uint8_t { Position, Normal, Tangent, Color, UV0, UV1, UV2, UV3 };

// Vertices and indices on the card: what a mesh, a canvas or a stream of this frame gives to a draw.
struct Geometry {
    unsigned vertexArray = 0;
    unsigned indexType = 0; // 0 = not indexed
    unsigned topology = 4;  // triangles
    uint32_t first = 0, count = 0;
    int32_t baseVertex = 0;
};

// What shaders know of one drawn object, as they read it.
struct ObjectRecord {
    float toWorld[12], toObject[12]; // rows
    float lightmapST[4] = {1, 1, 0, 0};
    float sh[28] = {};
    float lightData[4] = {0, 0, 1, 0};
    float lightIndices[8] = {};
};
static_assert(sizeof(ObjectRecord) == 272);

// One draw: all in which it differs from the next. The device finds the rest out: program, state, values from the first that has them.
struct Draw {
    const ShaderPass* pass = nullptr;
    uint64_t keywords = 0; // those of the pass that the draw itself switches on: LIGHTMAP_ON, INDIRECT
    Geometry geometry;
    std::span<const ObjectRecord> objects; // one an instance; any number
    // Where values come from: the first of these that has them, else the globals.
    const ShaderValues* own = nullptr; // `_MainTex` of blits, sprites and canvases
    const ShaderValues* block = nullptr;
    const ShaderValues* surroundings = nullptr; // lightmap and reflection probes of the object
    const ShaderValues* material = nullptr;
    bool flipsFaces = false;        // a mirrored matrix
    std::optional<bool> depthWrite; // these two go over the pass' state
    std::optional<int> depthTest;
    const GraphicsBuffer* arguments = nullptr; // indirect: 5 uint32 at `argumentsOffset`, with one record for all instances
    uint32_t argumentsOffset = 0;
};

} // namespace Engine
