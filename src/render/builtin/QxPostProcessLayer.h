#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/EffectPasses.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/builtin/QxPostProcessing.h"
#include "render/pipeline/Lack.h"

namespace QxPostProcessing {

// Applies the effects of the volumes on its layers to the picture of the camera beside it.
class QxPostProcessLayer final : public CameraBehaviour {
    ENGINE_TYPE(QxPostProcessLayer, CameraBehaviour)

public:
    Ref<QxPostProcessResources> m_Resources;
    LayerMask volumeLayer;
    Ref<Transform> volumeTrigger; // a note for authors

private:
    Ref<Camera> camera;
    Ref<CommandBuffer> buffer;
    bool needsDepth = false;
    SrpEngine::Lack lack;
    std::vector<std::pair<Ref<Shader>, Ref<Material>>> materials;
    Ref<RenderTexture> strip; // a table with the new colour of each colour
    Ref<Texture2D> curves;
    std::vector<Color> curveColors;

    Material& Use(const Ref<Shader>& shader);
    void AddDepthOfField(EffectPasses& passes, const RenderTextureDescriptor& size, const QxDepthOfField& values);
    void AddBloom(EffectPasses& passes, const RenderTextureDescriptor& size, const QxBloom& values, Material& uber);
    void AddGrading(EffectPasses& passes, const QxColorGrading& values, Material& uber);
    void DrawCurves(const QxColorGrading& values);
    void AddWave(EffectPasses& passes, const QxWave& values);

    void OnEnable() override;
    void OnBeforeCull() override;
    void OnBeforeRender() override;
    void OnDisable() override;
};

} // namespace QxPostProcessing
