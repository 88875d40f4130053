/*
 * Checks how render features are registered, gated, ordered and run, and that one that fails does
 * no harm to the picture. Most tests add listeners for a camera and a pass event and let NextFrame
 * run a frame and hand back the lines they logged, in the order in which they ran. Others draw a
 * simple scene and judge single pixels, with a shader that inverts the picture to make each pass
 * visible. The Features singleton does the work throughout, and the asset's settings decide who
 * may take part.
 */
#include "support/pictures/PipelineTest.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/platform/Debug.h"
#include "engine/profiling/Profiler.h"
#include "render/features/Blur.h"
#include "render/features/Grab.h"
#include "render/features/ScriptableRenderFeature.h"
#include "render/features/ScriptableRenderObjects.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/targets/RenderTarget.h"

#include <algorithm>

namespace SrpEngine {

using Log = std::vector<std::string>;

// Makes a material that inverts what it reads, so black turns white and a second pass restores the
// picture. Positions serve as clip coordinates directly, and -1 to 1 becomes 0 to 1 in uv, so the
// camera has no influence.
static Ref<Material> MakeInverse() {
    return New<Material>(*New<Shader>(R"(@shader Inverse
@pass Forward
@state cull 0 ztest 8 zwrite 0
@vertex
out vec2 uv;
void main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position.xy, 0.0, 1.0); }
@fragment
in vec2 uv; uniform sampler2D _MainTex; out vec4 color;
void main() { color = vec4(1.0 - texture(_MainTex, uv).rgb, 1.0); }
)"));
}

// All listeners write to the one log, so it shows their order among each other as well. The log is
// declared before anything that refers to it.
struct FeatureTest : PipelineTest {
    Log log;
    static constexpr PassEvent anywhere = PassEvent::AfterRenderingOpaques;

    FeatureTest() {
        // This is the first class let through, so components[0] is the switch for listeners in the
        // tests below.
        LetRun(Listener::StaticType());
        MakeCameraFor("MainCamera", 0, {0, 0, -5}, {}).clearFlags = CameraClearFlags::SolidColor;
    }
    Ref<Listener> Make(const std::string& name) { return New<Listener>(name, log); }
    Log NextFrame() {
        // Lines from earlier frames are dropped first, and the exchange leaves the log empty for
        // the next.
        log.clear();
        Frame::Run();
        return std::exchange(log, {});
    }
};

TEST_F(FeatureTest, RunAtAllPassEventsInOrder) {
    const Ref<Listener> listener = Make("a"), other = Make("b");
    listener->logsSteps = true;
    // Adding them from the last event to the first shows that the event decides the order, not the
    // time of registration.
    for (int event = 5; event >= 0; --event)
        Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, static_cast<PassEvent>(event));
    Features::Instance().AddFeature(*other, CameraTagFlag::MainCamera | CameraTagFlag::UICamera, anywhere);
    // The listener is registered six times and takes each of the frame's steps once per
    // registration, hence the sixes. Its events come once each.
    Log expected = Log(6, "a MonitorRenderBegin");
    const auto expect = [&](size_t count, const std::string& line) { expected.insert(expected.end(), count, line); };
    expect(6, "a CameraRenderBegin");
    expect(6, "a CamerRender");
    for (const char* event : {"BeforeEarlyDrawPass", "AfterRenderingOpaques"}) expect(1, std::string("a ") + event);
    // This one logs only its event, as logsSteps is off for it. It follows a, which was added
    // first to the same event, and runs once, because there is no UI camera for its second flag.
    expect(1, "b AfterRenderingOpaques");
    for (const char* event :
         {"BeforeRenderingTransparents", "AfterRenderingTransparents", "BeforeRenderingPostProcessing", "AfterRenderingPostProcessing"})
        expect(1, std::string("a ") + event);
    expect(6, "a CamerRenderEnd");
    expect(6, "a MonitorRenderEnd");
    EXPECT_EQ(NextFrame(), expected);
}

