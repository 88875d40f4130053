#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/device/Device.h"
#include "engine/object/text/Format.h"

#include <gtest/gtest.h>

namespace Engine {

class Shader;

// Draws without a display. What the driver complains of fails the test.
struct GraphicsTest : testing::Test {
    std::vector<std::string> complaints; // errors and warnings of the log, for tests that expect some to take

    GraphicsTest();
    ~GraphicsTest() override;

    // A target of its own, cleared, that draws go into from now on.
    Ref<RenderTexture> Target(int width, int height, RenderTextureDescriptor descriptor = {});
    // "@pass" is written by itself: the given text is the body of a fragment stage that sets `color`.
    static Ref<Shader> FullScreen(const std::string& declarations, const std::string& body);
    static void DrawQuad(Shader& shader, const ShaderValues* material = nullptr, int pass = 0);
    static Geometry IndexedQuad(); // for indirect draws
    static Color32 Pixel(RenderTexture& texture, int x, int y);
};

} // namespace Engine
