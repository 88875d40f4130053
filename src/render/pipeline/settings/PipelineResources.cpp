/*
 * Tells the type system how the pipeline's shaders and materials are grouped. Each nested struct
 * names its own references, and the description of PipelineResources then adds the groups as
 * fields. A reference is therefore reached by two names, that of its group and its own, such as
 * postShaders and then bloom.
 */
#include "render/pipeline/settings/PipelineResources.h"

#include "engine/graphics/Shader.h"

namespace SrpEngine {

void PipelineResources::DefaultMaterials::Describe(TypeBuilder<DefaultMaterials>& type) {
    // The names pbrLit and phongLit occur again in BuiltinShaders, there for shaders instead of
    // materials. They do not clash, because each struct has a builder of its own.
    type.Field("pbrLit", &DefaultMaterials::pbrLit)
        .Field("phongLit", &DefaultMaterials::phongLit)
        .Field("particle", &DefaultMaterials::particle)
        .Field("terrainPbrLit", &DefaultMaterials::terrainPbrLit)
        .Field("uiDefault", &DefaultMaterials::uiDefault);
}

void PipelineResources::FeatureMaterials::Describe(TypeBuilder<FeatureMaterials>& type) {
    type.Field("blur", &FeatureMaterials::blur)
        .Field("waveDistortion", &FeatureMaterials::waveDistortion)
        .Field("lensFlare", &FeatureMaterials::lensFlare)
        .Field("uiBlur", &FeatureMaterials::uiBlur)
        .Field("pvsEditor", &FeatureMaterials::pvsEditor);
}

void PipelineResources::PostShaders::Describe(TypeBuilder<PostShaders>& type) {
    type.Field("bloom", &PostShaders::bloom)
        .Field("depthOfField", &PostShaders::depthOfField)
        .Field("colorLut", &PostShaders::colorLut)
        .Field("uber", &PostShaders::uber)
        .Field("ambientOcclusion", &PostShaders::ambientOcclusion)
        .Field("motionBlur", &PostShaders::motionBlur);
}

void PipelineResources::PostMaterials::Describe(TypeBuilder<PostMaterials>& type) {
    // This effect is described as a material, unlike those in PostShaders, so it has no entry
    // there.
    type.Field("radiaBlurMat", &PostMaterials::radiaBlurMat);
}

void PipelineResources::BuiltinShaders::Describe(TypeBuilder<BuiltinShaders>& type) {
    // The last field, copyDepthCS, refers to a ComputeShader and the others to a Shader, so
    // copyDepth and copyDepthCS cannot stand in for each other.
    type.Field("pbrLit", &BuiltinShaders::pbrLit)
        .Field("phongLit", &BuiltinShaders::phongLit)
        .Field("blit", &BuiltinShaders::blit)
        .Field("blendBlit", &BuiltinShaders::blendBlit)
        .Field("finalBlit", &BuiltinShaders::finalBlit)
        .Field("copyDepth", &BuiltinShaders::copyDepth)
        .Field("copyDepthCS", &BuiltinShaders::copyDepthCS);
}

void PipelineResources::TerrainShaders::Describe(TypeBuilder<TerrainShaders>& type) { type.Field("grass", &TerrainShaders::grass); }

ENGINE_DESCRIBE(PipelineResources) {
    // Six groups come first, then a plain list of strings. A new group needs its own Describe
    // above and a line here.
    type.Field("defaultMaterials", &PipelineResources::defaultMaterials)
        .Field("featureMaterials", &PipelineResources::featureMaterials)
        .Field("postShaders", &PipelineResources::postShaders)
        .Field("postMaterials", &PipelineResources::postMaterials)
        .Field("builtinShaders", &PipelineResources::builtinShaders)
        .Field("terrainShaders", &PipelineResources::terrainShaders)
        .Field("renderingLayerMaskNames", &PipelineResources::renderingLayerMaskNames);
}

} // namespace SrpEngine
