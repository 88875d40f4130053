/*
 * Checks how settings are brought into range and looked up, and what they make of a frame. The
 * plain tests call an object directly; those on the fixture mostly draw a frame and compare
 * pixels, shader globals or the context, which InFrame lends to a callback while the main camera
 * is drawn. RenderBufferAction::isEnableOptimize and Device::showsDiscarded are static, so the
 * tests that turn them on turn them off again before they end.
 */
#include "support/pictures/PipelineTest.h"

#include "builder/Build.h"
#include "core/SRPEngine.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/GraphicsInfo.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "render/features/FeaturesQuality.h"
#include "render/features/QxFeaturesSettings.h"
#include "render/pipeline/DynamicResoluction.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/cameras/RendererVisibles.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/settings/SRPFeaturesSettings.h"
#include "render/pipeline/targets/PicturePasses.h"
#include "render/pipeline/targets/RenderBufferAction.h"
#include "render/pipeline/targets/RenderTextures.h"
#include "support/TemporaryFolder.h"

#include <algorithm>

namespace SrpEngine {

// Before anybody asks: only the switch of the settings decides in these tests.
static const bool isTold = GraphicsInfo::hasLoadStoreActions = true;

struct SettingsTest : PipelineTest {
    // What a feature sees of the frame.
    void InFrame(std::function<void(PipelineContext&)> look) {
        std::vector<std::string> log;
        const Ref<Listener> listener = New<Listener>("look", log);
        listener->act = [&](PassEvent, PipelineContext& context) { look(context); };
        Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents,
                                        {.ignoreQualityCheck = true});
        Frame::Run();
        // The checks stand inside the callback, so without this count a frame that skipped the
        // listener would pass unnoticed.
        EXPECT_EQ(log.size(), 1u);
    }
};

TEST(PipelineShadowSetting, CascadesEndInOrder) {
    using enum ShadowCascadesOption;
    struct Case {
        ShadowCascadesOption cascades;
        std::array<float, 3> authored, kept;
    };
    // The first split stays 0.1 below the second, 4 - 0.1 = 3.9, the third ends at 50, and a first
    // split of 0 is raised to 0.01. Splits that the chosen number of cascades doesn't use become
    // 0, and without cascades the first is 1.
    for (const auto& [cascades, authored, kept] :
         {Case{FourCascades, {5, 4, 60}, {3.9f, 4, 50}}, Case{FourCascades, {3.35f, 10, 23.35f}, {3.35f, 10, 23.35f}},
          Case{TwoCascades, {0, 10, 20}, {0.01f, 0, 0}}, Case{NoCascades, {5, 10, 20}, {1, 0, 0}}}) {
        PipelineShadowSetting setting;
        setting.shadowCascades = cascades;
        setting.csSplit1 = authored[0], setting.csSplit2 = authored[1], setting.csSplit3 = authored[2];
        setting.Update();
        EXPECT_EQ((std::array{setting.csSplit1, setting.csSplit2, setting.csSplit3}), kept);
    }
}

TEST(ClusterSetting, EarlyDepthLeavesOutAtLeastWhatCullingDoes) {
    const auto setting = ScriptableObject::CreateInstance<ClusterSetting>();
    setting->cullingSize = {.useSizeCulling = true, .sizeSetting = {100, 30, 500, 40}};
    setting->earlyZ.useSizeCulling = true;
    // The sizes are brought into line here, so the fields must be set before. The far size becomes
    // 50, above the 40 of culling; the other three equal culling's.
    setting->MarkDirty();
    const SizeSetting& early = setting->earlyZ.sizeSetting;
    EXPECT_EQ((std::array{early.nearDistance, early.nearSize, early.farDistance, early.farSize}),
              (std::array{100.0f, 30.0f, 500.0f, 50.0f}));
}

