/*
 * Groups the references to shaders and materials by their use, so that drawing code can take them
 * from one asset. The groups are plain structs held by value, and what they hold are counted or
 * shared through Ref handles.
 */
#pragma once

#include "engine/graphics/ComputeShader.h"
#include "render/pipeline/settings/BasePipelineResources.h"

namespace SrpEngine {

// Shaders and materials that the pipeline draws with.
class PipelineResources : public BasePipelineResources {
    // The class is described by ENGINE_DESCRIBE in the source file, while the nested structs,
    // which lack this macro, each declare a static Describe. A member added to either also needs a
    // Field line there.
    ENGINE_TYPE(PipelineResources, BasePipelineResources)

public:
    struct DefaultMaterials {
        Ref<Material> pbrLit, phongLit, particle, terrainPbrLit, uiDefault;

        static void Describe(TypeBuilder<DefaultMaterials>& type);
    };
    struct FeatureMaterials {
        Ref<Material> blur, waveDistortion, lensFlare, uiBlur, pvsEditor;

        static void Describe(TypeBuilder<FeatureMaterials>& type);
    };
    struct PostShaders {
        Ref<Shader> bloom, depthOfField, colorLut, uber, ambientOcclusion, motionBlur;

        static void Describe(TypeBuilder<PostShaders>& type);
    };
    // Separate from PostShaders because the handles differ in type: these refer to materials,
    // those to shaders.
    struct PostMaterials {
        Ref<Material> radiaBlurMat;

        static void Describe(TypeBuilder<PostMaterials>& type);
    };
    struct BuiltinShaders {
        Ref<Shader> pbrLit, phongLit, blit, blendBlit, finalBlit, copyDepth;
        Ref<ComputeShader> copyDepthCS;

        static void Describe(TypeBuilder<BuiltinShaders>& type);
    };
    struct TerrainShaders {
        Ref<Shader> grass;

        static void Describe(TypeBuilder<TerrainShaders>& type);
    };

    DefaultMaterials defaultMaterials;
    FeatureMaterials featureMaterials;
    PostShaders postShaders;
    PostMaterials postMaterials;
    BuiltinShaders builtinShaders;
    TerrainShaders terrainShaders;
    std::vector<std::string> renderingLayerMaskNames; // for authors
};

} // namespace SrpEngine
