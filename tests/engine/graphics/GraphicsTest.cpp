/*
 * Sets up the device for a graphics test without a window and offers helpers to draw into small
 * textures and read them back. While a test runs, warnings and errors are collected, and the
 * destructor fails the test if there were any.
 */
#include "GraphicsTest.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Settings.h"

namespace Engine {

// Listen is a plain function and cannot know its fixture, so the list is reached through this
// pointer. It serves one fixture at a time.
static std::vector<std::string>* listening = nullptr;

static void Listen(const std::string& text, const std::string&, LogType type) {
    if (type != LogType::Log) listening->push_back(text);
}

GraphicsTest::GraphicsTest() {
    listening = &complaints;
    Debug::messageReceived += &Listen;
    // Both settings must be in place before the device is opened.
    Settings::Override("display=none");
    Settings::Override("screen=[64, 64]");
    Device::Open();
}

GraphicsTest::~GraphicsTest() {
    // Comes first, so that complaints raised while presenting are still counted. Members of
    // derived fixtures are already destroyed here, and what they held can be swept.
    Device::Present();
    EXPECT_EQ(complaints, std::vector<std::string>());
    Debug::messageReceived -= &Listen;
    Device::globals.Clear();
    Objects::Sweep();
}

Ref<RenderTexture> GraphicsTest::Target(int width, int height, RenderTextureDescriptor descriptor) {
    descriptor.width = width, descriptor.height = height;
    const Ref<RenderTexture> target = New<RenderTexture>(descriptor);
    // Stays the current target after the return, so the test can draw at once.
    Device::SetTarget({target.Get(), target.Get()});
    Device::Clear(true, true);
    return target;
}

Ref<Shader> GraphicsTest::FullScreen(const std::string& declarations, const std::string& body) {
    // The declarations stand before the pass and may therefore also hold queue and property lines.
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

Color32 GraphicsTest::Pixel(RenderTexture& texture, int x, int y) { return texture.OnCard().Read(0, {.x = x, .y = y})[0]; }

} // namespace Engine
