/*
 * Times the skinning of 50 figures as one batch against a loop that moves each vertex by itself
 * through SkinSource::Move. Both read the same mesh, weights and palette.
 */
#include "engine/graphics/geometry/Skinning.h"
#include "Benchmark.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/geometry/Primitives.h"

using namespace Engine;

BENCHMARK("graphics/skinning", "ms") { // 50 figures of 8,000 vertices, 60 bones each
    Squares::OpenDevice();
    constexpr int figures = 50, vertices = 8000, bones = 60;
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(std::vector(vertices, Vector3::one));
    std::vector<BoneWeight> weights;
    // Four neighbouring bones hold each vertex, wrapping at the end: vertex 59 takes bones 59, 0,
    // 1 and 2. The weights add up to 1.
    for (int i = 0; i < vertices; ++i)
        weights.push_back({{i % bones, (i + 1) % bones, (i + 2) % bones, (i + 3) % bones}, {0.4f, 0.3f, 0.2f, 0.1f}});
    mesh->SetBoneWeights(weights);
    const std::vector<BoneMatrix> palette(bones + 1, {{{1, 0, 0, 0.5f}, {0, 1, 0, 0}, {0, 0, 1, 0}}});
    const SkinSource& source = mesh->GetSkinSource();

    // All figures are added before the single Run, and the frame is ended within the measured
    // time.
    const auto together = [&] {
        for (int i = 0; i < figures; ++i) Skinning::Add(source, palette, 4);
        Skinning::Run();
        FrameVertices::EndFrame();
    };
    std::vector<FrameVertex> moved(vertices);
    const auto alone = [&] {
        for (int i = 0; i < figures; ++i)
            for (size_t vertex = 0; vertex < moved.size(); ++vertex) moved[vertex] = source.Move(vertex, palette, 4);
    };
    benchmark.Compare(together, alone);
}
