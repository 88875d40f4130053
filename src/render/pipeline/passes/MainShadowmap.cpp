/*
 * Draws the main light's shadow casters into one texture with up to four square tiles, and tells
 * shaders how to look up a world position in it. For a suitable camera Execute runs FindCascades,
 * DrawCascades and SetReceiverValues in this order, since each uses the cascades or sizes that the
 * first one stores. If there is nothing to draw, the shadow keywords are switched off instead.
 * With screen shadows the keywords for direct lookup stay off until ResolveScreenSpaceShadow has
 * darkened the picture, so it has to run later for the same camera.
 */
#include "render/pipeline/passes/MainShadowmap.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/passes/ShadowUtils.h"
#include "render/pipeline/settings/PipelineShadowSetting.h"
#include "render/pipeline/targets/PicturePasses.h"

#include <algorithm>

namespace SrpEngine {

namespace {

const PropertyName shadowmap("_MainLightShadowmapTexture"), onThings(ShaderKeywordStrings::MainLightShadows),
    onScreen(ShaderKeywordStrings::MainLightShadowScreen), hasCascades(ShaderKeywordStrings::MainLightShadowCascades),
    isSmooth(ShaderKeywordStrings::SoftShadows);

void SwitchOff() {
    for (const PropertyName keyword : {onThings, onScreen, hasCascades, isSmooth}) Shader::Globals().DisableKeyword(keyword);
}

// The index must not be negative: the cast would turn -1 into a huge one. FindCascades tests this
// before the first use, and the other callers run only after it succeeded.
const VisibleLight& MainLight(const PipelineContext& pipelineContext) {
    return pipelineContext.cullingResults.GetVisibleLights()[static_cast<size_t>(pipelineContext.mainLightIndex)];
}

// Whether shadows darken the finished picture. That is only done for the main camera.
bool IsOnScreen(const PipelineContext& pipelineContext) {
    const PipelineShadowSetting& setting = *pipelineContext.shadowSetting;
    return setting.useScreenShadow && setting.screenShadowShader && pipelineContext.IsMainCamera();
}

// The light from all sides on a surface that faces the sun, as a share of the sun's light.
Vector4 OtherLight(const VisibleLight& sun) {
    const Vector3 n = -sun.light->transform->GetForward();
    const std::array linear = {n.x, n.y, n.z, 1.0f}, square = {n.x * n.y, n.y * n.z, n.z * n.z, n.z * n.x};
    // Spherical harmonics in the usual shader layout: four linear and constant factors per channel
    // from 0, four quadratic ones per channel from 12, and one last factor per channel from 24.
    // Green, channel 1, thus reads 4 to 7, 16 to 19 and 25.
    float packed[28];
    RenderSettings::Active().GetAmbientLight().Pack(packed);
    const auto share = [&](size_t channel, float fromSun) {
        float light = packed[24 + channel] * (n.x * n.x - n.y * n.y);
        for (size_t i = 0; i < 4; ++i) light += packed[4 * channel + i] * linear[i] + packed[12 + 4 * channel + i] * square[i];
        // Both floors keep the share above zero and finite. A black sun with an ambient light of
        // 0.5 gives 0.5 / 0.001 = 500 and no division by zero.
        return std::max(light, 0.001f) / std::max(fromSun, 0.001f);
    };
    return {share(0, sun.finalColor.r), share(1, sun.finalColor.g), share(2, sun.finalColor.b), 0};
}

} // namespace

AttributeFlag MainShadowmap::GetAttributeFlag(PipelineContext& pipelineContext) {
    // Darkening the finished picture needs the depth map to find where each pixel lies, and an
    // intermediate picture to work on.
    const bool needsDepth = pipelineContext.shadowSetting->isSupportShadow && IsOnScreen(pipelineContext);
    return needsDepth ? AttributeFlag::Intermediate | AttributeFlag::DepthMap : AttributeFlag::None;
}

// Screens on top keep the shadows of the camera before them.
void MainShadowmap::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    // Reset for each camera, so that ResolveScreenSpaceShadow does nothing for one that got no
    // cascades of its own.
    if (step == ProcessStep::CameraRenderBegin) isOnScreen = false;
    if (step == ProcessStep::MonitorRenderEnd) SwitchOff();
    if (step != ProcessStep::CamerRender || !(pipelineContext.IsMainCamera() || pipelineContext.IsUISceneCamera())) return;
    if (!FindCascades(pipelineContext)) return SwitchOff();
    DrawCascades(pipelineContext);
    // Must come before SetReceiverValues, which picks the keywords by this flag.
    isOnScreen = IsOnScreen(pipelineContext);
    SetReceiverValues(pipelineContext);
}

