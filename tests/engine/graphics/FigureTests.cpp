/*
 * Tests how skinned meshes are baked, lit and drawn, by moving bones and then looking at baked
 * vertices or rendered pixels. The fixture builds one small strip on two bones, and the tests bend
 * the upper bone, give the figure another mesh or copy it whole. Where single pixels are read, a
 * point in space is projected through the view in use, so the pose must be set and the picture
 * drawn before the look-up. The tests that draw also set the figure's local bounds by hand
 * beforehand.
 */
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/RenderContext.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/object/text/Format.h"
#include "engine/scene/Instantiate.h"

namespace Engine {

// A strip of two bones, the upper one bent, on a figure that is itself moved, turned and scaled.
struct SkinningTest : PictureTest {
    const Ref<Mesh> mesh = New<Mesh>();
    SkinnedMeshRenderer& figure = *SceneObject::Make("Figure")->AddComponent<SkinnedMeshRenderer>();

    SkinningTest() {
        mesh->SetVertices(std::vector<Vector3>{{0, 0, 0}, {0, 1, 0}, {0, 2, 0}, {1, 2, 0}});
        mesh->Set<Vector3>(VertexInput::Normal, std::vector<Vector3>(4, Vector3::back));
        // Vertex 1 is in no triangle. It cannot be seen in a picture and serves the baking test,
        // where it hangs between both bones.
        mesh->SetTriangles(std::vector<int>{0, 2, 3});
        // Bone indices come first, then their weights: vertex 0 follows the lower bone, vertex 1
        // half of each, vertex 2 the upper one. Vertex 3 names bone 7, which does not exist, so it
        // must stay at its place in the mesh whatever the bones do.
        mesh->SetBoneWeights({{{0}, {1}}, {{0, 1}, {0.5f, 0.5f}}, {{1}, {1}}, {{7}, {1}}});
        // A bindpose takes a vertex from the mesh into the space of its bone at rest. The upper
        // bone rests at y = 1, hence the shift by -1; without a bend, bone and bindpose cancel out
        // and the strip keeps its shape.
        mesh->bindposes = {Matrix4x4::identity, Matrix4x4::Translate({0, -1, 0})};
        figure.SetSharedMesh(mesh.Get());
        const Ref<SceneObject> lower = SceneObject::Make("Lower", figure.transform), upper = SceneObject::Make("Upper", lower->transform);
        upper->transform->SetLocalPosition({0, 1, 0});
        // The order counts: the weights and the bindposes refer to bones by their index in this
        // list.
        figure.bones = {lower->transform, upper->transform};
    }
};

// Baked vertices are relative to the figure's position and rotation but include its scale, so the
// 5 and the 90 degrees must not show up in the results while the factor 2 must.
TEST_F(SkinningTest, VerticesFollowTheirBones) {
    figure.transform->SetPositionAndRotation({5, 0, 0}, Quaternion::Euler(0, 90, 0));
    figure.transform->SetLocalScale({2, 2, 2});
    figure.bones[1]->SetLocalEulerAngles({0, 0, 90});
    const Ref<Mesh> baked = New<Mesh>();
    figure.BakeMesh(*baked);
    const std::vector<Vector3> positions = baked->GetVertices();
    EXPECT_EQ(positions[0], Vector3::zero);
    EXPECT_EQ(positions[1], Vector3(0, 2, 0)) << "with the scale, between its bones";
    // Vertex 2 is (0, 1, 0) as seen from the upper bone. Turned by 90 degrees it is (-1, 0, 0),
    // with the bone's own place (-1, 1, 0), and with the scale (-2, 2, 0).
    EXPECT_EQ(positions[2], Vector3(-2, 2, 0));
    EXPECT_EQ(positions[3], Vector3(2, 4, 0)) << "a bone that there is not leaves it";
    EXPECT_EQ(baked->GetTriangles(), mesh->GetTriangles());
    // The bindpose of a destroyed bone still applies: vertex 2 goes from y = 2 to y = 1, no bone
    // moves it back up, and the scale makes it 2.
    Objects::End(*figure.bones[1]->sceneObject);
    figure.BakeMesh(*baked);
    EXPECT_EQ(baked->GetVertices()[2], Vector3(0, 2, 0)) << "a destroyed bone counts as the figure itself";
}

TEST_F(SkinningTest, FiguresAreDrawnWhereTheyAre) {
    Camera& camera = MakeCamera({0, 0, -10}, {});
    const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
    // The strip is flat, so both of its sides have to be drawn.
    material->SetFloat("_CullMode", 0);
    figure.SetSharedMaterial(material.Get());
    figure.localBounds = {{}, {9, 9, 9}};
    MakeSun(Vector3::forward);
    figure.transform->SetLocalScale({3, 3, 3});
    // With scale and position the triangle has its corners at (-2, -3), (-2, 3) and (1, 3). At y =
    // 2 it reaches from x = -2 to 0.5 and so covers (-1, 2); at y = -2.5 it ends at x = -1.75, far
    // from (0, -2.5).
    figure.transform->SetPosition({-2, -3, 0});
    const auto isSeen = [&](const Vector3& point) {
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        return ScreenPixel(Maths::ToInt(pixel.x), Maths::ToInt(pixel.y)).g > 0;
    };
    Frame::Run();
    EXPECT_TRUE(isSeen({-1, 2, 0}));
    EXPECT_FALSE(isSeen({0, -2.5f, 0}));
    figure.bones[1]->SetLocalEulerAngles({0, 0, -180}); // the upper corner goes down to the lower one
    Frame::Run();
    EXPECT_FALSE(isSeen({-1.5f, 2.5f, 0}));
    figure.bones[1]->SetLocalEulerAngles({});
    // Drawing outside of a frame must take up the bones anew. With the pose of the last frame the
    // triangle would still be folded into a line and nothing would be seen.
    camera.Render();
    EXPECT_TRUE(isSeen({-1.5f, 2.5f, 0})) << "between two frames";
    // The pose changes again after that extra picture, so the next frame may not reuse what was
    // worked out for it.
    figure.bones[1]->SetLocalEulerAngles({0, 0, -180});
    Frame::Run();
    EXPECT_FALSE(isSeen({-1.5f, 2.5f, 0})) << "as they are now, not as in that picture";
}

// The same capsule is drawn twice, first as a plain mesh and then as a figure whose single bone is
// the capsule's own transform. Under an uneven scale normals turn differently from positions, and
// the second scale is mirrored as well, so wrong normals would show as a difference in the light.
TEST_F(SkinningTest, StretchedFiguresAreLitLikeOtherThings) {
    MakeCamera({0, 0, -10}, {});
    MakeSun({1, -1, 0.5f});
    for (const Vector3& scale : {Vector3{2, 5, 1}, Vector3{-2, 5, 1}}) {
        SceneObject& ball = MakeThing(PrimitiveType::Capsule, {});
        ball.transform->SetLocalEulerAngles({0, 30, 30});
        ball.transform->SetLocalScale(scale);
        const auto plain = Draw();
        const Mesh& round = *ball.GetComponent<MeshFilter>()->GetSharedMesh();
        mesh->CopyFrom(round);
        // Every vertex needs its entry, here with the full weight on bone 0. With an identity
        // bindpose the bone's matrix alone places the mesh.
        mesh->SetBoneWeights(std::vector<BoneWeight>(static_cast<size_t>(round.GetVertexCount()), {{0}, {1}}));
        mesh->bindposes = {Matrix4x4::identity};
        figure.bones = {ball.transform};
        figure.SetSharedMesh(mesh.Get());
        figure.localBounds = {{}, {9, 9, 9}};
        figure.SetSharedMaterial(&MaterialOf(ball));
        // The plain capsule has to go before the second picture, or it would cover the figure and
        // the comparison would prove nothing.
        ball.GetComponent<Renderer>()->SetEnabled(false);
        EXPECT_LT(CountDifferences(Draw(), plain), 20u);
        // Takes the figure out of sight, so that the plain picture of the next round shows the new
        // capsule alone.
        figure.SetSharedMesh(nullptr);
    }
}

// As white shapes: what the sun sees, what is drawn for its depth alone, and through a material that takes the place of all.
TEST_F(SkinningTest, EveryPassSeesTheMovedVertices) {
    const auto pass = [](const char* name) {
        // Format turns doubled braces into single ones, and {0} becomes the name of the pass.
        return Format("@pass {0}\n@state cull 0\n@vertex\nvoid main() {{ gl_Position = ToClip(ToWorld(Position)); }}\n"
                      "@fragment\nout vec4 color;\nvoid main() {{ color = vec4(1.0); }}\n",
                      name);
    };
    const Ref<Material> white = New<Material>(*New<Shader>("@shader Test/White\n" + pass("DepthOnly") + pass("ShadowCaster")));
    figure.SetSharedMaterial(white.Get());
    figure.localBounds = {{}, {9, 9, 9}};
    // Vertex 2 moves from (0, 2) to (1, 1), so the triangle is now (0, 0), (1, 1), (1, 2). The
    // point (0.8, 1.1) lies within it, while (0.2, 1.7) was covered only at rest.
    figure.bones[1]->SetLocalEulerAngles({0, 0, -90}); // the upper corner lies on the right
    Camera& camera = MakeCamera({0, 0, -10}, {});
    MakeSun(Vector3::forward);
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 256, .height = 256});
    RenderContext context;
    const auto check = [&](const Matrix4x4& view, const Matrix4x4& projection, auto draw) {
        Device::SetViewProjection(view, projection);
        Device::SetTarget({target.Get()});
        Device::Clear(true, false);
        draw();
        const auto isSeen = [&](const Vector3& point) {
            // Clip space runs from -1 to 1 and the target is 256 wide, so 0 falls on pixel 128.
            const Vector3 clip = (projection * view).MultiplyPoint(point);
            return Pixel(*target, Maths::ToInt(128 + 128 * clip.x), Maths::ToInt(128 + 128 * clip.y)).a > 0;
        };
        EXPECT_TRUE(isSeen({0.8f, 1.1f, 0}));
        EXPECT_FALSE(isSeen({0.2f, 1.7f, 0}));
    };
    CullingParameters parameters = camera.GetCullingParameters();
    // The figure is 10 away from the camera, well within this distance.
    parameters.shadowDistance = 20;
    const CullingResults results = CullingResults::Cull(parameters);
    const int tags[] = {ShaderNames::Id("DepthOnly")};
    DrawingSettings drawing{.camera = &camera, .tags = tags};
    // Captures by reference, so the override material set further down takes effect when this is
    // called a second time.
    const auto drawThings = [&] { context.DrawRenderers(results, drawing, {}); };
    check(camera.GetWorldToCameraMatrix(), camera.GetProjectionMatrix(), drawThings);
    drawing.overrideMaterial = white.Get();
    check(camera.GetWorldToCameraMatrix(), camera.GetProjectionMatrix(), drawThings);

    Matrix4x4 view, projection;
    ShadowSplit split;
    // Ends the test on failure, because the check below needs the matrices that are filled in
    // here.
    ASSERT_TRUE(results.ComputeDirectionalShadowMatrices(0, 0, 1, {}, 256, 0.2f, view, projection, split));
    check(view, projection, [&] { context.DrawShadows({.results = results, .splitData = split}); });
}

