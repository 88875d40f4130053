/*
 * Gathers the ways to draw a terrain layer, the limits, and the names under which terrain code
 * hands values to shaders and kernels. The code uses the constants, while the shaders know only
 * the strings, so a string can change only together with the shaders that declare it. Nothing here
 * holds state that changes while the program runs.
 */
#pragma once

#include "engine/graphics/shader/ShaderProperties.h"

namespace SrpEngine::Terrain {

// How a layer of a terrain is drawn.
enum class TerrainDrawDrivenType {
    // As the numbers are written out, a kind put in between doesn't shift the others.
    // `SetTerrainDrawDriven` creates no new layers for this one.
    None = 0,
    CPUDriven = 1, // by the mesh of its object
    // The default of `SRPTerrainData`, and the kind that `GetGPUTerrainLayer` looks for.
    GPUDriven = 2, // by patches, which follow the heights
};
// Lists the kinds once more for the engine, so a new kind has to be added here as well.
ENGINE_ENUM(TerrainDrawDrivenType, None, CPUDriven, GPUDriven)

struct TerrainCore {
    // Code and shaders have to agree on these limits, so raising one here alone isn't enough.
    static constexpr int MaxSplatCount = 16;       // materials of a terrain
    static constexpr int MaxPatchMeshLodCount = 6; // that shaders have room for
    // With four floats to a vector this makes 1024 x 16 = 16384 bytes, the smallest limit for a
    // uniform block that OpenGL ES 3 allows.
    static constexpr int PathCBufferLength = 1024; // vectors in a uniform block
};

// Names that terrains and their shaders share.

struct TerrainKeyword {
    // Keywords are matched letter by letter, and a constant's name may differ from its text.
    static constexpr const char* KEYWORD_ENABLE_TERRAIN_EFFECT_TOUCH = "ENABLE_TERRAIN_EFFECT_TOUCH";
    static constexpr const char* KEYWORD_ENABLE_TERRAIN_CBUFFER = "ENABLE_TERRAIN_CBUFFER";
    static constexpr const char* KEYWORD_ENABLE_TERRAIN_MASK = "ENABLE_TERRAIN_MASK";
    static constexpr const char* KEYWORD_ENABLE_CAUSTICS_TEX = "ENABLE_CAUSTICS_TEX";
    // Both rain keywords start with an underscore and, unlike those above, don't repeat the
    // constant's name.
    static constexpr const char* KEYWORD_ENABLE_RAIN = "_RUNING_RAIN_ON";
    static constexpr const char* KEYWORD_ENABLE_RAIN_RIPPLE = "_RIPPLE_RAIN_ON";
};

// Being `inline`, each name is one object for the whole program, however many sources include this
// header. Search for the string, not the constant, when looking for its use in a shader:
// `DetailMaxLodCount` stands for `terrain_DetailLodCount`, `DetailMulDensity` for
// `terrain_DtailMulDensity`, and `PatchsLodLevelArrayPerDraw` has no prefix.
struct TerrainShaderID {
    // For the ground and its details.
    static inline const PropertyName CameraPos = "terrain_CameraPos", BufferWithArgs = "terrain_BufferWithArgs";

    // For the ground.
    static inline const PropertyName TerrainPos = "terrain_TerrainPos", TerrainSize = "terrain_TerrainSize",
                                     PatchSize = "terrain_PatchSize", HeightmapResoulution = "terrain_HeightmapResoulution",
                                     HeightmapTexture = "terrain_HeightmapTexture", NormalmapTexture = "terrain_NormalmapTexture";
    static inline const PropertyName SplatControl = "terrain_SplatControl", SplatID = "terrain_SplatID", Transition = "terrain_Transition",
                                     MaskTexture = "terrain_MaskTexture", SplatTexture2DArray = "terrain_SplatTexture2DArray",
                                     NormalMap2DArray = "terrain_NormalMap2DArray", MaskMap2DArray = "terrain_MaskMap2DArray",
                                     TerrainSplatInfoArray = "terrain_TerrainSplatInfoArray";
    // The second string goes on with a small letter after its prefix, and case counts in shader
    // names.
    static inline const PropertyName CausticsTexture = "terrain_CausticsTexture", CausticsFlow = "terrain_causticsFlow";
    // These have no `terrain_` prefix, and the texture behind `RuningRainBumpTex` ends in `Map` in
    // the shader.
    static inline const PropertyName WaterDensity = "_WaterDensity", WaterSpeed = "_WaterSpeed", RuningRainBump = "_RuningRainBump",
                                     RuningRainBumpTex = "_RuningRainBumpMap", RippleIntensity = "_RippleIntensity",
                                     RippleFrequency = "_RippleFrequency", RippleDensity = "_RippleDensity", RippleTex = "_RippleTex";
    static inline const PropertyName LightMapCpuST = "_LightMapCpuST", PatchLift = "_PatchLift", PatchMatrix = "_PatchMatrix";

    // For its patches.
    static inline const PropertyName BufferWithArgs1 = "terrain_BufferWithArgs1", BufferWithArgs2 = "terrain_BufferWithArgs2",
                                     BufferWithArgs3 = "terrain_BufferWithArgs3", PatchUseBakeInfo = "terrain_PatchUseBakeInfo",
                                     PatchBakeInfoArray = "terrain_PatchBakeInfoArray",
                                     PatchsPosOSArraySize = "terrain_PatchsPosOSArraySize",
                                     PatchsLodLevelRWTex = "terrain_PatchsLodLevelRWTex", PatchMaxLodCount = "terrain_PatchMaxLodCount",
                                     PatchLodSettingArray = "terrain_PatchLodSettingArray", PatchIdsRWTex = "terrain_PatchIdsRWTex",
                                     PatchIdOffset = "terrain_PatchIdOffset", PatchBatchCount = "terrain_PatchBatchCount",
                                     PatchsLodLevelArrayPerDraw = "PatchsLodLevelArrayPerDraw";

    // For what grows on it.
    static inline const PropertyName ObjectToWorldArray = "terrain_ObjectToWorldArray", ObjectToWorldRWTex = "terrain_ObjectToWorldRWTex",
                                     ObjectToWorldArraySize = "terrain_ObjectToWorldArraySize",
                                     ObjectToWorldIndicesRWTex = "terrain_ObjectToWorldIndicesRWTex",
                                     ObjectToWorldIndexOffset = "terrain_ObjectToWorldIndexOffset", DetailCulling = "terrain_DetailCulling",
                                     DetailLodParams = "terrain_DetailLodParams", DetailMulDensity = "terrain_DtailMulDensity",
                                     DetailOwnTilesPositions = "terrain_DetailOwnTilesPositions",
                                     DetailLodVisibleCounters = "terrain_DetailLodVisibleCounters",
                                     DetailBoundsCenter = "terrain_DetailBoundsCenter", DetailBoundsExtents = "terrain_DetailBoundsExtents",
                                     DetailMaxLodCount = "terrain_DetailLodCount", DetailBatchCount = "terrain_DetailBatchCount",
                                     ScreenTileCount = "terrain_ScreenTileCount", ScreenTriangles = "terrain_ScreenTriangles";
    // These two have a prefix of their own, `terrainEffect_`.
    static inline const PropertyName TouchCount = "terrainEffect_TouchCount", TouchPosition = "terrainEffect_TouchPositions";
};

} // namespace SrpEngine::Terrain
