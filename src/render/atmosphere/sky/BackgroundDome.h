#pragma once

#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"

namespace Client {

using namespace Engine;

// Shows a mesh with a picture in place of the camera's sky. Of several enabled ones the last one shows. Scripts change the sky with it.
class BackgroundDome : public ScriptBehaviour, public SrpEngine::ISkybox {
    ENGINE_TYPE(BackgroundDome, ScriptBehaviour)

public:
    Ref<SceneObject> skyDome; // has the mesh
    Ref<Engine::Shader> shader;
    Ref<Texture2D> texture, secondTexture;
    Vector4 mainTexST = {1, 1, 0, 0}; // scale and offset of the pictures
    int drawLayer = 0;                // a note for authors

    static inline Sys::Action<int> OnSkyBoxChangeEvent; // 1: a dome was enabled, 0: disabled

    void Draw(SrpEngine::PipelineContext& pipelineContext) override;
    void ResetSkyBox();
    void CleanSkyBox();
    void SetSkyBoxBlendRatio(float value); // from the first picture to the second

    // These two change the land that stands as "Main/SRPTerrain", if there is any.
    static void SetTerrainRainEnable(bool hasRain, bool hasRipples);
    static void SetTerrainMaterial(Material* material); // null: its own again

    // Each changes the scene's first component of its kind, if there is one.
    static void SetHighFogColor(const Color& color);
    static void SetRadialLightEnabled(bool isEnabled);
    static void SetSunLightColor(const Color& radialColor, const Color& sunColor);

private:
    static inline std::vector<BackgroundDome*> shown; // over each other
    Ref<Material> material;

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { CleanSkyBox(); } // scripts may have shown it while it was disabled
    Mesh* GetMesh() const;
    static void Install();
};

} // namespace Client
