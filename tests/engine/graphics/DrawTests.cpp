#include "GraphicsTest.h"

namespace Engine {

struct DrawTest : GraphicsTest {};

TEST_F(DrawTest, ATriangleIsDrawnFromText) {
    const Ref<RenderTexture> target = Target(64, 64);
    const Ref<Shader> shader = New<Shader>(R"(@shader Test/Triangle
@property _Color color 1 0.5 0 1
@pass
@vertex
void main() { gl_Position = vec4(vec2[3](vec2(-1, -1), vec2(-1, 1), vec2(1, -1))[gl_VertexID], 0, 1); }
@fragment
uniform vec4 _Color;
out vec4 color;
void main() { color = _Color; }
)");
    Device::Submit({.pass = shader->GetPass(0), .geometry = {.vertexArray = Device::Quad().vertexArray, .count = 3}});
    EXPECT_EQ(Pixel(*target, 8, 8), (Color32{255, 128, 0, 255}));
    EXPECT_EQ(Pixel(*target, 60, 60), (Color32{0, 0, 0, 0}));
}

} // namespace Engine
