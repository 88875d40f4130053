/*
 * Translates the engine's texture and render texture formats into what OpenGL needs to store and
 * fill them, by searching constant tables from front to back. `Of` falls back to the first row for
 * a format without one, whereas `Find` returns null, which its callers have to check. `OfDepth`
 * chooses between two depth formats by the number of bits. What they return refers to constants
 * that last as long as the program, so it may be kept.
 */
#include "engine/graphics/device/PixelFormat.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/RenderTexture.h"

namespace Engine {

namespace {

template <class E> struct Entry {
    E name;
    PixelFormat format;
};

// The first row must stay first, as `Of` falls back to it. Each letter of an order string names
// the stored channel that is read as red, green, blue and alpha in turn: with "gbar" the bytes A,
// R, G, B lie in r, g, b, a, so red comes from g and alpha from r.
constexpr Entry<TextureFormat> textureFormats[] = {
    {TextureFormat::RGBA32, {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, PixelFormat::RandomWrite}}, // also for what is no format
    {TextureFormat::Alpha8, {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, PixelFormat::Plain, "111r"}},
    {TextureFormat::ARGB32, {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, PixelFormat::Plain, "gbar"}},
    {TextureFormat::BGRA32, {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, PixelFormat::Plain, "bgra"}},
    {TextureFormat::DXT5, {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, GL_RGBA, GL_UNSIGNED_BYTE, 16, PixelFormat::Compressed}},
    {TextureFormat::RGBAHalf, {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8, PixelFormat::RandomWrite}},
    {TextureFormat::RFloat, {GL_R32F, GL_RED, GL_FLOAT, 4, PixelFormat::Pointed | PixelFormat::RandomWrite}},
    {TextureFormat::RGBAFloat, {GL_RGBA32F, GL_RGBA, GL_FLOAT, 16, PixelFormat::Pointed | PixelFormat::RandomWrite}},
    {TextureFormat::ETC2_RGBA8, {GL_COMPRESSED_RGBA8_ETC2_EAC, GL_RGBA, GL_UNSIGNED_BYTE, 16, PixelFormat::Compressed}},
    {TextureFormat::ASTC_4x4, {GL_COMPRESSED_RGBA_ASTC_4x4, GL_RGBA, GL_UNSIGNED_BYTE, 16, PixelFormat::Compressed}},
};

constexpr PixelFormat bytes4{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, PixelFormat::RandomWrite};
constexpr PixelFormat halves4{GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8, PixelFormat::RandomWrite};
constexpr Entry<RenderTextureFormat> targetFormats[] = {
    {RenderTextureFormat::ARGB32, bytes4},
    {RenderTextureFormat::Default, bytes4},
    {RenderTextureFormat::ARGBHalf, halves4},
    {RenderTextureFormat::DefaultHDR, halves4},
    {RenderTextureFormat::RGB565, {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 2}},
    {RenderTextureFormat::RFloat, {GL_R32F, GL_RED, GL_FLOAT, 4, PixelFormat::Pointed | PixelFormat::RandomWrite}},
    {RenderTextureFormat::RHalf, {GL_R16F, GL_RED, GL_HALF_FLOAT, 2}},
    {RenderTextureFormat::RGB111110Float, {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV, 4}},
    {RenderTextureFormat::R8, {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1}},
    {RenderTextureFormat::R16, {GL_R16_EXT, GL_RED, GL_UNSIGNED_SHORT, 2}},
    {RenderTextureFormat::ARGB4444, {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, 2}},
    {RenderTextureFormat::RG8, {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, 2}},
    {RenderTextureFormat::RGHalf, {GL_RG16F, GL_RG, GL_HALF_FLOAT, 4}},
    {RenderTextureFormat::ARGB2101010, {GL_RGB10_A2, GL_RGBA, GL_UNSIGNED_INT_2_10_10_10_REV, 4}},
    {RenderTextureFormat::ARGBFloat, {GL_RGBA32F, GL_RGBA, GL_FLOAT, 16, PixelFormat::Pointed | PixelFormat::RandomWrite}},
    // The descriptor's bits choose the depth format.
    {RenderTextureFormat::Depth, {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 4, PixelFormat::Pointed}},
    {RenderTextureFormat::Shadowmap, {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 4, PixelFormat::Pointed}},
};
// Has no stencil, unlike the 24-bit format.
constexpr PixelFormat depth16{GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, 2, PixelFormat::Pointed};
// Taken from the last row, so a row added behind `Shadowmap` would change what `OfDepth` returns
// for 24 and 32 bits.
constexpr PixelFormat depth24 = targetFormats[std::size(targetFormats) - 1].format;

// Points into the list itself, not to a copy; null if no row has the name.
template <class E, size_t Count> const PixelFormat* FindIn(const Entry<E> (&list)[Count], E name) {
    for (const Entry<E>& entry : list)
        if (entry.name == name) return &entry.format;
    return nullptr;
}

} // namespace

bool PixelFormat::IsDepth() const { return layout == GL_DEPTH_COMPONENT || layout == GL_DEPTH_STENCIL; }

// Compressed sizes are rounded up to whole blocks: 5 x 5 pixels at 16 bytes a block take 2 x 2
// blocks, or 64 bytes, while 5 x 5 pixels of 4 bytes take 100. Both sides become `size_t` before
// they are multiplied, so large pictures do not overflow an `int`.
size_t PixelFormat::BytesOf(int width, int height, int depth) const {
    const auto blocks = [this](int pixels) { return static_cast<size_t>(Is(Compressed) ? (pixels + 3) / 4 : pixels); };
    return blocks(width) * blocks(height) * static_cast<size_t>(depth) * bytes;
}

const PixelFormat& PixelFormat::Of(TextureFormat format) {
    const PixelFormat* found = FindIn(textureFormats, format);
    return found ? *found : textureFormats[0].format;
}

const PixelFormat* PixelFormat::Find(RenderTextureFormat format) {
    // Not every device can draw into 16-bit whole numbers.
    static const bool hasWhole16 = Context::Has("GL_EXT_texture_norm16");
    // The replacement also has one channel of 2 bytes, but as half floats. As it has a row, R16
    // counts as supported on devices without the extension, too.
    if (format == RenderTextureFormat::R16 && !hasWhole16) format = RenderTextureFormat::RHalf;
    return FindIn(targetFormats, format);
}

// 0 and less also give 16 bits, so a caller that wants no depth must not ask.
const PixelFormat& PixelFormat::OfDepth(int bits) { return bits <= 16 ? depth16 : depth24; }

} // namespace Engine
