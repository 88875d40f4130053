/*
 * Builds the unit sphere on which a sky picture or the sun is painted, and measures rays against
 * spheres. `Octahedron` lays rows of vertices from the lower pole to the upper one on a flat-faced
 * octahedron, joins them with triangles, pushes all vertices out to radius 1, adds tangents and at
 * last splits the seams. That order matters, as each step relies on the vertices left by the one
 * before. `Create` then derives the texture coordinates from the normals, not from the positions,
 * because only the normals tell the two sides of a seam apart.
 */
#include "render/atmosphere/day/SkySphere.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace SrpEngine::SrpFeatures {

namespace {

class Octahedron {
public:
    std::vector<Vector3> vertices, normals;
    std::vector<Vector4> tangents;
    std::vector<int> triangles;

    // `resolution` is the number of steps along an edge of the octahedron. The result has 8 *
    // resolution² triangles: 8 for 1, 32 for 2.
    explicit Octahedron(int resolution) {
        // Each side has a pole vertex of its own, so that each can have its own tangent.
        vertices.assign(4, Vector3::down);
        int below = 0;
        for (int row = 1; row <= resolution; ++row) {
            AddRow(row, resolution, Vector3::down, [&](int above) {
                AddLowerStrip(row, above, below);
                // `below` moves on to the next side's start. The row below has one step less on
                // each side, but under row 1 lie the four poles, one for each side.
                below += std::max(row - 1, 1);
            });
            // A row has 4 * row + 1 vertices, as the front one is there twice to close the ring.
            // This is the index of its first.
            below = Count() - 1 - 4 * row;
        }
        for (int row = resolution - 1; row >= 1; --row) {
            AddRow(row, resolution, Vector3::up, [&](int above) {
                AddUpperStrip(row, above, below);
                below += row + 1;
            });
            below = Count() - 1 - 4 * row;
        }
        // Count() is read before the push, so it is the index of the pole about to be added.
        for (int side = 0; side < 4; ++side) AddTriangle(below + side, Count(), below + side + 1), vertices.push_back(Vector3::up);
        // Only now do the points leave the flat faces. Coordinates of 0 stay exactly 0, which
        // SplitSeams needs.
        for (Vector3& vertex : vertices) vertex = Maths::Normalize(vertex);
        normals = vertices;
        AddTangents();
        SplitSeams();
    }

private:
    int Count() const { return static_cast<int>(vertices.size()); }
    void AddTriangle(int a, int b, int c) { triangles.insert(triangles.end(), {a, b, c}); }

    // Adds a ring of vertices, from the front over left, back and right.
    // `addStrip` joins each side to the row below, before its vertices exist.
    template <class F> void AddRow(int row, int resolution, const Vector3& pole, F&& addStrip) {
        const float share = static_cast<float>(row) / static_cast<float>(resolution);
        Vector3 to = Maths::Lerp(pole, Vector3::forward, share);
        vertices.push_back(to);
        for (const Vector3& direction : {Vector3::left, Vector3::back, Vector3::right, Vector3::forward}) {
            const Vector3 from = std::exchange(to, Maths::Lerp(pole, direction, share));
            addStrip(Count());
            for (int step = 1; step <= row; ++step)
                vertices.push_back(Maths::Lerp(from, to, static_cast<float>(step) / static_cast<float>(row)));
        }
    }
    // `above` is the index that the side's next vertex will get, so `above - 1` is the corner
    // where the side starts. A side of n steps makes 2n - 1 triangles here.
    void AddLowerStrip(int steps, int above, int below) {
        for (int i = 0; i < steps - 1; ++i) {
            AddTriangle(below + i, above + i - 1, above + i);
            AddTriangle(below + i, above + i, below + i + 1);
        }
        AddTriangle(below + steps - 1, above + steps - 2, above + steps - 1);
    }
    // The mirror case: the row below has one step more, so a side of n steps makes 2n + 1
    // triangles.
    void AddUpperStrip(int steps, int above, int below) {
        AddTriangle(below, above - 1, below + 1);
        for (int i = 1; i <= steps; ++i) {
            AddTriangle(above + i - 2, above + i - 1, below + i);
            AddTriangle(below + i, above + i - 1, below + i + 1);
        }
    }

    void AddTangents() {
        for (const Vector3& vertex : vertices) {
            // At the poles this has no direction; their tangents are replaced below, while they
            // are still the first and the last four.
            const Vector3 flat = Maths::Normalize(Vector3{vertex.x, 0, vertex.z});
            tangents.push_back({-flat.z, 0, flat.x, -1});
        }
        const float half = std::sqrt(0.5f); // the poles', one a side
        const Vector4 diagonals[] = {{-half, 0, -half, -1}, {half, 0, -half, -1}, {half, 0, half, -1}, {-half, 0, half, -1}};
        std::ranges::copy(diagonals, tangents.begin());
        std::ranges::copy(diagonals, tangents.end() - 4);
    }

