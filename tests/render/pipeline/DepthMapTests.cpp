/*
 * Checks that the depth an effect can read is the same whichever way it is produced: copied, made
 * by a kernel or drawn ahead. A listener that runs after the transparent things blits the depth
 * into a texture, packed into its color channels, and Depths runs a frame and unpacks them into
 * whole numbers. The tests switch the way through the listener's attribute flag or the asset's
 * options and compare the results pixel by pixel. The last test looks at the depth through its
 * use, in particles that fade near a wall.
 */
#include "support/pictures/PipelineTest.h"

#include "render/pipeline/passes/DepthMap.h"

namespace SrpEngine {

// What an effect reads of the depth after transparent things.
struct DepthMapTest : PipelineTest {
    // This is 2^24 - 1, the depth 1.0 after the shader below has scaled it to 24 bits.
    static constexpr int farthest = 16777215;
    std::vector<std::string> log;
    const Ref<Listener> reader = New<Listener>("reader", log);
    const Ref<RenderTexture> shown = New<RenderTexture>(RenderTextureDescriptor{.width = 70, .height = 37});
    // The depth is split into three digits to the base 256, as one channel of 8 bits would be too
    // coarse. Red holds the lowest, so 65536 + 2 * 256 + 3 = 66051 becomes (3, 2, 1), and Depths
    // puts it together again.
    const Ref<Material> show = New<Material>(*FullScreen("uniform sampler2D _MainTex;", R"(
        float depth = texture(_MainTex, uv).r * 16777215.0;
        color = vec4(mod(depth, 256.0), mod(floor(depth / 256.0), 256.0), floor(depth / 65536.0), 255.0) / 255.0;)"));
    Engine::Target read = DepthMap::GetDepthmapIdentifier();
    Camera* camera = nullptr;

    DepthMapTest() {
        UseScreen(70, 37);
        MakeSun({-1, -2, 1.5f});
        MakeThing(PrimitiveType::Plane, {}).transform->SetLocalScale({10, 1, 10}); // with the horizon in sight
        MakeThing(PrimitiveType::Cube, {0.5f, 0.5f, 0});
        camera = &MakeCameraFor("MainCamera", 0, {2, 2, -4}, {0, 1.5f, 0});
        LetRun(Listener::StaticType());
        Features::Instance().AddFeature(*reader, CameraTagFlag::MainCamera | CameraTagFlag::UISceneCamera,
                                        PassEvent::AfterRenderingTransparents);
        // The target is looked up through this at the time of the blit, so a test can point read
        // at another texture between frames.
        reader->act = [this](PassEvent, PipelineContext& context) {
            context.Record("show", [this](CommandBuffer& buffer) { buffer.Blit(read, Engine::Target::Of(*shown), show.Get()); });
        };
    }
    std::vector<int> Depths() {
        Frame::Run();
        std::vector<int> depths;
        for (int y = 0; y < shown->height; ++y)
            for (int x = 0; x < shown->width; ++x) {
                const Color32 pixel = Pixel(*shown, x, y);
                depths.push_back(pixel.r + 256 * pixel.g + 65536 * pixel.b);
            }
        // The rows follow each other from y = 0, so pixel (x, y) is at y * 70 + x.
        return depths;
    }
};

// But for rounding.
static void ExpectSame(const std::vector<int>& depths, const std::vector<int>& expected, const char* way) {
    // A failed ASSERT leaves this function, so a wrong picture is reported once, with its first
    // bad pixel, and not for up to 2590 of them.
    for (size_t i = 0; i < depths.size(); ++i) ASSERT_NEAR(depths[i], expected[i], 1) << way << ", pixel " << i;
}

TEST_F(DepthMapTest, AllWaysGiveTheSameDepth) {
    using enum VukRenderPipelineAsset::DepthMapOption;
    EXPECT_EQ(Depths(), std::vector<int>(70 * 37, farthest)) << "nobody needs it";
    std::vector<int> copied;
    for (const char* tag : {"UISceneCamera", "MainCamera"}) {
        camera->sceneObject->tag = tag;
        reader->attributeFlag = AttributeFlag::DepthMap;
        copied = Depths();
        EXPECT_EQ(copied.back(), farthest) << "the sky";
        EXPECT_LT(copied.front(), farthest);
        asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
        ExpectSame(Depths(), copied, "by kernel");
        EXPECT_FALSE(Targets::Find(DepthMap::GetDepthmapIdentifier())) << "it ends with its camera";
        // The next tag has to begin with the plain copy again, since that is what the kernel is
        // measured against.
        asset->gpuDrivenFlag = GPUDrivenFlag::None;
    }
    // The main camera came last in the loop, so copied holds its picture and can serve for the
    // remaining ways.
    reader->attributeFlag = AttributeFlag::ExpensivePreDepthMap | AttributeFlag::DepthMap;
    ExpectSame(Depths(), copied, "drawn ahead");
    // From here on the listener asks for nothing, and the asset's option alone has to bring the
    // depth about.
    reader->attributeFlag = AttributeFlag::None;
    asset->depthmap = DelayBlit;
    ExpectSame(Depths(), copied, "always copied");
    asset->depthmap = PerDraw;
    ExpectSame(Depths(), copied, "always drawn ahead");
}

TEST_F(DepthMapTest, TransparentThingsAreInACopyOfTheirOwn) {
    SceneObject& pane = MakeThing(PrimitiveType::Cube, {1, 1, -2});
    MaterialOf(pane).SetRenderQueue(3000);
    MaterialOf(pane).SetFloat("_ZWrite", 0);
    reader->attributeFlag = AttributeFlag::DepthMap | AttributeFlag::IncludeTransparentDepthMap;
    const std::vector<int> solid = Depths();
    // The same frame content is now read from the second texture. The first must stay without the
    // pane, which writes no depth of its own.
    read = Engine::Target::Named(ShaderNames::Id("_CameraDepthTexture2"));
    const std::vector<int> whole = Depths();
    // The pane's front is at z = -2 - 0.5 = -2.5. Its height on the screen gives the row, and
    // column 35 is the middle of the 70.
    const auto middle = static_cast<size_t>(camera->WorldToScreenPoint({1, 1, -2.5f}).y) * 70 + 35;
    EXPECT_LT(whole[middle], solid[middle]);
    EXPECT_EQ(whole.front(), solid.front());
}

TEST_F(PipelineTest, SoftParticlesFadeWhereTheyTouchAWall) {
    // The wall's front is at z = 0.5 - 0.5 = 0, so a plate's z is its distance from the wall. Over
    // a range of 2 the plates get 0.2 / 2 = 0.1 or about 25, 1 / 2 or about 128, and 3 / 2, which
    // is capped at 255.
    MakeThing(PrimitiveType::Cube, {0, 0, 0.5f}, Color::black).transform->SetLocalScale({20, 20, 1});
    const auto makeSoft = [](float x, float z) {
        Material& material = MaterialOf(MakePlate(0, {x, 0, z}, {0.5f, 0.5f, 0.001f}, Color::white));
        material.EnableKeyword("SOFT_PARTICLE");
        material.SetFloat("_SoftRange", 2);
    };
    makeSoft(-1, -0.2f), makeSoft(0, -1), makeSoft(1, -3);
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 0, -5}, {0, 0, 0});
    asset->depthmap = VukRenderPipelineAsset::DepthMapOption::DelayBlit;
    // Depth runs differently with distance in the two projections, and at half size the particles
    // are drawn with fewer pixels than the screen has. The fade has to come out the same in all
    // four cases.
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent50})
        for (const bool isOrthographic : {false, true}) {
            asset->quality.mainCameraTransparentResolution = size;
            camera.orthographic = isOrthographic;
            Frame::Run();
            const auto at = [&](const Vector3& place) {
                // The plates beside the middle land on other pixels when the projection changes,
                // so the place is worked out anew each time.
                const Vector3 pixel = camera.WorldToScreenPoint(place);
                return ScreenPixel(Maths::ToInt(pixel.x), Maths::ToInt(pixel.y)).r;
            };
            EXPECT_NEAR(at({-1, 0, -0.2f}), 25, 3);
            EXPECT_NEAR(at({0, 0, -1}), 128, 3);
            EXPECT_EQ(at({1, 0, -3}), 255);
        }
}

} // namespace SrpEngine
