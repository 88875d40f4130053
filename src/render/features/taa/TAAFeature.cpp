/*
 * Smooths the main camera's edges over time: each frame is drawn with the view shifted by a
 * fraction of a pixel and blended with the frames before it. CameraSettingPass shifts the
 * projection when the camera begins and restores it when the camera ends. In between, TAAPass
 * blends the picture with its history before post-processing. The two share one TAAData, which the
 * first writes and the second reads, so the shift has to come first in a frame. TAAFeature
 * creates, registers and removes both.
 */
#include "render/features/taa/TAAFeature.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Time.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(TAAPassSetting) {
    type.Field("quality", &TAAPassSetting::quality)
        .Field("spread", &TAAPassSetting::spread)
        .Field("feedback", &TAAPassSetting::feedback)
        .Field("rtSize", &TAAPassSetting::rtSize);
}

ENGINE_DESCRIBE(TemporalAntiAliasing) {
    type.Field("quality", &TemporalAntiAliasing::quality)
        .Field("spread", &TemporalAntiAliasing::spread)
        .Field("feedback", &TemporalAntiAliasing::feedback);
}

// Other cameras get null, so they are not shifted and can't mix their pictures into the history,
// which holds a single view.
static const TAAPassSetting* FindSetting(const PipelineContext& pipelineContext) {
    return pipelineContext.camera == Cameras::GetMainCamera() ? pipelineContext.srpFeaturesSettings->GetCom<TAAPassSetting>() : nullptr;
}

// Shifting the view.

ENGINE_DESCRIBE(CameraSettingPass) {}

void CameraSettingPass::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    const TAAPassSetting* setting = FindSetting(pipelineContext);
    if (step == ProcessStep::CameraRenderBegin && setting && setting->active)
        Begin(*pipelineContext.camera, std::clamp(setting->spread, 0.0f, 20.0f));
    // End doesn't ask for the setting, so the shift is undone even if it was switched off during
    // the frame.
    if (step == ProcessStep::CamerRenderEnd) End();
}

void CameraSettingPass::Begin(Camera& camera, float spread) {
    const Matrix4x4 projection = camera.GetProjectionMatrix();
    // A camera that is still shifted is left alone, or the shift would be taken for its own
    // projection. A matrix with a NaN in it is unequal to itself, which the second test uses.
    if (shifted || !(projection == projection)) return; // where a script has set 0 / 0, it would stay
    // Resetting shows whether the projection was the camera's computed one. If the two differ, a
    // script had set it, so it is put back and remembered for End, as a reset there would lose it.
    camera.ResetProjectionMatrix();
    if (camera.GetProjectionMatrix() == projection)
        ownProjection.reset();
    else
        camera.SetProjectionMatrix(*(ownProjection = projection));
    // The offset is in pixels and is stored as a share of the screen: 0.25 pixels at a width of
    // 1000 becomes 0.00025. The two exchanges below hand out the matrices of the last shifted
    // frame and keep the present ones, both without the shift.
    const Vector2 offset = Taa::Utils::GenerateRandomOffset() * spread;
    *taaData = {{offset.x / static_cast<float>(Cameras::GetCameraWidth()), offset.y / static_cast<float>(Cameras::GetCamerHeight())},
                Taa::Utils::GetJitteredProjectionMatrix(camera, offset),
                std::exchange(previewProj, projection),
                std::exchange(previewView, camera.GetWorldToCameraMatrix())};
    camera.SetProjectionMatrix(taaData->projOverride);
    shifted = &camera;
}

void CameraSettingPass::End() {
    if (!shifted) return;
    if (ownProjection)
        shifted->SetProjectionMatrix(*ownProjection);
    else
        shifted->ResetProjectionMatrix();
    shifted = nullptr;
}

// Blending the pictures.

