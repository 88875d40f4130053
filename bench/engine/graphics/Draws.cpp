#include "Benchmark.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/platform/Settings.h"

#include <malloc.h>

using namespace Engine;

namespace {

constexpr size_t materialCount = 50, drawCount = 2000;

// Things and target are small, so that the software driver's pixels hide nothing.
float SizeOf(size_t draw) { return 0.02f + static_cast<float>(draw) * 1e-6f; }

Ref<RenderTexture> OpenTarget() {
    mallopt(M_TRIM_THRESHOLD, 512 << 20); // as the client does, for the driver's sake
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    Settings::Override("display=none");
    Device::Open();
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64});
    Device::SetTarget({target.Get()});
    return target;
}

// The same picture as `PlainDraws`, by materials.
class OurDraws {
public:
    std::vector<Ref<Material>> materials;

    OurDraws() {
        for (size_t i = 0; i < materialCount; ++i) {
            const Ref<Material> material = materials.emplace_back(New<Material>(*shader));
            const Ref<Texture2D> texture = textures.emplace_back(New<Texture2D>(4, 4));
            material->SetMainTexture(texture.Get());
            material->SetColor({static_cast<float>(i) / materialCount, 1, 1, 1});
        }
        for (size_t i = 0; i < drawCount; ++i) {
            objects[i].toWorld[0] = objects[i].toWorld[5] = SizeOf(i);
            draws.push_back({.pass = shader->GetPass(0),
                             .geometry = Device::Quad(),
                             .objects = {&objects[i], 1},
                             .material = &materials[i * materialCount / drawCount]->GetValues()});
        }
        Device::SetViewProjection(Matrix4x4::identity, Matrix4x4::identity);
    }
    void Run() {
        Device::Submit(draws);
        glFlush();
    }

private:
    const Ref<Shader> shader = New<Shader>(R"(@shader Bench/Surface
@pass
@state cull 0
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
uniform vec4 _Color;
uniform sampler2D _MainTex;
out vec4 color;
void main() { color = _Color * texture(_MainTex, vec2(0.0)); }
)");
    std::vector<Ref<Texture2D>> textures;
    std::vector<ObjectRecord> objects = std::vector<ObjectRecord>(drawCount);
    std::vector<Draw> draws;
};

class PlainDraws {
public:
    PlainDraws() {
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
    void Run() {
        glDisable(GL_CULL_FACE);
        glUseProgram(program);
        glBindVertexArray(Device::Quad().vertexArray);
        for (size_t i = 0; i < drawCount; ++i) {
            if (i % (drawCount / materialCount) == 0) {
                const size_t material = i * materialCount / drawCount;
                glUniform4f(tint, static_cast<float>(material) / materialCount, 1, 1, 1);
                glBindTexture(GL_TEXTURE_2D, textures[material]);
            }
            const Matrix4x4 place = Matrix4x4::Scale({SizeOf(i), SizeOf(i), 1});
            glUniformMatrix4fv(matrix, 1, GL_FALSE, place.values);
            glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        }
        glFlush();
        CardState::Reset();
    }

private:
    GLuint program;
    GLint matrix, tint;
    std::array<GLuint, materialCount> textures;
};

} // namespace

BENCHMARK("graphics/submit", "us") { // a draw
    const Ref<RenderTexture> target = OpenTarget();
    OurDraws ours;
    PlainDraws plain;
    benchmark.Compare([&] { ours.Run(); }, [&] { plain.Run(); }, drawCount);
}
