/*
 * Records commands into a buffer, runs them and reads single pixels back to see what arrived. Two
 * small targets, cleared before each test, allow comparing what was drawn before and after some
 * change. The tests pin down which values are taken when a command is recorded and which when it
 * runs, and what binding a target resets, keeps or discards. Nothing reaches the targets before
 * Run, so pixels are read after it.
 */
#include "engine/graphics/Shader.h"
#include "support/pictures/PictureTest.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/ObjectData.h"

namespace Engine {

struct CommandBufferTest : GraphicsTest {
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("test");
    const Ref<RenderTexture> left = New<RenderTexture>(RenderTextureDescriptor{.width = 8, .height = 8, .depthBufferBits = 24});
    const Ref<RenderTexture> right = New<RenderTexture>(RenderTextureDescriptor{.width = 8, .height = 8, .depthBufferBits = 24});
    const Ref<Mesh> quad = New<Mesh>(); // from -1 to 1

    CommandBufferTest() {
        quad->SetVertices(std::vector<Vector3>{{-1, -1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}});
        quad->SetTriangles(std::vector<int>{0, 1, 2, 2, 1, 3});
        // With both matrices at identity the quad's corners are those of the clip space, so it
        // fills the whole target.
        Device::SetViewProjection(Matrix4x4::identity, Matrix4x4::identity);
        for (RenderTexture* texture : {left.Get(), right.Get()}) {
            Device::SetTarget({texture, texture});
            Device::Clear(true, true);
        }
    }
    ~CommandBufferTest() override { CommandBuffer::Release(buffer); }

    // Its colour and a global one, added up.
    static Ref<Material> Paint(const Color& color) {
        // _Added is not declared as a property, so the material has no value of its own for it and
        // the global one counts.
        const Ref<Material> material = New<Material>(*MakeShader("@property _Color color 0 0 0 0", "color = _Color + _Added;"));
        material->SetColor(color);
        return material;
    }
    // The declarations stand before the pass and yet reach its fragment code; the body becomes the
    // fragment's main and has to set color.
    static Ref<Shader> MakeShader(const std::string& declarations, const std::string& body) {
        return New<Shader>("@shader Test\n" + declarations + R"(
@pass
@state cull 0 ztest 4 zwrite 1
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
uniform vec4 _Color, _Added;
out vec4 color;
void main() { )" + body + " }\n");
    }
    // Clearing keeps commands that have already run from running again with the next ones.
    void Run() {
        buffer->Execute();
        buffer->Clear();
    }
};

TEST_F(CommandBufferTest, DrawsKeepTheirMaterialAndReadGlobalsWhenTheyRun) {
    const Ref<Material> material = Paint(Color::red);
    buffer->Blit(Target::None(), Target::Of(*left), material.Get());
    material->SetColor(Color::green);
    // The left draw runs before this and adds nothing, which leaves pure red. The right one was
    // recorded with green and finds blue, which makes cyan. The white set last shows nowhere.
    buffer->SetGlobalColor("_Added", {0, 0, 1, 0});
    buffer->Blit(Target::None(), Target::Of(*right), material.Get());
    material->SetColor(Color::white);
    Run();
    EXPECT_EQ(Pixel(*left, 4, 4), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(Pixel(*right, 4, 4), (Color32{0, 255, 255, 255}));
}

TEST_F(CommandBufferTest, BindingResetsOnlyTheViewport) {
    const Ref<Material> material = Paint(Color::red);
    // Halved in width, the quad covers columns 2 to 5 of 8, and the scissor leaves rows 0 to 3.
    // Both are set before the targets are bound and must survive that.
    buffer->SetViewProjection(Matrix4x4::Scale({0.5f, 1, 1}), Matrix4x4::identity);
    buffer->SetScissor({0, 0, 8, 4});
    buffer->SetTarget(Target::Of(*left));
    buffer->SetViewport({0, 0, 2, 2});
    buffer->SetTarget(Target::Of(*right));
    buffer->DrawMesh(*quad, Matrix4x4::identity, *material);
    buffer->DisableScissor();
    Run();
    // Had the small viewport of the left target remained, this pixel would have stayed empty.
    EXPECT_EQ(Pixel(*right, 2, 3).r, 255);
    EXPECT_EQ(Pixel(*right, 1, 3).r, 0) << "the matrices count";
    EXPECT_EQ(Pixel(*right, 4, 4).r, 0) << "so does the scissor";
}

TEST_F(CommandBufferTest, BlitsLeaveNoDepthBound) {
    const Ref<Material> material = Paint(Color::red);
    buffer->SetTarget(Target::Of(*left));
    buffer->ClearTarget(true, false, {}, 0); // nothing is nearer
    buffer->DrawMesh(*quad, Matrix4x4::Translate({0, 0, 0.5f}), *material);
    Run();
    EXPECT_EQ(Pixel(*left, 4, 4).r, 0);
    // The blit binds the target without its depth. The same draw that has just failed against the
    // cleared depth now passes and paints over the green.
    buffer->Blit(Target::None(), Target::Of(*left), Paint(Color::green).Get());
    buffer->DrawMesh(*quad, Matrix4x4::Translate({0, 0, 0.5f}), *material);
    Run();
    EXPECT_EQ(Pixel(*left, 4, 4), (Color32{255, 0, 0, 255}));
}

TEST_F(CommandBufferTest, WhatNeedNotBeKeptIsGone) {
    // Makes discarded content visible as magenta, which otherwise might by chance still look
    // right.
    Device::showsDiscarded = true;
    const Color32 magenta = {255, 0, 255, 255};
    buffer->SetTarget(Target::Of(*left), LoadAction::DontCare);
    buffer->SetTarget(Target::Of(*right), LoadAction::Load, StoreAction::DontCare);
    buffer->ClearTarget(true, true, Color::green);
    Run();
    EXPECT_EQ(Pixel(*left, 4, 4), magenta);
    // What need not be stored is given up when another target is bound, not before.
    EXPECT_EQ(Pixel(*right, 4, 4), (Color32{0, 255, 0, 255})) << "still bound";
    buffer->SetTarget(Target::Of(*left));
    Run();
    EXPECT_EQ(Pixel(*right, 4, 4), magenta);
    // The switch is static and would otherwise colour later tests.
    Device::showsDiscarded = false;
}

TEST_F(CommandBufferTest, CopiesAreScaled) {
    buffer->SetTarget(Target::Of(*left));
    // The scissor limits the clearing, so only columns 0 to 3 turn red.
    buffer->SetScissor({0, 0, 4, 8});
    buffer->ClearTarget(true, true, Color::red);
    buffer->DisableScissor();
    const Ref<RenderTexture> large = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 32});
    const Ref<RenderTexture> depth = New<RenderTexture>(
        RenderTextureDescriptor{.width = 8, .height = 8, .colorFormat = RenderTextureFormat::Depth, .depthBufferBits = 24});
    buffer->Blit(Target::Of(*left), Target::Of(*large));
    // A picture goes the other way, through a shader.
    const Ref<Texture2D> picture = New<Texture2D>(1, 1);
    picture->SetPixels(std::vector{Color::blue});
    picture->Apply();
    buffer->Blit(Target::Of(*picture), Target::Of(*right));
    Run();
    // Column 4 of 16 corresponds to column 2 of 8, which is red, and column 12 to column 6, which
    // is not.
    EXPECT_TRUE(Pixel(*large, 4, 20).r == 255 && Pixel(*large, 12, 20).r == 0);
    EXPECT_EQ(Pixel(*right, 7, 0), (Color32{0, 0, 255, 255}));
}

