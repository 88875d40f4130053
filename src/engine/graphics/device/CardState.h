#pragma once

#include "engine/graphics/shader/PassState.h"
#include "engine/object/maths/Rect.h"

#include <optional>

namespace Engine {

// Knows the card's state and sends only what differs from it. All bindings go through here.
struct CardState {
    static void Reset(); // to what a new context holds

    static void UseProgram(unsigned program);
    static void BindVertexArray(unsigned array);
    static void BindTexture(unsigned unit, unsigned target, unsigned texture);
    static void EditTexture(unsigned target, unsigned texture); // on a unit that no shader reads
    static constexpr unsigned bonesUnit = 46;                   // from which all shaders read `BonePalettes`
    static void BindFrameBuffer(unsigned frameBuffer);
    static unsigned FrameBuffer();   // that is bound
    static void UseDepth(bool isOn); // false: draws neither test nor write depth and stencil
    static void Apply(const PassState& state, bool flipsFaces);
    static void SetViewport(const Rect& pixels);
    static void SetScissor(const std::optional<Rect>& pixels);

    struct Pixels {
        unsigned frameBuffer;
        int width, height;
        bool operator==(const Pixels&) const = default;
    };
    static void Copy(const Pixels& from, const Pixels& to, unsigned parts, bool isSmooth); // scaled; what is bound stays

    // To be called when an object is deleted, as OpenGL may use its number again.
    static void TextureGone(unsigned texture);
    static void VertexArrayGone(unsigned array);
    static void ProgramGone(unsigned program);
    static void FrameBufferGone(unsigned frameBuffer);
};

} // namespace Engine
