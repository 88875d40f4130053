/*
 * Draws small shapes through Device::Submit into offscreen targets and reads pixels back, so that
 * state, value lookup, instancing and shader variants are judged by the colours they leave.
 * Shaders are built from text inside the tests, and their inputs come from property blocks,
 * materials and Shader::Globals(). Results are either exact bytes, such as 0.2 giving 51, or
 * numbers read from float targets. Scissor, inverted culling, showsDiscarded and globalMaximumLOD
 * outlast a single draw, so the tests that change them set them back.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/GraphicsBuffer.h"

namespace Engine {

struct DrawTest : GraphicsTest {};

// A triangle over the lower left half; its corners run clockwise.
static const Ref<Shader>& Triangle() {
    // Built on the first call and kept from then on, so the pass pointer that TriangleDraw hands
    // out stays valid between draws. All render state except the defaults is named by property,
    // which lets a test change it without another shader.
    static const Ref<Shader> shader = New<Shader>(R"(@shader Test/Triangle
@property _Color color 1 0.5 0 1
@pass
@state cull _Cull ztest _ZTest blend _Source _Target colormask _Mask
@vertex
uniform float _Depth;
void main() { gl_Position = vec4(vec2[3](vec2(-1, -1), vec2(-1, 1), vec2(1, -1))[gl_VertexID], _Depth, 1); }
@fragment
uniform vec4 _Color;
out vec4 color;
void main() { color = _Color; }
)");
    return shader;
}

static Draw TriangleDraw(const ShaderValues* material = nullptr) {
    // The corners come from gl_VertexID, so the quad's vertex array is only there to have one
    // bound, and its contents don't matter. The draw merely points at the material's values, which
    // must live until it is submitted.
    return {.pass = Triangle()->GetPass(0), .geometry = {.vertexArray = Device::Quad().vertexArray, .count = 3}, .material = material};
}

TEST_F(DrawTest, StateIsReadFromPropertiesAtEveryDraw) {
    const Ref<RenderTexture> target = Target(8, 8, {.depthBufferBits = 24});
    PropertyBlock values;
    // Passing false keeps the colour and depth of the draw before, which the blending and depth
    // checks below build on. Pixel (1, 1) lies inside the triangle, (7, 7) outside it.
    const auto color = [&](bool clears = true) {
        if (clears) Device::Clear(true, true);
        Device::Submit(TriangleDraw(&values.GetValues()));
        return Pixel(*target, 1, 1);
    };
    const Color32 orange{255, 128, 0, 255}, nothing{0, 0, 0, 0};
    EXPECT_EQ(color(), orange) << "names without a value give the default, which culls back faces";
    EXPECT_EQ(Pixel(*target, 7, 7), nothing);
    // 1 culls front faces, and the clockwise triangle is one, so nothing is left. The 0 further
    // down culls neither side.
    values.SetInt("_Cull", 1);
    EXPECT_EQ(color(), nothing);
    values.SetInt("_Cull", 0);
    // Bits 1 and 8 let only red and alpha through: orange loses its 128 of green and the pixel
    // ends as 255, 0, 0, 255.
    values.SetInt("_Mask", 1 | 8);
    EXPECT_EQ(color(), (Color32{255, 0, 0, 255}));
    values.Clear();
    // One and one adds the new colour to the old. 0.2 is 51, so the cleared draw leaves 51 and the
    // next one, without clearing, 102.
    values.SetInt("_Source", 1), values.SetInt("_Target", 1);
    values.SetColor("_Color", {0.2f, 0, 0, 0.2f});
    color();
    EXPECT_EQ(color(false), (Color32{102, 0, 0, 102}));
    // Test 3 passes only at equal depth. The triangle is still at depth 0, as before, so another
    // 51 is added and 153 results.
    values.SetInt("_ZTest", 3);
    EXPECT_EQ(color(false), (Color32{153, 0, 0, 153})) << "the same depth again";
    // Moved to 0.5 the triangle no longer matches the stored depth, so the pixel must stay at 153
    // instead of rising to 204.
    values.SetFloat("_Depth", 0.5f);
    EXPECT_EQ(color(false), (Color32{153, 0, 0, 153}));
}

TEST_F(DrawTest, MirroredObjectsAndViewsKeepTheirFaces) {
    const Ref<RenderTexture> target = Target(8, 8);
    const auto isDrawn = [&](bool isMirrored, bool isInverted) {
        Device::Clear(true, true);
        Device::SetInvertCulling(isInverted);
        Draw draw = TriangleDraw();
        draw.flipsFaces = isMirrored;
        Device::Submit(draw);
        // The inversion belongs to the device and not to the draw, so it is taken back before the
        // next case.
        Device::SetInvertCulling(false);
        return Pixel(*target, 1, 1).a != 0;
    };
    // Mirroring and inverting each swap the faces once. One swap alone gets the triangle culled,
    // while two cancel out and it shows again.
    EXPECT_TRUE(isDrawn(false, false) && !isDrawn(true, false) && !isDrawn(false, true) && isDrawn(true, true));
}

TEST_F(DrawTest, ValuesComeFromTheFirstSetThatHasThem) {
    const Ref<RenderTexture> target = Target(1, 1);
    const Ref<Shader> shader =
        FullScreen("@property _Declared float 0.2\nuniform float _Declared, _Open;", "color = vec4(_Declared, _Open, 0, 1);");
    const auto drawn = [&](const Draw& draw) {
        Device::Submit(draw);
        const Color32 color = Pixel(*target, 0, 0);
        return std::pair<int, int>(color.r, color.g);
    };
    // The draw keeps pointers to the values of these blocks, so what is set in them later must
    // show in the next submit without building the draw again.
    std::array<PropertyBlock, 4> sets;
    Draw draw{.pass = shader->GetPass(0),
              .geometry = Device::Quad(),
              .own = &sets[0].GetValues(),
              .block = &sets[1].GetValues(),
              .surroundings = &sets[2].GetValues(),
              .material = &sets[3].GetValues()};
    // No set has a value yet: _Declared falls back to its default of 0.2, which is 51, and _Open,
    // which has no default, reads 0.
    EXPECT_EQ(drawn(draw), std::pair(51, 0));
    Shader::Globals().SetFloat("_Declared", 1);
    Shader::Globals().SetFloat("_Open", 1);
    EXPECT_EQ(drawn(draw), std::pair(51, 255)) << "a declared default hides the global";
    // Fills the sets from the weakest to the strongest: material, surroundings, block, own. Each
    // step must hide the one before, so with i = 2 the surroundings give 42 and 82 although the
    // material still holds 43 and 83. Dividing by 255 makes the bytes come back exactly.
    for (int i = 3; i >= 0; --i) {
        sets[static_cast<size_t>(i)].SetFloat("_Declared", static_cast<float>(40 + i) / 255);
        sets[static_cast<size_t>(i)].SetFloat("_Open", static_cast<float>(80 + i) / 255);
        EXPECT_EQ(drawn(draw), std::pair(40 + i, 80 + i));
    }
}

TEST_F(DrawTest, RecordedValuesStayWhileTheMaterialGoesOn) {
    const Ref<RenderTexture> target = Target(2, 1);
    const Ref<Shader> shader = FullScreen("uniform vec4 _Color; uniform float _Share;", "color = _Color * _Share;");
    const Ref<Material> material = New<Material>(*shader);
    // Each copy has to keep the colour of its moment. If it shared storage with the material,
    // setting green would also turn the first one green.
    std::array<ShaderValues, 2> recorded;
    material->SetColor(Color::red);
    recorded[0] = material->GetValues();
    material->SetColor(Color::green);
    recorded[1] = material->GetValues();
    for (int i = 0; i < 2; ++i) {
        // Globals are not part of the recorded values and are looked up when drawing. The second
        // quad therefore gets green times 0.2, which is 51 in green and alpha.
        Shader::Globals().SetFloat("_Share", i ? 0.2f : 1);
        // One pixel per draw, so that both results can be read from the same target afterwards.
        Device::SetScissor(Rect{static_cast<float>(i), 0, 1, 1});
        DrawQuad(*shader, &recorded[static_cast<size_t>(i)]);
    }
    Device::SetScissor({});
    EXPECT_EQ(Pixel(*target, 0, 0), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(Pixel(*target, 1, 0), (Color32{0, 51, 0, 51}));
}

TEST_F(DrawTest, BindingResetsTheViewportAndKeepsTheScissor) {
    const Ref<RenderTexture> first = Target(8, 8), second = Target(8, 8);
    const Ref<Shader> white = FullScreen("", "color = vec4(1);");
    Device::SetTarget({first.Get()});
    Device::SetViewport({0, 0, 2, 8});
    Device::SetScissor(Rect{0, 0, 8, 4});
    DrawQuad(*white);
    // Binding the second target widens the viewport from 2 columns to all 8 but leaves the scissor
    // at 4 rows, hence 2 by 4 in the first target and 8 by 4 in the second.
    Device::SetTarget({second.Get()});
    DrawQuad(*white);
    Device::SetScissor({});
    // Walks along the bottom row and the left column until a pixel has no alpha, which works
    // because the picture starts in the lower left corner.
    const auto edges = [](RenderTexture& texture) { // how far the picture goes to the right and up
        int right = 0, top = 0;
        while (right < 8 && Pixel(texture, right, 0).a) ++right;
        while (top < 8 && Pixel(texture, 0, top).a) ++top;
        return std::pair(right, top);
    };
    EXPECT_EQ(edges(*first), std::pair(2, 4));
    EXPECT_EQ(edges(*second), std::pair(8, 4));

    // With this switch on, discarding paints the bound target magenta. Pixel (7, 7) lay above the
    // scissor, so its colour can only come from the discard.
    Device::showsDiscarded = true;
    Device::Discard(true, true);
    Device::showsDiscarded = false;
    EXPECT_EQ(Pixel(*second, 7, 7), (Color32{255, 0, 255, 255}));
}

TEST_F(DrawTest, EveryPassFindsTheViewAndWhatVerticesLack) {
    const Ref<RenderTexture> target = Target(1, 1, {.colorFormat = RenderTextureFormat::ARGBFloat});
    // Compiles a shader around one expression and returns its value from the single pixel. The
    // float target keeps numbers such as 7 that a byte format would clamp to 1.
    const auto read = [&](const char* value) {
        const Ref<Shader> shader = New<Shader>(std::string(R"(@shader Test/Prelude
@pass
@state cull 0 ztest 8
@vertex
out vec4 lacking;
void main() { lacking = vec4(Normal.z, Tangent.x + Tangent.w, Color.r + Color.a, UV0.w + UV3.w); gl_Position = vec4(Position, 1); }
@fragment
in vec4 lacking;
out vec4 color;
void main() { color = )") + value + "; }\n");
        DrawQuad(*shader);
        return target->OnCard().Read(0, {})[0];
    };
    // The sums check two components at once: a normal with z of 1, then tangent, colour and
    // texture coordinates whose parts add up to 2.
    EXPECT_EQ(read("lacking"), (Color{1, 2, 2, 2}));

    const Vector3 point{1, 2, 7};
    const Matrix4x4 view = Matrix4x4::Scale({1, 1, -1}) * Matrix4x4::Translate({0, 0, -2}); // from (0, 0, 2) ahead
    // Depth is spread unevenly in perspective and evenly in an orthographic view, so EyeDepth has
    // to get both right. The point at z = 7 is 5 ahead of the eye at z = 2.
    for (const Matrix4x4& projection : {Matrix4x4::Perspective(60, 1.5f, 0.3f, 100), Matrix4x4::Ortho(-3, 3, -2, 2, 0.3f, 100)}) {
        Device::SetViewProjection(view, projection);
        const Vector3 clip = (projection * view).MultiplyPoint(point);
        // The clip position goes into the inverse undivided, so the world point comes back with w
        // = 1 and needs no division. For EyeDepth it is divided by w and moved from -1..1 to 0..1,
        // the range of a depth buffer.
        const Color found = read("vec4((MatrixInvVP * ToClip(vec3(1, 2, 7))).xyz, "
                                 "EyeDepth(ToClip(vec3(1, 2, 7)).z / ToClip(vec3(1, 2, 7)).w * 0.5 + 0.5))");
        EXPECT_NEAR(found.r, 1, 0.001f);
        EXPECT_NEAR(found.b, 7, 0.001f);
        EXPECT_NEAR(found.a, 5, 0.001f) << clip.z;
    }
    const Color light = read("vec4(ToLinear(vec3(0.5)).r, ToGamma(vec3(0.5)).r, ToGamma(ToLinear(vec3(0.02))).r, 0)");
    EXPECT_NEAR(light.r, Color::ToLinear(0.5f), 1e-4f);
    EXPECT_NEAR(light.g, Color::ToGamma(0.5f), 1e-4f);
    EXPECT_NEAR(light.b, 0.02f, 1e-4f);
}

// Each instance stands on a pixel of its own and shows what it reads of itself.
static Ref<Shader> PixelShader(const char* value) {
    // Places the quad of an instance on one pixel, provided the target is 32 by 32: a cell is 1/16
    // of the -1..1 range, which is one pixel. Instance 33 becomes cell (1, 1), the second pixel of
    // the second row. The number is passed flat because GLSL does not interpolate integers.
    return New<Shader>(std::string(R"(@shader Test/Pixels
@pass
@keywords INDIRECT
@state cull 0 ztest 8
@vertex
flat out int number;
void main() {
    number = InstanceIndex;
    vec2 cell = vec2(InstanceIndex % 32, InstanceIndex / 32);
    gl_Position = vec4((cell + Position.xy * 0.5 + 0.5) / 16.0 - 1.0, 0, 1);
}
@fragment
flat in int number;
out vec4 color;
void main() { color = )") +
                       value + "; }\n");
}

TEST_F(DrawTest, EveryInstanceReadsItsOwnValues) {
    // Sixteen full rows of 32 and one more, so the last instance, 512, stands alone at the start
    // of row 16 and the pixel after it must stay empty.
    constexpr size_t count = 513;
    const Ref<RenderTexture> target = Target(32, 32, {.colorFormat = RenderTextureFormat::ARGBFloat});
    std::vector<ObjectRecord> objects(count);
    std::vector<Vector4> scaleOffsets, probes;
    for (size_t i = 0; i < count; ++i) {
        // Element 3 is the x of the translation, which ToWorld gives back for the origin. The
        // factors 1, 2 and 3 tell the three sources apart, so a mixed-up or shifted array shows at
        // once.
        objects[i].toWorld[3] = static_cast<float>(i);
        scaleOffsets.push_back({0, 0, static_cast<float>(2 * i), 0});
        probes.push_back({0, 0, 0, static_cast<float>(3 * i)});
    }
    PropertyBlock block;
    block.SetVectorArray("LightmapST", scaleOffsets);
    block.SetVectorArray("SHAg", probes);
    const Ref<Shader> shader = PixelShader("vec4(ToWorld(vec3(0)).x, LightmapST.z, AmbientLight(vec3(0, 1, 0)).g, float(number))");
    Device::Submit({.pass = shader->GetPass(0), .geometry = Device::Quad(), .objects = objects, .block = &block.GetValues()});
    const std::vector<Color> pixels = target->OnCard().Read(0, {.width = 32, .height = 32});
    for (size_t i = 0; i < count; ++i) {
        const auto number = static_cast<float>(i);
        // Stops at the first wrong instance, as one shift would otherwise report hundreds.
        ASSERT_TRUE(pixels[i] == (Color{number, 2 * number, 3 * number, number})) << i << ": " << ToText(pixels[i]);
    }
    EXPECT_EQ(pixels[count], Color::clear);
}

TEST_F(DrawTest, IndirectInstancesShareOneObjectAndCountFromZero) {
    const Ref<RenderTexture> target = Target(32, 32, {.colorFormat = RenderTextureFormat::ARGBFloat});
    const Ref<GraphicsBuffer> arguments = New<GraphicsBuffer>(10, 4, GraphicsBuffer::Kind::IndirectArguments);
    // Six indices and three instances, with all starting points at 0. They are written 20 bytes
    // in, behind room for another set of five, so the draw must honour argumentsOffset.
    const uint32_t numbers[] = {6, 3, 0, 0, 0};
    arguments->SetData(std::as_bytes(std::span(numbers)), 20);
    // Without the INDIRECT keyword the result is multiplied by zero. The expected colours
    // therefore also prove that a draw with arguments turns the keyword on by itself.
    const Ref<Shader> shader = PixelShader(R"(vec4(ToWorld(vec3(0)).x, float(number), 1, 1)
#ifndef INDIRECT
    * 0.0
#endif
    )");
    ObjectRecord object;
    object.toWorld[3] = 7;
    Device::Submit({.pass = shader->GetPass(0),
                    .geometry = IndexedQuad(),
                    .objects = {&object, 1},
                    .arguments = arguments.Get(),
                    .argumentsOffset = 20});
    const std::vector<Color> pixels = target->OnCard().Read(0, {.width = 4});
    // All three pixels show 7, the x of the only object, while the number still runs 0, 1, 2.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(pixels[static_cast<size_t>(i)], (Color{7, static_cast<float>(i), 1, 1}));
    EXPECT_EQ(pixels[3], Color::clear);
}

TEST_F(DrawTest, ASteadyFrameAllocatesNothing) {
    const Ref<RenderTexture> target = Target(16, 16, {.depthBufferBits = 24});
    const Ref<Shader> shader = FullScreen("uniform vec4 _Color; uniform ivec2 _Pair; uniform sampler2D _MainTex;",
                                          "color = _Color * float(_Pair.y) * texture(_MainTex, uv);");
    const Ref<Material> material = New<Material>(*shader);
    const std::vector<ObjectRecord> objects(100);
    // Names are turned into ids before the frames start, so that the loop sets values by number
    // alone.
    const int pair = ShaderNames::Id("_Pair"), color = ShaderNames::Id("_Color"), picture = ShaderNames::Id("_MainTex");
    const auto drawFrame = [&](int frame) {
        const auto number = static_cast<float>(frame);
        Shader::Globals().SetVector(pair, {number, number, 0, 0});
        const Ref<RenderTexture> temporary = RenderTexture::GetTemporary({.width = 16, .height = 16});
        for (RenderTexture* into : {temporary.Get(), target.Get()}) {
            Device::SetTarget({into});
            Device::Clear(true, true);
            material->SetColor(color, {number, 0, 0, 1});
            const ShaderValues recorded = material->GetValues(); // so that the next change copies them
            material->SetTexture(picture, temporary.Get());
            Device::Submit({.pass = shader->GetPass(0), .geometry = Device::Quad(), .objects = objects, .material = &recorded});
        }
        // Given back within the frame, so that the next one can be served with the same texture
        // instead of a new one.
        RenderTexture::ReleaseTemporary(temporary.Get());
        Device::Present();
    };
    // The first ten frames may allocate while pools and caches fill up. Only the ten after them
    // are counted, and no expectation runs in between, since it could allocate too.
    int frame = 0;
    while (frame < 10) drawFrame(frame++);
    const size_t before = CountAllocations();
    while (frame < 20) drawFrame(frame++);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(DrawTest, AMistakeInTheTextIsToldOnceWithItsPlace) {
    const Ref<RenderTexture> target = Target(1, 1);
    const Ref<Shader> wrong = New<Shader>(R"(@from own/Wrong.shader 1
@shader Test/Wrong
@pass Forward
@vertex
void main() { gl_Position = vec4(Position, 1); }
@fragment
out vec4 color;
@from lib/Broken.glsl 41
float fine;
void main() { color = missing; }
)");
    DrawQuad(*wrong);
    // Drawing again must not repeat the complaint. Both draws leave the target untouched.
    DrawQuad(*wrong);
    EXPECT_EQ(Pixel(*target, 0, 0), (Color32{0, 0, 0, 0}));
    ASSERT_EQ(complaints.size(), 1u);
    EXPECT_TRUE(complaints[0].starts_with("[Shader]Test/Wrong Forward: lib/Broken.glsl:42")) << complaints[0];
    // This complaint was expected, so it is taken off the list that the fixture keeps.
    complaints.clear();
}

TEST_F(DrawTest, KeywordsOfAllSourcesMakeTheVariant) {
    const Ref<RenderTexture> target = Target(1, 1);
    const Ref<Shader> shader = FullScreen("@keywords RED GREEN BLUE", R"(color = vec4(0, 0, 0, 1);
#ifdef RED
    color.r = 1.0;
#endif
#ifdef GREEN
    color.g = 1.0;
#endif
#ifdef BLUE
    color.b = 1.0;
#endif
)");
    PropertyBlock material;
    material.EnableKeyword("GREEN");
    // The shader doesn't declare this one, so it must not disturb the choice of the variant.
    material.EnableKeyword("NOT_KNOWN");
    Shader::Globals().EnableKeyword("BLUE");
    DrawQuad(*shader, &material.GetValues());
    EXPECT_EQ(Pixel(*target, 0, 0), (Color32{0, 255, 255, 255}));
    // The same shader and material now need another variant, so blue goes while the material's
    // green stays.
    Shader::Globals().DisableKeyword("BLUE");
    DrawQuad(*shader, &material.GetValues());
    EXPECT_EQ(Pixel(*target, 0, 0), (Color32{0, 255, 0, 255}));
}

TEST_F(DrawTest, TheLevelOfDetailPicksTheSubShader) {
    const auto pass = [](const char* name) {
        return std::string("@pass ") + name + "\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n";
    };
    const Ref<Shader> shader = New<Shader>("@shader Test/Levels\n@subshader 100\n" + pass("Low") + "@subshader 300\n@queue 2450\n" +
                                           pass("High tag=Forward") + pass("Extra"));
    // Puts the limit back before returning, because it is static and would change which passes
    // later lookups see. A missing pass gives an empty name, hence the two spaces in the results
    // for the lower level.
    const auto inForce = [&](int level) {
        Shader::globalMaximumLOD = level;
        const std::string names = shader->GetPassName(0) + " " + shader->GetPassName(1) + " " + std::to_string(shader->GetRenderQueue());
        Shader::globalMaximumLOD = INT32_MAX;
        return names;
    };
    EXPECT_EQ(inForce(INT32_MAX), "High Extra 2450");
    // 299 is just below the 300 of the second subshader, so the first takes over, with one pass
    // and the default queue of 2000.
    EXPECT_EQ(inForce(299), "Low  2000");
    // No subshader is as low as 50, yet the lowest one is used instead of none.
    EXPECT_EQ(inForce(50), "Low  2000");
    EXPECT_EQ(shader->GetPass(0)->tag, ShaderNames::Id("Forward"));
    EXPECT_EQ(shader->FindPass("Extra"), 1);
    // The limit is back at its maximum, so the upper subshader is in force and passes of the other
    // one are not found.
    EXPECT_EQ(shader->FindPass("Low"), -1);
}

} // namespace Engine