TEST_F(CommandBufferTest, TemporaryTexturesAreGlobalForAWhile) {
    const int name = ShaderNames::Id("_Somewhere");
    const Ref<Material> material = New<Material>(*MakeShader("uniform sampler2D _Somewhere;", "color = texture(_Somewhere, vec2(0.5));"));
    buffer->GetTemporary(name, {.width = 4, .height = 4});
    buffer->SetTarget(Target::Named(name));
    buffer->ClearTarget(false, true, Color::green);
    // The material was never given a texture: the shader finds the temporary one by its global
    // name alone.
    buffer->Blit(Target::None(), Target::Of(*left), material.Get());
    buffer->ReleaseTemporary(name);
    buffer->Blit(Target::None(), Target::Of(*right), material.Get());
    Run();
    EXPECT_EQ(Pixel(*left, 4, 4), (Color32{0, 255, 0, 255}));
    // After the release the name stands for no texture, and sampling it gives white.
    EXPECT_EQ(Pixel(*right, 4, 4), (Color32{255, 255, 255, 255}));
}

// More instances than fit into one call, each with an element of its own.
TEST_F(CommandBufferTest, EachInstanceHasItsOwnValues) {
    constexpr int count = 513;
    const Ref<RenderTexture> row = New<RenderTexture>(RenderTextureDescriptor{.width = count, .height = 1});
    const Ref<Shader> shader = MakeShader("", "color = vec4(LightmapST.x, SHAr.w, SHC.x, 1.0);");
    PropertyBlock block;
    std::vector<Matrix4x4> matrices;
    std::vector<Vector4> lightmaps, reds, last;
    for (int i = 0; i < count; ++i) {
        // Values repeat every 255 instances, so each is exact in a byte. Instance 512 has 2 where
        // instance 0 has 0, so a further call that started reading at the first element again
        // would be noticed.
        const float value = static_cast<float>(i % 255) / 255;
        // Each quad becomes one pixel wide and sits on the centre of its own pixel: the first at
        // -512/513, the last at 512/513.
        matrices.push_back(Matrix4x4::Translate({(2 * i + 1.0f) / count - 1, 0, 0}) * Matrix4x4::Scale({1.0f / count, 1, 1}));
        // The three arrays differ in value and in the component used, so mixed-up arrays show in
        // the colour.
        lightmaps.push_back({value, 0, 0, 0}), reds.push_back({0, 0, 0, 1 - value}), last.push_back({value / 2, 0, 0, 0});
    }
    block.SetVectorArray("_LightmapST", lightmaps);
    block.SetVectorArray("SHAr", reds);
    block.SetVectorArray("SHC", last);
    const auto expectAll = [&](const char* how) {
        Run();
        const std::vector<Color> pixels = row->OnCard().Read(0, {.width = count});
        for (int i = 0; i < count; ++i) {
            const Color32 pixel = pixels[static_cast<size_t>(i)];
            const int value = i % 255;
            // Blue holds half the value: 3 becomes 1.5 and is stored as 1 or 2, which doubled is
            // off by one. Hence the tolerance.
            ASSERT_TRUE(pixel.r == value && pixel.g == 255 - value && std::abs(2 * pixel.b - value) <= 1) << i << how;
        }
    };
    const Ref<Material> material = New<Material>(*shader);
    buffer->SetTarget(Target::Of(*row));
    buffer->DrawMeshInstanced(*quad, 0, *material, 0, matrices, &block);
    expectAll(", sent");
    buffer->SetTarget(Target::Of(*row));
    // Without clearing, the pixels of the first draw would pass for those of the second.
    buffer->ClearTarget(true, true, Color::clear);
    buffer->DrawMeshInstanced(*quad, 0, *material, 0, *ObjectData::Keep(matrices, block.GetValues()), false);
    expectAll(", kept on the card");
}

} // namespace Engine