TEST(PipelineSettings, ContentMayStateWhatNobodyReads) {
    const TemporaryFolder folder;
    FileWriter::Write(folder / "project.json", R"({ "company": "Us", "product": "Test", "version": "1", "roots": ["assets"] })");
    // The keys are data and keep their spelling, hightFog and colorRtForamt included. The build
    // must take them without a mistake.
    FileWriter::Write(folder / "assets/Pipeline.asset", R"({ "VukRenderPipelineAsset": {
        "userResources": { "BasePipelineResources": {} },
        "builtinResources": { "PipelineResources": { "renderingLayerMaskNames": ["Default", "Reflection"] } },
        "srpFeaturesSetting": { "SrpFeaturesProfile": { "components": [{ "SrpFeaturesComponent": { "displayName": "Fog" } }] } },
        "featuresSetting": { "SRPFeaturesSettings": { "hightFog": { "enable": true, "featureName": "HightFog" } } },
        "modulesSetting": { "ModulesSetting": { "desc": "ours", "assetMaskNames": ["UI"] } },
        "optimizeSetting": { "PipelineOptimizeSetting": { "desc": "ours" } },
        "gpuDrivenFlag": "GenDepthMap",
        "depthmap": "DelayBlit",
        "renderFeatures": [{ "ScriptableRenderFeature": { "isExecuteInEditMode": true, "colorRtForamt": "RGB565" } }]
    } })");
    Builder::Build build({.project = folder.path, .out = folder / "out"});
    EXPECT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
}

TEST_F(SettingsTest, FeaturesHaveSettingsByName) {
    const auto settings = ScriptableObject::CreateInstance<SRPFeaturesSettings>();
    settings->Enable();
    EXPECT_FALSE(settings->IsQualityEnable("LensFare"));
    settings->lensFare.enable = true;
    EXPECT_TRUE(settings->IsQualityEnable("LensFare"));
    // The name differs from the field's, and the address shows that the setting itself is handed
    // out rather than a copy.
    EXPECT_EQ(settings->GetFeatureSetting("SRSceneReflection"), &settings->sceneReflection);
    // An unknown name counts as switched off and raises nothing.
    EXPECT_FALSE(settings->IsQualityEnable("Nothing"));
}

TEST(QxFeaturesSettings, EachFeatureHasItsOwnSwitch) {
    const auto settings = ScriptableObject::CreateInstance<Client::QxFeaturesSettings>();
    const std::pair<const char*, BaseFeatureSetting*> switches[] = {
        {"HightFog", &settings->hightFog},
        {"SceneShadowProjector", &settings->sceneShadowProjector},
        {"UiShadowProjector", &settings->uiShadowProjector},
        {"LensFare", &settings->lensFare},
        {"WaterReflection", &settings->waterReflection},
        {"VolumeLight", &settings->volumeLight},
        {"SceneReflection", &settings->sceneReflection},
        {"UiReflection", &settings->uiReflection},
        {"RadialBlur", &settings->radialBlurSetting},
        {"SceneDistort", &settings->sceneDistortSetting},
        {"DepthMap", &settings->depthMapSetting},
        {"Fxaa", &settings->fxaaSetting},
    };
    for (const auto& [name, setting] : switches) {
        // Earlier switches stay on while the loop goes on, so a name that led to one of them would
        // already be enabled here.
        EXPECT_FALSE(settings->IsQualityEnable(name)) << name;
        setting->enable = true;
        EXPECT_TRUE(settings->IsQualityEnable(name)) << name;
    }
}

TEST(FeaturesQuality, TheTableInForceAnswers) {
    using Client::FeaturesQuality;
    // 3 is the answer while no table is active, and also for a name that the active table lacks.
    EXPECT_EQ(FeaturesQuality::GetLevel("Fur"), 3);
    const auto table = ScriptableObject::CreateInstance<FeaturesQuality>();
    // Of two entries with the same name the first one counts.
    table->list = {{"Fur", 1}, {"Fur", 2}};
    table->Active();
    EXPECT_EQ(FeaturesQuality::GetLevel("Fur"), 1);
    EXPECT_EQ(FeaturesQuality::GetLevel("Grass"), 3);
    // Ending the active table brings the default back, so the lookup must not hold on to a table
    // that is gone.
    Objects::End(*table);
    EXPECT_EQ(FeaturesQuality::GetLevel("Fur"), 3);
}

