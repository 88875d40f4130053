/*
 * Checks textures from both sides: what their methods return from memory and what a shader reads
 * from the card. Sampled is the usual way to the second: it draws one pixel with a texture into a
 * small float target and reads that back. Around this the tests cover pixel formats, levels,
 * copies, cube maps, volumes, render targets, the pool of temporary textures and picture files.
 * Changes made in memory reach the card with Apply, while OnCardChanged says that the card holds
 * the newer pixels.
 */
#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/PixelCodec.h"
#include "engine/graphics/Texture2DArray.h"
#include "engine/graphics/Texture3D.h"

#include <turbojpeg.h>

namespace Engine {

struct TextureTest : GraphicsTest {
    // A single pixel of floats, so what a shader reads comes back without being rounded to bytes.
    const Ref<RenderTexture> target = Target(1, 1, {.colorFormat = RenderTextureFormat::ARGBFloat});

    // What a shader reads in the middle of a pixel of the texture, or wherever it looks.
    Color Sampled(Texture& texture, const char* kind = "sampler2D", const char* uv = "vec2(0.5)") {
        // Builds a shader for the kind of sampler and the place that the caller names; both are
        // pasted in as GLSL, so a sampler2DArray needs a vec3. The precision is spelled out
        // because GLSL ES has no default one for array and volume samplers.
        const Ref<Shader> shader =
            FullScreen(std::string("uniform highp ") + kind + " _Picture;", std::string("color = texture(_Picture, ") + uv + ");");
        PropertyBlock values;
        values.SetTexture("_Picture", &texture);
        Device::SetTarget({target.Get()});
        DrawQuad(*shader, &values.GetValues());
        return target->OnCard().Read(0, {})[0];
    }
};

// Compares the channel that differs most. The default of 0.01 is more than two steps of an 8-bit
// channel, which are 1/255 = 0.004 each.
static bool AreNear(const Color& a, const Color& b, float distance = 0.01f) {
    const Color way = a - b;
    return std::max({std::abs(way.r), std::abs(way.g), std::abs(way.b), std::abs(way.a)}) < distance;
}

TEST_F(TextureTest, FormatsKeepWhatTheyCan) {
    // Every case is filled with the same colour, and stored is what the format can keep of it.
    // Alpha8 reads as white with the alpha given; RFloat keeps red and reads 0, 0, 1 for the rest.
    const struct {
        TextureFormat format;
        Color stored;
    } cases[] = {{TextureFormat::Alpha8, {1, 1, 1, 0.8f}},
                 {TextureFormat::RGBA32, {0.2f, 0.4f, 0.6f, 0.8f}},
                 {TextureFormat::ARGB32, {0.2f, 0.4f, 0.6f, 0.8f}},
                 {TextureFormat::BGRA32, {0.2f, 0.4f, 0.6f, 0.8f}},
                 {TextureFormat::RGBAHalf, {0.2f, 0.4f, 0.6f, 0.8f}},
                 {TextureFormat::RFloat, {0.2f, 0, 0, 1}},
                 {TextureFormat::RGBAFloat, {0.2f, 0.4f, 0.6f, 0.8f}}};
    for (const auto& [format, stored] : cases) {
        // Three pixels a side make rows of 3 bytes in Alpha8. That is no multiple of four, so a
        // wrong row alignment on the way to or from the card would show.
        const Ref<Texture2D> texture = New<Texture2D>(3, 3, format);
        texture->SetPixels(std::vector<Color>(9, {0.2f, 0.4f, 0.6f, 0.8f}));
        texture->Apply();
        EXPECT_TRUE(AreNear(Sampled(*texture), stored)) << ToText(format) << " on the card: " << ToText(Sampled(*texture));
        EXPECT_TRUE(AreNear(texture->GetPixels()[5], stored)) << ToText(format);
        // Copies the bytes before OnCardChanged, since the next call of GetRawTextureData fetches
        // them from the card and the two are to be compared.
        const std::vector<std::byte> bytes(texture->GetRawTextureData().begin(), texture->GetRawTextureData().end());
        texture->OnCardChanged();
        EXPECT_TRUE(std::ranges::equal(texture->GetRawTextureData().first(bytes.size()), bytes))
            << ToText(format) << " fetched from the card";
    }
}

TEST_F(TextureTest, HalfNumbersAreRoundedToTheNearest) {
    // Includes the limits of a half: 65504 is the largest, 6.1035156e-5 (2^-14) the smallest
    // normal and 5.9604645e-8 (2^-24) the smallest of all. 0.33325195 is the half nearest to a
    // third.
    for (const float value : {0.0f, 1.0f, -2.5f, 65504.0f, 6.1035156e-5f, 5.9604645e-8f, 0.33325195f, 1e-9f, 1e9f}) {
        std::byte bytes[8];
        PixelCodec::Write(TextureFormat::RGBAHalf, {value, 0, 0, 0}, bytes);
        // 1e-9 is less than half of the smallest step and becomes 0; 1e9 is beyond the largest
        // half and becomes infinity. The other values are halves already and must return
        // unchanged.
        const float expected = value == 1e-9f ? 0 : value == 1e9f ? INFINITY : value;
        EXPECT_EQ(PixelCodec::Read(TextureFormat::RGBAHalf, bytes).r, expected);
    }
}

TEST_F(TextureTest, OnlyAppliedChangesShow) {
    const Ref<Texture2D> texture = New<Texture2D>(4, 4, TextureFormat::RGBA32, false);
    texture->filterMode = FilterMode::Point;
    texture->SetPixels(std::vector<Color>(16, Color::red));
    texture->Apply();
    // One pixel wide and two high from (2, 1): green goes to (2, 1) and blue to (2, 2). The shader
    // coordinates below hit pixel centres, as 0.625 * 4 = 2.5 lies in column 2 and 0.375 * 4 = 1.5
    // in row 1.
    texture->SetPixels(2, 1, 1, 2, std::vector<Color>{Color::green, Color::blue});
    EXPECT_EQ(Sampled(*texture, "sampler2D", "vec2(0.625, 0.375)"), Color::red);
    texture->Apply();
    EXPECT_EQ(Sampled(*texture, "sampler2D", "vec2(0.625, 0.375)"), Color::green);
    EXPECT_EQ(Sampled(*texture, "sampler2D", "vec2(0.625, 0.625)"), Color::blue);
    EXPECT_EQ(Sampled(*texture, "sampler2D", "vec2(0.375, 0.625)"), Color::red);
    // Column 3 with a width of 2 would end at 5 in a texture 4 wide.
    EXPECT_THROW(texture->SetPixels(3, 3, 2, 1, std::vector<Color>(2)), std::out_of_range);
    const Ref<Texture2D> other = New<Texture2D>(4, 4, TextureFormat::RGBA32, false);
    // This green pixel waits in memory while the copy writes to the same texture on the card. The
    // Apply that follows has to keep it.
    texture->SetPixels(0, 0, 1, 1, std::vector<Color>{Color::green});
    Graphics::CopyTexture(*other, 0, 0, *texture, 0, 0);
    texture->Apply();
    EXPECT_EQ(texture->GetPixels()[0], Color::green) << "a copy does not undo what waits to be applied";
    texture->SetPixels(2, 1, 1, 2, std::vector<Color>{Color::green, Color::blue});
    // The second argument gives up the copy in memory. Reading then throws, but the card keeps the
    // pixels, so sampling goes on. The middle, 0.5 * 4 = 2, falls into pixel (2, 2), which is
    // blue.
    texture->Apply(true, true);
    EXPECT_FALSE(texture->IsReadable());
    EXPECT_THROW(texture->GetPixels(), std::runtime_error);
    EXPECT_EQ(Sampled(*texture), Color::blue);
}

TEST_F(TextureTest, LevelsAreMadeStoredHiddenAndDropped) {
    // Four levels that differ, as content may store them.
    std::vector<Color32> levels;
    // The levels hold 64, 16, 4 and 1 pixels, with red at 0, 60, 120 and 180, so the red that is
    // read tells which level it came from.
    for (int level = 0; level < 4; ++level)
        levels.insert(levels.end(), size_t{1} << (6 - 2 * level), Color32{static_cast<uint8_t>(level * 60), 0, 0, 255});
    const Ref<Texture2D> texture = New<Texture2D>(8, 8);
    texture->filterMode = FilterMode::Trilinear;
    texture->SetRawTextureData(std::as_bytes(std::span(levels)));
    // Apply must leave stored levels alone. Made anew from the black first level, they would all
    // read 0.
    texture->Apply();
    // Reads the middle of one level as a number from 0 to 255. The ".0" makes the level a float
    // literal, which GLSL ES requires there. Level 9 does not exist, so the last one, 3, answers
    // with 180.
    const auto red = [&](int level) {
        const std::string call = "vec2(0.5), " + std::to_string(level) + ".0";
        const Ref<Shader> shader = FullScreen("uniform sampler2D _MainTex;", "color = textureLod(_MainTex, " + call + ");");
        PropertyBlock values;
        values.SetTexture("_MainTex", texture.Get());
        Device::SetTarget({target.Get()});
        DrawQuad(*shader, &values.GetValues());
        return Maths::RoundToInt(target->OnCard().Read(0, {})[0].r * 255);
    };
    EXPECT_TRUE(red(0) == 0 && red(2) == 120 && red(9) == 180);
    // A bias that was merely added would turn 9 into 8 and still end at level 3. Reading 120 shows
    // that it limits the levels instead: with -1 the coarsest allowed is 2, and with 1 the finest
    // is 1.
    texture->mipMapBias = -1;
    EXPECT_EQ(red(9), 120) << "the coarsest level is kept off";
    texture->mipMapBias = 1;
    EXPECT_EQ(red(0), 60) << "the finest is";
    texture->mipMapBias = 0;

    // Static, so it applies to textures in general, and it is put back before the array is made.
    // Of the four levels of an 8 x 8 texture the two finest are left out, so the card gets 2 x 2
    // and 1 x 1.
    Texture2D::mipmapLimit = 2;
    const Ref<Texture2D> small = New<Texture2D>(8, 8);
    small->SetRawTextureData(std::as_bytes(std::span(levels)));
    EXPECT_EQ(small->OnCard().Levels(), 2);
    Texture2D::mipmapLimit = 0;
    const Ref<Texture2DArray> sheet = New<Texture2DArray>(8, 8, 2);
    // The finest level that small has on the card is 2 x 2 with red 120. It has to be stretched
    // over the whole 8 x 8 slice, as the far corner (7, 7) shows.
    Graphics::CopyTexture(*small, 0, 0, *sheet, 1, 0);
    EXPECT_EQ(Color32(sheet->OnCard().Read(0, {.x = 7, .y = 7, .z = 1})[0]).r, 120) << "in the size that it should have";
    small->OnCardChanged();
    // Fetching from the smaller texture on the card still gives 8 * 8 pixels, the size that the
    // texture claims.
    EXPECT_EQ(small->GetPixels().size(), 64u);

    texture->SetPixels(std::vector<Color>(64, Color::white));
    texture->Apply();
    EXPECT_EQ(red(3), 255) << "levels follow a change";
}

TEST_F(TextureTest, AllKindsAreCopiedOnTheCard) {
    // Neither texture is applied, so CopyTexture has to bring their pixels to the card before it
    // copies.
    const Ref<Texture2D> red = New<Texture2D>(4, 4), small = New<Texture2D>(2, 2);
    red->SetPixels(std::vector<Color>(16, Color::red));
    small->SetPixels(std::vector<Color>(4, Color::green));
    const Ref<Texture2DArray> sheet = New<Texture2DArray>(4, 4, 3);
    Graphics::CopyTexture(*red, 0, 0, *sheet, 2, 0);
    EXPECT_EQ(Sampled(*sheet, "sampler2DArray", "vec3(0.5, 0.5, 2)"), Color::red);
    // Level 1 of a 4 x 4 texture is 2 x 2, exactly the size of small.
    Graphics::CopyTexture(*small, 0, 0, *red, 0, 1);
    EXPECT_EQ(red->OnCard().Read(1, {})[0], Color::green);

    // Each block is the 16 bytes of one 4 x 4 texture without further levels. Bytes that are not
    // listed are zero.
    const struct {
        TextureFormat format;
        std::array<uint8_t, 16> block; // of one colour
        Color32 color;
    } compressed[] = {
        {TextureFormat::DXT5, {255, 255, 0, 0, 0, 0, 0, 0, 0x00, 0xF8, 0x00, 0xF8}, {255, 0, 0, 255}},
        {TextureFormat::ETC2_RGBA8, {255}, {2, 2, 2, 255}},
        {TextureFormat::ASTC_4x4, {0xFC, 0xFD, 255, 255, 255, 255, 255, 255, 0, 0, 255, 255, 0, 0, 255, 255}, {0, 255, 0, 255}},
    };
    for (const auto& [format, block, color] : compressed) {
        const Ref<Texture2D> texture = New<Texture2D>(4, 4, format, false);
        texture->SetRawTextureData(std::as_bytes(std::span(block)));
        const Ref<Texture2DArray> slices = New<Texture2DArray>(4, 4, 2, format, false);
        Graphics::CopyTexture(*texture, 0, 0, *slices, 1, 0);
        EXPECT_EQ(Color32(Sampled(*slices, "sampler2DArray", "vec3(0.5, 0.5, 1)")), color) << ToText(format);
        // From here the copy in memory counts as outdated. Compressed pixels are not fetched back,
        // so both ways of reading throw instead of returning old data.
        texture->OnCardChanged();
        EXPECT_THROW(texture->GetPixels(), std::runtime_error);
        EXPECT_THROW(texture->GetRawTextureData(), std::runtime_error) << "only the card has it";
    }
}

TEST_F(TextureTest, CubeMapsAndVolumesStandAsTheyWereStored) {
    // Red numbers the face and green the pixel within it. The direction (0.5, 0.5, 1) meets the
    // fifth face, 4 * 40 = 160, in the right column of its first row, pixel 1, so green is 60. The
    // rows of a face therefore start at the top.
    std::vector<Color32> faces;
    for (uint8_t face = 0; face < 6; ++face)
        for (uint8_t pixel = 0; pixel < 4; ++pixel)
            faces.push_back({static_cast<uint8_t>(face * 40), static_cast<uint8_t>(pixel * 60), 0, 255});
    const Ref<Cubemap> cube = New<Cubemap>();
    cube->width = cube->height = 2;
    cube->filterMode = FilterMode::Point;
    cube->SetRawTextureData(std::as_bytes(std::span(faces)));
    // Ahead, to the right and up: of the fifth face, seen from inside, the upper right corner.
    EXPECT_EQ(Color32(Sampled(*cube, "samplerCube", "vec3(0.5, 0.5, 1)")), (Color32{160, 60, 0, 255}));

    std::vector<Color32> slices;
    // Red is 30 times the index, and x runs fastest, then y, then z. The place sampled below is x
    // = 1, y = 0, z = 1, so the index is 1 + 0 + 4 = 5 and red is 150.
    for (uint8_t i = 0; i < 8; ++i) slices.push_back({static_cast<uint8_t>(i * 30), 0, 0, 255});
    const Ref<Texture3D> volume = New<Texture3D>();
    volume->width = volume->height = volume->depth = 2;
    volume->filterMode = FilterMode::Point;
    volume->SetRawTextureData(std::as_bytes(std::span(slices)));
    EXPECT_EQ(Color32(Sampled(*volume, "sampler3D", "vec3(0.75, 0.25, 0.75)")).r, 150);
}

TEST_F(TextureTest, WhatIsMissingReadsWhiteOrBlack) {
    const Ref<Shader> shader = FullScreen(
        R"(@property _Bump texture2D bump
uniform sampler2D _Bump, _None; uniform samplerCube _Cube; uniform sampler2DShadow _Shadow; uniform vec4 _None_TexelSize, _None_ST;)",
        "color = vec4(texture(_Bump, uv).b, texture(_None, uv).r, texture(_Cube, vec3(1)).r, texture(_Shadow, vec3(uv, 1)) * _None_ST.x);");
    Device::SetTarget({target.Get()});
    DrawQuad(*shader);
    // In order: a missing bump map has full blue, a missing plain texture is white, a missing cube
    // map is black, and a missing shadow map leaves everything lit. The last is multiplied by
    // _None_ST.x, which has to be 1 without a texture.
    EXPECT_EQ(target->OnCard().Read(0, {})[0], (Color{1, 1, 0, 1}));

