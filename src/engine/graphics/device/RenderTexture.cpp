/*
 * Manages textures that can be drawn into, from their descriptor to their memory on the card.
 * `SetDescriptor` only drops the old memory and notes sizes and levels; `Create` takes new memory,
 * at the latest when `Upload` or `OwnDepth` needs it. A refusal is remembered until the next
 * `Release`, so it is logged once and not at every use. Temporary textures wait in an idle list
 * between `ReleaseTemporary` and `GetTemporary`, and `DropIdle` removes those that wait too long.
 */
#include "engine/graphics/device/RenderTexture.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/ScreenTarget.h"
#include "engine/object/ForGood.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

namespace {

// A texture survives eight calls of `DropIdle` and goes with the ninth.
constexpr int framesToIdle = 8;

struct Idle {
    Ref<RenderTexture> texture;
    int frames = 0;
};
// Made at the first call, so it does not depend on the order in which the files' globals are set
// up.
std::vector<Idle>& IdleTextures() {
    static auto& textures = ForGood<std::vector<Idle>>();
    return textures;
}

// Brings a descriptor into the form in which textures store it: sides of at least 1, and depth
// bits rounded up to 0, 16, 24 or 32. So 20 bits become 24, and 40 become 32.
RenderTextureDescriptor Sound(RenderTextureDescriptor descriptor) {
    descriptor.width = std::max(descriptor.width, 1);
    descriptor.height = std::max(descriptor.height, 1);
    const int bits = descriptor.depthBufferBits;
    descriptor.depthBufferBits = bits <= 0 ? 0 : bits <= 16 ? 16 : bits <= 24 ? 24 : 32;
    return descriptor;
}

// Asks OpenGL, so the device must be open; `Create` checks that first.
bool IsTooLarge(int width, int height) {
    GLint most = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &most);
    return std::max(width, height) > most;
}

// A texture gets its memory as a whole or not at all, and has a fixed format only if it got it.
bool HasMemory(const DeviceTexture& texture) {
    GLint isThere = 0;
    CardState::EditTexture(texture.Target(), texture.Handle());
    glGetTexParameteriv(texture.Target(), GL_TEXTURE_IMMUTABLE_FORMAT, &isThere);
    return isThere;
}

} // namespace

Ref<RenderTexture>& RenderTexture::active = ForGood<Ref<RenderTexture>>();

ENGINE_DESCRIBE(RenderTexture) {}

RenderTexture::RenderTexture(const RenderTextureDescriptor& wanted) {
    // Must come before `Reset`, which chooses the filter by the colour format.
    SetDescriptor(wanted);
    Reset();
}

RenderTexture::~RenderTexture() { Device::Forget(*this); }

void RenderTexture::Reset() {
    name.clear();
    wrapMode = TextureWrapMode::Clamp;
    filterMode = IsDepth() ? FilterMode::Point : FilterMode::Bilinear;
    anisoLevel = 1, mipMapBias = 0;
}

bool RenderTexture::IsDepth() const {
    return descriptor.colorFormat == RenderTextureFormat::Depth || descriptor.colorFormat == RenderTextureFormat::Shadowmap;
}

// `width` and `height` may have been changed since the descriptor was stored; the present ones
// count.
RenderTextureDescriptor RenderTexture::GetDescriptor() const {
    RenderTextureDescriptor now = descriptor;
    now.width = width, now.height = height;
    return now;
}

// Releasing also clears an earlier refusal, so the new properties get a try of their own.
void RenderTexture::SetDescriptor(const RenderTextureDescriptor& wanted) {
    Release();
    descriptor = Sound(wanted);
    width = descriptor.width, height = descriptor.height;
    const int all = AllLevels(width, height);
    // If the size allows 9 levels, a wish for 12 gives 9, 0 gives 9 and 4 gives 4; without mip
    // maps it is 1.
    mipmapCount = !descriptor.useMipMap ? 1 : descriptor.mipmapCount > 0 ? std::min(descriptor.mipmapCount, all) : all;
}

