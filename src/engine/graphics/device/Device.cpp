/*
 * Keeps one current target, viewport and scissor, and turns clears, discards and draws into OpenGL
 * work on them. The setters only note what is wanted; `BindTarget` passes it to `CardState` once
 * something is to be drawn or cleared, and looks the frame buffer up again if the target or any
 * texture changed since. `Open` makes the context and begins the first frame. `Present` ends a
 * frame and begins the next, which makes the screen the target again, so a target set before it
 * does not last.
 */
#include "engine/graphics/device/Device.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/DefaultTextures.h"
#include "engine/graphics/device/FrameBuffers.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/ScreenTarget.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/graphics/device/Submission.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "engine/graphics/shader/ShaderProperties.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"

#include <algorithm>
#include <cstdlib>

namespace Engine {

namespace {

TargetBinding target;
Rect viewport;
std::optional<Rect> scissor;
bool invertsCulling = false;
std::optional<unsigned> frameBuffer; // of the target; empty if the card refused a part of it
uint64_t foundAt = 0;                // the value of `DeviceTexture::changes` when the frame buffer was found; 0: it must be looked up

// The screen always has its own depth buffer, even if the target does not use it.
bool IsScreen() { return ScreenTarget::Is(target.color) && (!target.depth || target.depth == target.color); }

std::optional<unsigned> FindFrameBuffer() {
    if (IsScreen()) return ScreenTarget::FrameBuffer();
    const FrameBuffers::Attachment color{target.color ? &target.color->OnCard() : nullptr, target.mip, target.slice};
    const FrameBuffers::Attachment depth{target.depth ? &target.depth->OwnDepth() : nullptr, target.mip, target.slice};
    // A missing texture is fine, as a target may have colour or depth alone. A texture that is
    // there but has no handle was refused.
    const auto isRefused = [](const FrameBuffers::Attachment& part) { return part.texture && !*part.texture; };
    if (isRefused(color) || isRefused(depth)) return {};
    return FrameBuffers::Find(color, depth);
}

// Needs a colour target, which it reads for the size. On 800 x 600, a scissor of 0, 0, 800, 600 is
// whole and one that is 799 wide is not.
bool IsWhole(const std::optional<Rect>& part) {
    return !part || (part->x <= 0 && part->y <= 0 && part->GetXMax() >= static_cast<float>(target.color->width) &&
                     part->GetYMax() >= static_cast<float>(target.color->height));
}

// False if there is nothing to draw into.
bool BindTarget(bool clearsColor = false) {
    if (!target.color && !target.depth) return false;
    if (ScreenTarget::Is(target.color)) ScreenTarget::BeginDrawing(clearsColor && IsWhole(scissor));
    // `changes` starts at 1 and rises with each texture created or released, so a `foundAt` of 0
    // matches no count and forces a look-up.
    if (foundAt != DeviceTexture::changes) {
        frameBuffer = FindFrameBuffer();
        // Read after the look-up, so that a texture made or released during it does not cause
        // another look-up at the next draw.
        foundAt = DeviceTexture::changes;
    }
    // A refusal is remembered like a found frame buffer: draws are skipped until the target or
    // some texture changes.
    if (!frameBuffer) return false;
    CardState::BindFrameBuffer(*frameBuffer);
    CardState::UseDepth(target.depth);
    CardState::SetViewport(viewport);
    CardState::SetScissor(scissor);
    if (target.color) target.color->hasNewPicture = true;
    return true;
}

Geometry MakeQuad() {
    constexpr float corners[] = {-1, -1, 0, 0, -1, 1, 0, 1, 1, -1, 1, 0, 1, 1, 1, 1}; // position, place in a texture
    Geometry quad{.topology = GL_TRIANGLE_STRIP, .count = 4};
    GLuint buffer;
    glGenBuffers(1, &buffer);
    glGenVertexArrays(1, &quad.vertexArray);
    CardState::BindVertexArray(quad.vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, sizeof(corners), corners, GL_STATIC_DRAW);
    // Each corner takes 16 bytes: the position at byte 0, the place in the texture at byte 8. The
    // vertex array records the buffer bound at this moment, so the buffer must be bound before the
    // inputs are described.
    for (const auto& [input, first] : {std::pair(VertexInput::Position, size_t{0}), {VertexInput::UV0, 2 * sizeof(float)}}) {
        glVertexAttribPointer(static_cast<GLuint>(input), 2, GL_FLOAT, GL_FALSE, 4 * sizeof(float), reinterpret_cast<const void*>(first));
        glEnableVertexAttribArray(static_cast<GLuint>(input));
    }
    return quad;
}

void BeginFrame() {
    ScreenTarget::BeginFrame();
    Device::SetTarget({&Device::Screen(), &Device::Screen()});
    // `SetTarget` keeps the old frame buffer if the screen was the target already. The screen's
    // own must be asked for again in each frame, so it is forgotten here in any case.
    foundAt = 0;
}

// Sets the values that shaders read for inputs that a mesh lacks.
void SetVertexDefaults() {
    // OpenGL reads these constants for an input whose array is not enabled. They belong to the
    // context and not to a vertex array, so setting them once after it opens is enough.
    const auto set = [](VertexInput input, float x, float y, float z, float w) {
        glVertexAttrib4f(static_cast<GLuint>(input), x, y, z, w);
    };
    set(VertexInput::Normal, 0, 0, 1, 0);
    set(VertexInput::Tangent, 1, 0, 0, 1);
    set(VertexInput::Color, 1, 1, 1, 1);
    for (const VertexInput input : {VertexInput::UV0, VertexInput::UV1, VertexInput::UV2, VertexInput::UV3}) set(input, 0, 0, 0, 1);
    glVertexAttribI4ui(static_cast<GLuint>(BoneInput::Bones), UINT16_MAX, 0, 0, 0);
    // The first bone counts fully and the other three not at all.
    glVertexAttrib4f(static_cast<GLuint>(BoneInput::Weights), 1, 0, 0, 0);
}

} // namespace

// A reference and not a copy: what is written through `globals` is what the global properties
// hold.
ShaderValues& Device::globals = GlobalProperties::Get().values;

void Device::Open() {
    if (IsOpen()) return;
    Context::Open(Settings::Get("display", "window") == "window", Engine::Screen::GetWidth(), Engine::Screen::GetHeight());
    // Exit handlers and destructors of statics run in reverse order, so `Close` runs before the
    // destruction of statics that were complete at this point.
    std::atexit(&Close);
    SetVertexDefaults();
    BeginFrame();
}

bool Device::IsOpen() { return Context::IsOpen(); }

// What lies on the card goes before the context, as OpenGL calls need one.
void Device::Close() {
    Submission::Release();
    DefaultTextures::Clear();
    Context::Close();
}

RenderTexture& Device::Screen() { return ScreenTarget::Get(); }

// If the size changed, this begins the frame anew, so the target becomes the screen whatever it
// was.
void Device::FollowScreen() {
    if (Screen().width != Engine::Screen::GetWidth() || Screen().height != Engine::Screen::GetHeight()) BeginFrame();
}

void Device::Present() {
    ScreenTarget::Show();
    glFlush();
    RenderTexture::DropIdle();
    ++StreamBuffer::frame;
    // Hands the figures over and sets them to zero in one step: after 120 draws, `lastFrame.draws`
    // is 120 and `figures.draws` is 0.
    lastFrame = std::exchange(figures, {});
    BeginFrame();
}

void Device::SetTarget(const TargetBinding& wanted) {
    TargetBinding now = wanted;
    // A depth texture given as colour takes the place of `depth`, even if another was given there,
    // and leaves no colour.
    if (now.color && now.color->IsDepth()) now.depth = std::exchange(now.color, nullptr);
    // A colour texture given as depth stands for its own depth buffer, so it is dropped if it has
    // none or if a level above 0 is drawn into.
    if (now.depth && !now.depth->IsDepth() && (!now.depth->GetDepth() || now.mip)) now.depth = nullptr; // its own has no levels
    // Compared after the changes above, so that two ways to name the same target count as one and
    // keep the frame buffer.
    if (now != target) foundAt = 0;
    target = now;
    // Reads the mip of the new target, so it must follow the assignment. A side of 300 at mip 3
    // gives 37; at mip 10 the shift gives 0, which is raised to 1.
    const auto side = [](int pixels) { return static_cast<float>(std::max(1, pixels >> target.mip)); };
    if (const RenderTexture* sized = target.color ? target.color : target.depth) viewport = {0, 0, side(sized->width), side(sized->height)};
}

const TargetBinding& Device::Target() { return target; }
// Leaves no pointer to a texture that ends. With the empty target, draws and clears do nothing
// until another one is set.
void Device::Forget(const RenderTexture& texture) {
    if (target.color == &texture || target.depth == &texture) SetTarget({});
}
void Device::SetViewport(const Rect& pixels) { viewport = pixels; }
void Device::SetScissor(const std::optional<Rect>& pixels) { scissor = pixels; }
void Device::SetInvertCulling(bool isInverted) { invertsCulling = isInverted; }

// The matrices become globals, which a draw asks last, so a value of the same name in one of its
// sets goes before them.
void Device::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    const Matrix4x4 both = projection * view;
    const std::pair<const char*, Matrix4x4> matrices[] = {{"MatrixV", view},
                                                          {"MatrixP", projection},
                                                          {"MatrixVP", both},
                                                          {"MatrixInvV", view.Inverse()},
                                                          {"MatrixInvP", projection.Inverse()},
                                                          {"MatrixInvVP", both.Inverse()}};
    for (const auto& [name, matrix] : matrices) globals.SetNumbers(ShaderNames::Id(name), matrix.values);
}

