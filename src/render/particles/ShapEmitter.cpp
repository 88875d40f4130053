/*
 * Picks start positions and directions for particles on simple shapes, and builds a mesh that
 * holds many particles at once. `GetEmitterDir` takes its numbers from one sequence that all
 * callers share, so every draw moves it on for the next caller. Adding or reordering draws
 * therefore changes all later results. `CreateParticleMesh` doesn't use the sequence.
 */
#include "render/particles/ShapEmitter.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <cmath>
#include <random>

namespace SrpEngine::Particle {

// The table is made at the first call and then read in a circle, so the numbers repeat after 512
// calls. The index moves before it is read: the first call returns element 1, and element 0 comes
// with the 512th.
float GPUParticleCore::GetRandomNumb() {
    static const std::array<float, 512> numbers = [] {
        std::array<float, 512> made = {0.29948741f, 0.88285398f, 0.58341712f, 0.94634062f};
        std::minstd_rand random(1);
        // The quotient runs from 1 / 10002 to 10000 / 10002, so it never reaches 0 or 1. The fixed
        // seed gives the same table in each run.
        for (size_t i = 4; i < made.size(); ++i) made[i] = static_cast<float>(random() % 10000 + 1) / 10002;
        return made;
    }();
    static size_t index = 0;
    index = (index + 1) % numbers.size();
    return numbers[index];
}

void ShapEmitter::GetEmitterDir(ShapType shape, float radius, float angle, Vector3& position, Matrix4x4& rotation) {
    const auto next = &GPUParticleCore::GetRandomNumb;
    const auto around = [next](float y) { // in order, so that each run is the same
        const float x = next() - 0.5f;
        return Vector3{x, y, next() - 0.5f}.Normalized();
    };
    const auto turn = [&](const Vector3& from, const Vector3& to) { rotation = Matrix4x4::Rotate(Quaternion::FromToRotation(from, to)); };
    switch (shape) {
    case ShapType::Cone: {
        const Vector3 away = around(0);
        position = away * (radius * next());
        // `away` is flat and has length 1, so this height makes the edge lean from the axis by
        // `angle` degrees: 45 gives a height of 1. The angle must not be 0, as its tangent is a
        // divisor.
        const Vector3 edge = {away.x, 1 / std::tan(angle * Maths::degreesToRadians), away.z};
        const float inwards = next();
        // Squaring keeps most directions near the edge: 0.5 goes only a quarter of the way to the
        // axis.
        return turn(Vector3::up, Maths::Lerp(edge, Vector3::up, inwards * inwards));
    }
    case ShapType::Circle: {
        const Vector3 away = around(0);
        position = away * radius;
        return turn(Vector3::forward, away);
    }
    case ShapType::Edge:
        position = {(next() - 0.5f) * 2 * radius, 0, 0};
        rotation = Matrix4x4::identity;
        return;
    default: {
        // Sphere and hemisphere. The hemisphere's y stays above 0, so its particles start and
        // point upwards.
        const float x = next() - 0.5f, y = next() - (shape == ShapType::HemiSphere ? 0 : 0.5f);
        const Vector3 away = Vector3{x, y, next() - 0.5f}.Normalized();
        position = away * (radius * next());
        turn(Vector3::up, away);
    }
    }
}

Ref<Mesh> ShapEmitter::CreateParticleMesh(ParticleMeshTopologyType topology, int count) {
    constexpr std::array corners = {Vector3{-0.5f, -0.5f, 0}, Vector3{-0.5f, 0.5f, 0}, Vector3{0.5f, 0.5f, 0}, Vector3{0.5f, -0.5f, 0}};
    const bool isQuad = topology == ParticleMeshTopologyType::Qual;
    const std::vector<int> triangles = isQuad ? std::vector{0, 1, 3, 1, 2, 3} : std::vector{0, 1, 2};
    const size_t size = isQuad ? 4 : 3;
    std::vector<Vector3> vertices;
    std::vector<Color> colors;
    std::vector<int> indices;
    for (int particle = 0; particle < count; ++particle) {
        // Must come before the vertices are added, while their number is still the index of this
        // particle's first corner. The second quad gets 4, 5, 7, 5, 6, 7.
        for (const int corner : triangles) indices.push_back(static_cast<int>(vertices.size()) + corner);
        vertices.insert(vertices.end(), corners.begin(), corners.begin() + static_cast<ptrdiff_t>(size));
        // Red times 255 gives the particle's number back: particle 51 has 0.2.
        colors.insert(colors.end(), size, {static_cast<float>(particle) / 255, 0, 0, 1});
    }
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(vertices);
    mesh->SetTriangles(indices);
    mesh->Set<Color>(VertexInput::Color, colors);
    mesh->UploadMeshData(true);
    Debug::Log(Format("生成网格 ParticleMeshTopologyType : {0}, vertices : {1}, Indices : {2}, Colors : {3}", topology, vertices.size(),
                      indices.size(), colors.size()));
    return mesh;
}

} // namespace SrpEngine::Particle
