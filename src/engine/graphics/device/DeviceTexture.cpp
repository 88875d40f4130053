/*
 * Owns one OpenGL texture, from reserving its storage through filling, reading and sampling it to
 * its release. A handle of 0 means that there is none. `Create` and `Release` keep the sum in
 * `CardMemory` and raise `changes`, by which users of cached frame buffers notice that theirs may
 * be stale. The methods that edit the texture call `CardState::EditTexture` first, as the OpenGL
 * calls that follow name just the kind of texture and not the handle.
 */
#include "engine/graphics/device/DeviceTexture.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/FrameBuffers.h"
#include "engine/graphics/device/GL.h"

#include <algorithm>
#include <cmath>

namespace Engine {

// These kinds need the calls with three sizes. A cube map does not: its six faces are reserved at
// once and written one by one.
static bool HasSlices(GLenum target) { return target == GL_TEXTURE_3D || target == GL_TEXTURE_2D_ARRAY; }

// Frees its own texture first, then takes the handle over. The other is left with handle 0 and 0
// bytes, so its destructor frees nothing and the memory is not counted twice. Frame buffers go by
// handle, so those that hold the moved texture stay valid.
DeviceTexture& DeviceTexture::operator=(DeviceTexture&& other) noexcept {
    Release();
    format = other.format, target = other.target, levels = other.levels, isCompared = other.isCompared, sampling = other.sampling;
    handle = std::exchange(other.handle, 0);
    bytes = std::exchange(other.bytes, 0);
    return *this;
}

void DeviceTexture::Create(unsigned newTarget, const PixelFormat& newFormat, int width, int height, int depth, int newLevels,
                           bool newIsCompared) {
    // Storage made by `glTexStorage` cannot change its size or format, so a new handle is needed
    // each time. The format is kept as a pointer and must outlive the texture.
    Release();
    format = &newFormat, target = newTarget, levels = newLevels, isCompared = newIsCompared;
    glGenTextures(1, &handle);
    CardState::EditTexture(target, handle);
    if (HasSlices(target))
        glTexStorage3D(target, levels, format->internal, width, height, depth);
    else
        glTexStorage2D(target, levels, format->internal, width, height);
    if (isCompared) glTexParameteri(target, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    constexpr GLenum channels[] = {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A};
    const auto source = [](char name) {
        return name == 'r' ? GL_RED : name == 'g' ? GL_GREEN : name == 'b' ? GL_BLUE : name == 'a' ? GL_ALPHA : GL_ONE;
    };
    // Each letter names the stored channel that shaders get in that place, and a letter other than
    // r, g, b and a gives 1. With "rrrg", red, green and blue read the stored red, and alpha reads
    // the stored green. Without an order the channels stay as they are.
    for (int i = 0; format->order && i < 4; ++i) glTexParameteri(target, channels[i], source(format->order[i]));

    const int slices = target == GL_TEXTURE_CUBE_MAP ? 6 : depth;
    // `bytes` is 0 here, as a texture without a handle has none. Sides halve from level to level
    // but stay at least 1: 256 x 64 has 2 x 1 at level 7.
    for (int level = 0; level < levels; ++level)
        bytes += format->BytesOf(std::max(1, width >> level), std::max(1, height >> level), slices);
    CardMemory::bytes += bytes;
    ++changes;
}

void DeviceTexture::Release() {
    if (!handle) return;
    // Both caches go by handle and must drop it before it is deleted, as OpenGL may give the same
    // number to the next texture.
    FrameBuffers::TextureGone(handle);
    CardState::TextureGone(handle);
    glDeleteTextures(1, &handle);
    CardMemory::bytes -= bytes;
    // Sampling returns to its unset values, so that the next `SetSampling` reaches the new texture
    // even if it asks for what the old one had.
    handle = 0, bytes = 0, sampling = {};
    ++changes;
}

void DeviceTexture::Write(int level, const Box& box, const void* pixels) {
    CardState::EditTexture(target, handle);
    // OpenGL numbers the faces in a row from positive X, so a `box.z` of 0 is +X and 3 is -Y.
    const GLenum part = target == GL_TEXTURE_CUBE_MAP ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(box.z) : target;
    const auto size = static_cast<GLsizei>(format->BytesOf(box.width, box.height, box.depth));
    if (HasSlices(target) && format->Is(PixelFormat::Compressed))
        glCompressedTexSubImage3D(part, level, box.x, box.y, box.z, box.width, box.height, box.depth, format->internal, size, pixels);
    else if (HasSlices(target))
        glTexSubImage3D(part, level, box.x, box.y, box.z, box.width, box.height, box.depth, format->layout, format->type, pixels);
    else if (format->Is(PixelFormat::Compressed))
        glCompressedTexSubImage2D(part, level, box.x, box.y, box.width, box.height, format->internal, size, pixels);
    else
        glTexSubImage2D(part, level, box.x, box.y, box.width, box.height, format->layout, format->type, pixels);
}

// Returns width times height colours whatever the depth of the box, and default ones if there is
// no texture.
std::vector<Color> DeviceTexture::Read(int level, const Box& box) const {
    std::vector<Color> colors(static_cast<size_t>(box.width) * static_cast<size_t>(box.height));
    if (!handle) return colors;
    CardState::BindFrameBuffer(FrameBuffers::Find({this, level, box.z}, {}));
    // Float formats are read as floats, so that values above 1 or below 0 survive. The others come
    // as bytes and are converted.
    if (format->type == GL_FLOAT || format->type == GL_HALF_FLOAT || format->internal == GL_R11F_G11F_B10F)
        glReadPixels(box.x, box.y, box.width, box.height, GL_RGBA, GL_FLOAT, colors.data());
    else {
        std::vector<Color32> bytes(colors.size());
        glReadPixels(box.x, box.y, box.width, box.height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
        std::ranges::copy(bytes, colors.begin());
    }
    // Reading through a frame buffer gives the channels as stored, since the order set in `Create`
    // acts on sampling alone. It is applied here by hand, so that the caller gets what shaders
    // see.
    if (!format->order) return colors;
    for (Color& color : colors) {
        const Color stored = color;
        const auto part = [&](char name) {
            return name == 'r' ? stored.r : name == 'g' ? stored.g : name == 'b' ? stored.b : name == 'a' ? stored.a : 1;
        };
        color = {part(format->order[0]), part(format->order[1]), part(format->order[2]), part(format->order[3])};
    }
    return colors;
}

void DeviceTexture::MakeLevels() {
    if (levels < 2 || format->Is(PixelFormat::Pointed) || format->Is(PixelFormat::Compressed)) return;
    // Levels are generated from the base level up to the highest allowed one. With a bias of 1 the
    // base would be level 1, and new pixels in level 0 would be ignored. The bias stays 0
    // afterwards, until `SetSampling` is called with one again.
    if (sampling.bias != 0) ApplySampling({sampling.filter, sampling.wrap, sampling.aniso}); // which hides levels
    CardState::EditTexture(target, handle);
    glGenerateMipmap(target);
}

void DeviceTexture::ApplySampling(const Sampling& wanted) {
    // Nothing is noted without a texture, so the same wish is applied if it comes again after
    // `Create`.
    if (!handle) return;
    sampling = wanted;
    CardState::EditTexture(target, handle);
    // Formats marked `Pointed` are read without blending, except in textures that compare: there
    // the results of the comparisons are blended.
    const bool isSmooth = wanted.filter != static_cast<int>(FilterMode::Point) && (!format->Is(PixelFormat::Pointed) || isCompared);
    const bool blendsLevels = isSmooth && wanted.filter == static_cast<int>(FilterMode::Trilinear);
    const GLenum nearestLevel = isSmooth ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST, plain = isSmooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(target, GL_TEXTURE_MAG_FILTER, plain);
    // With a single level the filter must not ask for others.
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, levels < 2 ? plain : blendsLevels ? GL_LINEAR_MIPMAP_LINEAR : nearestLevel);
    constexpr GLenum wraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    for (const GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glTexParameteri(target, axis, wraps[std::clamp(wanted.wrap, 0, 2)]);
    static const bool hasAnisotropy = Context::Has("GL_EXT_texture_filter_anisotropic");
    if (hasAnisotropy)
        glTexParameterf(target, GL_TEXTURE_MAX_ANISOTROPY_EXT, isSmooth ? std::clamp(static_cast<float>(wanted.aniso), 1.0f, 16.0f) : 1.0f);
    // OpenGL ES has no level bias. Instead a negative one leaves out the coarsest levels, a positive one the finest.
    const int shift = static_cast<int>(std::lround(wanted.bias));
    // With 5 levels, a bias of -2 allows levels 0 to 2, 1 allows 1 to 4, and 9 leaves level 4
    // alone. Halves round away from zero, so 1.5 counts as 2.
    glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, std::clamp(shift, 0, levels - 1));
    glTexParameteri(target, GL_TEXTURE_MAX_LEVEL, std::clamp(levels - 1 + std::min(shift, 0), 0, levels - 1));
}

} // namespace Engine