void Device::Clear(bool color, bool depth, const Color& value, float depthValue, int stencil) {
    if (!BindTarget(color)) return;
    // OpenGL applies the write masks to clears, too. Without this, the state of the last pass
    // could keep channels or depth from being cleared.
    CardState::Apply({}, false); // nothing masked
    // Reads four floats from `r` on, so the channels of `Color` must lie next to each other.
    if (color && target.color) glClearBufferfv(GL_COLOR, 0, &value.r);
    if (depth && target.depth) glClearBufferfi(GL_DEPTH_STENCIL, 0, depthValue, stencil);
}

void Device::Discard(bool color, bool depth) {
    if (!BindTarget(color)) return;
    if (showsDiscarded) {
        // Discarding takes the whole target whatever the scissor, so the scissor is lifted for the
        // magenta and put back afterwards.
        const auto before = std::exchange(scissor, {});
        Clear(color, depth, {1, 0, 1, 1});
        scissor = before;
        return;
    }
    std::array<GLenum, 3> parts;
    GLsizei count = 0;
    // Frame buffer 0 is the one that the context itself provides; OpenGL accepts other names for
    // its parts than for attached textures.
    const bool isWindow = !*frameBuffer; // names its parts otherwise
    if (color && target.color) parts[static_cast<size_t>(count++)] = isWindow ? GL_COLOR : GL_COLOR_ATTACHMENT0;
    if (depth && target.depth) parts[static_cast<size_t>(count++)] = isWindow ? GL_DEPTH : GL_DEPTH_ATTACHMENT;
    if (depth && target.depth) parts[static_cast<size_t>(count++)] = isWindow ? GL_STENCIL : GL_STENCIL_ATTACHMENT;
    // Colour and depth together give three parts, colour alone one. If the target has none of what
    // was asked for, the count is 0 and nothing is discarded.
    glInvalidateFramebuffer(GL_FRAMEBUFFER, count, parts.data());
}

