#pragma once

#include "engine/graphics/ComputeShader.h"
#include "engine/graphics/pipeline/CommandBuffer.h"

namespace SrpEngine::Terrain {

// Helps to find faults in the kernels of terrains. All of it waits for the card.
struct TerrainDebug {
    static inline int terrainTriangleCount = 0; // of the ground in the last picture, while the settings ask for it

    // Binds the append buffer `terrain_DebugInfo` to a kernel. It holds up to 100 floats, which `PrintCSDebugInfo` logs.
    static void AddCSDebug(CommandBuffer& buffer, ComputeShader& shader, int kernel);
    static int GetAppendBufferLength(const GraphicsBuffer& buffer);
    static void PrintCSDebugInfo();
};

} // namespace SrpEngine::Terrain