namespace Taa {

// The digits of a number, mirrored behind the point.
static float Mirror(int number, int base) {
    // For 6 in base 2, the digits 110 become 0.011, which is 0.25 + 0.125 = 0.375.
    float value = 0;
    for (float digit = 1; number; number /= base) value += static_cast<float>(number % base) * (digit /= static_cast<float>(base));
    return value;
}

Vector2 Utils::GenerateRandomOffset() {
    constexpr int count = 8;
    static int index = 0;
    // Runs from 1 to 8 and starts over. 0 is left out, as it would give the corner (-0.5, -0.5).
    // The first offset is (0, -0.167), and all of them lie within half a pixel of the centre.
    index = index % count + 1;
    return {Mirror(index, 2) - 0.5f, Mirror(index, 3) - 0.5f};
}

Matrix4x4 Utils::GetJitteredProjectionMatrix(const Camera& camera, const Vector2& offset) {
    // The screen is 2 units wide after projection, from -1 to 1, so a pixel is 2 / width: 0.25
    // pixels at 1000 make 0.0005. Multiplying from the left applies the shift after the
    // projection, so it is equal at every depth.
    const float x = 2 * offset.x / static_cast<float>(Cameras::GetCameraWidth()),
                y = 2 * offset.y / static_cast<float>(Cameras::GetCamerHeight());
    return Matrix4x4::Translate({-x, -y, 0}) * camera.GetProjectionMatrix();
}

ENGINE_DESCRIBE(TAAPass) {}

TAAPass::TAAPass(std::shared_ptr<const TAAData> taaData)
    : taaData(std::move(taaData)), material(New<Material>(*Shader::Find("Shaders/TAA.shader"))) {}

void TAAPass::Clear() {
    // Each entry is emptied as its texture is released, so a second call does nothing.
    for (Ref<RenderTexture>& texture : historyBuffer)
        if (texture) RenderTexture::ReleaseTemporary(std::exchange(texture, nullptr).Get());
}

// Makes both history textures match the descriptor and tells whether the past can be used. That
// takes an unchanged descriptor and a last call in the frame just before: after frame 10, frame 12
// gets false.
bool TAAPass::Fit(const RenderTextureDescriptor& descriptor) {
    const int now = Time::GetFrameCount();
    const bool isNext = std::exchange(lastFrame, now) == now - 1;
    if (historyBuffer[0] && historyBuffer[0]->GetDescriptor() == descriptor) return isNext;
    Clear();
    for (Ref<RenderTexture>& texture : historyBuffer) {
        texture = RenderTexture::GetTemporary(descriptor);
        // Clamping keeps reads beyond the edge from coming back in at the opposite side.
        texture->wrapMode = TextureWrapMode::Clamp;
        texture->filterMode = FilterMode::Bilinear;
    }
    return false;
}

void TAAPass::Execute(ProcessStep step, PipelineContext&) {
    if (step == ProcessStep::PipelineDispose) Clear();
}

void TAAPass::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    const TAAPassSetting* setting = FindSetting(pipelineContext);
    if (!setting) return;
    const bool hasPast = Fit(RenderTextures::GetHDRColorRtDescriptor(pipelineContext, setting->rtSize, false));
    // Now entry 0 holds the last result, to be read, and entry 1 the older one, to be overwritten;
    // a texture can't be both at once.
    std::swap(historyBuffer[0], historyBuffer[1]);
    material->SetMatrix("_I_V_Current_jittered", pipelineContext.camera->GetWorldToCameraMatrix().Inverse());
    material->SetMatrix("_I_P_Current_jittered", taaData->projOverride.Inverse());
    // The view is applied first and the projection second. Together with the inverses above, this
    // leads from a pixel to its place in the world and on to where it was in the previous picture.
    material->SetMatrix("_PrevViewProjM_TAA", taaData->porjPreview * taaData->viewPreview);
    // Without a usable past the feedback is sent as 0, because new or outdated textures hold
    // nothing that fits this frame.
    material->SetVector("_TAA_Params",
                        {taaData->sampleOffset.x, taaData->sampleOffset.y, hasPast ? Maths::Clamp01(setting->feedback) : 0, 0});
    material->SetTexture("_TAA_Pretexture", historyBuffer[0].Get());
    static constexpr const char* keywords[] = {"_HIGH_TAA", "_MIDDLE_TAA", "_LOW_TAA"};
    // Turns one keyword on and the other two off: quality 0 is high, 2 is low. Any other value
    // turns all three off.
    for (int i = 0; i < 3; ++i) material->SetKeyword(keywords[i], i == setting->quality);
    const Target next = Target::Of(*historyBuffer[1]);
    passes.Name("TAA Pass");
    // The blend is written into the history, where the next frame finds it, and the second draw
    // takes it from there to the picture.
    passes.Draw({.material = material.Get(), .pass = 0, .target = next});
    passes.Draw({.source = next});
}

} // namespace Taa

ENGINE_DESCRIBE(TAAFeature) {}

void TAAFeature::OnEnable() {
    sceneObject->name = "TAA";
    cameraSettingPass = New<CameraSettingPass>();
    // Needs cameraSettingPass to exist already, since it takes over that pass's shared data.
    taaPass = New<Taa::TAAPass>(cameraSettingPass->taaData);
    Features::Instance().AddFeature(*cameraSettingPass, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques);
    Features::Instance().AddFeature(*taaPass, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing);
}

void TAAFeature::OnDisable() {
    Features::Instance().RemoveFeature(*cameraSettingPass);
    Features::Instance().RemoveFeature(*taaPass);
    // The history textures go back to the pool here, before the last step drops the pass that
    // holds them.
    taaPass->Clear();
    cameraSettingPass = nullptr;
    taaPass = nullptr;
}

} // namespace SrpEngine
