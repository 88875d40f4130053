/*
 * Turns a glTF mesh into the fields and data of an engine mesh. Each primitive is read into a
 * Surface, which converts coordinates and makes missing normals and tangents. The constructor of
 * ModelMesh appends the surfaces to one list of vertices and one of indices, and notes a range of
 * indices and a material for each. Pack then lays the vertices out as streams, with just the
 * channels for which some primitive has data.
 */
#include "builder/importers/Model.h"
#include "engine/graphics/geometry/Mesh.h"

#include <algorithm>

namespace Builder {

namespace {

struct Vertex {
    Vector3 position, normal;
    Vector4 tangent = {1, 0, 0, 1}, color = Vector4::one;
    Vector2 uv, lightmapUv;
    BoneWeight weight;
};

// A surface with a single material, in our coordinates.
class Surface {
public:
    std::vector<Vertex> vertices;
    std::vector<uint32_t> triangles;

    // The order matters: the first attribute found sets the number of vertices, MakeNormals needs
    // the triangles, and MakeTangents needs normals and uv. A mode of -1 means that the file names
    // none, for which glTF prescribes triangles.
    Surface(const ModelFile& file, const tinygltf::Primitive& part) : file(file), part(part) {
        if (part.mode != TINYGLTF_MODE_TRIANGLES && part.mode != -1) throw std::runtime_error("surfaces have to consist of triangles");
        Read<Vector3>("POSITION", [](Vertex& vertex, const Vector3& v) { vertex.position = ModelFile::Turn(v); });
        Read<Vector4>("COLOR_0", [](Vertex& vertex, const Vector4& v) { vertex.color = v; });
        // glTF counts v from the top of the picture, so 0.25 becomes 0.75 here.
        Read<Vector2>("TEXCOORD_0", [](Vertex& vertex, const Vector2& v) { vertex.uv = {v.x, 1 - v.y}; });
        Read<Vector2>("TEXCOORD_1", [](Vertex& vertex, const Vector2& v) { vertex.lightmapUv = {v.x, 1 - v.y}; });
        Read<Vector4>("JOINTS_0", [](Vertex& vertex, const Vector4& v) {
            std::transform(&v.x, &v.x + 4, vertex.weight.bones.begin(), [](float bone) { return static_cast<int32_t>(bone); });
        });
        Read<Vector4>("WEIGHTS_0", [](Vertex& vertex, const Vector4& v) {
            std::copy_n(&v.x, 4, vertex.weight.weights.begin());
            // The bones were read just before, so sorting sees both halves of the weight.
            vertex.weight.Sort();
        });
        ReadTriangles();
        if (!Read<Vector3>("NORMAL", [](Vertex& vertex, const Vector3& v) { vertex.normal = ModelFile::Turn(v); })) MakeNormals();
        // Mirroring x reverses the cross product of normal and tangent, so w changes its sign too:
        // (1, 0, 0, 1) becomes (-1, 0, 0, -1).
        const auto setTangent = [](Vertex& vertex, const Vector4& v) { vertex.tangent = {-v.x, v.y, v.z, -v.w}; };
        if (!Read<Vector4>("TANGENT", setTangent) && part.attributes.contains("TEXCOORD_0")) MakeTangents();
    }

private:
    const ModelFile& file;
    const tinygltf::Primitive& part;

    // Hands the attribute to `set` vertex by vertex, or returns false if the part lacks it. With a
    // Vector3, 300 numbers are 100 vertices, and later attributes must have as many.
    template <class V, class F> bool Read(const char* name, F set) {
        const auto accessor = part.attributes.find(name);
        if (accessor == part.attributes.end()) return false;
        constexpr size_t size = sizeof(V) / sizeof(float);
        const std::vector<float> numbers = file.Read(accessor->second, size);
        if (vertices.empty()) vertices.resize(numbers.size() / size);
        if (numbers.size() != vertices.size() * size) throw std::runtime_error(std::string("not every vertex has ") + name);
        for (size_t i = 0; i < numbers.size() / size; ++i) {
            V value;
            // Relies on the components of V lying one after another from x on.
            std::copy_n(&numbers[i * size], size, &value.x);
            set(vertices[i], value);
        }
        return true;
    }

