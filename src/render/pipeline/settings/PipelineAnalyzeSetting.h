#pragma once

#include "engine/object/Type.h"

namespace SrpEngine {

struct MinMaxFloat {
    float min = 0, max = 0;

    static void Describe(TypeBuilder<MinMaxFloat>& type);
};

// How the memory of scripts is sampled.
struct LuaMemorySetting {
    int runCount = 100; // empty loops to calibrate with: more take longer and are more precise
    MinMaxFloat precisionRange = {1000, 100000};
    MinMaxFloat memoryRange = {8, 512}; // KB

    static void Describe(TypeBuilder<LuaMemorySetting>& type);
};

struct RendererProfilerSetting {
    bool openProfiler = false;
    int screenTile = 8; // along each side of the screen
    float timeInterval = 1;

    static void Describe(TypeBuilder<RendererProfilerSetting>& type);
};

struct PipelineAnalyzeSetting {
    int profillingLevel = 0; // up to which sections of a frame are measured, see `Profilings`
    LuaMemorySetting luaMemorySetting;
    RendererProfilerSetting rendererProfilerSetting;

    static void Describe(TypeBuilder<PipelineAnalyzeSetting>& type);
};

} // namespace SrpEngine