    // Where pictures may have an edge, each triangle gets vertices of its own. Their normals lean inwards, so that they take the texture
    // coordinates on the triangle's side.
    void SplitSeams() {
        for (size_t first = 0; first < triangles.size(); first += 3) {
            // Copies, since the pushes below may move the storage of the vertices.
            const std::array<Vector3, 3> corners{vertices[triangles[first]], vertices[triangles[first + 1]],
                                                 vertices[triangles[first + 2]]};
            for (size_t i = 0; i < 3; ++i) {
                const Vector3& corner = corners[i];
                if (corner.x != 0 && corner.y != 0 && corner.z != 0) continue;
                const Vector3 inwards = (corners[(i + 1) % 3] - corner) + (corners[(i + 2) % 3] - corner);
                // An axis on which the triangle does not extend from the corner gets no lean.
                const auto lean = [](float way) { return way == 0 ? 0 : std::copysign(0.0001f, way); };
                int& index = triangles[first + i];
                tangents.push_back(Vector4(tangents[index]));
                index = Count();
                vertices.push_back(corner);
                normals.push_back(corner + Vector3{lean(inwards.x), lean(inwards.y), lean(inwards.z)});
            }
        }
    }
};

constexpr float pi = std::numbers::pi_v<float>;

Vector2 PlaceOnDisc(float angle, float across, float up) { // 180 degrees from the middle to the rim
    // 90 degrees lie 0.5 from the middle, at the picture's edge.
    const float turn = std::atan2(up, across), distance = angle / pi;
    return {distance * std::cos(turn) + 0.5f, distance * std::sin(turn) + 0.5f};
}

Vector2 PlaceOnPicture(const Vector3& n, UVMode mode) {
    // The front is 0, left 0.25 and right -0.25, which Wrap makes 0.75. At the front seam the
    // leaning normals give about 0.00002 on the left side and, wrapped, 0.99998 on the right.
    const float round = std::atan2(n.x, n.z) / (-2 * pi);
    const auto dome = [&](float height) { return PlaceOnDisc(std::atan2(std::hypot(n.x, n.z), height), n.x, n.z); };
    const auto fishEye = [&](float depth, float whole) { return PlaceOnDisc(std::atan2(std::hypot(n.x, n.y), depth) / whole, n.x, n.y); };
    switch (mode) {
    case UVMode::Sphere: return {round, std::asin(n.y) / pi + 0.5f};
    case UVMode::Panorama: return {round, Maths::Clamp01(n.y)};
    case UVMode::PanoramaMirrorDown: return {round, std::abs(n.y)};
    case UVMode::Dome: return dome(std::max(n.y, 0.0f));
    case UVMode::DomeMirrorDown: return dome(std::abs(n.y));
    case UVMode::DomeDouble: {
        const Vector2 place = dome(std::abs(n.y));
        // The upper dome fills the right half, the lower one the left. On the horizon the lean of
        // the normal decides.
        return {(n.y >= 0 ? place.x + 1 : place.x) / 2, place.y};
    }
    case UVMode::FishEyeMirrored: return fishEye(std::abs(n.z), 1);
    // Halving the angle brings the point straight behind, at 180 degrees, to the rim.
    case UVMode::FishEye360: return fishEye(n.z, 2);
    }
    throw std::invalid_argument(Format("Invalid uv mode: {0}", static_cast<int>(mode)));
}

float Wrap(float value) { return value < 0 ? value + 1 : value > 1 ? value - 1 : value; }

} // namespace

Ref<Mesh> SkySphere::Create(const std::string& name, int subdivisions, UVMode uvMode) {
    if (subdivisions < 0) Debug::LogWarning("Sphere subdivisions increased to minimum, which is 0.");
    if (subdivisions > 6) Debug::LogWarning("Sphere subdivisions decreased to maximum, which is 6.");
    // Each subdivision doubles the steps along an edge, so 6 gives 64 steps and 32768 triangles.
    const Octahedron sphere(1 << std::clamp(subdivisions, 0, 6));
    std::vector<Vector2> places;
    for (const Vector3& normal : sphere.normals) {
        const Vector2 place = PlaceOnPicture(normal, uvMode);
        places.push_back({Wrap(place.x), Wrap(place.y)});
    }
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetName(Format("{0}{1}", name, uvMode));
    mesh->SetVertices(sphere.vertices);
    mesh->Set<Vector3>(VertexInput::Normal, sphere.normals);
    mesh->Set<Vector4>(VertexInput::Tangent, sphere.tangents);
    mesh->Set<Vector2>(VertexInput::UV0, places);
    mesh->SetTriangles(sphere.triangles);
    return mesh;
}

bool SkySphere::RaySphereIntersect(const Vector3& origin, const Vector3& direction, float length, const Vector4& sphere,
                                   float& intersectAmount, float& distanceToSphere) {
    // `direction` must have length 1. From (0, 0, -3) along +z at a sphere of radius 1 round the
    // origin, `along` is -3, `outside` 8 and `half` 1: the ray enters at 2 and runs 2 within.
    const Vector3 from = origin - Vector3{sphere.x, sphere.y, sphere.z};
    const float along = Maths::Dot(direction, from), outside = Maths::Dot(from, from) - sphere.w;
    // For a miss the root becomes 0, so entry and exit fall together and the amount is 0.
    const float half = std::sqrt(std::max(along * along - outside, 0.0f));
    // From inside, the entry is behind the origin and becomes 0. A sphere wholly behind gives 0
    // for both.
    distanceToSphere = std::clamp(-along - half, 0.0f, length);
    intersectAmount = std::clamp(half - along, 0.0f, length) - distanceToSphere;
    return intersectAmount > 0.0001f;
}

} // namespace SrpEngine::SrpFeatures