    Ref<Texture2D> picture = New<Texture2D>(2, 2);
    picture->SetPixels(std::vector<Color>(4, Color::black));
    PropertyBlock values;
    values.SetTexture("_None", picture.Get());
    DrawQuad(*shader, &values.GetValues());
    EXPECT_EQ(target->OnCard().Read(0, {})[0].g, 0);
    // The block still names the texture after its end. It is drawn with once before the sweep and
    // once after it; the result is read after the second draw.
    Objects::End(*picture);
    DrawQuad(*shader, &values.GetValues());
    Objects::Sweep();
    DrawQuad(*shader, &values.GetValues());
    EXPECT_EQ(target->OnCard().Read(0, {})[0].g, 1) << "a destroyed texture is a missing one";
}

TEST_F(TextureTest, EveryTargetFormatIsDrawnInto) {
    // Goes through numbers rather than names, so that those without a format are tried too:
    // Supports has to refuse them.
    for (int number = 0; number < 40; ++number) {
        const auto format = static_cast<RenderTextureFormat>(number);
        const bool isNamed = EnumerationOf(static_cast<RenderTextureFormat*>(nullptr)).Find(number);
        ASSERT_EQ(RenderTexture::Supports(format), isNamed) << number;
        if (!isNamed) continue;
        // Asks for 20 bits of depth and gets the next size up, 24.
        const Ref<RenderTexture> texture = Target(4, 4, {.colorFormat = format, .depthBufferBits = 20});
        EXPECT_EQ(texture->GetDepth(), 24);
        // Target leaves the new texture set as the one drawn into, so this clears it.
        Device::Clear(true, true, {0.5f, 0.5f, 0.5f, 1}, 0.5f);
        const float expected = format == RenderTextureFormat::Shadowmap ? 1 : 0.5f; // not for this sampler
        // The margin leaves room for formats with few bits: in four bits a half becomes 7/15 or
        // 8/15, which is 0.033 away.
        EXPECT_NEAR(Sampled(*texture).r, expected, 0.05f) << ToText(format);
    }
    const Ref<RenderTexture> changed = Target(4, 4);
    // Changed after the texture was made. The descriptor follows, and OnCard has to provide the
    // new size: 6 * 4 = 24 pixels.
    changed->width = 6;
    changed->SetDepth(16);
    EXPECT_EQ(changed->GetDescriptor(), (RenderTextureDescriptor{.width = 6, .height = 4, .depthBufferBits = 16}));
    EXPECT_EQ(changed->OnCard().Read(0, {.width = 6, .height = 4}).size(), 24u);

    const Ref<RenderTexture> levels = Target(4, 4, {.depthBufferBits = 24, .useMipMap = true});
    // Draws into level 1, which is 2 x 2, so (1, 1) is its last pixel.
    Device::SetTarget({levels.Get(), levels.Get(), 1});
    Device::Clear(true, true, Color::green);
    EXPECT_EQ(levels->OnCard().Read(1, {.x = 1, .y = 1})[0], Color::green) << "of which there is no depth";

    const Ref<RenderTexture> shadows = Target(4, 4, {.colorFormat = RenderTextureFormat::Shadowmap, .depthBufferBits = 16});
    // The stored depth is 0.5. A shadow sampler compares instead of reading: 0.4 is nearer and
    // gives 1, while 0.6 lies behind and gives 0.
    Device::Clear(true, true, {}, 0.5f);
    const Ref<Shader> shader = FullScreen("uniform sampler2DShadow _MainTex;",
                                          "color = vec4(texture(_MainTex, vec3(uv, 0.4)), texture(_MainTex, vec3(uv, 0.6)), 0, 0);");
    PropertyBlock values;
    values.SetTexture("_MainTex", shadows.Get());
    Device::SetTarget({target.Get()});
    DrawQuad(*shader, &values.GetValues());
    EXPECT_EQ(target->OnCard().Read(0, {})[0], (Color{1, 0, 0, 0}));
}

