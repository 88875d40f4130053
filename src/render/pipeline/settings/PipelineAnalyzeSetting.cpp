/*
 * Tells the type system which fields the analysis settings have, each under a string that matches
 * its member. The structs nest, and each one describes just its direct fields:
 * PipelineAnalyzeSetting holds LuaMemorySetting, which in turn holds two MinMaxFloat ranges.
 */
#include "render/pipeline/settings/PipelineAnalyzeSetting.h"

namespace SrpEngine {

void MinMaxFloat::Describe(TypeBuilder<MinMaxFloat>& type) { type.Field("min", &MinMaxFloat::min).Field("max", &MinMaxFloat::max); }

void LuaMemorySetting::Describe(TypeBuilder<LuaMemorySetting>& type) {
    // The ends of both ranges get their names from MinMaxFloat's own Describe, so a change there
    // affects both.
    type.Field("runCount", &LuaMemorySetting::runCount)
        .Field("precisionRange", &LuaMemorySetting::precisionRange)
        .Field("memoryRange", &LuaMemorySetting::memoryRange);
}

void RendererProfilerSetting::Describe(TypeBuilder<RendererProfilerSetting>& type) {
    type.Field("openProfiler", &RendererProfilerSetting::openProfiler)
        .Field("screenTile", &RendererProfilerSetting::screenTile)
        .Field("timeInterval", &RendererProfilerSetting::timeInterval);
}

void PipelineAnalyzeSetting::Describe(TypeBuilder<PipelineAnalyzeSetting>& type) {
    type.Field("profillingLevel", &PipelineAnalyzeSetting::profillingLevel)
        .Field("luaMemorySetting", &PipelineAnalyzeSetting::luaMemorySetting)
        .Field("rendererProfilerSetting", &PipelineAnalyzeSetting::rendererProfilerSetting);
}

} // namespace SrpEngine
