#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/tween/Tween.h"
#include "render/pipeline/Features.h"

namespace Client {

// Fades the whole picture to dark and back. It sits on a camera of its own, which is drawn after all others, sees nothing and clears only
// depth. Both are enabled only during a fade.
class CameraFadeInAndOut final : public CameraBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(CameraFadeInAndOut, CameraBehaviour)

public:
    static inline WeakRef<CameraFadeInAndOut> Instance;

    float time = 1; // seconds to the dark, and as many back

    void TriggerFade();
    void KillFadeTween();
    void SetCameraDepth(float depth);

    void AddPasses(EffectPasses& passes, SrpEngine::PipelineContext& pipelineContext) override;
    SrpEngine::AttributeFlag GetAttributeFlag(SrpEngine::PipelineContext&) override { return SrpEngine::AttributeFlag::Intermediate; }

private:
    Ref<Shader> shader;
    Ref<Material> mat;
    float fadeProcess = 1; // 0: dark
    Ref<Camera> selfCamera;
    Ref<Tweening::Tween> tweener;

    Material* GetMaterial(); // as it is now
    void Reset();

    void OnCreate() override;
    void OnEnable() override;
    void OnImage(RenderTexture& source, RenderTexture& destination) override;
    void OnDisable() override;
};

} // namespace Client