// A hundred figures on a grid of ten by ten must share at most two draws and still keep their own
// poses.
TEST_F(SkinningTest, ACrowdIsDrawnAtOnceEachInItsOwnPose) {
    UseScreen(200, 200);
    Camera& camera = MakeCamera({5, 5, -10}, {5, 5, 0});
    camera.orthographic = true;
    const Ref<Material> skin = New<Material>(*Shader::Find("effects/Effect"));
    skin->SetFloat("_CullMode", 0);
    figure.SetSharedMaterial(skin.Get());
    figure.localBounds = {{}, {1, 2, 1}};
    figure.transform->SetLocalScale({0.4f, 0.4f, 0.4f});
    std::vector<Ref<SceneObject>> crowd = {Ref<SceneObject>(figure.sceneObject)};
    while (crowd.size() < 100) crowd.push_back(Instantiate(crowd[0]));
    // Figure 37, for example, stands at (7, 3).
    for (size_t i = 0; i < crowd.size(); ++i) crowd[i]->transform->SetPosition({static_cast<float>(i % 10), static_cast<float>(i / 10), 0});
    size_t frame = 0;
    // Another third of the crowd is bent in each frame, so a pose left over from the frame before
    // would be noticed. At frame 20 figure 1 is bent, as 21 is divisible by 3, and figure 0 is
    // not.
    const auto isBent = [&](size_t i) { return (i + frame) % 3 == 0; };
    const auto draw = [&] {
        ++frame;
        for (size_t i = 0; i < crowd.size(); ++i)
            crowd[i]->GetComponent<SkinnedMeshRenderer>()->bones[1]->SetLocalEulerAngles({0, 0, isBent(i) ? -90.0f : 0});
        Frame::Run();
    };
    while (frame < 10) draw();
    // The first ten frames let buffers grow to their size; from here on new poses must not cost
    // any allocation.
    const size_t before = CountAllocations();
    while (frame < 20) draw();
    EXPECT_EQ(CountAllocations() - before, 0u);
    EXPECT_LE(Device::lastFrame.draws, 2u);
    const auto isSeen = [&](const SceneObject& object, const Vector3& point) {
        const Vector3 pixel = camera.WorldToScreenPoint(object.transform->TransformPoint(point));
        return ScreenPixel(Maths::ToInt(pixel.x), Maths::ToInt(pixel.y)).g > 0;
    };
    for (size_t i = 0; i < crowd.size(); ++i) {
        // At rest the strip covers (0.3, 1.4) and not (0.8, 1.2); bent by -90 degrees it is the
        // other way round. Both are checked, so a figure that is missing altogether fails too.
        EXPECT_EQ(isSeen(*crowd[i], {0.3f, 1.4f, 0}), !isBent(i)) << i;
        EXPECT_EQ(isSeen(*crowd[i], {0.8f, 1.2f, 0}), isBent(i)) << i;
    }
}

