/*
 * Mirrors in `known` what the card was last told, so that a call that would change nothing costs
 * only a comparison. `Apply` splits a wanted `PassState` into groups, sends those that differ and
 * then remembers the whole. The mirror holds only if `Reset` runs for a new context before
 * anything else, and if each deleted object is reported to its `Gone` function.
 */
#include "engine/graphics/device/CardState.h"

#include "engine/graphics/device/GL.h"
#include "engine/object/maths/Maths.h"

#include <algorithm>

namespace Engine {

namespace {

// These are 47 and 48: `known.textures` covers units 0 to 47, and `BindTexture` does not check
// that a unit is among them.
constexpr unsigned editUnit = CardState::bonesUnit + 1, units = editUnit + 1; // every device has 96

struct Known {
    unsigned program = 0, vertexArray = 0, frameBuffer = 0, activeUnit = 0;
    std::array<unsigned, units> textures{};
    PassState state;
    bool flipsFaces = false, usesDepth = true;
    // No real viewport is -1 wide, so the first `SetViewport` after a `Reset` is sent.
    Rect viewport{0, 0, -1, -1};
    std::optional<Rect> scissor;
} known;

// In the order of the numbers that shaders use.
constexpr GLenum blendFactors[] = {GL_ZERO,
                                   GL_ONE,
                                   GL_SRC_COLOR,
                                   GL_ONE_MINUS_SRC_COLOR,
                                   GL_DST_COLOR,
                                   GL_SRC_ALPHA,
                                   GL_ONE_MINUS_DST_COLOR,
                                   GL_DST_ALPHA,
                                   GL_ONE_MINUS_DST_ALPHA,
                                   GL_ONE,
                                   GL_ONE_MINUS_SRC_ALPHA};
constexpr GLenum blendOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
// Both 0 and 8 let everything pass. `Apply` relies on 0 when depth is not used.
constexpr GLenum comparisons[] = {GL_ALWAYS, GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
constexpr GLenum stencilOperations[] = {GL_KEEP, GL_ZERO, GL_REPLACE};

// Values come from materials: what is out of range counts as the nearest.
unsigned Number(const PassState& state, StatePart part) { return Maths::Saturate<uint8_t>(state[part]); }
template <size_t Count> GLenum Pick(const GLenum (&list)[Count], const PassState& state, StatePart part) {
    // Among the 9 comparisons, 12 becomes 8, which is `GL_ALWAYS`.
    return list[std::min<size_t>(Number(state, part), Count - 1)];
}

void Switch(GLenum what, bool isOn) {
    if (isOn)
        glEnable(what);
    else
        glDisable(what);
}

// Compares from `first` to `last`, both included, by their numbers in `StatePart`. The parts of a
// group must therefore stay neighbours there.
bool Differs(const PassState& state, StatePart first, StatePart last) {
    for (auto part = static_cast<size_t>(first); part <= static_cast<size_t>(last); ++part)
        if (state[static_cast<StatePart>(part)] != known.state[static_cast<StatePart>(part)]) return true;
    return false;
}

void ApplyBlending(const PassState& state) {
    using enum StatePart;
    // Factors 1 and 0 with addition give the source unchanged, so blending is off in just this
    // case.
    Switch(GL_BLEND, state[BlendSource] != 1 || state[BlendTarget] != 0 || state[BlendSourceAlpha] != 1 || state[BlendTargetAlpha] != 0 ||
                         state[BlendOperation] != 0);
    glBlendFuncSeparate(Pick(blendFactors, state, BlendSource), Pick(blendFactors, state, BlendTarget),
                        Pick(blendFactors, state, BlendSourceAlpha), Pick(blendFactors, state, BlendTargetAlpha));
    glBlendEquation(Pick(blendOperations, state, BlendOperation));
}

void ApplyCulling(const PassState& state) {
    const unsigned faces = Number(state, StatePart::Cull);
    Switch(GL_CULL_FACE, faces != 0);
    glCullFace(faces == 1 ? GL_FRONT : GL_BACK);
}

void ApplyOffset(const PassState& state) {
    Switch(GL_POLYGON_OFFSET_FILL, state[StatePart::OffsetSlope] != 0 || state[StatePart::OffsetUnits] != 0);
    glPolygonOffset(state[StatePart::OffsetSlope], state[StatePart::OffsetUnits]);
}

void ApplyStencil(const PassState& state) {
    using enum StatePart;
    const GLenum comparison = Pick(comparisons, state, StencilTest), operation = Pick(stencilOperations, state, StencilOperation);
    Switch(GL_STENCIL_TEST, comparison != GL_ALWAYS || operation != GL_KEEP);
    glStencilFunc(comparison, static_cast<GLint>(Number(state, Stencil)), Number(state, StencilReadMask));
    // Only a pixel that passes both the stencil and the depth test changes the stencil.
    glStencilOp(GL_KEEP, GL_KEEP, operation);
    glStencilMask(Number(state, StencilWriteMask));
}

} // namespace

void CardState::Reset() {
    known = {};
    // These calls must agree with the defaults of `Known` and `PassState`: `Apply` skips whatever
    // equals them, so a difference would stay unnoticed.
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glFrontFace(GL_CW);
    ApplyCulling(known.state);
    glDisable(GL_DITHER);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1); // rows lie one behind the other
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

void CardState::UseProgram(unsigned program) {
    if (known.program != program) glUseProgram(known.program = program);
}

void CardState::BindVertexArray(unsigned array) {
    if (known.vertexArray != array) glBindVertexArray(known.vertexArray = array);
}

void CardState::BindTexture(unsigned unit, unsigned target, unsigned texture) {
    if (known.textures[unit] == texture) return;
    if (known.activeUnit != unit) glActiveTexture(GL_TEXTURE0 + (known.activeUnit = unit));
    glBindTexture(target, known.textures[unit] = texture);
}

void CardState::EditTexture(unsigned target, unsigned texture) {
    BindTexture(editUnit, target, texture);
    // `BindTexture` leaves the active unit alone if the texture is already there, yet the calls
    // that follow edit what the active unit holds.
    if (known.activeUnit != editUnit) glActiveTexture(GL_TEXTURE0 + (known.activeUnit = editUnit));
}

void CardState::BindFrameBuffer(unsigned frameBuffer) {
    if (known.frameBuffer != frameBuffer) glBindFramebuffer(GL_FRAMEBUFFER, known.frameBuffer = frameBuffer);
}

unsigned CardState::FrameBuffer() { return known.frameBuffer; }
void CardState::UseDepth(bool isOn) { known.usesDepth = isOn; }

void CardState::Copy(const Pixels& from, const Pixels& to, unsigned parts, bool isSmooth) {
    if (known.scissor) glDisable(GL_SCISSOR_TEST);
    // These bindings go past `known.frameBuffer`, which still names the one to bring back. Binding
    // `GL_FRAMEBUFFER` afterwards sets both the reading and the drawing side again.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.frameBuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.frameBuffer);
    // OpenGL refuses a smooth copy of depth or stencil, so `isSmooth` must be false when `parts`
    // has them.
    glBlitFramebuffer(0, 0, from.width, from.height, 0, 0, to.width, to.height, parts, isSmooth ? GL_LINEAR : GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, known.frameBuffer);
    if (known.scissor) glEnable(GL_SCISSOR_TEST);
}

void CardState::Apply(const PassState& wanted, bool flipsFaces) {
    using enum StatePart;
    PassState state = wanted;
    // Changed before the comparison, so that `known.state` holds what the card really got. Once
    // depth is used again, the same `wanted` differs from it and is sent.
    if (!known.usesDepth) state[DepthTest] = state[DepthWrite] = state[StencilTest] = state[StencilOperation] = 0;
    // The direction is not a part of `PassState`, so it must be handled before the early return.
    if (known.flipsFaces != flipsFaces) glFrontFace((known.flipsFaces = flipsFaces) ? GL_CCW : GL_CW);
    if (known.state == state) return;
    if (Differs(state, BlendSource, BlendOperation)) ApplyBlending(state);
    // A disabled depth test would disable writing, too.
    if (Differs(state, DepthTest, DepthTest)) glDepthFunc(Pick(comparisons, state, DepthTest));
    if (Differs(state, DepthWrite, DepthWrite)) glDepthMask(state[DepthWrite] != 0);
    if (Differs(state, Cull, Cull)) ApplyCulling(state);
    if (Differs(state, ColorMask, ColorMask)) {
        const unsigned mask = Number(state, ColorMask);
        // The bits from the lowest on are red, green, blue and alpha: 7 gives 1, 1, 1, 0 and
        // leaves alpha as it is.
        glColorMask(mask & 1, mask >> 1 & 1, mask >> 2 & 1, mask >> 3 & 1);
    }
    if (Differs(state, OffsetSlope, OffsetUnits)) ApplyOffset(state);
    if (Differs(state, Stencil, StencilWriteMask)) ApplyStencil(state);
    known.state = state;
}

void CardState::SetViewport(const Rect& pixels) {
    if (known.viewport == pixels) return;
    known.viewport = pixels;
    glViewport(Maths::RoundToInt(pixels.x), Maths::RoundToInt(pixels.y), Maths::RoundToInt(pixels.width), Maths::RoundToInt(pixels.height));
}

void CardState::SetScissor(const std::optional<Rect>& pixels) {
    if (known.scissor == pixels) return;
    known.scissor = pixels;
    Switch(GL_SCISSOR_TEST, pixels.has_value());
    if (pixels)
        glScissor(Maths::RoundToInt(pixels->x), Maths::RoundToInt(pixels->y), Maths::RoundToInt(pixels->width),
                  Maths::RoundToInt(pixels->height));
}

// Deleting a texture also unbinds it from the units of the context, so 0 is what the card holds.
// If the number stayed, `BindTexture` would skip a new texture that got it.
void CardState::TextureGone(unsigned texture) { std::ranges::replace(known.textures, texture, 0u); }
void CardState::VertexArrayGone(unsigned array) {
    if (known.vertexArray == array) known.vertexArray = 0;
}
void CardState::ProgramGone(unsigned program) {
    if (known.program == program) UseProgram(0); // else it would live on until the next one
}
void CardState::FrameBufferGone(unsigned frameBuffer) {
    // OpenGL goes back to frame buffer 0 when the bound one is deleted.
    if (known.frameBuffer == frameBuffer) known.frameBuffer = 0;
}

} // namespace Engine
