/*
 * Draws a material over its camera's picture while a tween takes `fadeProcess` from 1 to 0 and
 * back. TriggerFade enables the component and its camera, and enabling registers the render
 * feature. When the tween completes, Reset disables both again, which removes the feature. The
 * drawing reads the current value whenever it fetches the material.
 */
#include "world/cameras/CameraFadeInAndOut.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/platform/Debug.h"
#include "engine/tween/Property.h"

namespace Client {

using SrpEngine::Features;

ENGINE_DESCRIBE(CameraFadeInAndOut) {
    type.Field("shader", &CameraFadeInAndOut::shader)
        .Field("fadeProcess", &CameraFadeInAndOut::fadeProcess)
        .Field("time", &CameraFadeInAndOut::time);
}

void CameraFadeInAndOut::OnCreate() {
    if (Instance)
        Debug::LogError("请不要重复实例化单例");
    else
        Instance = this;
    selfCamera = GetComponent<Camera>();
    // Comes after the camera is found, since it switches the camera off too.
    Reset();
}

void CameraFadeInAndOut::Reset() {
    fadeProcess = 1;
    SetEnabled(false);
    if (selfCamera) selfCamera->SetEnabled(false);
}

void CameraFadeInAndOut::TriggerFade() {
    // Must come before the enabling below, because it ends in Reset, which disables. It also puts
    // the value back to 1, so a fade triggered during another starts from the full picture.
    KillFadeTween();
    SetEnabled(true);
    if (selfCamera) selfCamera->SetEnabled(true);
    tweener = Tweening::TweenProperty<&CameraFadeInAndOut::fadeProcess>(*this, 0, time);
    tweener->SetEase(Tweening::Ease::Linear);
    // The second loop runs backwards: with a `time` of 1 the value reaches 0 after one second and
    // 1 again after two.
    tweener->SetLoops(2, Tweening::LoopType::Yoyo);
    tweener->On(Tweening::Tween::Event::Complete, {this, [](Sys::Object& fade) { static_cast<CameraFadeInAndOut&>(fade).Reset(); }});
}

void CameraFadeInAndOut::KillFadeTween() {
    if (const auto running = std::exchange(tweener, nullptr)) running->Kill();
    Reset();
}

void CameraFadeInAndOut::SetCameraDepth(float depth) {
    if (selfCamera) selfCamera->depth = depth;
}

// Makes the material at first use. Without a shader it returns null, and the callers draw nothing.
Material* CameraFadeInAndOut::GetMaterial() {
    if (!mat && shader) mat = New<Material>(*shader);
    if (mat) mat->SetFloat("_Process", fadeProcess);
    return mat.Get();
}

void CameraFadeInAndOut::OnEnable() {
    if (selfCamera)
        Features::Instance().AddFeature(*this, selfCamera.Get(), SrpEngine::PassEvent::AfterRenderingPostProcessing,
                                        {.ignoreQualityCheck = true});
}

void CameraFadeInAndOut::OnDisable() { Features::Instance().RemoveFeature(*this); }

void CameraFadeInAndOut::AddPasses(EffectPasses& passes, SrpEngine::PipelineContext&) {
    if (Material* material = GetMaterial()) passes.Draw({.material = material});
}

void CameraFadeInAndOut::OnImage(RenderTexture& source, RenderTexture& destination) {
    if (Material* material = GetMaterial()) Graphics::Blit(&source, &destination, material);
}

} // namespace Client
