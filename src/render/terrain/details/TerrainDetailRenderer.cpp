#include "render/terrain/details/TerrainDetailRenderer.h"

#include "engine/graphics/renderers/MeshRenderer.h"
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
    const SceneObject* prefab = detailObject.prefab.Get();
    return !pipelineContext.terrainSetting->detail.analyze.off && prefab &&
           pipelineContext.camera->cullingMask & LayerMask::Bit(prefab->layer) &&
           (isDirty ? !detailObject.positions.empty() && detailObject.FindRenderer() : bool{material});
}

void TerrainDetailRenderer::GatherDetailInfo(int tileSize) {
    const MeshRenderer* renderer = detailObject.FindRenderer();
    material = renderer->GetSharedMaterial();
    material->enableInstancing = true;
    lodMeshs.fill(renderer->GetComponent<MeshFilter>()->GetSharedMesh());
    box = lodMeshs[0]->GetBounds();
    places = detailObject.FindPlaces(tileSize);
    origin = detailObject.GetOrigin();
}

// What a level lacks is taken from the first level.
void TerrainDetailRenderer::GatherLodInfo(bool useMeshLod, bool useMidShader, bool useLowShader) {
    if (useMeshLod && detailObject.meshLod1) lodMeshs[1] = detailObject.meshLod1;
    if (useMeshLod && detailObject.meshLod2) lodMeshs[2] = detailObject.meshLod2;
    const auto find = [&](bool isWanted, const char* name, int otherwise) {
        const int pass = isWanted ? material->FindPass(name) : -1;
        return pass < 0 ? otherwise : pass;
    };
    const int forward = find(true, ShaderPassName::Forward, 0), depth = find(true, ShaderPassName::DepthOnly, -1);
    lodShaders = {forward, find(useMidShader, ShaderPassName::Forward_Mid, forward),
                  find(useLowShader, ShaderPassName::Forward_Low, forward)};
    depthOnlyLodShaders = {depth, find(useMidShader, ShaderPassName::DepthOnly_Mid, depth),
                           find(useLowShader, ShaderPassName::DepthOnly_Low, depth)};
}

bool TerrainDetailRenderer::HasPreZPass(const PipelineContext& pipelineContext) const {
    return pipelineContext.terrainSetting->detail.usePreZPass && depthOnlyLodShaders[0] >= 0;
}

void TerrainDetailRenderer::UpdateMaterialProperty(bool usePreZPass) {
    LightProbeUtility::SampleLightProbe(detailObject.GetOrigin(), propertyBlock);
    ForwardLight::UpdateMaterialBlock(propertyBlock);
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
