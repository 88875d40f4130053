/*
 * Puts together the full source of vertex, fragment and compute shaders from a pass's own text and
 * shared GLSL. The text is searched for known names, and the uniform blocks for objects and for
 * the view are added only where one of their names occurs. Each drawing stage supplies its own
 * ObjectRecordIndex ahead of the shared code, which relies on it. In vertex shaders the pass's
 * main is renamed, so that a generated main can choose the record and move the skinned vertex
 * first.
 */
#include "engine/graphics/shader/Prelude.h"

#include <algorithm>
#include <span>

namespace Engine {

namespace {

// The string starts right at `#version`, because GLSL ES wants that directive before anything
// else; a line break after the bracket would break this. The precisions are spelled out since the
// language gives several of these types, such as sampler3D and sampler2DShadow, no default.
constexpr const char* version = R"(#version 320 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
precision highp sampler2DArray;
precision highp sampler3D;
precision highp samplerCube;
precision highp image2D;
precision highp image2DArray;
precision highp image3D;
)";

// `ObjectRecord` of Draw.h. Here and below `ObjectRecordIndex` tells which one is drawn.
constexpr const char* objects = R"(
struct ObjectRecord { vec4 toWorld[3], toObject[3], lightmapST, sh[7], lightData, lightIndices[2], bones; };
layout(std140, binding = 0) uniform Objects { ObjectRecord objectRecords[56]; };
#define LightmapST objectRecords[ObjectRecordIndex].lightmapST
#define SHAr objectRecords[ObjectRecordIndex].sh[0]
#define SHAg objectRecords[ObjectRecordIndex].sh[1]
#define SHAb objectRecords[ObjectRecordIndex].sh[2]
#define SHBr objectRecords[ObjectRecordIndex].sh[3]
#define SHBg objectRecords[ObjectRecordIndex].sh[4]
#define SHBb objectRecords[ObjectRecordIndex].sh[5]
#define SHC objectRecords[ObjectRecordIndex].sh[6]
#define LightData objectRecords[ObjectRecordIndex].lightData
#define LightIndices objectRecords[ObjectRecordIndex].lightIndices

vec3 ObjectRows(vec4 rows[3], vec4 v) { return vec3(dot(rows[0], v), dot(rows[1], v), dot(rows[2], v)); }
vec3 ToWorld(vec3 p) { return ObjectRows(objectRecords[ObjectRecordIndex].toWorld, vec4(p, 1.0)); }
vec3 ToObject(vec3 world) { return ObjectRows(objectRecords[ObjectRecordIndex].toObject, vec4(world, 1.0)); }
vec3 DirectionToWorld(vec3 d) { return ObjectRows(objectRecords[ObjectRecordIndex].toWorld, vec4(d, 0.0)); }
vec4 TangentToWorld(vec4 t) { // in mirrored objects the other side of the normal map is up
    vec4 rows[3] = objectRecords[ObjectRecordIndex].toWorld;
    bool mirrors = dot(cross(rows[0].xyz, rows[1].xyz), rows[2].xyz) < 0.0;
    return vec4(DirectionToWorld(t.xyz), mirrors ? -t.w : t.w);
}
vec3 NormalToWorld(vec3 n) {
    vec4 rows[3] = objectRecords[ObjectRecordIndex].toObject;
    return normalize(rows[0].xyz * n.x + rows[1].xyz * n.y + rows[2].xyz * n.z);
}
vec3 AmbientLight(vec3 n) {
    vec4 a = vec4(n, 1.0), b = n.xyzz * n.yzzx;
    vec3 light = vec3(dot(SHAr, a), dot(SHAg, a), dot(SHAb, a)) + vec3(dot(SHBr, b), dot(SHBg, b), dot(SHBb, b));
    return max(light + SHC.rgb * (n.x * n.x - n.y * n.y), vec3(0.0));
}
)";
// Any of these names in a shader brings in the object block, so a new macro or function there
// needs its name here, or shaders that use nothing else of the block won't compile. SKINNED is
// listed because the bone code added at the end of vertex shaders reads the record. The order
// matters, too: the names about light come first.
constexpr std::string_view objectNames[] = {"LightmapST",     "SHAr",
                                            "SHAg",           "SHAb",
                                            "SHBr",           "SHBg",
                                            "SHBb",           "SHC",
                                            "LightData",      "LightIndices",
                                            "AmbientLight",   "ToWorld",
                                            "ToObject",       "DirectionToWorld",
                                            "TangentToWorld", "NormalToWorld",
                                            "SKINNED"};
