/*
 * Sends a bright column through the sun shaft passes and measures how far its light spreads to
 * either side. A listener in the pipeline draws the column into a half-size layer, hands that
 * layer to the shafts, and copies what they leave in `_SunTex` to the screen. The test changes the
 * number of rounds between frames and compares sums of red along one row of pixels.
 */
#include "render/atmosphere/shafts/SunShafts.h"

#include "engine/graphics/Shader.h"
#include "render/pipeline/targets/PicturePasses.h"
#include "support/pictures/PipelineTest.h"

namespace SRPWeatherSystem {

using SrpEngine::PassEvent, SrpEngine::PipelineContext, SrpEngine::PipelineTest;

struct SunShaftsTest : PipelineTest {};

// The sun stands on the left edge, and a bright column in the middle: it shines to the right.
TEST_F(SunShaftsTest, RunFromLightAwayFromTheSun) {
    MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
    const Ref<Material> material = New<Material>(*Shader::Find("atmosphere/RadialLight")),
                        column = New<Material>(*FullScreen("", "color = vec4(step(abs(uv.x - 0.5), 0.07));"));
    Shader::Globals().SetVector("_SunPosition", {0, 0.5f, 1, 0});
    // The painter captures this by reference, so a new count takes effect at the next frame
    // without adding the feature again.
    int rounds = 0;
    std::vector<std::string> log;
    const Ref<SrpEngine::Listener> painter = New<SrpEngine::Listener>("painter", log);
    painter->act = [&](PassEvent, PipelineContext& context) {
        SrpEngine::PicturePasses::Draw(context, "shafts", [&](EffectPasses& passes) {
            const Engine::Target layer = passes.Texture("_Layer", DescribeReduced(DownSample::Down_2, RenderTextureFormat::ARGB32));
            passes.Draw({.material = column.Get(), .source = Engine::Target::None(), .target = layer});
            SunShafts{*material, layer, DownSample::Down_4, 0.0004f, rounds}.AddPasses(passes);
            passes.Draw({.source = Engine::Target::Named(PropertyName("_SunTex").id)});
        });
    };
    SrpEngine::Features::Instance().AddFeature(*painter, SrpEngine::CameraTagFlag::MainCamera, PassEvent::AfterRenderingPostProcessing,
                                               {.ignoreQualityCheck = true});
    const auto reach = [&](int count) { // of light to the left and to the right of the column
        rounds = count;
        Frame::Run();
        // Row 32 is summed from x = 0 to 27 and from 63 down to 36. The column spans uv 0.43 to
        // 0.57, which is pixels 28 to 35 of 64, so its own brightness stays out of both sums.
        int left = 0, right = 0;
        for (int x = 0; x < 28; ++x) left += ScreenPixel(x, 32).r, right += ScreenPixel(63 - x, 32).r;
        return std::pair(left, right);
    };
    EXPECT_EQ(reach(0), std::pair(0, 0)) << "nobody has drawn any";
    const auto [left, right] = reach(1);
    const auto [farLeft, farRight] = reach(2);
    EXPECT_GT(right, 4 * left + 100);
    EXPECT_GT(farRight, right);
}

} // namespace SRPWeatherSystem