TEST_F(SkinningTest, MirroredFiguresShowTheirOutside) {
    UseScreen(160, 120);
    UseSky();
    MakeSun({0.5f, -0.5f, 1});
    MakeCamera({0, 1.5f, -3.5f}, {0, 1, 0});
    const Ref<Material> skin = New<Material>(*Shader::Find("VukStandard"));
    skin->SetColor({0.9f, 0.5f, 0.2f, 1});
    // The cube is made to borrow its mesh, far below the view. The mesh is copied because weights
    // and bindposes are added to it.
    const Ref<Mesh> cube = New<Mesh>(*MakeThing(PrimitiveType::Cube, {0, -9, 0}).GetComponent<MeshFilter>()->GetSharedMesh());
    cube->SetBoneWeights(std::vector<BoneWeight>(static_cast<size_t>(cube->GetVertexCount()), {{0}, {1}}));
    cube->bindposes = {Matrix4x4::identity};
    figure.SetSharedMesh(cube.Get());
    figure.SetSharedMaterial(skin.Get());
    figure.localBounds = {{}, {9, 9, 9}};
    figure.transform->SetPosition({-1.2f, 1, 0});
    figure.transform->SetLocalEulerAngles({20, 30, 0});
    const Ref<SceneObject> twin = Instantiate(Ref<SceneObject>(figure.sceneObject));
    twin->transform->SetPosition({1.2f, 1, 0});
    twin->transform->SetLocalEulerAngles({20, -30, 0});
    // A negative scale on one axis turns the winding of all triangles around, so that without a
    // correction the insides would be shown.
    twin->transform->SetLocalScale({-1, 1, 1});
    Frame::Run();
    ExpectPicture("mirrored_figure");

    const Ref<Mesh> baked = New<Mesh>();
    twin->GetComponent<SkinnedMeshRenderer>()->BakeMesh(*baked);
    const std::vector<Vector3> positions = baked->GetVertices();
    const std::vector<int> corners = baked->GetTriangles();
    const Vector3 a = positions[static_cast<size_t>(corners[0])], b = positions[static_cast<size_t>(corners[1])],
                  c = positions[static_cast<size_t>(corners[2])];
    // The cube is centred on the origin, so the sum of three corners points away from its middle.
    // Mirroring the vertices without reordering the corners would flip the sign of this product.
    EXPECT_GT(Maths::Dot(Maths::Cross(b - a, c - a), a + b + c), 0) << "faces look outwards";
}

} // namespace Engine