    // Without indices, every three vertices in a row are a triangle.
    void ReadTriangles() {
        if (part.indices >= 0)
            triangles = file.ReadIndices(part.indices);
        else
            for (uint32_t i = 0; i < vertices.size(); ++i) triangles.push_back(i);
        // Drops an incomplete last triangle: of 8 indices, 8 / 3 * 3 = 6 remain.
        triangles.resize(triangles.size() / 3 * 3);
        // Reverses the winding, (0, 1, 2) to (0, 2, 1). MakeNormals takes its cross product in
        // this order, so the swap also decides to which side its normals point.
        for (size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
        // Has to come before normals and tangents are made, as ForEachTriangle uses the indices
        // unchecked.
        if (std::ranges::any_of(triangles, [&](uint32_t index) { return index >= vertices.size(); }))
            throw std::runtime_error("a triangle has a vertex that there is not");
    }

    // Calls `visit` with the corners of each triangle.
    template <class F> void ForEachTriangle(F visit) {
        // The corners point into `vertices`, so `visit` may change them but must not resize the
        // list.
        for (size_t i = 0; i < triangles.size(); i += 3)
            visit(std::array{&vertices[triangles[i]], &vertices[triangles[i + 1]], &vertices[triangles[i + 2]]});
    }

    // Adds up the cross products of all triangles at a vertex and normalizes last. Their length is
    // twice the area: legs of 2 and 3 at a right angle add a length of 6.
    void MakeNormals() {
        ForEachTriangle([](const std::array<Vertex*, 3>& corners) {
            const Vector3 normal = Maths::Cross(corners[1]->position - corners[0]->position, corners[2]->position - corners[0]->position);
            for (Vertex* corner : corners) corner->normal += normal; // larger triangles count more
        });
        for (Vertex& vertex : vertices) vertex.normal = vertex.normal.Normalized();
    }

    // Makes tangents along u. The sign tells to which side v increases.
    void MakeTangents() {
        // For each vertex, the summed directions in which u and v grow.
        std::vector<std::array<Vector3, 2>> ways(vertices.size());
        ForEachTriangle([&](const std::array<Vertex*, 3>& corners) {
            const Vector3 a = corners[1]->position - corners[0]->position, b = corners[2]->position - corners[0]->position;
            const Vector2 s = corners[1]->uv - corners[0]->uv, t = corners[2]->uv - corners[0]->uv;
            // The edges a and b are mixtures of both directions, with the uv differences s and t
            // as factors. Solving for the directions would divide by this determinant; its sign
            // alone is enough, and keeps the weight of large triangles. With s = (1, 0) and t =
            // (0, 1), right is a and up is b.
            const float side = s.x * t.y - t.x * s.y < 0 ? -1.0f : 1.0f;
            for (const Vertex* corner : corners) {
                auto& [right, up] = ways[static_cast<size_t>(corner - vertices.data())];
                right += (a * t.y - b * s.y) * side;
                up += (b * s.x - a * t.x) * side;
            }
        });
        for (size_t i = 0; i < vertices.size(); ++i) {
            const Vector3& normal = vertices[i].normal;
            // Takes away the part along the normal, so that the tangent is perpendicular to it.
            const Vector3 right = (ways[i][0] - normal * Maths::Dot(normal, ways[i][0])).Normalized();
            const float side = Maths::Dot(Maths::Cross(normal, right), ways[i][1]) < 0 ? -1.0f : 1.0f;
            // A vertex without a direction keeps the default tangent of Vertex.
            if (right != Vector3::zero) vertices[i].tangent = {right.x, right.y, right.z, side};
        }
    }
};

// Ties a channel to the glTF attribute that calls for it and to the `size` floats that start at
// `at`.
struct Input {
    VertexInput input;
    const char* attribute; // if any part lacks it, so does the mesh
    uint8_t size;
    float* (*at)(Vertex& vertex);
};
// Normals go with the position because a Surface makes them if the file has none. Tangents go with
// the uv, from which they can be made.
constexpr Input allInputs[] = {
    {VertexInput::Position, "POSITION", 3, [](Vertex& vertex) { return &vertex.position.x; }},
    {VertexInput::Normal, "POSITION", 3, [](Vertex& vertex) { return &vertex.normal.x; }},
    {VertexInput::Tangent, "TEXCOORD_0", 4, [](Vertex& vertex) { return &vertex.tangent.x; }},
    {VertexInput::Color, "COLOR_0", 4, [](Vertex& vertex) { return &vertex.color.x; }},
    {VertexInput::UV0, "TEXCOORD_0", 2, [](Vertex& vertex) { return &vertex.uv.x; }},
    {VertexInput::UV1, "TEXCOORD_1", 2, [](Vertex& vertex) { return &vertex.lightmapUv.x; }},
};

// An attribute that a single part has is enough for a channel; vertices of other parts fill it
// with the defaults of Vertex, such as a colour of all ones. Both loops must pick the same inputs,
// since the streams are arranged before they are written.
VertexStreams Pack(std::vector<Vertex>& vertices, const std::set<std::string>& attributes) {
    std::vector<VertexChannel> channels;
    for (const Input& input : allInputs)
        if (attributes.contains(input.attribute))
            channels.push_back({input.input, input.input == VertexInput::Color ? ChannelFormat::Byte : ChannelFormat::Float, input.size});
    VertexStreams streams;
    streams.Arrange(channels, static_cast<uint32_t>(vertices.size()));
    for (const Input& input : allInputs) {
        if (!attributes.contains(input.attribute)) continue;
        std::vector<float> numbers;
        for (Vertex& vertex : vertices) numbers.insert(numbers.end(), input.at(vertex), input.at(vertex) + input.size);
        streams.Write(input.input, numbers.data(), input.size);
    }
    return streams;
}

// Inputs and formats are stored as the numbers of their enums.
json Describe(const VertexStreams& streams) {
    json channels;
    for (const VertexChannel& channel : streams.GetChannels())
        channels.push_back(
            {{"input", static_cast<int>(channel.input)}, {"format", static_cast<int>(channel.format)}, {"size", channel.size}});
    return {{"count", streams.GetCount()}, {"channels", channels}};
}

} // namespace

ModelMesh::ModelMesh(const ModelFile& file, const tinygltf::Mesh& mesh, std::string givenName) : name(std::move(givenName)) {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::set<std::string> attributes;                     // those that any part has
    std::map<std::map<std::string, int>, uint32_t> known; // surfaces often share their vertices
    for (const tinygltf::Primitive& part : mesh.primitives) {
        const Surface surface(file, part);
        // Parts with the same accessors use the same vertices. If the first part has 100 vertices,
        // index 5 of a second with others becomes 105, while a third with the accessors of the
        // first starts at 0 again.
        const auto [firstVertex, isNew] = known.try_emplace(part.attributes, static_cast<uint32_t>(vertices.size()));
        if (isNew) vertices.insert(vertices.end(), surface.vertices.begin(), surface.vertices.end());
        // Counts indices, not triangles, and has to run before this part's indices are appended.
        fields["subMeshes"].push_back({{"first", indices.size()}, {"count", surface.triangles.size()}});
        for (const uint32_t index : surface.triangles) indices.push_back(firstVertex->second + index);
        materials.push_back(part.material);
        for (const auto& [name, accessor] : part.attributes) attributes.insert(name);
    }
    // The bounds below start from the first vertex, so there has to be one.
    if (vertices.empty()) throw std::runtime_error("the mesh " + name + " is empty");

    // Starting at a vertex keeps the origin out of the box, unless the mesh reaches it.
    bounds = {vertices[0].position, {}};
    std::vector<BoneWeight> weights;
    for (const Vertex& vertex : vertices) {
        bounds.Encapsulate(vertex.position);
        // The list ends up either empty or with one entry for every vertex, including those of
        // parts without joints.
        if (attributes.contains("JOINTS_0")) weights.push_back(vertex.weight);
    }
    const VertexStreams streams = Pack(vertices, attributes);
    fields["vertices"] = Describe(streams);
    // Six floats: the centre and the vector that follows it in memory.
    fields["bounds"] = std::vector<float>(&bounds.center.x, &bounds.center.x + 6);
    data = Mesh::Pack(streams, indices, weights);
}

} // namespace Builder