TEST_F(SettingsTest, BuffersAreLoadedAndStoredAsNeeded) {
    using Action = RenderBufferAction;
    using enum RenderBufferActionType;
    // What gets cleared needn't be loaded, so the clear turns the load into NoLoad.
    EXPECT_EQ(Action::ColorOnlyLoadClearAll.GetActionType(), NoLoad_NoStore);
    Action cleared = Action::ColorLoadStore;
    cleared.AddClear(ClearFlag::Color, Color::red);
    EXPECT_EQ(cleared.GetActionType(), NoLoad_Store);

    // Switched off, even a memoryless depth is loaded and stored, and the name of the command
    // tells nothing of the actions.
    Action::isEnableOptimize = false;
    EXPECT_EQ(Action::DepthMemoryless.GetLoadAction(), LoadAction::Load);
    EXPECT_EQ(Action::DepthMemoryless.GetStoreAction(), StoreAction::Store);
    EXPECT_EQ(Action::GetCmdName(Action::ColorOnlyStore, Action::DepthLoadStore), "SetRenderTarget");
    Action::isEnableOptimize = true;
    EXPECT_EQ(Action::DepthMemoryless.GetLoadAction(), LoadAction::DontCare);
    EXPECT_EQ(Action::DepthMemoryless.GetStoreAction(), StoreAction::DontCare);
    EXPECT_EQ(Action::GetCmdName(Action::ColorLoadStore, Action::DepthOnlyStore), "SetRenderTarget(Load_Store, NoLoad_Store)");
    EXPECT_EQ(Action::GetCmdName(Action::ColorOnlyStore, Action::DepthLoadStore), "SetRenderTarget(NoLoad_Store, Load_Store)");
    Action::isEnableOptimize = false;
}

// Whatever is not loaded or stored would show in magenta. Without its depth the cube would not hide the red plate.
TEST_F(SettingsTest, NothingIsReadThatWasNotKept) {
    MakeSun({0, 0, 1});
    MakeThing(PrimitiveType::Cube, {}, Color::white);
    MakePlate(0, {0, 0, -1}, {0.5f, 0.5f, 0.1f}, {1, 1, 1, 0.5f});
    MakePlate(0, {0, 0, 1}, {0.5f, 0.5f, 0.1f}, Color::red);
    MakeCameraFor("MainCamera", 0, {0, 0, -3}, {}).clearFlags = CameraClearFlags::SolidColor;
    MakeCameraFor("UICamera", 5, {}, {0, 0, 1});
    asset->optimizeSetting->useRenderBuffAction = true;
    Device::showsDiscarded = true;
    LetRun(Listener::StaticType());
    std::vector<std::string> log;
    const Ref<Listener> between = New<Listener>("between", log);
    const Ref<RenderTexture> own = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16});
    // Breaks into the camera's drawing after the opaques: the picture is copied if it is in a
    // texture, then another target is pushed and popped. Colour and depth must outlast both for
    // the transparents that follow.
    between->act = [&](PassEvent, PipelineContext& context) {
        RenderTarget& targets = RenderTarget::Instance();
        if (targets.GetIntermediateColorRT())
            PicturePasses::Draw(context, "Copy", [](EffectPasses& passes) {
                for (int i = 0; i < 2; ++i) passes.Draw({}); // to the other texture and back
            });
        targets.PushColorRt(context, Target::Of(*own), RenderBufferAction::ColorOnlyStoreClearAll);
        targets.Pop(context);
    };
    Features::Instance().AddFeature(*between, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques);
    // Three cases: full size, a smaller picture, and transparents that are smaller still than the
    // opaques.
    for (const auto& [size, transparentSize] : {std::pair{RtDimensionSize::Full, RtDimensionSize::Full},
                                                {RtDimensionSize::Percent80, RtDimensionSize::Percent80},
                                                {RtDimensionSize::Percent80, RtDimensionSize::Percent50}}) {
        asset->quality.mainCameraResolution = size;
        asset->quality.mainCameraTransparentResolution = transparentSize;
        Frame::Run();
        EXPECT_EQ(ScreenPixel(2, 2), (Color32{0, 0, 0, 255}));
        const Color32 middle = ScreenPixel(32, 32);
        EXPECT_GT(middle.g, 150);
        // The red plate or magenta would raise red above green, while white and its shades keep
        // them equal.
        EXPECT_EQ(middle.r, middle.g);
    }
    Device::showsDiscarded = false;
}