bool MainShadowmap::FindCascades(PipelineContext& pipelineContext) {
    const PipelineShadowSetting& setting = *pipelineContext.shadowSetting;
    if (!setting.isSupportShadow || pipelineContext.cameraRenderIndex > 0 || pipelineContext.mainLightIndex < 0) return false;
    const CullingResults& results = pipelineContext.cullingResults;
    const int main = pipelineContext.mainLightIndex;
    Light& light = *MainLight(pipelineContext).light;
    // The light takes over the mask even if the next test finds no shadows to draw.
    light.renderingLayerMask = static_cast<uint32_t>(setting.renderingLayerMask);
    Bounds casters;
    if (light.shadows == LightShadows::None || !results.GetShadowCasterBounds(main, casters)) return false;

    const int size = setting.GetShadowMapRTSize();
    cascadeCount = setting.GetCascadesCount();
    // Two cascades need one row only, so the texture is half as high. With a size of 2048 they are
    // two tiles of 1024 in 2048 x 1024; three or four fill rows of two in 2048 x 2048, where
    // cascade 3 starts at (1024, 1024). A single cascade takes the whole texture.
    width = size, height = cascadeCount == 2 ? size / 2 : size;
    const int side = cascadeCount == 1 ? size : size / 2; // in rows of two
    // The settings are percentages: 25 becomes 0.25.
    const Vector3 ends = Vector3{setting.csSplit1, setting.csSplit2, setting.csSplit3} * 0.01f;
    for (int i = 0; i < cascadeCount; ++i) {
        Cascade& cascade = cascades[static_cast<size_t>(i)];
        cascade.area = {static_cast<float>(i % 2 * side), static_cast<float>(i / 2 * side), static_cast<float>(side),
                        static_cast<float>(side)};
        cascade.hasCasters = results.ComputeDirectionalShadowMatrices(main, i, cascadeCount, ends, side, light.shadowNearPlane,
                                                                      cascade.view, cascade.projection, cascade.split);
    }
    // One cascade with casters is enough. Entries past cascadeCount may be left from an earlier
    // setting and must not count.
    return std::ranges::any_of(std::span(cascades).first(static_cast<size_t>(cascadeCount)), &Cascade::hasCasters);
}

