/*
 * Times Device::Submit on a ready list of 2,000 draws against PlainSquares, which draws the same
 * squares with bare GL calls. Records, materials and draws are all built before the clock runs.
 * The target is set once, ahead of both.
 */
#include "Benchmark.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/device/Device.h"

using namespace Engine;

// The card's work alone, without renderers and cameras.
BENCHMARK("graphics/submit", "us") { // a draw
    Squares::OpenDevice();
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64});
    Device::SetTarget({target.Get()});
    Device::SetViewProjection(Matrix4x4::identity, Matrix4x4::identity);

    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    // Has its full size from the start, since each draw keeps the address of its record and a
    // growing vector would move them.
    std::vector<ObjectRecord> objects(Squares::drawCount);
    std::vector<Draw> draws;
    for (size_t i = 0; i < Squares::drawCount; ++i) {
        const Matrix4x4 localToWorld = Squares::MatrixOf(i);
        // Three rows of four go over row by row, so element (1, 2) lands at index 6.
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column) objects[i].toWorld[4 * row + column] = localToWorld(row, column);
        Material& material = *materials[Squares::MaterialOf(i)];
        draws.push_back({.pass = material.GetShader()->GetPass(0),
                         .geometry = Device::Quad(),
                         .objects = {&objects[i], 1},
                         .material = &material.GetValues()});
    }
    PlainSquares plain;
    const auto submit = [&] {
        Device::Submit(draws);
        glFlush();
    };
    benchmark.Compare(
        submit, [&] { plain.Draw(); }, Squares::drawCount);
}
