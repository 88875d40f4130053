/*
 * Builds one mesh out of several. It first works out a vertex layout that can hold the inputs of
 * all parts, then gathers moved vertices and shifted indices in lists of its own, and only then
 * clears the mesh and fills it. As nothing is replaced before all parts are read, the mesh may be
 * one of its own parts, and a part that was released raises its error while the mesh is still
 * whole.
 */
#include "engine/graphics/geometry/Mesh.h"

#include <algorithm>

namespace Engine {

namespace {

// The inputs that any part has, each in a form that suits all.
std::vector<VertexChannel> ChannelsOf(std::span<const Mesh::Part> parts) {
    std::vector<VertexChannel> channels;
    for (const Mesh::Part& part : parts)
        for (const VertexChannel& channel : part.mesh->GetStreams().GetChannels()) {
            // Parts that disagree get floats of the larger size: a colour of 4 bytes in one mesh
            // and of 3 floats in another becomes 4 floats.
            const auto same = std::ranges::find(channels, channel.input, &VertexChannel::input);
            if (same == channels.end())
                channels.push_back({channel.input, channel.format, channel.size});
            else if (same->format != channel.format || same->size != channel.size)
                *same = {channel.input, ChannelFormat::Float, std::max(same->size, channel.size)};
        }
    return channels;
}

// Carries vertices into another space.
struct Movement {
    const Matrix4x4 points, normals;
    const bool mirrors;

    // Normals need the inverse transpose to stay at right angles to a stretched surface: a scale
    // of 2 along x halves their x before they are normalized.
    explicit Movement(const Matrix4x4& matrix) : points(matrix), normals(matrix.Inverse().Transpose()), mirrors(matrix.Mirrors()) {}

    Vector4 operator()(VertexInput input, const Vector4& value) const {
        const Vector3 v = {value.x, value.y, value.z};
        const auto with = [](const Vector3& v, float w) { return Vector4{v.x, v.y, v.z, w}; };
        switch (input) {
        case VertexInput::Position: return with(points.MultiplyPoint3x4(v), 1);
        case VertexInput::Normal: return with(normals.MultiplyVector(v).Normalized(), 0);
        // Tangents lie in the surface and so move like its edges. Mirroring turns the handedness
        // in w around.
        case VertexInput::Tangent: return with(points.MultiplyVector(v).Normalized(), mirrors ? -value.w : value.w);
        default: return value;
        }
    }
};

} // namespace

void Mesh::CombineMeshes(std::span<const Part> given, bool oneSubMesh) {
    std::vector<Part> parts;
    std::ranges::copy_if(given, std::back_inserter(parts), [](const Part& part) { return part.mesh && part.mesh->GetVertexCount(); });
    const std::vector<VertexChannel> channels = ChannelsOf(parts);
    std::vector<std::vector<Vector4>> values(channels.size());
    std::vector<std::vector<int>> lists;
    int first = 0;
    for (const auto& [mesh, subMesh, matrix] : parts) {
        mesh->EnsureReadable();
        const Movement move(matrix);
        for (size_t i = 0; i < channels.size(); ++i) {
            std::vector<Vector4> all(mesh->vertices.GetCount());
            mesh->vertices.Read(channels[i].input, reinterpret_cast<float*>(all.data()), 4);
            for (const Vector4& value : all) values[i].push_back(move(channels[i].input, value));
        }
        std::vector<int> list = mesh->GetIndices(subMesh);
        // Mirroring reverses the winding, which would turn the front faces away. Swapping two
        // corners restores it: 0, 1, 2 becomes 0, 2, 1.
        if (move.mirrors)
            for (size_t i = 0; i + 2 < list.size(); i += 3) std::swap(list[i + 1], list[i + 2]);
        if (lists.empty() || !oneSubMesh) lists.emplace_back();
        for (int index : list) lists.back().push_back(first + index);
        // Indices count from the start of their own mesh. After a part of 4 vertices, index 2 of
        // the next one becomes 6.
        first += mesh->GetVertexCount();
    }
    Clear();
    // The vertices must come before the triangles, since `SetTriangles` refuses indices beyond the
    // vertex count.
    vertices.Arrange(channels, static_cast<uint32_t>(first));
    for (size_t i = 0; i < channels.size(); ++i) vertices.Write(channels[i].input, reinterpret_cast<const float*>(values[i].data()), 4);
    SetSubMeshCount(std::max(1, static_cast<int>(lists.size())));
    for (size_t i = 0; i < lists.size(); ++i) SetTriangles(lists[i], static_cast<int>(i));
}

} // namespace Engine
