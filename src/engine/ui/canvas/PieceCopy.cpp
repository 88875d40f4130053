/*
 * Appends the mesh of one piece to the vertex and index lists of a canvas. The mesh decides
 * between two vertex formats, and the same templates serve both, with overloads where the formats
 * differ. Vertices are first moved into the root canvas and tinted, then the indices follow,
 * shifted to the new vertices. Cutting comes last, because it compares final positions with the
 * clip rectangle, and it rewrites only the indices that this piece has added.
 */
#include "engine/ui/canvas/PieceCopy.h"

namespace Engine {

namespace {

using Short = CanvasMesh::Vertex;
using Long = CanvasVertices::Long;

// Multiplies colours without floats. That is exact enough, as nearly all tints are white with an alpha.
class Tint {
public:
    explicit Tint(const Color& color) : factors{Factor(color.r), Factor(color.g), Factor(color.b), Factor(color.a)} {}

    Color32 operator()(const Color32& color) const {
        return {Scale(color.r, factors[0]), Scale(color.g, factors[1]), Scale(color.b, factors[2]), Scale(color.a, factors[3])};
    }

private:
    // A part of 0.5 gives the factor 128, which turns 255 into (255 * 128 + 128) >> 8 = 128.
    // Factors end at 256, so a result can't exceed 255.
    uint32_t factors[4]; // 256ths; 256 leaves a part as it is
    static uint32_t Factor(float part) { return Maths::ToUInt(Maths::Clamp01(part) * 256 + 0.5f); }
    static uint8_t Scale(uint8_t part, uint32_t factor) { return static_cast<uint8_t>((part * factor + 128) >> 8); }
};

void Set(Short& to, const Vector2& uv, const CanvasMesh&, size_t) { to.uv = uv; }
void Set(Long& to, const Vector2& uv, const CanvasMesh& mesh, size_t i) {
    // Needs one rest for each vertex, in the same order.
    const CanvasMesh::Rest& rest = mesh.rests[i];
    to.uv0 = {uv.x, uv.y, rest.uvRest.x, rest.uvRest.y};
    to.uv1 = rest.uv1, to.tangent = rest.tangent;
}

template <class V> void CopyVertices(const CanvasPiece& piece, std::vector<V>& to) {
    const CanvasMesh& mesh = *piece.mesh;
    const Tint tint(piece.tint);
    const size_t first = to.size();
    to.resize(first + mesh.vertices.size());
    for (size_t i = 0; i < mesh.vertices.size(); ++i) {
        V& vertex = to[first + i];
        vertex.position = piece.toRoot->MultiplyPoint3x4(mesh.vertices[i].position);
        vertex.position.x += piece.shift.x, vertex.position.y += piece.shift.y;
        vertex.color = tint(mesh.vertices[i].color);
        Set(vertex, {mesh.vertices[i].uv.x, mesh.vertices[i].uv.y * piece.vScale}, mesh, i);
    }
}

Color32 Between(const Color32& a, const Color32& b, float t) { return Maths::Lerp(Color(a), Color(b), t); }
Short Between(const Short& a, const Short& b, float t) {
    return {Maths::Lerp(a.position, b.position, t), Between(a.color, b.color, t), Maths::Lerp(a.uv, b.uv, t)};
}
Long Between(const Long& a, const Long& b, float t) {
    return {Maths::Lerp(a.position, b.position, t), Between(a.color, b.color, t), Maths::Lerp(a.uv0, b.uv0, t),
            Maths::Lerp(a.uv1, b.uv1, t), Maths::Lerp(a.tangent, b.tangent, t)};
}

// How far inside of the rectangle a point is, seen from one of its sides; negative outside.
float Inside(const Vector3& point, const Rect& clip, int side) {
    switch (side) {
    case 0: return point.x - clip.x;
    case 1: return clip.GetXMax() - point.x;
    case 2: return point.y - clip.y;
    default: return clip.GetYMax() - point.y;
    }
}

// A triangle, and what is left of it after each side has cut it: up to 7 corners.
template <class V> struct Polygon {
    V corners[8];
    int count = 0;

    void Cut(const Rect& clip, int side) {
        // Corners are overwritten while the old ones are still being read, hence the copy.
        const Polygon whole = *this;
        count = 0;
        for (int i = 0; i < whole.count; ++i) {
            const V &a = whole.corners[i], &b = whole.corners[(i + 1) % whole.count];
            const float from = Inside(a.position, clip, side), to = Inside(b.position, clip, side);
            if (from >= 0) corners[count++] = a;
            // The signs differ here, so the divisor is never 0. With 2 inside and 6 outside, the
            // new corner lies at 2 / (2 + 6) = 0.25 of the way from a to b. A corner exactly on
            // the side counts as inside.
            if ((from < 0) != (to < 0)) corners[count++] = Between(a, b, from / (from - to));
        }
    }
};

// Cuts the triangles from `firstIndex` on.
template <class V> void CutTriangles(const Rect& clip, size_t firstIndex, std::vector<V>& vertices, std::vector<uint32_t>& indices) {
    // Kept between calls to reuse its memory. Calls for the same vertex type share it, so they
    // must not overlap.
    static std::vector<uint32_t> whole;
    whole.assign(indices.begin() + static_cast<ptrdiff_t>(firstIndex), indices.end());
    indices.resize(firstIndex);
    for (size_t i = 0; i + 2 < whole.size(); i += 3) {
        int sides = 0; // that some corner lies beyond
        for (size_t corner = 0; corner < 3; ++corner)
            for (int side = 0; side < 4; ++side) sides |= (Inside(vertices[whole[i + corner]].position, clip, side) < 0) << side;
        // Triangles that lie wholly inside keep their shared vertices; only the others get new
        // ones.
        if (!sides) {
            indices.insert(indices.end(), &whole[i], &whole[i] + 3);
            continue;
        }
        Polygon<V> polygon;
        for (size_t corner = 0; corner < 3; ++corner) polygon.corners[polygon.count++] = vertices[whole[i + corner]];
        // Cutting only moves corners between existing ones, so a side that no corner lay beyond
        // needs no cut later either. A triangle wholly beyond one side ends with no corners and
        // adds nothing.
        for (int side = 0; side < 4; ++side)
            if (sides >> side & 1) polygon.Cut(clip, side);
        const auto first = static_cast<uint32_t>(vertices.size());
        vertices.insert(vertices.end(), polygon.corners, polygon.corners + polygon.count);
        // A fan around the first corner: 5 corners give the triangles 0 1 2, 0 2 3 and 0 3 4.
        for (uint32_t corner = 2; corner < static_cast<uint32_t>(polygon.count); ++corner)
            indices.insert(indices.end(), {first, first + corner - 1, first + corner});
    }
}

template <class V> void Copy(const CanvasPiece& piece, std::vector<V>& vertices, std::vector<uint32_t>& indices) {
    // Both starts must be taken before anything is appended. If 40 vertices are there already, the
    // mesh's index 2 becomes 42.
    const auto firstVertex = static_cast<uint32_t>(vertices.size());
    const size_t firstIndex = indices.size();
    CopyVertices(piece, vertices);
    for (const uint32_t index : piece.mesh->indices) indices.push_back(firstVertex + index);
    if (piece.clip) CutTriangles(*piece.clip, firstIndex, vertices, indices);
}

} // namespace

void CopyPiece(const CanvasPiece& piece, CanvasVertices& to) {
    if (piece.mesh->rests.empty())
        Copy(piece, to.shorts, to.indices);
    else
        Copy(piece, to.longs, to.indices);
}

} // namespace Engine