void Device::Submit(std::span<const Draw> draws) {
    if (BindTarget()) Submission::Run(draws, invertsCulling);
}

// Works on frame buffers of its own choice, so the current target, viewport and scissor variables
// are neither used nor changed. The kind of `to` decides whether depth or colour is copied.
bool Device::Copy(RenderTexture& from, RenderTexture& to) {
    for (RenderTexture* texture : {&from, &to})
        if (!ScreenTarget::Is(texture) && !texture->Create()) return false;
    const bool isDepth = to.IsDepth();
    // Depth can come from a depth texture or from the depth buffer of a colour texture. Colour
    // cannot come from a depth texture.
    if (isDepth ? !from.IsDepth() && !from.GetDepth() : from.IsDepth()) return false;
    // OpenGL copies depth only between equal formats. They are compared by address, so both
    // textures must refer to the same `PixelFormat` object.
    if (isDepth && &from.OwnDepth().Format() != &to.OwnDepth().Format()) return false;
    // The copy covers all of the screen, hence `true`, as for a clear of the whole.
    if (ScreenTarget::Is(&to)) ScreenTarget::BeginDrawing(true);
    const auto pixels = [&](RenderTexture& texture) -> CardState::Pixels {
        const unsigned frameBuffer = isDepth                      ? FrameBuffers::Find({}, {&texture.OwnDepth()})
                                     : ScreenTarget::Is(&texture) ? ScreenTarget::FrameBuffer()
                                                                  : FrameBuffers::Find({&texture.OnCard()}, {});
        return {frameBuffer, texture.width, texture.height};
    };
    // OpenGL refuses smooth scaling of depth, so depth is copied with the nearest pixel whatever
    // the filter mode says.
    CardState::Copy(pixels(from), pixels(to), isDepth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT,
                    !isDepth && from.filterMode != FilterMode::Point);
    to.hasNewPicture = true;
    return true;
}

// Made at the first call and kept from then on, so the context must be open by that time.
const Geometry& Device::Quad() {
    static const Geometry quad = MakeQuad();
    return quad;
}

// Gives for example " | Blur Horizontal | Bloom" for the pass `Horizontal` of the shader `Blur`
// within the section `Bloom`, and an empty string if nothing is being drawn and no section runs.
std::string Device::Place() {
    std::string place;
    if (const Draw* draw = Submission::Current()) place = " | " + draw->pass->shader.name + " " + draw->pass->name;
    if (!section.empty()) place += " | " + std::string(section);
    return place;
}

} // namespace Engine