// These run from LightmapST to AmbientLight. A name put in among them or before them shifts the
// cut, and ReadsLight() would answer differently.
constexpr auto lightNames = std::span(objectNames).first<11>();

// What `ViewValues` fills.
constexpr const char* view = R"(
layout(std140, binding = 1) uniform View {
    mat4 MatrixV, MatrixP, MatrixVP, MatrixInvV, MatrixInvP, MatrixInvVP;
    vec4 _WorldSpaceCameraPos, CameraParams, _ScreenParams, Time, FogColor, FogParams;
};
vec4 ToClip(vec3 world) { return MatrixVP * vec4(world, 1.0); }
float EyeDepth(float depth) {
    float z = depth * 2.0 - 1.0;
    return (z * MatrixP[3][3] - MatrixP[3][2]) / (z * MatrixP[2][3] - MatrixP[2][2]);
}
)";
// Has to match the members and functions of the view block, as with the object names. EyeDepth
// solves the projection for the distance in front of the camera; it uses both terms of the
// matrix's last row, so it works for perspective and orthographic views alike.
constexpr std::string_view viewNames[] = {
    "MatrixV",      "MatrixP",       "MatrixVP", "MatrixInvV", "MatrixInvP", "MatrixInvVP", "_WorldSpaceCameraPos",
    "CameraParams", "_ScreenParams", "Time",     "FogColor",   "FogParams",  "ToClip",      "EyeDepth"};

// The same as in `Color`.
constexpr const char* colors = R"(
vec3 ToLinear(vec3 c) { return mix(c / 12.92, pow((max(c, 0.0) + 0.055) / 1.055, vec3(2.4)), step(0.04045, c)); }
vec3 ToGamma(vec3 c) { return mix(c * 12.92, 1.055 * pow(max(c, 0.0), vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c)); }
)";

// This looks for plain pieces of text, not whole words: "MatrixV" is also found in "MatrixVP", and
// a name in a comment counts. For the blocks, a needless hit costs only a declaration that isn't
// used.
bool Mentions(std::string_view text, std::span<const std::string_view> names) {
    return std::ranges::any_of(names, [text](std::string_view name) { return text.find(name) != text.npos; });
}

// A block that is only declared costs as much as one that is read: the driver looks after all of it at every change.
std::string SharedFor(std::string_view text) {
    // The colour functions go in without a search, as they declare no block.
    return std::string(Mentions(text, objectNames) ? objects : "") + (Mentions(text, viewNames) ? view : "") + colors;
}