TEST_F(SettingsTest, QualityLimitsWhatIsDrawn) {
    using enum RenderingLayerMask;
    PipelineContext context(*asset);
    context.AssemblySetting();
    const auto mask = [&](RenderingLayerMask wanted) {
        return static_cast<RenderingLayerMask>(
            RenderPipelineUtil::CreateFilteringSettings(context, opaqueQueues, wanted).renderingLayerMask);
    };
    // Asking for Default also brings the DefaultLimitIn layers, of which the one for PQ drops out
    // at Good. Reflection and DefaultMidLod come back as they were given.
    EXPECT_EQ(mask(Default), Default | DefaultLimitInPQ | DefaultLimitInGQ | DefaultLimitInNQ);
    EXPECT_EQ(mask(Reflection), Reflection);
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    EXPECT_EQ(mask(Default), Default | DefaultLimitInGQ | DefaultLimitInNQ);
    asset->quality.qualityLevel = SRPQualityLevel::Low;
    EXPECT_EQ(mask(DefaultMidLod), DefaultMidLod);
    context.cameraTag = CameraTag::UICamera;
    // The quality is still Low, yet the UI camera gets the full set, so the limit isn't for it.
    EXPECT_EQ(mask(Default), Default | DefaultLimitInPQ | DefaultLimitInGQ | DefaultLimitInNQ);
}

TEST_F(SettingsTest, CamerasAreKnownByTheirRole) {
    Camera& main = MakeCameraFor("MainCamera", 0, {1, 2, 3}, {1, 2, 4});
    Camera& ui = MakeCameraFor("UICamera", 5, {7, 0, 0}, {7, 0, 1});
    asset->quality.mainCameraResolution = RtDimensionSize::Percent50;
    // With false the position isn't used: in the frame the culling position is the camera's own.
    Cameras::SetCameraCullingPosition({9, 9, 9}, false);
    InFrame([&](PipelineContext&) {
        EXPECT_EQ(Cameras::GetCurrentCamera(), &main);
        EXPECT_EQ(Cameras::GetCameraWidth(), 32);
        EXPECT_EQ(Cameras::GetCameraCullingPosition(), (Vector3{1, 2, 3}));
        EXPECT_TRUE(GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), {{1, 2, 10}, {1, 1, 1}}));
        EXPECT_FALSE(GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), {{1, 2, -10}, {1, 1, 1}}));
        // The camera stands at z = 3, so in the world its far end would be 3 further; the bounds
        // are measured from the camera.
        EXPECT_NEAR(Cameras::GetFrustumBounds().GetMax().z, main.farClipPlane, 0.1f);
    });
    EXPECT_EQ(Cameras::GetUICamera(), &ui);
    EXPECT_EQ(Cameras::GetCameraWidth(), 64); // of the last one
    EXPECT_EQ(Cameras::GetMainCameraWidth(), 32);
    Cameras::SetCameraCullingPosition({9, 9, 9}, true);
    EXPECT_EQ(Cameras::GetCameraCullingPosition(main), (Vector3{9, 9, 9}));
    Cameras::SetCameraCullingPosition({}, false);

    static int told = 0;
    // A plain function pointer can capture nothing, hence the static counter, and the same pointer
    // serves to take the handler off again. The prefix is spelled as the engine writes it.
    const auto note = +[](const std::string& text, const std::string&, LogType) { told += text.starts_with("[Camers]"); };
    Debug::messageReceived += note;
    // Two main cameras at once are worth a message, but one for the three frames, not one each.
    ui.sceneObject->tag = "MainCamera";
    for (int i = 0; i < 3; ++i) Frame::Run();
    Debug::messageReceived -= note;
    EXPECT_EQ(told, 1) << "the log doesn't fill with it";

    ui.sceneObject->tag = main.sceneObject->tag = "";
    // Without a tagged camera the answer is null and not the camera of the last frame.
    Frame::Run();
    EXPECT_EQ(Cameras::GetMainCamera(), nullptr);
}