// Sets up four listeners that differ only in what lets them run: a named setting, a trigger, a
// certain camera with the class switch, or no quality check at all. Each frame then opens or
// closes one or two of these gates.
TEST_F(FeatureTest, GatesDecideWhoRuns) {
    const Ref<Listener> named = Make("named"), triggered = Make("triggered"), byCamera = Make("camera"), free = Make("free");
    BaseFeatureSetting setting;
    asset->featuresSetting = ScriptableObject::CreateInstance<FeaturesSettings>();
    // The asset gets a pointer, so changing the local setting later takes effect without
    // registering it again.
    asset->featuresSetting->AddFeatureSetting("Fog", &setting);
    Camera& ui = MakeCameraFor("UICamera", 5, {}, {0, 0, 1});
    Features& features = Features::Instance();
    features.AddFeature(*named, CameraTagFlag::MainCamera, anywhere, {.featureName = "Fog"});
    features.AddFeature(*triggered, CameraTagFlag::MainCamera, anywhere, {.featureTrigger = triggered.Get()});
    features.AddFeature(*byCamera, &ui, PassEvent::AfterRenderingTransparents);
    features.AddFeature(*free, CameraTagFlag::MainCamera, anywhere, {.ignoreQualityCheck = true});
    const std::string opaques = " AfterRenderingOpaques";
    // The Fog setting is not enabled yet, so the named one is missing. The camera's own listener
    // comes last, as its camera and its event are both later.
    EXPECT_EQ(NextFrame(), (Log{"triggered" + opaques, "free" + opaques, "camera AfterRenderingTransparents"}));
    // One question in a frame is enough, though there are two cameras.
    EXPECT_EQ(triggered->questions, 1);

    setting.enable = true;
    triggered->isTriggered = false;
    EXPECT_EQ(NextFrame(), (Log{"named" + opaques, "free" + opaques, "camera AfterRenderingTransparents"}));

    // Closing the switch for the class stops the one bound to the camera. The named one follows
    // its own setting and the free one skips the check, so both go on, while the triggered one is
    // still held back by its trigger.
    asset->srpFeaturesSetting->components[0]->active = false;
    EXPECT_EQ(NextFrame(), (Log{"named" + opaques, "free" + opaques}));
}

TEST_F(FeatureTest, TheProfilerShowsWhatRan) {
    if (!Profiler::GetSupported()) GTEST_SKIP();
    const Ref<Listener> listener = Make("a");
    Features::Instance().AddFeature(*listener, CameraTagFlag::UICamera, anywhere); // which there is none of
    asset->analyzeSetting.profillingLevel = 3;
    asset->srpFeaturesSetting->components[0]->active = false;
    // The frame is ended while the profiler is still on, and the report is read after that.
    const auto report = [] {
        Profiler::SetEnabled(true);
        Frame::Run();
        Profiler::EndFrame();
        Profiler::SetEnabled(false);
        return Profiler::Report();
    };
    // With its class switched off the listener must not show up at all, not even for the steps
    // around the cameras.
    EXPECT_EQ(report().find("Listener"), std::string::npos);
    asset->srpFeaturesSetting->components[0]->active = true;
    EXPECT_NE(report().find("Listener"), std::string::npos) << "it took part in the frame's steps";
}

TEST_F(FeatureTest, OneOfAClassMayRunAlone) {
    const Ref<Listener> first = Make("first"), second = Make("second");
    // Both are of the same class and in the same event, so only the one added first gets its turn.
    first->attributeFlag = second->attributeFlag = AttributeFlag::SingleInPassEvent;
    for (const auto& listener : {first, second}) Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, anywhere);
    EXPECT_EQ(NextFrame(), (Log{"first AfterRenderingOpaques"}));
}

TEST_F(FeatureTest, ComeAndGoWhileOthersRun) {
    const Ref<Listener> actor = Make("actor"), leaving = Make("leaving"), returning = Make("returning"), coming = Make("coming");
    Features& features = Features::Instance();
    const auto add = [&](Listener& listener) { features.AddFeature(listener, CameraTagFlag::MainCamera, anywhere); };
    add(*actor), add(*leaving), add(*returning);
    // The list of features changes here while it is being run through. The removals count at once,
    // so neither of the other two gets its turn in this frame, and the additions wait for the
    // next, even for the one that was there before.
    actor->act = [&](PassEvent, PipelineContext&) {
        features.RemoveFeature(*leaving);
        features.RemoveFeature(*returning);
        add(*returning);
        add(*coming);
    };
    const std::string opaques = " AfterRenderingOpaques";
    EXPECT_EQ(NextFrame(), (Log{"actor" + opaques}));
    // Without this the second frame would add and remove them all over again.
    actor->act = [](PassEvent, PipelineContext&) {};
    EXPECT_EQ(NextFrame(), (Log{"actor" + opaques, "returning" + opaques, "coming" + opaques}));
}