// The record's index is kept in an ordinary variable, since drivers warn of outputs that are read.
constexpr const char* vertexStart = R"(
#ifdef SKINNED
layout(location = 0) in vec3 PositionAtRest;
layout(location = 1) in vec3 NormalAtRest;
layout(location = 2) in vec4 TangentAtRest;
layout(location = 8) in uvec4 FollowedBones;
layout(location = 9) in vec4 BoneWeights;
vec3 Position = vec3(0.0), Normal = vec3(0.0);
vec4 Tangent = vec4(0.0);
#else
layout(location = 0) in vec3 Position;
layout(location = 1) in vec3 Normal;
layout(location = 2) in vec4 Tangent;
#endif
layout(location = 3) in vec4 Color;
layout(location = 4) in vec4 UV0;
layout(location = 5) in vec4 UV1;
layout(location = 6) in vec4 UV2;
layout(location = 7) in vec4 UV3;
invariant gl_Position;
uniform int ObjectStart;
flat out int ObjectRecordIndexOfVertex;
int ObjectRecordIndex = 0;
#define InstanceIndex ((ObjectStart >> 7) + gl_InstanceID)
)";
// ObjectStart packs three things: the low 6 bits are the first record, 64 makes all instances
// share it, and the rest is where InstanceIndex starts. So 325 = 2 * 128 + 64 + 5 reads record 5
// for each instance and counts from 2, while 261 gives instance 3 record 8. For bones, `bones`
// holds the first matrix, the highest bone index and the number of weights used; the kept weights
// are scaled to a sum of 1. The palette has 256 matrices a row, 3 texels each: matrix 300 starts
// at texel (132, 1).
constexpr const char* vertexEnd = R"(
#undef main
#ifdef SKINNED
uniform sampler2D BonePalettes;
void FollowBones() {
    vec4 bones = objectRecords[ObjectRecordIndex].bones;
    vec4 weights = BoneWeights * step(vec4(1.0, 2.0, 3.0, 4.0), vec4(bones.z));
    weights /= dot(weights, vec4(1.0));
    mat3x4 rows = mat3x4(0.0);
    for (int i = 0; i < 4; ++i) {
        int matrix = int(bones.x) + min(int(FollowedBones[i]), int(bones.y));
        ivec2 texel = ivec2((matrix & 255) * 3, matrix >> 8);
        for (int row = 0; row < 3; ++row) rows[row] += texelFetch(BonePalettes, texel + ivec2(row, 0), 0) * weights[i];
    }
    Position = vec4(PositionAtRest, 1.0) * rows;
    vec3 x = rows[0].xyz, y = rows[1].xyz, z = rows[2].xyz, yz = cross(y, z); // upright on what is stretched, as in `BakeMesh`
    Normal = normalize(vec3(dot(yz, NormalAtRest), dot(cross(z, x), NormalAtRest), dot(cross(x, y), NormalAtRest)));
    if (dot(x, yz) < 0.0) Normal = -Normal;
    Tangent = vec4(vec4(TangentAtRest.xyz, 0.0) * rows, TangentAtRest.w);
}
#endif
void main() {
    ObjectRecordIndex = (ObjectStart & 63) + ((ObjectStart & 64) != 0 ? 0 : gl_InstanceID);
    ObjectRecordIndexOfVertex = ObjectRecordIndex;
#ifdef SKINNED
    FollowBones();
#endif
    PassMain();
}
)";
// An integer can't be interpolated, so it has to be flat on both sides. The macro gives the shared
// code the same name for the index as in vertex shaders.
constexpr const char* fragmentStart = R"(
flat in int ObjectRecordIndexOfVertex;
#define ObjectRecordIndex ObjectRecordIndexOfVertex
)";

} // namespace

// The defines come first because the inputs depend on SKINNED, and they are searched as well,
// since SKINNED may stand only there. Renaming main starts after the shared code and is undone
// before the generated main. In skinned shaders Position, Normal and Tangent are zero until that
// main has followed the bones, so they are good only from PassMain on.
std::string Prelude::Vertex(const std::string& defines, const std::string& text) {
    return version + defines + vertexStart + SharedFor(defines + text) + "#define main PassMain\n" + text + vertexEnd;
}
// Only the text is searched here: SKINNED among the defines would otherwise bring the object block
// into fragment shaders that read nothing from it.
std::string Prelude::Fragment(const std::string& defines, const std::string& text) {
    return version + defines + fragmentStart + SharedFor(text) + text;
}
// Kernels get the version and precisions alone, so their text must declare each block and helper
// that it uses.
std::string Prelude::Kernel(const std::string& text) { return version + text; }
// Names that concern only position or direction, such as ToWorld, don't count as reading light,
// though they bring in the same block.
bool Prelude::ReadsLight(std::string_view text) { return Mentions(text, lightNames); }

} // namespace Engine