void MainShadowmap::DrawCascades(PipelineContext& pipelineContext) const {
    constexpr int depthBits = 16;
    constexpr float border = 4; // stays lit, so that nothing of the next cascade shows at the edges
    const PipelineShadowSetting& setting = *pipelineContext.shadowSetting;
    pipelineContext.Record("Shadowmap", [&](CommandBuffer& buffer) {
        // The texture has to outlive this method, because receivers sample it while the rest of
        // the frame is drawn.
        buffer.GetTemporary(shadowmap,
                            {.width = width, .height = height, .colorFormat = RenderTextureFormat::Shadowmap, .depthBufferBits = depthBits},
                            FilterMode::Bilinear, TextureLife::Frame);
    });
    const FilteringSettings filtering =
        RenderPipelineUtil::CreateFilteringSettings(pipelineContext, {0, RenderQueue::last}, setting.renderingLayerMask);
    RenderTarget& targets = RenderTarget::Instance();
    targets.PushColorRt(pipelineContext, Target::Named(shadowmap.id), RenderBufferAction::ColorLoadStoreClearAll);
    for (int i = 0; i < cascadeCount; ++i) {
        const auto& [view, projection, split, area, hasCasters] = cascades[static_cast<size_t>(i)];
        // The tile of an empty cascade just stays cleared, and SetReceiverValues leaves its matrix
        // at zero.
        if (!hasCasters) continue;
        // An orthographic projection spans 2 / m00 world units, so this is the width of one shadow
        // texel in the world. With m00 = 0.1 and a tile of 1024 it is 20 / 1024, about 0.02. The
        // bias grows with it, as coarser cascades need a larger one.
        const float texel = 2 / projection(0, 0) / area.width;
        pipelineContext.Record("Render Main Shadowmap", [&](CommandBuffer& buffer) {
            // The bias is negative because the casters are moved along the direction towards the
            // light, which is what the shader receives, and have to go the other way.
            ShadowUtils::SetupShadowCasterConstantBuffer(buffer, MainLight(pipelineContext),
                                                         {-setting.shadowDepthBias * texel, -setting.shadowNormalBias * texel, 0, 0});
            buffer.SetViewport(area);
            buffer.SetScissor({area.x + border, area.y + border, area.width - 2 * border, area.height - 2 * border});
            buffer.SetViewProjection(view, projection);
        });
        pipelineContext.context->DrawShadows({pipelineContext.cullingResults, pipelineContext.mainLightIndex, split, filtering});
    }
    targets.Pop(pipelineContext);
    // The cascades replaced the view and projection, so the camera's own must be set again before
    // anything else is drawn.
    pipelineContext.context->SetupCameraProperties(*pipelineContext.camera);
}

void MainShadowmap::SetReceiverValues(const PipelineContext& pipelineContext) const {
    static const PropertyName matrices("_MainLightWorldToShadow"), params("_MainLightShadowParams"), viewForward("_MainLightShadowView"),
        size("_MainLightShadowmapSize"), radii("_CascadeShadowSplitSphereRadii");
    static const std::array<PropertyName, 4> spheres = {"_CascadeShadowSplitSpheres0", "_CascadeShadowSplitSpheres1",
                                                        "_CascadeShadowSplitSpheres2", "_CascadeShadowSplitSpheres3"};
    // For authors' shaders that soften shadows themselves.
    static const std::array<PropertyName, 4> taps = {"_MainLightShadowOffset0", "_MainLightShadowOffset1", "_MainLightShadowOffset2",
                                                     "_MainLightShadowOffset3"};
    auto& globals = Shader::Globals();
    std::array<Matrix4x4, 5> toShadow; // all 0: lit. So is what lies in no cascade
    toShadow.fill(Matrix4x4::zero);
    std::array<float, 4> squares = {};
    const float w = static_cast<float>(width), h = static_cast<float>(height);
    for (size_t i = 0; i < static_cast<size_t>(cascadeCount); ++i) {
        const auto& [view, projection, split, area, hasCasters] = cascades[i];
        // The shadow transform yields 0 to 1 for a whole cascade; scale and offset then squeeze
        // this into its tile. For cascade 1 of four, x is halved and moved by 0.5, so it runs from
        // 0.5 to 1, while y runs from 0 to 0.5.
        if (hasCasters)
            toShadow[i] = Matrix4x4::Translate({area.x / w, area.y / h, 0}) * Matrix4x4::Scale({area.width / w, area.height / h, 1}) *
                          ShadowUtils::GetShadowTransform(projection, view);
        globals.SetVector(spheres[i], {split.center.x, split.center.y, split.center.z, split.radius});
        // Unused cascades keep a squared radius of 0, although their spheres are not written again
        // and may hold older values.
        squares[i] = split.radius * split.radius;
    }
    const Light& light = *MainLight(pipelineContext).light;
    globals.SetMatrixArray(matrices, toShadow);
    const Vector3 forward = pipelineContext.camera->transform->GetForward();
    globals.SetVector(params, {light.shadowStrength, 0, 0, 0});
    globals.SetVector(viewForward, {forward.x, forward.y, forward.z, 0});
    globals.SetVector(radii, {squares[0], squares[1], squares[2], squares[3]});
    globals.SetVector(size, {1 / w, 1 / h, w, h});
    // Half a texel to each side: the low bit of i picks left or right, the next bit the row. At a
    // width of 2048 the step is 0.5 / 2048, about 0.00024.
    for (size_t i = 0; i < 4; ++i) globals.SetVector(taps[i], {(i % 2 ? 0.5f : -0.5f) / w, (i / 2 ? 0.5f : -0.5f) / h, 0, 0});
    // Exactly one of these two is on, or solid things would be darkened twice, once when drawn and
    // once on the screen.
    globals.SetKeyword(onThings, !isOnScreen);
    globals.SetKeyword(onScreen, isOnScreen);
    globals.SetKeyword(hasCascades, cascadeCount > 1);
    const PipelineShadowSetting& setting = *pipelineContext.shadowSetting;
    // The Soften pass blurs the mask afterwards, so the lookup itself can stay hard in that case.
    const bool isSoftenedLater = isOnScreen && setting.useScreenSoftShadow;
    globals.SetKeyword(isSmooth, setting.isSupportSoftShadow && light.shadows == LightShadows::Soft && !isSoftenedLater);
}