TEST_F(SettingsTest, ShadersAreToldOfTheLights) {
    MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
    Light &weak = MakeSun({0, -1, 0}, 2), &strong = MakeSun({1, 0, 0}, 3);
    // Together with the weak sun that makes 41 lights besides the main one, more than the 32 that
    // are passed on.
    for (int i = 0; i < 40; ++i) {
        Light& lamp = MakeSun({0, 0, 1});
        lamp.type = LightType::Point;
        lamp.transform->SetPosition({0, 0, static_cast<float>(i) * 0.1f});
    }
    InFrame([&](PipelineContext& context) {
        // The stronger sun is the main light. Shaders get the direction towards the light, so {1,
        // 0, 0} turns into {-1, 0, 0}.
        EXPECT_EQ(Shader::Globals().GetVector("_MainLightDirection"), (Vector4{-1, 0, 0, 0}));
        EXPECT_EQ(context.additionalLightCount, 32);
        EXPECT_TRUE(Shader::Globals().IsKeywordEnabled("_ADDITIONAL_LIGHTS"));
        const auto map = context.cullingResults.GetLightIndexMap();
        const auto lights = context.cullingResults.GetVisibleLights();
        ASSERT_EQ(map.size(), 42u);
        EXPECT_EQ(std::ranges::count(map, -1), 10); // the main one, and those beyond the 32
        const auto main = std::ranges::find(lights, &strong, &VisibleLight::light);
        EXPECT_EQ(map[static_cast<size_t>(main - lights.begin())], -1);

        PropertyBlock block;
        ForwardLight::UpdateMaterialBlock(block);
        EXPECT_EQ(block.GetVector("LightData").y, 32);
        const DrawingSettings drawing = RenderPipelineUtil::CreateDrawingSettings(context, std::array{1}, SortingCriteria::Opaque);
        EXPECT_TRUE(drawing.perObjectData & PerObjectData::LightIndices);
    });
    // A sun named in the settings goes before a stronger one.
    RenderSettings::Active().sun = &weak;
    InFrame([](PipelineContext&) { EXPECT_EQ(Shader::Globals().GetVector("_MainLightDirection"), (Vector4{0, 1, 0, 0})); });
}

