/*
 * Binds textures, render textures, sprites and atlases for scripts. Much of the work lies in
 * offering several argument lists under one name and turning them into the single form the engine
 * takes, such as a RenderTextureDescriptor. Size is handled in two ways: the general texture table
 * refuses to change it, while the render texture table rewrites the descriptor.
 */
#include "binding/Defaults.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

// Stands in as the writer for width and height, so that assigning them raises an error with a
// clear message instead of passing silently.
static void KeepSize(Texture&, int) { throw std::logic_error("this texture keeps its size"); }
static void Bind(ClassTable<Texture>& type) {
    type.ReadOnly("width", &Texture::width)
        .WriteOnly("width", &KeepSize)
        .ReadOnly("height", &Texture::height)
        .WriteOnly("height", &KeepSize);
}
EXPOSE(ClassTable, Texture)

EXPOSE_ENUM_VALUES("Engine.TextureFormat", TextureFormat, Alpha8)

static void Bind(ClassTable<Texture2D>& type) {
    // The lambdas with fewer arguments leave the rest to the defaults of Texture2D, which a member
    // pointer could not carry. GetPixels needs its signature named, because the address alone does
    // not say which overload is meant.
    type.Sealed()
        .Function("GetPixels", [](Texture2D& texture) { return texture.GetPixels(); })
        .Function<std::vector<Color>(int, int, int, int)>("GetPixels", &Texture2D::GetPixels)
        .Function("SetPixels", [](Texture2D& texture, const std::vector<Color>& colors) { texture.SetPixels(colors); })
        .Function("SetPixels", [](Texture2D& texture, int x, int y, int columns, int rows,
                                  const std::vector<Color>& colors) { texture.SetPixels(x, y, columns, rows, colors); })
        .Function("Apply", [](Texture2D& texture) { texture.Apply(); })
        .Function("Apply", [](Texture2D& texture, bool makesMips) { texture.Apply(makesMips); })
        .Function("Apply", &Texture2D::Apply)
        .Constructor<int, int>()
        .Constructor<int, int, TextureFormat, bool>()
        .Constructor([](int width, int height, TextureFormat format, bool mipmaps, bool isLinear) {
            // The Texture2D constructor used here takes four arguments, so the linear flag is
            // stored on the new object before a script gets to see it.
            const Ref<Texture2D> texture = New<Texture2D>(width, height, format, mipmaps);
            texture->linear = isLinear;
            return texture;
        })
        .ReadOnly("format", &Texture2D::format);
}
EXPOSE(ClassTable, Texture2D)

// Render textures.

static RenderTextureDescriptor Describe(int width, int height, int depth, RenderTextureFormat format) {
    // Members not named here keep the descriptor's own defaults. Designated initializers must
    // follow the order in which the struct declares its members, so `depth` comes last although it
    // is the third parameter.
    return {.width = width, .height = height, .colorFormat = format, .depthBufferBits = depth};
}
// Gives the form with separate numbers one address of its own, which WithDefaults needs, and leads
// it to the descriptor form.
static Ref<RenderTexture> GetTemporary(int width, int height, int depth, RenderTextureFormat format) {
    return RenderTexture::GetTemporary(Describe(width, height, depth, format));
}

template <auto Part> static void SetPart(RenderTexture& texture, int value) {
    // Changes one member in a copy and hands the whole descriptor back, so the other properties
    // survive and SetDescriptor sees the change. Setting the width of a 256 by 256 texture to 512
    // asks for 512 by 256 with the same format and depth.
    RenderTextureDescriptor descriptor = texture.GetDescriptor();
    descriptor.*Part = value;
    texture.SetDescriptor(descriptor);
}

static void Bind(ClassTable<RenderTexture>& type) {
    type.Function("Create", &RenderTexture::Create)
        .Function("Release", &RenderTexture::Release)
        .Function("ReleaseTemporary", &RenderTexture::ReleaseTemporary)
        .Function("GetTemporary", &RenderTexture::GetTemporary);
    // The listed values belong to the last two parameters, depth and format. GetTemporary(256,
    // 128) thus acts like GetTemporary(256, 128, 0, Default), and a script may also give the depth
    // alone.
    WithDefaults<&GetTemporary, 0, RenderTextureFormat::Default>::Add(type, "GetTemporary")
        .Constructor<const RenderTextureDescriptor&>()
        .Constructor([](int width, int height, int depth) {
            return New<RenderTexture>(Describe(width, height, depth, RenderTextureFormat::Default));
        })
        .Constructor([](int width, int height, int depth, RenderTextureFormat format) {
            return New<RenderTexture>(Describe(width, height, depth, format));
        })
        .ReadOnly("width", &RenderTexture::width)
        .WriteOnly("width", &SetPart<&RenderTextureDescriptor::width>)
        .ReadOnly("height", &RenderTexture::height)
        .WriteOnly("height", &SetPart<&RenderTextureDescriptor::height>)
        .Variable("format", &RenderTexture::GetFormat, &RenderTexture::SetFormat)
        .Static("active", &RenderTexture::active)
        .Variable("depth", &RenderTexture::GetDepth, &RenderTexture::SetDepth)
        .Variable("descriptor", &RenderTexture::GetDescriptor, &RenderTexture::SetDescriptor);
}
EXPOSE(ClassTable, RenderTexture)

// Sprites.

static void Bind(ClassTable<Sprite>& type) {
    // The pivot is stored as a fraction of the rectangle but handed out in pixels: (0.5, 0.5) in a
    // rectangle of 64 by 32 reads as (32, 16). The Create form that ends in an extra int accepts
    // that number and ignores it.
    type.Sealed()
        .Function("Create", [](Texture2D* texture, const Rect& rect, const Vector2& pivot) { return Sprite::Create(texture, rect, pivot); })
        .Function("Create", &Sprite::Create)
        .Function("Create", [](Texture2D* texture, const Rect& rect, const Vector2& pivot, float pixelsPerUnit,
                               int) { return Sprite::Create(texture, rect, pivot, pixelsPerUnit); }) // outlines are tight already
        .ReadOnly("bounds", &Sprite::GetBounds)
        .ReadOnly("rect", &Sprite::rect)
        .ReadOnly("border", &Sprite::border)
        .ReadOnly("texture", &Sprite::texture)
        .ReadOnly("pivot", [](Sprite& sprite) { return Maths::Scale(sprite.pivot, sprite.rect.GetSize()); }) // in pixels
        .ReadOnly("packed", &Sprite::packed);
}
EXPOSE(ClassTable, Sprite)

// Returns the sprites that exist. Gaps are logged.
static std::vector<Sprite*> GetSprites(const SpriteAtlas& atlas) {
    // Because gaps are left out, a position in the result need not match the index in the atlas:
    // with slots A, empty, C the result is A, C, and index 1 is logged. The pointers in the list
    // do not own the sprites.
    std::vector<Sprite*> sprites;
    for (size_t i = 0; i < atlas.sprites.size(); ++i)
        if (Sprite* sprite = atlas.sprites[i].Get())
            sprites.push_back(sprite);
        else
            Debug::LogError(Format("图集{0} index:{1} 为null", atlas.name, i));
    return sprites;
}

static void Bind(ClassTable<SpriteAtlas>& type) {
    type.Function("GetSprite", &SpriteAtlas::GetSprite)
        .Function("GetSprites", &GetSprites)
        .Constructor<>()
        .ReadOnly("tag", &SpriteAtlas::tag);
}
EXPOSE(ClassTable, SpriteAtlas)

} // namespace Client