void MainShadowmap::ResolveScreenSpaceShadow(PipelineContext& pipelineContext) const {
    if (!isOnScreen) return;
    static const PropertyName intensity("_ScreenShadowIntensity"), color("_ScreenShadowColor"), otherLight("_ScreenShadowOtherLight"),
        usesMask("_SCREEN_SOFT_SHADOW");
    const PipelineShadowSetting& setting = *pipelineContext.shadowSetting;
    Shader::Globals().SetFloat(intensity, setting.screenShadowIntensity);
    Shader::Globals().SetColor(color, setting.screenShadowColor);
    // MainLight can be used here because isOnScreen is set only after FindCascades accepted the
    // light index.
    Shader::Globals().SetVector(otherLight, OtherLight(MainLight(pipelineContext)));
    Material* material = pipelineContext.TryGetSharedMaterial(setting.screenShadowShader);
    material->SetKeyword(usesMask, setting.useScreenSoftShadow);
    PicturePasses::Draw(pipelineContext, "ResolveScreenSpaceShadow", [&](EffectPasses& passes) {
        enum Passes { Darken, Mask, Soften };
        // The soft way works at a quarter of each side, 480 x 270 for a picture of 1920 x 1080.
        // Mask writes the hard shadows, Soften blurs them into a second texture, and Darken comes
        // last because the keyword set above makes it use that mask.
        if (setting.useScreenSoftShadow) {
            const RenderTextureDescriptor quarter{
                .width = Cameras::GetCameraWidth() / 4, .height = Cameras::GetCamerHeight() / 4, .colorFormat = RenderTextureFormat::R8};
            const Target hard = passes.Texture("_SoftShadowMaskSrcTex", quarter), soft = passes.Texture("_SoftShadowMaskTex", quarter);
            passes.Draw({.material = material, .pass = Mask, .source = Target::None(), .target = hard});
            passes.Draw({.material = material, .pass = Soften, .source = hard, .target = soft});
        }
        passes.Draw({.material = material, .pass = Darken, .source = Target::None()});
    });
    Shader::Globals().EnableKeyword(onThings); // for all that is drawn later
    // SetReceiverValues held this keyword back for the soft mask; from here on shaders look up the
    // shadow themselves.
    if (setting.useScreenSoftShadow) Shader::Globals().EnableKeyword(isSmooth);
}

} // namespace SrpEngine
