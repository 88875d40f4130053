#include "engine/graphics/geometry/Skinning.h"

#include "engine/jobs/Jobs.h"

#include <algorithm>

namespace Engine {

SkinSource::SkinSource(const Mesh& mesh) {
    const auto count = static_cast<size_t>(mesh.GetVertexCount());
    vertices.resize(count);
    const auto fill = [&]<class V>(VertexInput input, V FrameVertex::*member) {
        const std::vector<V> values = mesh.Get<V>(input);
        for (size_t i = 0; i < values.size(); ++i) vertices[i].*member = values[i];
    };
    fill(VertexInput::Position, &FrameVertex::position);
    fill(VertexInput::Normal, &FrameVertex::normal);
    fill(VertexInput::Tangent, &FrameVertex::tangent);
    fill(VertexInput::UV0, &FrameVertex::uv0);
    fill(VertexInput::UV1, &FrameVertex::uv1);
    const std::vector<Color> colors = mesh.Get<Color>(VertexInput::Color);
    for (size_t i = 0; i < colors.size(); ++i) vertices[i].color = colors[i];

    constexpr Weights itself = {{65535}, {1}}; // what follows no bone
    for (const BoneWeight& given : mesh.GetBoneWeights()) {
        Weights& one = weights.emplace_back(itself);
        if (given.weights[0] <= 0) continue;
        for (size_t i = 0; i < 4; ++i) {
            one.bones[i] = static_cast<uint16_t>(std::clamp(given.bones[i], -1, 65535)); // none: beyond every palette
            one.weights[i] = given.weights[i];
        }
    }
    weights.resize(count, itself);
}

FrameVertex SkinSource::Move(size_t vertex, std::span<const BoneMatrix> palette, int most) const {
    FrameVertex moved = vertices[vertex];
    const Weights& by = weights[vertex];
    float sum = 0;
    for (int i = 0; i < most; ++i) sum += by.weights[i];
    float m[12] = {};
    for (int i = 0; i < most; ++i) {
        const float* bone = &palette[std::min<size_t>(by.bones[i], palette.size() - 1)].rows[0][0];
        const float weight = by.weights[i] / sum;
        for (int k = 0; k < 12; ++k) m[k] += bone[k] * weight;
    }
    const auto turn = [&](const Vector3& v) {
        return Vector3{m[0] * v.x + m[1] * v.y + m[2] * v.z, m[4] * v.x + m[5] * v.y + m[6] * v.z, m[8] * v.x + m[9] * v.y + m[10] * v.z};
    };
    moved.position = turn(moved.position) + Vector3{m[3], m[7], m[11]};
    moved.normal = turn(moved.normal);
    const Vector3 tangent = turn({moved.tangent.x, moved.tangent.y, moved.tangent.z});
    moved.tangent = {tangent.x, tangent.y, tangent.z, moved.tangent.w};
    return moved;
}

namespace {

struct Figure {
    const SkinSource* source;
    uint32_t run; // of its vertices
    uint32_t palette, bones;
    int mostWeights;
};
std::vector<Figure> figures;
std::vector<BoneMatrix> palettes;

// A part of a figure, small enough for the threads to share all evenly.
struct Share {
    uint32_t figure, from, to;
};
std::vector<Share> shares;
constexpr uint32_t shareSize = 1024;

} // namespace

uint32_t Skinning::Add(const SkinSource& source, std::span<const BoneMatrix> palette, int mostWeights) {
    const auto count = static_cast<uint32_t>(source.vertices.size()), figure = static_cast<uint32_t>(figures.size());
    const uint32_t run = FrameVertices::Add(count);
    figures.push_back({&source, run, static_cast<uint32_t>(palettes.size()), static_cast<uint32_t>(palette.size()), mostWeights});
    palettes.insert(palettes.end(), palette.begin(), palette.end());
    for (uint32_t from = 0; from < count; from += shareSize) shares.push_back({figure, from, std::min(from + shareSize, count)});
    return run;
}

void Skinning::Run() {
    if (shares.empty()) return;
    Jobs::ParallelFor(static_cast<int>(shares.size()), 1, [](int i) {
        const Share& share = shares[static_cast<size_t>(i)];
        const Figure& figure = figures[share.figure];
        const auto palette = std::span<const BoneMatrix>(palettes).subspan(figure.palette, figure.bones);
        FrameVertex* to = FrameVertices::At(figure.run);
        for (uint32_t vertex = share.from; vertex < share.to; ++vertex)
            to[vertex] = figure.source->Move(vertex, palette, figure.mostWeights);
    }).Complete();
    figures.clear();
    palettes.clear();
    shares.clear();
}

} // namespace Engine
