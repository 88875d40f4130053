/*
 * Runs image effects built with EffectPasses on a camera's picture and checks a screen pixel. The
 * fixture clears the screen to a plain colour, records the passes into a command buffer, attaches
 * it before the image effects and runs a frame. As the picture is uniform, the expected bytes
 * follow from simple sums on 51, 102, 153.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/EffectPasses.h"
#include "support/pictures/PictureTest.h"

using namespace Engine;

namespace {

Ref<Material> MakeEffect(const std::string& state, const std::string& color) {
    // The shader's only other reference ends with this statement, so the material has to keep it
    // alive. The extra state joins the same @state line, and the colour is pasted in as a GLSL
    // expression.
    return New<Material>(*New<Shader>("@shader Effect\n@pass\n@state cull 0 zwrite 0 ztest 8 " + state + R"(
@vertex
out vec2 uv;
void main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position.xy, 0.0, 1.0); }
@fragment
in vec2 uv; uniform sampler2D _MainTex; out vec4 color;
void main() { color = )" + color + "; }\n"));
}

struct EffectTest : PictureTest {
    Camera& camera = MakeCamera({0, 0, -5}, {});
    const Ref<CommandBuffer> buffer = New<CommandBuffer>();
    const Ref<Material> inverse = MakeEffect("", "vec4(1.0 - texture(_MainTex, uv).rgb, 1.0)");

    EffectTest() {
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = {0.2f, 0.4f, 0.6f, 1};
    }
    // A command buffer is all that the passes need.
    void Draw(const std::function<void(EffectPasses&)>& effect) {
        EffectPasses passes(*buffer, {.width = 64, .height = 64});
        effect(passes);
        // The passes must be ended before the buffer is attached and the frame runs it.
        passes.End();
        camera.AddCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
        Frame::Run();
    }
};

TEST_F(EffectTest, PassesReadAndDrawThePictureAtOnce) {
    Draw([&](EffectPasses& passes) { passes.Draw({.material = inverse.Get()}); });
    EXPECT_EQ(ScreenPixel(5, 40), (Color32{204, 153, 102, 255}));
    // Drops the commands of the first effect, so that only the two new passes are recorded in the
    // buffer.
    buffer->Clear();
    Draw([&](EffectPasses& passes) {
        passes.Draw({.material = inverse.Get()});
        // This pass must read what the one before it drew: 51 becomes 204 and then 51 again.
        // Reading the untouched picture twice would leave 204.
        passes.Draw({.material = inverse.Get()});
    });
    EXPECT_EQ(ScreenPixel(5, 40), (Color32{51, 102, 153, 255}));
}

TEST_F(EffectTest, TexturesChainAndEndWithTheEffect) {
    const Ref<Material> glow = MakeEffect("blend 1 1", "texture(_MainTex, uv)"), red = MakeEffect("blend 1 1", "vec4(0.2, 0.0, 0.0, 0.0)");
    Draw([&](EffectPasses& passes) {
        const auto half = passes.Texture("_Half", {.width = 32, .height = 32}),
                   quarter = passes.Texture("_Quarter", {.width = 16, .height = 16});
        const auto shared = passes.SharedTexture("_Shared", {.width = 16, .height = 16});
        // No source means the picture so far, and no material a plain copy, so the colour arrives
        // unchanged in the shared texture.
        passes.Draw({.target = half});
        passes.Draw({.source = half, .target = quarter});
        passes.Draw({.source = quarter, .target = shared});
        passes.Draw({.material = glow.Get(), .source = shared});                // onto what is there
        passes.Draw({.material = red.Get(), .source = Engine::Target::None()}); // with nothing to read
    });
    // The glow doubles 51, 102, 153 to 102, 204 and 306, which is cut to 255. The red pass then
    // adds 51, giving 153 in red.
    EXPECT_EQ(ScreenPixel(5, 40), (Color32{153, 204, 255, 255}));
    EXPECT_FALSE(Shader::Globals().GetTexture("_Half"));
}

} // namespace
