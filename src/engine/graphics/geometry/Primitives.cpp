/*
 * Builds the cube, the plane and the capsule from grids of vertices. Each maker passes a function
 * that turns u and v into a vertex. Add samples it at the corners of the grid's cells and links
 * them into triangles, and Make turns what has been gathered into a mesh. Grids share no vertices,
 * which gives the cube hard edges and each of its faces a lightmap place of its own.
 */
#include "engine/graphics/geometry/Primitives.h"

namespace Engine {

namespace {

// Grids of vertices, whose columns follow their tangents.
class Grids {
public:
    struct Vertex {
        Vector3 position, normal, tangent;
        Vector2 uv, lightmap;
    };

    // `at(u, v)` returns the vertex for u and v from 0 to 1. Seen from outside, u runs to the right and v up.
    template <class F> void Add(int columns, int rows, F at) {
        // Indices count from `first`, so that several grids fit into one mesh. Columns and rows
        // must be at least 1, as u and v are divided by them.
        const int first = static_cast<int>(positions.size()), width = columns + 1;
        for (int row = 0; row <= rows; ++row)
            for (int column = 0; column <= columns; ++column) {
                const Vertex vertex =
                    at(static_cast<float>(column) / static_cast<float>(columns), static_cast<float>(row) / static_cast<float>(rows));
                positions.push_back(vertex.position);
                normals.push_back(vertex.normal);
                // With -1, the usual bitangent Cross(normal, tangent) * w points to where v grows.
                tangents.push_back({vertex.tangent.x, vertex.tangent.y, vertex.tangent.z, -1});
                uvs.push_back(vertex.uv);
                lightmapUvs.push_back(vertex.lightmap);
                // Vertices of the last row and column only close the cells before them and start
                // none.
                if (row == rows || column == columns) continue;
                const int corner = first + row * width + column;
                // Two triangles, clockwise when seen from outside. The cube's second face, with
                // `first` 4 and `width` 2, gets 4, 6, 7 and 4, 7, 5.
                for (int step : {0, width, width + 1, 0, width + 1, 1}) triangles.push_back(corner + step);
            }
    }

    Ref<Object> Make(std::string name) const {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->name = std::move(name);
        mesh->SetVertices(positions);
        mesh->Set<Vector3>(VertexInput::Normal, normals);
        mesh->Set<Vector4>(VertexInput::Tangent, tangents);
        mesh->Set<Vector2>(VertexInput::UV0, uvs);
        mesh->Set<Vector2>(VertexInput::UV1, lightmapUvs);
        mesh->SetTriangles(triangles);
        return mesh;
    }

private:
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;
    std::vector<Vector2> uvs, lightmapUvs;
    std::vector<int> triangles;
};

} // namespace

Ref<Object> Primitives::MakeCube() {
    static constexpr Vector3 faces[][2] = {{Vector3::back, Vector3::right},   {Vector3::right, Vector3::forward},
                                           {Vector3::forward, Vector3::left}, {Vector3::left, Vector3::back},
                                           {Vector3::up, Vector3::right},     {Vector3::down, Vector3::right}};
    Grids grids;
    for (int face = 0; face < 6; ++face) {
        const auto [normal, right] = faces[face];
        const Vector3 up = Maths::Cross(right, normal);
        // The lightmap is split into 3 x 2 cells, and a margin of 0.05 of a cell keeps
        // neighbouring faces apart. Face 4 gets cell (1, 1), which is u from 0.35 to 0.65 and v
        // from 0.525 to 0.975.
        const Vector2 cell = {static_cast<float>(face % 3), static_cast<float>(face / 3)};
        grids.Add(1, 1, [&](float u, float v) {
            const Vector2 inCell = Vector2{u, v} * 0.9f + Vector2{0.05f, 0.05f};
            return Grids::Vertex{(normal + right * (2 * u - 1) + up * (2 * v - 1)) / 2,
                                 normal,
                                 right,
                                 {u, v},
                                 Maths::Scale(cell + inCell, {1 / 3.0f, 1 / 2.0f})};
        });
    }
    return grids.Make("Cube");
}

Ref<Object> Primitives::MakePlane() {
    Grids grids;
    grids.Add(10, 10, [](float u, float v) {
        return Grids::Vertex{{10 * u - 5, 0, 10 * v - 5}, Vector3::up, Vector3::right, {u, v}, {u, v}};
    });
    return grids.Make("Plane");
}

// Two halves of a sphere, the lower one's equator joined to the upper one's by the cylinder between them.
Ref<Object> Primitives::MakeCapsule() {
    constexpr int around = 24, up = 17; // an odd number of rows, the middle one is the cylinder
    constexpr float arc = Maths::pi / 2, length = 2 * arc + 2;
    Grids grids;
    grids.Add(around, up, [](float u, float v) {
        // Rounding recovers the row from v, whose division may leave it a little off. Rows 0 to 8
        // form the lower half, 9 to 17 the upper one.
        const auto row = static_cast<int>(std::lround(v * up));
        const bool isUpper = row > up / 2;
        // Rows 8 and 9 both yield 8 / 16 * pi - pi / 2 = 0, the equator. They differ only in the
        // shift by 0.5 down or up, so the cells between them become the cylinder.
        const float height = static_cast<float>(isUpper ? row - 1 : row) / (up - 1) * Maths::pi - arc; // the angle above the equator
        const float turn = 2 * Maths::pi * u;
        const Vector3 normal = {std::cos(turn) * std::cos(height), std::sin(height), std::sin(turn) * std::cos(height)};
        // v follows the outline's length, measured in radii: pi / 2 for each half and 2 for the
        // cylinder. The two equators thus lie at about 0.31 and 0.69.
        const Vector2 uv = {u, (height + arc + (isUpper ? 2.0f : 0.0f)) / length};
        return Grids::Vertex{normal / 2 + Vector3{0, isUpper ? 0.5f : -0.5f, 0}, normal, {-std::sin(turn), 0, std::cos(turn)}, uv, uv};
    });
    return grids.Make("Capsule");
}

} // namespace Engine
