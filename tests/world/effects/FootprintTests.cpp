/*
 * Lays footprints through the static FootprintManager and reads the result from the scene, once as
 * a picture and once as the corners of the mesh that holds them. Prints of one material go to one
 * mesh for the active scene, four corners each, until its room for 64 is used up and a new one
 * replaces the oldest.
 */
#include "engine/graphics/Shader.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "support/AddedScene.h"
#include "support/pictures/PictureTest.h"
#include "world/effects/Footprint.h"

namespace Kestrom {

struct FootprintTest : PictureTest {
    const Ref<Footprint> footprint = ScriptableObject::CreateInstance<Footprint>();

    FootprintTest() { footprint->material = New<Material>(*Shader::Find("effects/Decal")); }
    void Step(float x, float z) const { FootprintManager::AddFootprint({x, 0, z}, Vector3::forward, Vector3::right, *footprint); }
    static std::vector<FootprintMesh*> Meshes() { return FindObjectsOfType<FootprintMesh>(); }
    static std::vector<Vector3> Corners() { return Meshes().at(0)->GetComponent<MeshFilter>()->GetSharedMesh()->GetVertices(); }
};

TEST_F(FootprintTest, FadeOnTheGround) {
    MakeCamera({0, 3, 0.01f}, {});
    MakeSun(Vector3::down);
    MakeThing(PrimitiveType::Plane, {}, {0.8f, 0.7f, 0.5f, 1});
    footprint->size = {0.4f, 1};
    Step(-0.8f, 0.5f);
    const auto wait = [](float seconds) {
        for (const float end = Time::GetTime() + seconds; Time::GetTime() < end;) Frame::Run();
    };
    wait(3);
    Step(0, 0);
    wait(1.5f); // the first one has half a second left
    Step(0.8f, -0.5f);
    Frame::Run();
    ExpectPicture("Footprints");
}

TEST_F(FootprintTest, ShareAMeshWithRoomForTheLatest) {
    const Ref<Footprint> other = ScriptableObject::CreateInstance<Footprint>();
    other->material = footprint->material;
    for (int i = 0; i < 64; ++i) Step(static_cast<float>(i), 0);
    ASSERT_EQ(Corners().size(), 4u * 64);
    // The default size shows here: 0.15 wide and 0.5 long, so 0.075 and 0.25 from the middle,
    // lifted 0.02 off the ground.
    EXPECT_EQ(Corners()[0], Vector3(-0.075f, 0.02f, 0.25f));
    // The 65th print takes the first slot, corners 0 to 3, and being of another Footprint with the
    // same material it needs no mesh of its own.
    FootprintManager::AddFootprint({100, 0, 0}, Vector3::forward, Vector3::right, *other);
    EXPECT_EQ(Meshes().size(), 1u);
    EXPECT_EQ(Corners().size(), 4u * 64);
    EXPECT_EQ(Corners()[3], Vector3(100.075f, 0.02f, -0.25f));
    const Ref<SceneObject> root = New<SceneObject>("Next");
    SceneManager::SetActiveScene(AddScene("Next", {root}));
    Step(5, 0);
    EXPECT_EQ(Meshes().size(), 2u) << "one in the next scene, as the first may be hidden";
    SceneManager::UnloadAll();
    Step(5, 0);
    EXPECT_EQ(Corners().size(), 4u) << "the old mesh went with its scene";
}

} // namespace Kestrom
