/*
 * Finds the OpenGL frame buffer for a pair of colour and depth, or makes it at the first request
 * and keeps it in a list. Entries are compared by handle, level and slice. `TextureGone` must be
 * called before a texture's handle is deleted, or an entry could match a later texture with the
 * same number. `CardState` hears of each frame buffer that is deleted.
 */
#include "engine/graphics/device/FrameBuffers.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/DeviceTexture.h"
#include "engine/graphics/device/GL.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

namespace {

// Holds the handle and not a pointer to the `DeviceTexture`, so an entry still matches after that
// object was moved.
struct Part {
    unsigned texture = 0;
    int level = 0, slice = 0;
    bool operator==(const Part&) const = default;
};
struct Entry {
    Part color, depth;
    unsigned frameBuffer;
};
std::vector<Entry> entries;

// Handle 0 stands for no texture. Level and slice are compared even then.
Part PartOf(const FrameBuffers::Attachment& attachment) {
    return {attachment.texture ? attachment.texture->Handle() : 0, attachment.level, attachment.slice};
}

void Attach(GLenum attachmentPoint, const FrameBuffers::Attachment& attachment) {
    if (!attachment.texture) return;
    const auto [texture, level, slice] = attachment;
    if (texture->Target() == GL_TEXTURE_CUBE_MAP)
        glFramebufferTexture2D(GL_FRAMEBUFFER, attachmentPoint, GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(slice),
                               texture->Handle(), level);
    else if (texture->Target() == GL_TEXTURE_2D)
        glFramebufferTexture2D(GL_FRAMEBUFFER, attachmentPoint, GL_TEXTURE_2D, texture->Handle(), level);
    else
        glFramebufferTextureLayer(GL_FRAMEBUFFER, attachmentPoint, texture->Handle(), level, slice);
}

void Delete(const Entry& entry) {
    // OpenGL binds frame buffer 0 if the bound one is deleted, so what `CardState` remembers must
    // not go on naming it.
    CardState::FrameBufferGone(entry.frameBuffer);
    glDeleteFramebuffers(1, &entry.frameBuffer);
}

} // namespace

unsigned FrameBuffers::Find(const Attachment& color, const Attachment& depth) {
    const Part colorPart = PartOf(color), depthPart = PartOf(depth);
    for (const Entry& entry : entries)
        if (entry.color == colorPart && entry.depth == depthPart) return entry.frameBuffer;

    unsigned frameBuffer;
    glGenFramebuffers(1, &frameBuffer);
    // Attaching needs the new frame buffer to be bound. The earlier one is bound again below, so a
    // caller sees no change.
    const unsigned bound = CardState::FrameBuffer();
    CardState::BindFrameBuffer(frameBuffer);
    Attach(GL_COLOR_ATTACHMENT0, color);
    // A format that also holds stencil must be attached to both points, or there would be no
    // stencil to test against.
    Attach(depth.texture && depth.texture->Format().layout == GL_DEPTH_STENCIL ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, depth);
    // One that is not complete is kept and returned as well, so the message comes once for a pair
    // and not with each look-up.
    if (const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER); status != GL_FRAMEBUFFER_COMPLETE)
        Debug::LogError("[FrameBuffers]these textures cannot be drawn into together: " + std::to_string(status));
    CardState::BindFrameBuffer(bound);
    entries.push_back({colorPart, depthPart, frameBuffer});
    return frameBuffer;
}

// Must not be called with 0, which would match the entries that lack colour or depth.
void FrameBuffers::TextureGone(unsigned texture) {
    std::erase_if(entries, [texture](const Entry& entry) {
        const bool isGone = entry.color.texture == texture || entry.depth.texture == texture;
        if (isGone) Delete(entry);
        return isGone;
    });
}

void FrameBuffers::Clear() {
    for (const Entry& entry : entries) Delete(entry);
    entries.clear();
}

} // namespace Engine
