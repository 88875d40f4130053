/*
 * Holds what the renderers of details have in common: they enlist as draw passes, decide whether
 * there is anything to draw, take mesh, material and places from the prefab, and choose passes and
 * render states. GatherDetailInfo has to run before GatherLodInfo, which replaces some of the
 * meshes it set, and before HasPreZPass, which uses the material without a check.
 */
#include "render/terrain/details/TerrainDetailRenderer.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/LayerBits.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/terrain/TerrainSetting.h"
#include "render/terrain/details/TerrainEffects.h"

namespace SrpEngine::Terrain {

TerrainDetailRenderer::TerrainDetailRenderer(TerrainDetailObj& object, SRPTerrainData& data) : detailObject(object), terrainData(data) {
    Terrains::Instance().AddDrawPass(*this);
}

TerrainDetailRenderer::~TerrainDetailRenderer() { Terrains::Instance().RemoveDrawPass(*this); }

bool TerrainDetailRenderer::IsDraw(const PipelineContext& pipelineContext) const {
    const MeshRenderer* drawn = detailObject.FindRenderer();
    // Camera mask, rendering layers at the current quality and the analyze switch must all let it
    // through. Before gathering there is no material yet, so the positions decide; afterwards the
    // material does.
    return !pipelineContext.terrainSetting->detail.analyze.off && drawn &&
           pipelineContext.camera->cullingMask & LayerMask::Bit(detailObject.prefab->layer) &&
           drawn->renderingLayerMask & Modules::LayerBits::ShownAt(pipelineContext.quality->GetLevel()) &&
           (isDirty ? !detailObject.positions.empty() : bool{material});
}

void TerrainDetailRenderer::GatherDetailInfo(int tileSize) {
    // Not checked for null here: callers ask IsDraw first, which is false without a renderer.
    const MeshRenderer* renderer = detailObject.FindRenderer();
    material = renderer->GetSharedMaterial();
    material->enableInstancing = true;
    // All levels start with the prefab's mesh, so a level without a mesh of its own still has one
    // to draw.
    lodMeshs.fill(renderer->GetComponent<MeshFilter>()->GetSharedMesh());
    box = lodMeshs[0]->GetBounds();
    places = detailObject.FindPlaces(tileSize);
    origin = detailObject.GetOrigin();
}

void TerrainDetailRenderer::GatherLodInfo(bool useMeshLod, bool useMidShader, bool useLowShader) {
    if (useMeshLod && detailObject.meshLod1) lodMeshs[1] = detailObject.meshLod1;
    if (useMeshLod && detailObject.meshLod2) lodMeshs[2] = detailObject.meshLod2;
    // With only the low shader in use this is {0, 0, 2}: level 1 then takes the passes of level 0.
    shaderLevels = {0, useMidShader ? 1u : 0u, useLowShader ? 2u : 0u};
}

// What a level lacks is taken from the first level.
PassTags TerrainDetailRenderer::FindTags(size_t level, bool isDepth) const {
    static const std::array colors = {ShaderTagIds::Forward, ShaderTagIds::Forward_Mid, ShaderTagIds::Forward_Low},
                            depths = {ShaderTagIds::DepthOnly, ShaderTagIds::DepthOnly_Mid, ShaderTagIds::DepthOnly_Low};
    const size_t own = shaderLevels[level];
    return isDepth ? PassTags({depths.data(), 1}, {&depths[own], 1}) : PassTags(PassTags::ofCameras, {&colors[own], 1});
}

bool TerrainDetailRenderer::HasPreZPass(const PipelineContext& pipelineContext) const {
    // Without a depth pass in the shader, the Equal test below would compare with depth that these
    // plants never wrote, and they would vanish.
    return pipelineContext.terrainSetting->detail.usePreZPass && material->GetShader() &&
           PassTags::Has(*material->GetShader(), ShaderTagIds::DepthOnly);
}

void TerrainDetailRenderer::UpdateMaterialProperty(bool usePreZPass) {
    // One sample at the origin lights all things of this kind.
    LightProbeUtility::SampleLightProbe(detailObject.GetOrigin(), propertyBlock);
    ForwardLight::UpdateMaterialBlock(propertyBlock);
    // After a depth pass the nearest depth is already there, so colors are drawn only where it
    // matches and need not write it again.
    propertyBlock.SetInt(ShaderProperties::ZWrite, static_cast<int>(usePreZPass ? ZWrite::Off : ZWrite::On));
    propertyBlock.SetInt(ShaderProperties::ZTest, static_cast<int>(usePreZPass ? ZTest::Equal : ZTest::LEqual));
    propertyBlock.SetKeyword(ShaderKeywordStrings::OffAlphaTest, usePreZPass); // the first pass has cut it out
}

void TerrainDetailRenderer::ApplyTouchEffect(CommandBuffer& commandBuffer) {
    TerrainEffects::ApplyEffects(TerrainEffectType::Touch, commandBuffer);
}

void TerrainDetailRenderer::EndTouchEffect(CommandBuffer& commandBuffer) {
    commandBuffer.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_TERRAIN_EFFECT_TOUCH, false);
}

} // namespace SrpEngine::Terrain