TEST_F(FeatureTest, MistakesAreRefused) {
    const Ref<Listener> listener = Make("a");
    Features& features = Features::Instance();
    features.AddFeature(*listener, CameraTagFlag::MainCamera, anywhere);
    // Another camera flag does not make it another registration: the same listener in the same
    // event is refused.
    features.AddFeature(*listener, CameraTagFlag::UICamera, anywhere);
    // The cast picks the overload that takes a camera, which a bare null would not name clearly.
    features.AddFeature(*listener, static_cast<Camera*>(nullptr), anywhere);
    EXPECT_EQ(std::exchange(complaints, {}), (Log{"[Features] AddFeature，不允许重复添加Feature到同个pass中",
                                                  "[Features] camera 不存在，考虑改用带CameraTagFlag 参数的AddFeature接口"}));
    // The first registration has survived both refusals and runs once.
    EXPECT_EQ(NextFrame().size(), 1u);
}

TEST_F(FeatureTest, ASkyMayTakeTheCamerasPlace) {
    struct Sky : ISkybox {
        Log drawn;
        void Draw(PipelineContext& context) override { drawn.push_back(context.camera->GetName()); }
    } sky;
    Camera& other = MakeCameraFor("", 0, {0, 0, -5}, {});
    other.SetName("other");
    Cameras::GetMainCamera()->SetName("main");
    Features::Instance().SetOverrideSkybox(&sky);
    Frame::Run(); // neither clears to a sky
    // The override draws for the main camera whatever its clear flags say. The other one gets it
    // only once it clears to a sky.
    EXPECT_EQ(std::exchange(sky.drawn, {}), (Log{"main"}));
    other.clearFlags = CameraClearFlags::Skybox;
    Frame::Run();
    EXPECT_EQ(std::exchange(sky.drawn, {}), (Log{"main", "other"}));
    // The sky is a local of this test and handed over by address, so it has to be taken back
    // before it goes.
    Features::Instance().SetOverrideSkybox(nullptr);
    Frame::Run();
    EXPECT_EQ(sky.drawn, Log());
}

// It fails with a target of its own bound, or half way to the next intermediate texture.
TEST_F(FeatureTest, AFailingOneLeavesThePictureWhole) {
    MakeThing(PrimitiveType::Cube, {}, Color::white);
    MakePlate(0, {0, 0, -1}, {1, 1, 0.1f}, {1, 0, 0, 0.5f});
    MakeSun({0, 0, 1});
    const Ref<RenderTexture> own = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16});
    const Ref<Listener> failing = Make("failing"), next = Make("next");
    failing->attributeFlag = AttributeFlag::Intermediate;
    // The samples are the middle, where the plate covers the cube, a place further out, and the
    // background in the corner.
    const auto picture = [&] {
        Frame::Run();
        return std::vector{ScreenPixel(32, 32), ScreenPixel(22, 22), ScreenPixel(2, 2)};
    };
    Features::Instance().AddFeature(*failing, CameraTagFlag::MainCamera, anywhere);
    Features::Instance().AddFeature(*next, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents);
    // The failing one has nothing to do yet, so this is the picture that must come out in spite of
    // the errors.
    const auto whole = picture();
    EXPECT_GT(whole[0].r, 100);
    // The first round fails with its own target pushed and never popped. The second has moved on
    // to a new intermediate texture before that and cleared it to green, so any use of the
    // unfinished texture would show in all three samples.
    for (const bool goesOn : {false, true}) {
        failing->act = [&](PassEvent, PipelineContext& context) {
            RenderTarget& targets = RenderTarget::Instance();
            if (goesOn) {
                targets.NextIntermediateColorRT(context);
                context.Record("Clear", [](CommandBuffer& buffer) { buffer.ClearTarget(true, true, Color::green); });
            }
            targets.PushColorRt(context, Target::Of(*own), RenderBufferAction::ColorOnlyStoreClearAll);
            throw std::runtime_error("broken");
        };
        log.clear();
        EXPECT_EQ(picture(), whole);
        // The line is logged although the listener then throws, and the one after it still gets
        // its turn.
        EXPECT_EQ(log, (Log{"failing AfterRenderingOpaques", "next AfterRenderingTransparents"}));
        ASSERT_EQ(complaints.size(), 1u);
        // The complaint names the class and gives the text of the exception.
        EXPECT_NE(complaints[0].find("Listener, broken"), std::string::npos) << complaints[0];
        // The next round expects exactly one again.
        complaints.clear();
    }
}

struct Effect : Sys::Object, IFeature {
    ENGINE_TYPE(Effect, Sys::Object)
public:
    Ref<Material> material;
    int passCount = 0;
    bool fails = false;
    // It throws only after all its passes have been added, so there is something to discard when
    // it fails.
    void AddPasses(EffectPasses& passes, PipelineContext&) override {
        for (int i = 0; i < passCount; ++i) passes.Draw({.material = material.Get()});
        if (fails) throw std::runtime_error("broken");
    }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate; }
};
ENGINE_DESCRIBE(Effect) {}