TEST_F(TextureTest, TemporaryTexturesAreUsedAgainAndGoWhenIdle) {
    const RenderTextureDescriptor descriptor{.width = 16, .height = 16, .depthBufferBits = 24};
    const size_t before = Graphics::AllocatedBytes();
    Ref<RenderTexture> first = RenderTexture::GetTemporary(descriptor);
    first->Create();
    first->wrapMode = TextureWrapMode::Repeat;
    // Colour and depth take 4 bytes a pixel each, hence the 2. The memory is counted once Create
    // has run.
    EXPECT_EQ(Graphics::AllocatedBytes(), before + 2 * 16 * 16 * 4);
    RenderTexture::ReleaseTemporary(first.Get());
    // A second release must not put the texture into the pool twice, or again and other would be
    // the same texture and overwrite each other.
    RenderTexture::ReleaseTemporary(first.Get());
    const Ref<RenderTexture> again = RenderTexture::GetTemporary(descriptor), other = RenderTexture::GetTemporary(descriptor);
    EXPECT_EQ(again, first);
    EXPECT_FALSE(other == first) << "released twice, but there only once";
    // The Repeat set by the former user must not reach the next one.
    EXPECT_EQ(again->wrapMode, TextureWrapMode::Clamp);
    RenderTexture::ReleaseTemporary(again.Get());
    const WeakRef<RenderTexture> watched = again;
    first = nullptr;
    const_cast<Ref<RenderTexture>&>(again) = nullptr;
    // An idle texture survives eight calls of Present and goes with the ninth. The weak reference
    // watches without keeping it alive.
    for (int frame = 0; frame <= 8; ++frame) {
        EXPECT_TRUE(watched) << frame;
        Device::Present();
        Objects::Sweep();
    }
    EXPECT_FALSE(watched);
    // other is still held here, but it was never created on the card and so takes no memory.
    EXPECT_EQ(Graphics::AllocatedBytes(), before);
}