TEST_F(SettingsTest, BlocksLightWhatIsNoRenderer) {
    MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
    for (int i = 0; i < 3; ++i) MakeSun({0, 0, 1}).type = LightType::Point;
    RenderSettings::Active().lightProbes.positions = {{}};
    RenderSettings::Active().lightProbes.probes = {LightProbe::TriLight(Color::green, Color::green, Color::green)};
    Frame::Run();
    PropertyBlock block;
    ForwardLight::UpdateMaterialBlock(block);
    LightProbeUtility::SampleLightProbe(Vector3{1, 0, 0}, block);
    // Each channel must come out as 1: 3 lamps / 3, the green ambient light, and the last of eight
    // light indices, 7 / 7.
    const Ref<Shader> shader =
        FullScreen("", "color = vec4(LightData.y / 3.0, AmbientLight(vec3(0.0, 1.0, 0.0)).g, LightIndices[1].w / 7.0, 1.0);");
    const Ref<RenderTexture> target = Target(4, 4);
    // No renderer takes part, so lights and probes reach the shader through the block alone.
    Device::Submit({.pass = shader->GetPass(0), .geometry = Device::Quad(), .block = &block.GetValues()});
    EXPECT_EQ(Pixel(*target, 2, 2), (Color32{255, 255, 255, 255}));
}

TEST_F(SettingsTest, BlocksForgetProbesThatAreGone) {
    const Renderer& thing = *MakeThing(PrimitiveType::Cube, {}).GetComponent<Renderer>();
    auto& probe = *SceneObject::Make("Probe")->AddComponent<ReflectionProbe>();
    probe.texture = New<Cubemap>();
    PropertyBlock block;
    ReflectionProbeUtility::SampleReflectionProbe(thing, block);
    EXPECT_EQ(block.GetVector("SpecCube0_HDR").x, 1);
    DestroyNow(&probe);
    // The same block is filled again on purpose: the entries left by the destroyed probe must be
    // taken out.
    ReflectionProbeUtility::SampleReflectionProbe(thing, block);
    for (const char* name : {"SpecCube0_HDR", "SpecCube0_BoxMin"})
        EXPECT_FALSE(block.GetValues().Find(PropertyName(name).id)) << "or it would hide the scene's own reflection";
}

TEST_F(SettingsTest, RenderersAreOffWhileThereIsAReason) {
    using enum RendererVisibles::RenderingReason;
    Renderer* renderer = MakeThing(PrimitiveType::Cube, {}).GetComponent<Renderer>();
    // Each reason is kept apart: lifting Culling leaves the renderer off because MeshParticle
    // still holds.
    RendererVisibles::SetForceRenderingOff(renderer, true, Culling);
    RendererVisibles::SetForceRenderingOff(renderer, true, MeshParticle);
    RendererVisibles::SetForceRenderingOff(renderer, false, Culling);
    EXPECT_TRUE(renderer->forceRenderingOff);
    EXPECT_FALSE(RendererVisibles::IsSetForceReneringOff(renderer, Culling));
    RendererVisibles::SetForceRenderingOff(renderer, false, MeshParticle);
    EXPECT_FALSE(renderer->forceRenderingOff);

    // Those that ended count no more; a real leak is told once.
    const auto fill = [](int count) {
        const Ref<SceneObject> parent = SceneObject::Make("crowd");
        for (int i = 0; i < count; ++i) RendererVisibles::SetForceRenderingOff(parent->AddComponent<MeshRenderer>(), true, Culling);
        return parent;
    };
    // The limit lies between 6000 and 12000 live renderers. These 6000 are destroyed at once, so
    // the next 6000 raise no complaint; a further 6000 make 12000, and the calls past the limit
    // complain once together.
    DestroyNow(fill(6000).Get());
    const Ref<SceneObject> alive = fill(6000);
    EXPECT_TRUE(complaints.empty());
    fill(6000);
    EXPECT_EQ(complaints.size(), 1u);
    complaints.clear();
    RendererVisibles::OnGameStop();
}

TEST(DynamicResoluction, ScalesStayInBounds) {
    DynamicResoluction resolution;
    resolution.TweenScaleTo(0.05f, 1);
    // The target is held between 0.1 and 1 and can be read at once, without a frame in between.
    EXPECT_EQ(resolution.GetTargetScale(), 0.1f);
    resolution.TweenScaleTo(2, 1);
    EXPECT_EQ(resolution.GetTargetScale(), 1);
}