// Its passes reach the card together, or not at all.
TEST_F(FeatureTest, AFailingEffectDrawsNothing) {
    MakeThing(PrimitiveType::Cube, {}, Color::white);
    MakeSun({0, 0, 1});
    const Ref<Effect> effect = New<Effect>();
    effect->material = MakeInverse();
    Features::Instance().AddFeature(*effect, CameraTagFlag::MainCamera, anywhere, {.ignoreQualityCheck = true});
    const auto corner = [&](int passCount, bool fails) {
        effect->passCount = passCount, effect->fails = fails;
        Frame::Run();
        return ScreenPixel(2, 2).r;
    };
    // Each pass inverts the black corner, so 1 and 3 passes give 255, and 0 and 2 give 0. After a
    // failure it must stay 0 for each count. A single pass that slipped through would turn it
    // white.
    for (const int passCount : {0, 1, 2, 3}) {
        EXPECT_EQ(corner(passCount, false), passCount % 2 ? 255 : 0);
        EXPECT_EQ(corner(passCount, true), 0);
        EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    }
    Features::Instance().RemoveFeature(*effect);
}

// Before the last camera has bound its own target, with an earlier camera's picture still waiting.
TEST_F(FeatureTest, AnEarlyTargetStaysOffTheScreen) {
    MakeCameraFor("UICamera", 5, {}, {0, 0, 1});
    asset->quality.uiCameraResolution = RtDimensionSize::Percent80;
    const Ref<RenderTexture> own = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16});
    const Ref<Listener> early = Make("early");
    // It pushes a small target, lets it be cleared to green and pops it again. If the pop brought
    // back the wrong target, or the clear went to the one before, green would reach the screen.
    early->act = [&](PassEvent, PipelineContext& context) {
        RenderBufferAction green = RenderBufferAction::ColorOnlyStore;
        green.AddClear(ClearFlag::Color, Color::green);
        RenderTarget::Instance().PushColorRt(context, Target::Of(*own), green);
        RenderTarget::Instance().Pop(context);
    };
    Features::Instance().AddFeature(*early, CameraTagFlag::UICamera, PassEvent::BeforeEarlyDrawPass);
    Frame::Run();
    // The screen shows the main camera's black, and the green is only in the target it was meant
    // for.
    EXPECT_EQ(ScreenPixel(32, 32), (Color32{0, 0, 0, 255}));
    EXPECT_EQ(Pixel(*own, 8, 8), (Color32{0, 255, 0, 255}));
}

TEST_F(FeatureTest, AssetsAreFeaturesToo) {
    // The order of these calls matters: after the listener from the fixture this class becomes
    // components[1], which is switched off further down.
    LetRun(ScriptableRenderFeature::StaticType());
    LetRun(ScriptableRenderObjects::StaticType());
    MakeSun({0, 0, 1});
    MakeThing(PrimitiveType::Cube, {}, Color::red);
    const Ref<Material> inverse = MakeInverse();
    const auto whole = ScriptableObject::CreateInstance<ScriptableRenderFeature>();
    // This one inverts the whole picture before post processing, so the black corner becomes white
    // and the red cube loses its red.
    whole->renderType = ScriptableRenderFeature::RenderType::ProcessIRT;
    whole->material = inverse;
    whole->passEvent = PassEvent::BeforeRenderingPostProcessing;
    const auto objects = ScriptableObject::CreateInstance<ScriptableRenderObjects>();
    // The objects are drawn once more into a texture of their own, at half the 64 pixels of the
    // screen, hence the width of 32 below.
    objects->isRenderToRT = true;
    objects->renderTextureName = "_Objects";
    objects->rtDimensionSize = RtDimensionSize::Percent50;
    // An empty entry in the list has to be passed over.
    asset->renderFeatures = {nullptr, objects, whole};
    const Ref<Listener> reader = Make("reader");
    Color32 small;
    // The texture is read inside the frame, as named textures do not outlast it. A failed ASSERT
    // leaves only this lambda, and small then stays as it was, so the check at the end fails too.
    reader->act = [&](PassEvent, PipelineContext&) {
        auto* texture = Cast<RenderTexture>(Shader::Globals().GetTexture("_Objects"));
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->width, 32);
        small = Pixel(*texture, 16, 16);
    };
    Features::Instance().AddFeature(*reader, CameraTagFlag::MainCamera, PassEvent::AfterRenderingPostProcessing);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(2, 2), (Color32{255, 255, 255, 255}));
    EXPECT_LT(ScreenPixel(32, 32).r, 100);
    // The cube is still red here, since the inversion worked on the picture and not on this
    // texture.
    EXPECT_GT(small.r, 150);

    // Changed ones are registered once more, not in every frame, though the closed gate keeps them from running.
    asset->srpFeaturesSetting->components[1]->active = false;
    whole->MarkDirty();
    Frame::Run();
    // The frame has taken the change in and cleared isChanged, while isDirty is still set.
    // Registering by isDirty would therefore repeat it in each frame.
    EXPECT_FALSE(whole->isChanged);
    EXPECT_TRUE(whole->isDirty);
    // The corner is black again, because the inversion no longer runs.
    EXPECT_EQ(ScreenPixel(2, 2), (Color32{0, 0, 0, 255}));
}

