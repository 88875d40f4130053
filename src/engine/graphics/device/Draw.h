#pragma once

#include "engine/graphics/shader/ShaderValues.h"

#include <optional>

namespace Engine {

class ShaderPass;

// The inputs of a vertex. The numbers are the locations of the attributes. Shaders read a default for an input that a mesh lacks.
enum class VertexInput : uint8_t { Position, Normal, Tangent, Color, UV0, UV1, UV2, UV3 };
// Further inputs of vertices that follow bones: which bones, and how much each counts.
enum class BoneInput : uint8_t { Bones = 8, Weights = 9 };

// Vertices and indices on the card. A mesh, a canvas or a stream of this frame provides them for a draw.
struct Geometry {
    unsigned vertexArray = 0; // with the inputs at the locations that `VertexInput` names
    unsigned indexType = 0;   // 0 = not indexed
    unsigned topology = 4;    // triangles
    uint32_t first = 0, count = 0;
    int32_t baseVertex = 0;
    bool followsBones = false; // as the objects' records tell

    bool operator==(const Geometry&) const = default;
};

// One drawn object, laid out as shaders read it.
struct ObjectRecord {
    float toWorld[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0}; // rows, as the next
    float toObject[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    float lightmapST[4] = {1, 1, 0, 0};
    float sh[28] = {};
    float lightData[4] = {0, 0, 1, 0};
    float lightIndices[8] = {};
    float bones[4] = {}; // where its matrices begin among `BonePalettes`, which is its last one, how many weights of a vertex count
};
static_assert(sizeof(ObjectRecord) == 288);

// One draw. The device finds program and state, and looks each value up: the first of the sets below that has it counts, then the shader's
// defaults, then the globals. The keywords of all sets are on.
struct Draw {
    ShaderPass* pass = nullptr;
    Geometry geometry;
    std::span<const ObjectRecord> objects; // one an instance, any number; empty = one at the origin
    const GraphicsBuffer* kept = nullptr;  // the same, but kept on the card: see `ObjectData::Keep`
    const ShaderValues* own = nullptr;     // `_MainTex` of blits, sprites and canvases
    const ShaderValues* block = nullptr;   // may hold values of the record, too, see `ShaderNames::ofObjects`: element i is instance i's
    const ShaderValues* surroundings = nullptr; // lightmap and reflection probes of the object, with `LIGHTMAP_ON`
    const ShaderValues* material = nullptr;
    bool flipsFaces = false;        // a mirrored matrix
    std::optional<bool> depthWrite; // these two go over the pass' state
    std::optional<int> depthTest;
    const GraphicsBuffer* arguments = nullptr; // indirect: 5 uint32 at `argumentsOffset`, with one object for all instances
    uint32_t argumentsOffset = 0;
};

} // namespace Engine
