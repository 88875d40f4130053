/*
 * Renders a grey background through the pipeline and reads single pixels back. Rose holds the
 * numbers that a volume sets, and RosePost turns them into work: brightness into a draw of its
 * own, red into values for the shared pass. The fixture ties both to one camera, so a test only
 * changes a value, a flag of the asset or the camera's tag and runs the next frame. The checks
 * cover who may run an effect, what comes after it and what an exception leaves behind.
 */
#include "support/pictures/PipelineTest.h"

#include "render/features/ScriptableRenderFeature.h"
#include "render/pipeline/post/PostProcessing.h"

namespace SrpEngine {

// Makes the picture redder in the pass that all share, and dims it by a pass of its own before.
struct Rose : VolumeComponent {
    ENGINE_TYPE(Rose, VolumeComponent)

public:
    // These defaults leave the picture as it is, and IsOpening is false for them.
    VolumeParameter<float> red{0.0f}, brightness{1.0f};
};
ENGINE_DESCRIBE(Rose) { type.Field("red", &Rose::red).Field("brightness", &Rose::brightness); }

class RosePost : public PostEffect {
    ENGINE_TYPE(RosePost, PostEffect)

public:
    RosePost() : PostEffect(PostProcessingFlag::RadiaBlur) {}

    // A negative brightness counts as open too, being below 1, which is how the test of a failing
    // effect reaches the throw in AddPasses.
    bool IsOpening() override { return Values<Rose>().red.GetValue() > 0 || Values<Rose>().brightness.GetValue() < 1; }
    void AddPasses(EffectPasses& passes, PipelineContext&, UberPass& uber) override {
        const Rose& rose = Values<Rose>();
        if (rose.brightness.GetValue() < 0) throw std::runtime_error("broken");
        if (rose.brightness.GetValue() < 1) {
            dim->SetFloat("_Brightness", rose.brightness.GetValue());
            passes.Draw({.material = dim.Get()});
        }
        if (rose.red.GetValue() > 0) uber.Join("_BLOOM").SetVector("_Bloom_Params", {rose.red.GetValue(), 1, 0, 0});
    }

private:
    const Ref<Material> dim = New<Material>(
        *PictureTest::FullScreen("uniform sampler2D _MainTex; uniform float _Brightness;", "color = texture(_MainTex, uv) * _Brightness;"));
};
ENGINE_DESCRIBE(RosePost) {}

// A grey wall before the main camera, whose volume the test fills.
struct PostProcessingTest : PipelineTest {
    Camera& main = MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
    const Ref<Rose> rose = New<Rose>();
    // 0.5 of 255 is 127.5, which is stored as 128.
    static constexpr Color32 grey{128, 128, 128, 128};

    PostProcessingTest() {
        main.clearFlags = CameraClearFlags::SolidColor;
        main.backgroundColor = {0.5f, 0.5f, 0.5f, 0.5f};
        auto& volume = *main.sceneObject->AddComponent<Volume>();
        volume.profile = New<Rendering::VolumeProfile>();
        volume.profile->components = {rose};
        // Both values are marked as overriding once, so that a later SetValue is enough to change
        // the picture.
        rose->red.overrideState = rose->brightness.overrideState = true;
        asset->postProcessing.scenePostProcessing = PostProcessingFlag::RadiaBlur;
    }
    static Color32 Picture() {
        Frame::Run();
        return ScreenPixel(32, 32);
    }
};

TEST_F(PostProcessingTest, EffectsRunWhereTheAssetAndAVolumeWantThem) {
    EXPECT_EQ(Picture(), grey);
    rose->brightness.SetValue(0.5f);
    EXPECT_EQ(Picture().r, 64);
    // The volume still asks for half brightness, but the asset now lacks the effect's flag, and
    // both are needed.
    asset->postProcessing.scenePostProcessing = PostProcessingFlag::Bloom;
    EXPECT_EQ(Picture(), grey);
    asset->postProcessing.scenePostProcessing |= PostProcessingFlag::RadiaBlur;
    EXPECT_EQ(Picture().r, 64);
    main.GetComponent<Volume>()->SetEnabled(false);
    EXPECT_EQ(Picture(), grey);
    main.GetComponent<Volume>()->SetEnabled(true);
    // With this tag the camera goes by uiPostProcessing, which doesn't hold the flag yet; the
    // scene's flag no longer counts.
    main.sceneObject->tag = "UICamera";
    EXPECT_EQ(Picture(), grey);
    asset->postProcessing.uiPostProcessing = PostProcessingFlag::RadiaBlur;
    EXPECT_EQ(Picture().r, 64);
    EXPECT_EQ(PostProcessing::GetProfileComponent<Rose>(&main), rose.Get());
    EXPECT_FALSE(PostProcessing::GetProfileComponent<Rose>(nullptr));
}

// Straight to the screen, or where later cameras and features go on with it.
TEST_F(PostProcessingTest, TheSharedPassReachesAllThatComesAfter) {
    rose->red.SetValue(0.5f);
    const Color32 red = Picture();
    EXPECT_GT(red.r, 200);
    EXPECT_EQ(red.g, 128);

    MakePlate(5, {-1, 0, 5}, {2, 4, 0.01f}, Color::green);
    // Seen from the origin at size 1 the view spans x from -1 to 1, and the plate covers -2 to 0,
    // so pixel 4 is green and pixel 60 shows what lies below.
    Camera& screens = MakeCameraFor("UICamera", 5, {}, {0, 0, 1});
    screens.orthographic = true;
    screens.orthographicSize = 1;
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent80}) {
        asset->quality.uiCameraResolution = size;
        Frame::Run();
        EXPECT_EQ(ScreenPixel(60, 32), red);
        EXPECT_EQ(ScreenPixel(4, 32), (Color32{0, 255, 0, 255})) << "screens on top keep their colours";
    }

    LetRun(ScriptableRenderFeature::StaticType());
    const auto halved = ScriptableObject::CreateInstance<ScriptableRenderFeature>();
    halved->renderType = ScriptableRenderFeature::RenderType::ProcessIRT;
    halved->passEvent = PassEvent::AfterRenderingPostProcessing;
    halved->material = New<Material>(*FullScreen("uniform sampler2D _MainTex;", "color = texture(_MainTex, uv) * 0.5;"));
    asset->renderFeatures = {halved};
    asset->MarkDirty();
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent80}) {
        asset->quality.uiCameraResolution = size;
        Frame::Run();
        // An odd red halves to a fraction, which the division here cuts off, hence the tolerance
        // of 1.
        EXPECT_NEAR(ScreenPixel(60, 32).r, red.r / 2, 1);
        EXPECT_EQ(ScreenPixel(60, 32).g, 64);
    }
    // The feature still halves 128 to 64, so a red of 64 means that what joined the shared pass in
    // the last frame is gone.
    rose->red.SetValue(0);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(60, 32).r, 64) << "the next picture starts anew";
}

TEST_F(PostProcessingTest, AFailingEffectLeavesThePictureWhole) {
    rose->brightness.SetValue(-1);
    EXPECT_EQ(Picture(), grey);
    ASSERT_EQ(complaints.size(), 1u);
    EXPECT_NE(complaints[0].find("RosePost, broken"), std::string::npos) << complaints[0];
    complaints.clear();
}

} // namespace SrpEngine