TEST_F(FeatureTest, ScreensSeeWhatAFeatureMadeOfTheScene) {
    LetRun(ScriptableRenderFeature::StaticType());
    const auto behind = ScriptableObject::CreateInstance<ScriptableRenderFeature>();
    behind->material = MakeInverse(); // of black
    // With a name the result goes into a global texture instead of the picture, which the UI
    // camera's shader can then read.
    behind->renderTextureName = "_Behind";
    asset->renderFeatures = {behind};
    const Ref<Material> window = New<Material>(*FullScreen("uniform sampler2D _Behind;", "color = texture(_Behind, uv) * 0.5;"));
    const Ref<Listener> screen = Make("screen");
    screen->act = [&](PassEvent, PipelineContext& context) {
        // There is no source to blit from, as the window shader reads the named texture by itself.
        context.Record("window", [&](CommandBuffer& buffer) { buffer.Blit(Target::None(), Target::Camera(), window.Get()); });
    };
    MakeCameraFor("UICamera", 5, {}, {0, 0, 1});
    Features::Instance().AddFeature(*screen, CameraTagFlag::UICamera, PassEvent::AfterRenderingTransparents);
    MakeThing(PrimitiveType::Cube, {}, Color::white); // without a light
    Frame::Run();
    // The inverse of black is white, and half of it is 127.5, rounded to 128. Alpha is halved in
    // the same way.
    EXPECT_EQ(ScreenPixel(2, 2), (Color32{128, 128, 128, 128}));
    // The cube is not quite black even without a light, so its inverse is darker than the
    // background's 128.
    EXPECT_LT(ScreenPixel(32, 32).r, 120);
    EXPECT_FALSE(Shader::Globals().GetTexture("_Behind")) << "the next frame makes its own";
}

TEST_F(FeatureTest, PicturesAreBlurredAndGrabbed) {
    LetRun(Blur::StaticType());
    LetRun(Grab::StaticType());
    MakeSun({0, 0, 1});
    MakeThing(PrimitiveType::Cube, {}, Color::white);
    Frame::Run();
    const auto edge = [] { // the most that neighbours differ
        int most = 0;
        // A blur spreads the cube's edge over several pixels, so the largest step between two
        // neighbours in the middle row gets smaller.
        for (int x = 1; x < 64; ++x) most = std::max(most, std::abs(ScreenPixel(x, 32).r - ScreenPixel(x - 1, 32).r));
        return most;
    };
    // Taken from a frame without either feature, as the measure for the blurred one.
    const int sharp = edge();
    const Ref<RenderTexture> copy = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64});
    const Ref<Grab> grab = New<Grab>();
    grab->SetOverrideDestRt(Target::Of(*copy));
    const Ref<Blur> blur = New<Blur>();
    blur->blurFactor = 30;
    // The grab comes after the opaque things and the blur after post processing, so the copy must
    // hold the picture from before the blur, with a black corner and a bright middle.
    Features::Instance().AddFeature(*grab, CameraTagFlag::MainCamera, anywhere);
    Features::Instance().AddFeature(*blur, CameraTagFlag::MainCamera, PassEvent::AfterRenderingPostProcessing);
    Frame::Run();
    EXPECT_LT(edge(), sharp / 2);
    EXPECT_EQ(Pixel(*copy, 2, 2), (Color32{0, 0, 0, 255}));
    EXPECT_GT(Pixel(*copy, 32, 32).r, 150);
    Features::Instance().RemoveFeature(*grab);
    Features::Instance().RemoveFeature(*blur);
}

} // namespace SrpEngine