void RenderTexture::SetFormat(RenderTextureFormat format) {
    RenderTextureDescriptor wanted = GetDescriptor();
    wanted.colorFormat = format;
    SetDescriptor(wanted);
}

void RenderTexture::SetDepth(int bits) {
    RenderTextureDescriptor wanted = GetDescriptor();
    wanted.depthBufferBits = bits;
    SetDescriptor(wanted);
}

bool RenderTexture::Create() {
    // A changed size shows only here; storing it drops the memory of the old size.
    if (width != descriptor.width || height != descriptor.height) SetDescriptor(GetDescriptor());
    if (IsCreated()) return true;
    const PixelFormat* format = PixelFormat::Find(descriptor.colorFormat);
    if (isRefused || !format || !Device::IsOpen()) return false;
    // Without depth bits, a depth texture keeps the 24-bit format of its table row.
    if (IsDepth() && descriptor.depthBufferBits) format = &PixelFormat::OfDepth(descriptor.depthBufferBits);
    if (!IsTooLarge(width, height)) {
        device.Create(GL_TEXTURE_2D, *format, width, height, 1, mipmapCount, descriptor.colorFormat == RenderTextureFormat::Shadowmap);
        if (descriptor.depthBufferBits && !IsDepth())
            ownDepth.Create(GL_TEXTURE_2D, PixelFormat::OfDepth(descriptor.depthBufferBits), width, height, 1, 1);
        // Colour and depth must both have got their memory; half a texture is given back below.
        if (HasMemory(device) && (!ownDepth || HasMemory(ownDepth))) return true;
    }
    Release();
    // Must follow `Release`, which clears the flag.
    isRefused = true;
    Debug::LogError(
        Format("[RenderTexture]the card has no room for {0} x {1} pixels{2}", width, height, name.empty() ? "" : " of " + name));
    return false;
}

// A picture of the screen may still be in the window, so it is fetched before the texture is used.
// The mark of a new picture is cleared even if no levels are made automatically.
void RenderTexture::Upload() {
    if (ScreenTarget::Is(this)) ScreenTarget::NeedTexture();
    Create();
    if (std::exchange(hasNewPicture, false) && descriptor.autoGenerateMips) device.MakeLevels();
}

void RenderTexture::Release() {
    device.Release();
    ownDepth.Release();
    isRefused = false;
}

// Is empty if the texture has colours and was made without depth bits.
const DeviceTexture& RenderTexture::OwnDepth() {
    if (ScreenTarget::Is(this)) ScreenTarget::NeedTexture();
    Create();
    return IsDepth() ? device : ownDepth;
}

bool RenderTexture::Supports(RenderTextureFormat format) { return PixelFormat::Find(format); }
bool RenderTexture::SupportsRandomWrite(RenderTextureFormat format) {
    const PixelFormat* found = PixelFormat::Find(format);
    return found && found->Is(PixelFormat::RandomWrite);
}

Ref<RenderTexture> RenderTexture::GetTemporary(const RenderTextureDescriptor& wanted) {
    auto& idle = IdleTextures();
    // Compares with the sound form, since that is what textures store: a wish for 20 depth bits
    // finds a texture with 24.
    const auto found = std::ranges::find(idle, Sound(wanted), [](const Idle& entry) { return entry.texture->descriptor; });
    if (found != idle.end()) {
        const Ref<RenderTexture> texture = found->texture;
        idle.erase(found);
        texture->Reset();
        return texture;
    }
    const Ref<RenderTexture> texture = New<RenderTexture>(wanted);
    texture->isTemporary = true;
    return texture;
}

// Ignores textures that are dead, that did not come from `GetTemporary` or that are idle already.
// Without the last check, a texture released twice would be handed to two users at once.
void RenderTexture::ReleaseTemporary(RenderTexture* texture) {
    auto& idle = IdleTextures();
    if (ObjectHeader::IsAlive(texture) && texture->isTemporary && !std::ranges::count(idle, texture, &Idle::texture))
        idle.push_back({texture});
}

void RenderTexture::DropIdle() {
    std::erase_if(IdleTextures(), [](Idle& entry) { return !entry.texture || ++entry.frames > framesToIdle; });
}

} // namespace Engine
