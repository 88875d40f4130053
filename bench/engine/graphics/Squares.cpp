/*
 * Provides the field of squares that the benchmarks share, and draws it with bare GL as a
 * yardstick. MatrixOf settles the place of a square for both sides, so they draw the same picture.
 * The constructor of PlainSquares already makes GL objects, so OpenDevice has to come first.
 */
#include "engine/graphics/Squares.h"
#include "engine/graphics/Shader.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Device.h"
#include "engine/platform/Settings.h"

using namespace Engine;

void Squares::OpenDevice() {
    // Has to be set before the device opens, so that it opens without a display.
    Settings::Override("display=none");
    Device::Open();
}

Matrix4x4 Squares::MatrixOf(size_t square) {
    constexpr size_t row = 50;
    // Gives the middle of a cell on a line from -1 to 1. With 50 columns, index 0 lies at -0.98
    // and index 49 at 0.98; the 2,000 squares make 40 rows.
    const auto at = [](size_t index, size_t count) { return (static_cast<float>(index) + 0.5f) * 2 / static_cast<float>(count) - 1; };
    return Matrix4x4::TRS({at(square % row, row), at(square / row, drawCount / row), 0}, {}, {0.01f, 0.01f, 1});
}

std::vector<Ref<Material>> Squares::MakeMaterials() {
    const Ref<Shader> shader = New<Shader>(R"(@shader Bench/Surface
@pass Forward
@state cull 0
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
uniform vec4 _Color;
uniform sampler2D _MainTex;
out vec4 color;
void main() { color = _Color * texture(_MainTex, vec2(0.0)); }
)");
    std::vector<Ref<Material>> materials;
    for (size_t i = 0; i < materialCount; ++i) {
        const Ref<Material> material = materials.emplace_back(New<Material>(*shader));
        // Each material has a texture of its own, so a change of material is also a change of
        // texture.
        material->SetMainTexture(New<Texture2D>(4, 4).Get());
        material->SetColor({static_cast<float>(i) / materialCount, 1, 1, 1});
    }
    return materials;
}

PlainSquares::PlainSquares() {
    const char* texts[] = {R"(#version 320 es
layout(location = 0) in vec3 position;
uniform mat4 matrix;
void main() { gl_Position = matrix * vec4(position, 1.0); })",
                           R"(#version 320 es
precision highp float;
uniform vec4 tint;
uniform sampler2D picture;
out vec4 color;
void main() { color = tint * texture(picture, vec2(0.0)); })"};
    program = glCreateProgram();
    for (size_t i = 0; i < 2; ++i) {
        const GLuint stage = glCreateShader(i ? GL_FRAGMENT_SHADER : GL_VERTEX_SHADER);
        glShaderSource(stage, 1, &texts[i], nullptr);
        glCompileShader(stage);
        glAttachShader(program, stage);
    }
    glLinkProgram(program);
    matrix = glGetUniformLocation(program, "matrix");
    tint = glGetUniformLocation(program, "tint");
    for (GLuint& texture : textures) {
        const std::array<uint32_t, 16> white{~0u};
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 4, 4);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 4, 4, GL_RGBA, GL_UNSIGNED_BYTE, white.data());
    }
}

void PlainSquares::Draw(size_t (*materialOf)(size_t)) {
    glDisable(GL_CULL_FACE);
    glUseProgram(program);
    glBindVertexArray(Device::Quad().vertexArray);
    // No material has this index, so the first square sets its colour and texture in any case.
    size_t bound = SIZE_MAX;
    for (size_t i = 0; i < Squares::drawCount; ++i) {
        const size_t material = materialOf(i);
        // Stores the new material and compares the old one in one go. With MaterialOf, 40 squares
        // in a row share a material, which makes 50 changes in all; with MixedMaterialOf each
        // square makes one.
        if (std::exchange(bound, material) != material) {
            glUniform4f(tint, static_cast<float>(material) / Squares::materialCount, 1, 1, 1);
            glBindTexture(GL_TEXTURE_2D, textures[material]);
        }
        // GL_FALSE means that GL reads the values column by column.
        glUniformMatrix4fv(matrix, 1, GL_FALSE, Squares::MatrixOf(i).values);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
    glFlush();
    // The calls above changed program, vertex array, texture and culling without the engine's
    // knowledge, so its record of the card's state must not be relied on after them.
    CardState::Reset();
}