TEST_F(TextureTest, PicturesAreReadWrittenAndPacked) {
    const Ref<RenderTexture> scene = Target(4, 2);
    // Limits the clear to the pixel at (0, 0), so one corner is red and the rest stays empty. The
    // corner shows later whether a picture was turned over.
    Device::SetScissor(Rect{0, 0, 1, 1});
    Device::Clear(true, false, Color::red);
    Device::SetScissor({});
    // ReadPixels reads from the active texture. It writes to memory, so GetPixels sees the result
    // without Apply.
    RenderTexture::active = scene;
    const Ref<Texture2D> picture = New<Texture2D>(4, 2, TextureFormat::ARGB32);
    picture->ReadPixels({0, 0, 4, 2}, 0, 0);
    RenderTexture::active = nullptr;
    EXPECT_EQ(picture->GetPixels(0, 0, 1, 1)[0], Color::red);
    EXPECT_EQ(picture->GetPixels(1, 0, 1, 1)[0], Color::clear);

    const Ref<Texture2D> loaded = New<Texture2D>(1, 1);
    EXPECT_FALSE(loaded->LoadImage("no picture"));
    ASSERT_TRUE(loaded->LoadImage(picture->EncodeToPNG()));
    // Loading replaces the size of 1 x 1 with that of the picture: 4 * 10 + 2 = 42.
    EXPECT_EQ(loaded->width * 10 + loaded->height, 42);
    EXPECT_TRUE(std::ranges::equal(loaded->GetPixels(), picture->GetPixels()));
    loaded->filterMode = FilterMode::Point;
    EXPECT_EQ(Sampled(*loaded, "sampler2D", "vec2(0.01, 0.01)"), Color::red);
    const std::optional<Picture> photo = Picture::Decode(picture->EncodeToJPG(90));
    ASSERT_TRUE(photo && photo->width == 4 && photo->height == 2);
    // JPEG loses detail, and a single red pixel blends with its dark neighbours, so a rough bound
    // has to do. The first byte belongs to the lower left, so the rows of a Picture start at the
    // bottom.
    EXPECT_GT(std::to_integer<int>(photo->pixels[0]), 100) << "the lower left is red";

    const Ref<Texture2D> green = New<Texture2D>(3, 5), sheet = New<Texture2D>(1, 1);
    green->SetPixels(std::vector<Color>(15, Color::green));
    Texture2D* parts[] = {green.Get(), loaded.Get()};
    // Packs 3 x 5 and 4 x 2 pixels with a gap of 1 into a sheet of at most 16 a side. The
    // rectangles are fractions of the sheet: 4/8 = 0.5 and 2/8 = 0.25. Multiplied by 8 they give
    // pixels again.
    const std::vector<Rect> rects = sheet->PackTextures(parts, 1, 16);
    ASSERT_EQ(rects.size(), 2u);
    EXPECT_EQ(sheet->width, 8);
    EXPECT_EQ(sheet->Sample(rects[0].GetCenter().x, rects[0].GetCenter().y), Color::green);
    EXPECT_EQ(rects[1].GetSize(), (Vector2{0.5f, 0.25f}));
    EXPECT_EQ(sheet->GetPixels(Maths::RoundToInt(rects[1].x * 8), Maths::RoundToInt(rects[1].y * 8), 1, 1)[0], Color::red);
}

