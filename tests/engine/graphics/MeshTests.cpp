/*
 * Checks Mesh on its own and on the card: vertex lists that change length, sub-meshes, copies,
 * released meshes, combining and a first draw without vertices. Most tests start from MakeQuad,
 * change the mesh through its setters and compare what the getters or GetGeometry return. Expected
 * complaints gather in a list of the fixture, which a test empties with std::exchange while it
 * counts them.
 */
#include "engine/graphics/Shader.h"
#include "support/pictures/PictureTest.h"

#include "engine/graphics/BuiltinAssets.h"
#include "engine/scene/Instantiate.h"

namespace Engine {

struct MeshTest : GraphicsTest {
    // A unit square at z = 0 with 4 vertices and 6 indices. The vertices have to be set first,
    // because SetTriangles throws for an index that has no vertex yet.
    static Ref<Mesh> MakeQuad() {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(std::vector<Vector3>{{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}});
        mesh->SetTriangles(std::vector<int>{0, 1, 2, 0, 2, 3});
        return mesh;
    }
    // Steps of an eighth are exact as floats, so the tests can compare them with ==. The fourth
    // entry is {3/8, 0.25}.
    static std::vector<Vector2> Uvs(int count) {
        std::vector<Vector2> uvs;
        for (int i = 0; i < count; ++i) uvs.push_back({static_cast<float>(i) / 8, 0.25f});
        return uvs;
    }
};

TEST_F(MeshTest, ListsGrowAndShrinkAndKeepWhatTheyHold) {
    const Ref<Mesh> mesh = MakeQuad();
    mesh->Set<Vector2>(VertexInput::UV0, Uvs(4));
    mesh->Set<Color>(VertexInput::Color, std::vector<Color>(4, {0.2f, 0.4f, 1, 0}));
    // Three normals do not fit four vertices, and index 4 is one past the last vertex. Neither
    // call may change the mesh, as the checks below go on from the quad.
    EXPECT_THROW(mesh->Set<Vector3>(VertexInput::Normal, std::vector<Vector3>(3)), std::invalid_argument);
    EXPECT_THROW(mesh->SetTriangles(std::vector<int>{0, 1, 4}), std::out_of_range);

    // Growing from 4 to 6 vertices keeps the four old entries of each list. Entries 4 and 5 are
    // new, so the colour at 5 reads white although the stored ones are bluish.
    mesh->SetVertices(std::vector<Vector3>(6, Vector3{5, 5, 5}));
    EXPECT_EQ(mesh->GetBounds(), (Bounds{{0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}})) << "positions alone leave the box as it is";
    EXPECT_EQ(mesh->Get<Vector2>(VertexInput::UV0)[3], Vector2(3 / 8.0f, 0.25f));
    EXPECT_EQ(mesh->Get<Color>(VertexInput::Color)[5], Color::white) << "new ones read like missing ones";
    // Shrinking to two cuts the other lists as well. UVs stored as two numbers are read here as
    // four, with z filled by 0 and w by 1. Both triangles of the quad use vertices that are gone,
    // so nothing is left to draw and one complaint is made.
    mesh->SetVertices(std::vector<Vector3>(2));
    EXPECT_EQ(mesh->Get<Vector4>(VertexInput::UV0), (std::vector<Vector4>{{0, 0.25f, 0, 1}, {1 / 8.0f, 0.25f, 0, 1}}));
    EXPECT_EQ(mesh->GetGeometry(0).count, 0u) << "its triangles have lost their vertices";
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);

    mesh->Set<Vector2>(VertexInput::UV0, {});
    EXPECT_FALSE(mesh->Has(VertexInput::UV0));
}

TEST_F(MeshTest, SubMeshesFollowEachOther) {
    const Ref<Mesh> mesh = MakeQuad();
    // The sub-meshes are filled in the order 2, 1, 0, so a later call has to shift the indices
    // that are already stored. Sub-mesh 0 also shrinks from the quad's 6 indices to 3.
    mesh->SetSubMeshCount(3);
    mesh->SetTriangles(std::vector<int>{1, 2, 3}, 2);
    mesh->SetIndices(std::vector<int>{0, 1, 2, 3}, MeshTopology::Lines, 1);
    mesh->SetTriangles(std::vector<int>{0, 1, 2}, 0);
    // Three indices of sub-mesh 0 and four of sub-mesh 1 come before it: 3 + 4 = 7.
    EXPECT_EQ(mesh->GetIndexStart(2), 7u);
    EXPECT_EQ(mesh->GetIndices(1), (std::vector{0, 1, 2, 3}));
    // Without a number GetTriangles joins the triangles of sub-meshes 0 and 2 and leaves out the
    // lines between them.
    EXPECT_EQ(mesh->GetTriangles(), (std::vector{0, 1, 2, 1, 2, 3}));
    const Geometry lines = mesh->GetGeometry(1);
    // Packs three values into one check: topology 1, first index 3, count 4.
    EXPECT_EQ(lines.topology * 100 + lines.first * 10 + lines.count, 134u);
}

