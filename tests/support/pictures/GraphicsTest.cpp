/*
 * Gives tests a device without a display and gathers what the log complains of while each one
 * runs; whatever is left in the list at the end fails the test. The first test opens the device
 * and later ones share it. The helpers make targets, shaders and geometry, draw with them and read
 * pixels back.
 */
#include "support/pictures/GraphicsTest.h"
#include "engine/graphics/Shader.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/GL.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Settings.h"

#include <malloc.h>

namespace Engine {

// `Listen` is a plain function that knows no test, so it finds the list of the running one here.
// Just one such test can exist at a time.
static std::vector<std::string>* listening = nullptr;

static void Listen(const std::string& text, const std::string&, LogType type) {
    if (type != LogType::Log) listening->push_back(text);
}

GraphicsTest::GraphicsTest() {
    // Before the subscription, as `Listen` doesn't check the pointer, and before the device opens,
    // so that complaints about opening count too.
    listening = &complaints;
    Debug::messageReceived += &Listen;
    if (Device::IsOpen()) return;
    mallopt(M_TRIM_THRESHOLD, 512 << 20); // as the client does, for the driver's sake
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    Settings::Override("display=none");
    Device::Open();
}

GraphicsTest::~GraphicsTest() {
    // Before the check, so that what presenting brings up is still counted.
    Device::Present();
    EXPECT_EQ(complaints, std::vector<std::string>());
    // The list dies with the test, so nothing may write to it after this.
    Debug::messageReceived -= &Listen;
    // The device outlives the test, so values set for all shaders would reach the next one.
    Device::globals.Clear();
    Objects::Sweep();
}

Ref<RenderTexture> GraphicsTest::Target(int width, int height, RenderTextureDescriptor descriptor) {
    descriptor.width = width, descriptor.height = height;
    const Ref<RenderTexture> target = New<RenderTexture>(descriptor);
    Device::SetTarget({target.Get(), target.Get()});
    Device::Clear(true, true);
    return target;
}

Ref<Shader> GraphicsTest::FullScreen(const std::string& declarations, const std::string& body) {
    // The corners of the quad at -1 and 1 get `uv` 0 and 1, so it runs from 0 to 1 across the
    // target.
    return New<Shader>("@shader Test\n" + declarations + R"(
@pass
@state cull 0 ztest 8 zwrite 0
@vertex
out vec2 uv;
void main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position, 1.0); }
@fragment
in vec2 uv;
out vec4 color;
void main() { )" + body +
                       " }\n");
}

void GraphicsTest::DrawQuad(Shader& shader, const ShaderValues* material, int pass) {
    Device::Submit({.pass = shader.GetPass(pass), .geometry = Device::Quad(), .material = material});
}

Geometry GraphicsTest::IndexedQuad() {
    // Made by the first call, which needs an open device, and shared by all later ones.
    static const unsigned array = [] {
        constexpr float corners[] = {-1, -1, -1, 1, 1, -1, 1, 1};
        // Two triangles that share the edge from corner 1 to corner 2 and turn the same way.
        constexpr uint16_t indices[] = {0, 1, 2, 2, 1, 3};
        GLuint buffers[2], vertexArray;
        glGenVertexArrays(1, &vertexArray);
        CardState::BindVertexArray(vertexArray);
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, sizeof(corners), corners, GL_STATIC_DRAW);
        // The vertex array remembers this binding, so it must be bound by now, and its name alone
        // is enough for the draw.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof(indices), indices, GL_STATIC_DRAW);
        glVertexAttribPointer(static_cast<GLuint>(VertexInput::Position), 2, GL_FLOAT, GL_FALSE, 0, nullptr);
        glEnableVertexAttribArray(static_cast<GLuint>(VertexInput::Position));
        return vertexArray;
    }();
    return {.vertexArray = array, .indexType = GL_UNSIGNED_SHORT, .count = 6};
}

Color32 GraphicsTest::Pixel(RenderTexture& texture, int x, int y) { return texture.OnCard().Read(0, {.x = x, .y = y})[0]; }

} // namespace Engine