TEST_F(TextureTest, SmallFilesTakeNeitherMemoryNorTime) {
    const Ref<Texture2D> texture = New<Texture2D>(8, 8);
    std::string jpg = texture->EncodeToJPG(), png = texture->EncodeToPNG();
    // The size in a JPEG follows the frame marker (2 bytes), the length (2) and the precision (1),
    // hence the 5. A file of a few bytes now claims 64 million pixels.
    jpg.replace(jpg.find("\xFF\xC0") + 5, 4, "\x1F\x40\x1F\x40"); // 8,000 a side
    // In a PNG the width and height follow the name IHDR directly, with 4 bytes each. The length
    // of 8 is given because a string literal would otherwise end at its first zero byte.
    png.replace(png.find("IHDR") + 4, 8, std::string("\0\0\x75\x30\0\0\x75\x30", 8));
    const std::string files[] = {
        std::string("\0\0\x02\0\0\0\0\0\0\0\0\0\x30\x75\x30\x75\x20\0", 18), // 30,000 a side as TGA
        std::string("\xFF\xD8\xFF\xC4\0\x13\0\xFF\xFF", 9),                  // a table that is longer than any
        jpg,
        png,
        Picture{8193, 1, std::vector<std::byte>(4 * 8193)}.EncodePng(),
        Picture{1, 8193, std::vector<std::byte>(4 * 8193)}.EncodeJpg(75),
    };
    // A refused file returns false and leaves the texture as it was. The number printed is the
    // file's place in the list.
    for (const std::string& file : files) EXPECT_FALSE(texture->LoadImage(file)) << (&file - files);
    EXPECT_EQ(texture->width, 8);
    EXPECT_THROW(New<Texture2D>(8193, 1), std::invalid_argument);
}