TEST_F(SettingsTest, PassesOverTheWholePictureHavePlacesInTextures) {
    const Ref<Material> material = New<Material>(*New<Shader>(R"(@shader Places
@pass
@state cull 0 ztest 8
@vertex
out vec2 uv;
void main() { uv = UV0.xy; gl_Position = vec4(Position.xy, 0.0, 1.0); }
@fragment
in vec2 uv; out vec4 color;
void main() { color = vec4(uv, 0.0, 1.0); }
)"));
    const Ref<RenderTexture> target = Target(2, 2);
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("places");
    const auto draw = [&] {
        // The recorded draw goes to the target bound when it is executed, so this must come first.
        // Clearing the buffer afterwards keeps a draw from running again in the next round.
        Device::SetTarget({target.Get()});
        Device::Clear(true, false);
        buffer->Execute();
        buffer->Clear();
        return Pixel(*target, 1, 0);
    };
    buffer->Blit(Target::None(), Target::Bound(), material.Get());
    // The middle of pixel (1, 0) in a 2 x 2 target is at u = 0.75 and v = 0.25, so red is 0.75 *
    // 255 = 191 and green 0.25 * 255 = 64. Upside down, green would be 191 as well.
    EXPECT_EQ(draw(), (Color32{191, 64, 0, 255}));
    RenderPipelineUtil::DrawFullScreen(*buffer, Target::None(), material.Get(), {0, 0, 2, 2});
    EXPECT_EQ(draw(), (Color32{191, 64, 0, 255}));
    CommandBuffer::Release(buffer);
}

TEST_F(SettingsTest, TexturesForNumbersHaveRowsOf2048) {
    // Both fit count / 2048 + 1 rows: 1 gives 1, and 2048 gives 2 though one row would hold it.
    for (const auto& [count, rows] : {std::pair{1, 1}, std::pair{2048, 2}}) {
        const Ref<RenderTexture> texture = RenderTextures::GetRWTexture(count, "numbers", RenderTextureFormat::RHalf);
        EXPECT_EQ((std::pair{texture->width, texture->height}), (std::pair{2048, rows}));
        EXPECT_EQ(texture->GetFormat(), RenderTextureFormat::RFloat); // the nearest that kernels can write
        RenderTexture::ReleaseTemporary(texture.Get());
    }
}

// Modules run in the order in which the engine starts them, whoever was touched first.
struct Module : IExecute {
    std::string name;
    // Held by reference, so the log must be made before the modules and outlive them.
    std::vector<std::string>& log;
    Module(std::string name, std::vector<std::string>& log) : name(std::move(name)), log(log) {}
    // Called for each step, but only CamerRender is logged, so a frame with one camera leaves one
    // entry per module. The failing one logs before it throws.
    void Execute(ProcessStep step, PipelineContext&) override {
        if (step == ProcessStep::CamerRender) log.push_back(name);
        if (name == "failing") throw std::runtime_error("broken");
    }
    static const Type& StaticType() { return Listener::StaticType(); }
};

TEST_F(SettingsTest, ExecutersRunInOrderAndApart) {
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
    std::vector<std::string> log;
    Module first("first", log), failing("failing", log), last("last", log);
    for (Module* module : {&first, &failing, &last}) Executers::Instance().AddExecuter(*module);
    // The three modules share one StaticType and were accepted, so a duplicate is known by the
    // object and not by its type.
    Executers::Instance().AddExecuter(first);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[Executers] AddExecuter，不允许重复添加Executer"});
    Frame::Run();
    EXPECT_EQ(log, (std::vector<std::string>{"first", "failing", "last"}));
    // One complaint for each step in which the failing module threw, five in the frame.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 5u); // every step went on
    DestroyNow(camera.sceneObject);
    Objects::Sweep();
    // The modules must still be alive here, since this step calls them once more and the failing
    // one complains a single time.
    SRPEngine::DisposeEngine(); // which is a step, too, long after the camera
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

} // namespace SrpEngine