TEST_F(MeshTest, CopiesAndStoredFormsAreWhole) {
    const Ref<Mesh> mesh = MakeQuad();
    mesh->Set<Vector3>(VertexInput::Normal, std::vector<Vector3>(4, Vector3{0.6f, 0, -0.8f}));
    mesh->SetVertexLayout({{VertexInput::Position, ChannelFormat::Float, 3, 1}, {VertexInput::Normal, ChannelFormat::Byte, 3, 0}});
    mesh->SetBoneWeights(std::vector<BoneWeight>(4, {{7, 8, 9, 10}, {0.1f, 0.2f, 0.5f, 0.2f}}));
    // The weights 0.1, 0.2, 0.5, 0.2 belong to bones 7, 8, 9, 10. Sorted downwards they give 9, 8,
    // 10, 7, so bones of equal weight keep their order.
    EXPECT_EQ(mesh->GetBoneWeights()[0].bones, (std::array{9, 8, 10, 7})) << "the largest first";

    for (const Ref<Mesh>& copy : {New<Mesh>(*mesh), Instantiate(mesh)}) {
        EXPECT_EQ(copy->GetVertices(), mesh->GetVertices());
        EXPECT_EQ(copy->GetTriangles(), mesh->GetTriangles());
        EXPECT_EQ(copy->GetBounds(), mesh->GetBounds());
        // Normals are stored as bytes here, in steps of about 1/127. -0.8 becomes -102/127 =
        // -0.803, which is within 0.005.
        EXPECT_NEAR(copy->Get<Vector3>(VertexInput::Normal)[2].z, -0.8f, 0.005f);
        EXPECT_EQ(copy->GetBoneWeights().size(), 4u);
    }
}

TEST_F(MeshTest, ReleasedMeshesAreDrawnButNotRead) {
    const Ref<Mesh> mesh = MakeQuad();
    const size_t size = mesh->MemorySize();
    // Passing true gives up the copy in memory. What drawing needs, such as the count of 6, has to
    // stay known, while reading the vertices throws.
    mesh->UploadMeshData(true);
    EXPECT_THROW(mesh->GetVertices(), std::logic_error);
    EXPECT_EQ(mesh->GetGeometry(0).count, 6u);
    EXPECT_EQ(mesh->MemorySize(), size);
    const Mesh::Part part = {mesh};
    EXPECT_THROW(New<Mesh>()->CombineMeshes({&part, 1}), std::logic_error);
    // Instantiate does not throw for a released mesh as CombineMeshes does: it returns a mesh with
    // nothing to draw.
    EXPECT_EQ(Instantiate(mesh)->GetGeometry(0).count, 0u);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    // Clear makes a released mesh readable again.
    mesh->Clear();
    EXPECT_TRUE(mesh->GetVertices().empty());
}

TEST_F(MeshTest, CombiningMovesAndMirrors) {
    const Ref<Mesh> cube = Cast<Mesh>(BuiltinAssets::Find("builtin/cube").Get()), both = New<Mesh>();
    const Mesh::Part parts[] = {{MakeQuad(), 0, Matrix4x4::Translate({5, 0, 0})}, {cube, 0, Matrix4x4::Scale({-2, 1, 1})}};
    both->CombineMeshes(parts);
    EXPECT_EQ(both->GetVertexCount(), 4 + 24);
    // The moved quad spans x from 5 to 6 and y from 0 to 1. The cube, doubled in x, spans -1 to 1
    // there and half a unit either way in y and z. The box encloses both.
    EXPECT_EQ(both->GetBounds(), Bounds::FromMinMax({-1, -0.5f, -0.5f}, {6, 1, 0.5f}));
    // Front faces still show to the outside, as do the normals.
    const std::vector<Vector3> positions = both->GetVertices(), normals = both->Get<Vector3>(VertexInput::Normal);
    const std::vector<int> triangles = both->GetTriangles();
    // Starts at 6 to skip the quad's indices. A scale of -2 reverses the winding, so CombineMeshes
    // has to swap corners, or the cross product would point against the normal. The cube surrounds
    // the origin, so a positive dot product with a corner means outwards.
    for (size_t i = 6; i < triangles.size(); i += 3) {
        const auto corner = [&](size_t k) { return positions[static_cast<size_t>(triangles[i + k])]; };
        const Vector3 outwards = Maths::Cross(corner(1) - corner(0), corner(2) - corner(0)).Normalized();
        EXPECT_EQ(outwards, normals[static_cast<size_t>(triangles[i])]);
        EXPECT_GT(Maths::Dot(outwards, corner(0)), 0);
    }
    both->CombineMeshes(parts, false);
    EXPECT_EQ(both->GetSubMeshCount(), 2);
}

TEST_F(MeshTest, AMeshMayBeEmptyAtItsFirstDraw) {
    const Ref<RenderTexture> target = Target(2, 2);
    const Ref<Shader> white = FullScreen("", "color = vec4(1);");
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices({});
    // The same mesh serves both rounds, so whatever the empty draw sets up has to accept vertices
    // later. The triangle reaches to 3 on both axes and so covers the whole square from -1 to 1.
    for (const bool isFilled : {false, true}) {
        if (isFilled) {
            mesh->SetVertices(std::vector<Vector3>{{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}});
            mesh->SetTriangles(std::vector<int>{0, 1, 2});
        }
        Device::Submit({.pass = white->GetPass(0), .geometry = mesh->GetGeometry(0)});
        EXPECT_EQ(Pixel(*target, 1, 1).a, isFilled ? 255 : 0);
    }
}

} // namespace Engine