TEST_F(TextureTest, PicturesForPrintersShowTheirColors) {
    const uint8_t pixels[] = {255, 0, 0, 128}; // as photo editors store them, the opposite of ink
    // A null pointer and a size of 0 let TurboJPEG allocate the file. It has to be released with
    // tjFree, and only after Decode has read it.
    unsigned char* file = nullptr;
    unsigned long size = 0;
    const tjhandle writer = tjInitCompress();
    ASSERT_EQ(tjCompress2(writer, pixels, 1, 0, 1, TJPF_CMYK, &file, &size, TJSAMP_444, 100, 0), 0);
    const std::optional<Picture> picture = Picture::Decode({reinterpret_cast<const char*>(file), size});
    tjFree(file);
    tjDestroy(writer);
    ASSERT_TRUE(picture);
    const auto* color = reinterpret_cast<const uint8_t*>(picture->pixels.data());
    // Stored this way, 255 means no ink. Red is the first value times the last, 255 * 128 / 255 =
    // 128, and green is 0 * 128 / 255 = 0. The margin of 3 covers the loss of JPEG.
    EXPECT_NEAR(color[0], 128, 3);
    EXPECT_NEAR(color[1], 0, 3);
    EXPECT_EQ(color[3], 255);
}

TEST_F(TextureTest, WhatTheCardRefusesIsNotDrawnInto) {
    const Ref<Shader> white = FullScreen("", "color = vec4(1.0);");
    const Ref<RenderTexture> small = Target(2, 2);
    const Ref<RenderTexture> large = New<RenderTexture>(RenderTextureDescriptor{.width = 65536, .height = 65536, .depthBufferBits = 24});
    // The second round shows that a refusal is remembered: everything behaves as before, and after
    // both rounds there is just one complaint.
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(large->Create() || large->IsCreated());
        Device::SetTarget({large.Get(), large.Get()});
        Device::Clear(true, true);
        DrawQuad(*white);
        // Copying has to report failure in both directions, whether the refused texture is the
        // source or the destination.
        EXPECT_FALSE(Device::Copy(*large, *small) || Device::Copy(*small, *large));
        Graphics::CopyTexture(*small, 0, 0, *large, 0, 0);
        EXPECT_EQ(Pixel(*large, 0, 0).r, 0);
        EXPECT_TRUE(AreNear(Sampled(*large), Color::white)) << "as without a texture";
    }
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[RenderTexture]the card has no room for 65536 x 65536 pixels"});
    // A new descriptor lifts the refusal, so the same object can be created after all.
    large->SetDescriptor({.width = 2, .height = 2});
    EXPECT_TRUE(large->Create());
}

} // namespace Engine
