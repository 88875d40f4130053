/*
 * Checks the dark spots that SimpleShadow lays on the ground below a figure. The fixture makes two
 * lawns at different heights and boxes that share one spot material. The spots of that material
 * are gathered into one mesh, so after a frame a test can count them by its vertices, or look at
 * the picture instead. A test then changes the box, the camera or a setting and runs on to see
 * whether the spot appears, stays or goes.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/scene/Instantiate.h"
#include "support/pictures/PipelineTest.h"
#include "world/looks/SimpleShadow.h"

namespace Kestrom {

// Boxes above a lawn that is lower on the right, each with a dark spot below it.
struct BlobShadowTest : SrpEngine::PipelineTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 4, -6}, {0, 0, 0});
    const Ref<Material> spot = MakeSpot();
    // A lawn is 5 wide, 1 high and 8 deep. With centres at -0.5 and -1 the tops lie at 0 and -0.5,
    // and the two meet at x = 0.
    BoxCollider *lawn = MakeGround({-2.5f, -0.5f, 0}), *lowLawn = MakeGround({2.5f, -1, 0});

    BlobShadowTest() {
        asset->shadow.isSupportShadow = false;
        MakeSun({0.3f, -1, 0.5f});
        UseSky();
    }

    static Ref<Material> MakeSpot() {
        const Ref<Texture2D> picture = New<Texture2D>(32, 32, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        for (int i = 0; i < 32 * 32; ++i) {
            const float x = static_cast<float>(i % 32) - 15.5f, y = static_cast<float>(i / 32) - 15.5f;
            // Darkest in the middle and clear towards the rim: pixel (15, 15) is 0.71 from the
            // centre and gets an alpha of about 0.86, while a corner, 21.9 away, would fall below
            // 0 and is clamped.
            pixels.push_back({0, 0, 0, Maths::Clamp01(1 - std::hypot(x, y) / 16) * 0.9f});
        }
        picture->SetPixels(pixels);
        picture->Apply();
        const Ref<Material> material = New<Material>(*Shader::Find("effects/Effect"));
        material->SetMainTexture(picture.Get());
        return material;
    }
    static BoxCollider* MakeGround(const Vector3& position) {
        SceneObject& ground = MakeThing(PrimitiveType::Cube, position, {0.35f, 0.6f, 0.25f, 1});
        ground.transform->SetLocalScale({5, 1, 8});
        return ground.GetComponent<BoxCollider>() ? ground.GetComponent<BoxCollider>() : ground.AddComponent<BoxCollider>();
    }
    SimpleShadow& MakeBox(const Vector3& position) const {
        SceneObject& box = MakeThing(PrimitiveType::Cube, position, {0.8f, 0.3f, 0.2f, 1});
        // With a collider of its own the box could be taken for the ground.
        if (auto* own = box.GetComponent<BoxCollider>()) DestroyNow(own);
        box.transform->SetLocalScale({0.8f, 0.8f, 0.8f});
        auto& shadow = *box.AddComponent<SimpleShadow>();
        shadow.ShadowSize = {2, 2};
        shadow.SetShadowMaterial(spot.Get());
        return shadow;
    }
    // A spot is a quad of four vertices. The result is -1 where no mesh object is found, so a test
    // that expects 0 also demands that the object is there and empty.
    int CountQuads() const {
        const SceneObject* object = SceneObject::Find("ShadowMesh: " + spot->GetName());
        return object ? object->GetComponent<MeshFilter>()->GetSharedMesh()->GetVertexCount() / 4 : -1;
    }
};

TEST_F(BlobShadowTest, LieOnTheGroundAndShrinkWithTheHeight) {
    UseScreen(256, 144);
    MakeBox({-3, 0.4f, 0}), MakeBox({-0.8f, 1.5f, 0});
    auto* touch = MakeBox({2, 0.4f, 0}).sceneObject->AddComponent<BoxCollider>();
    // Scaled by 0.8, the trigger is 3.2 high and reaches from 2 down to -1.2, through the top of
    // the lawn at -0.5.
    touch->SetSize({1, 4, 1});
    touch->SetIsTrigger(true); // for fingers: no ground
    Frame::Run();
    Frame::Run();
    EXPECT_EQ(CountQuads(), 3);
    ExpectPicture("Blobs");
}

TEST_F(BlobShadowTest, AreSeenByWhoSeesTheFigure) {
    UseScreen(64, 64);
    camera.transform->SetPositionAndRotation({-2, 5, 0}, Quaternion::Euler(90, 0, 0));
    SimpleShadow& box = MakeBox({-2, 1, 0});
    // Without its renderer the box does not hide the spot from the camera straight above.
    DestroyNow(box.GetComponent<Renderer>());
    const auto next = [] {
        Frame::Run();
        Frame::Run();
        return ScreenPixel(32, 32);
    };
    const Color32 dark = next();
    camera.cullingMask = -1;
    box.sceneObject->layer = 3;
    EXPECT_EQ(next(), dark);
    camera.cullingMask = ~LayerMask::Bit(3);
    EXPECT_GT(next().g, dark.g + 20);
}

TEST_F(BlobShadowTest, AreThereWhereTheyAreSeenAndNeeded) {
    SimpleShadow& box = MakeBox({-2, 1, 0});
    MakeBox({2, 1, 0}).sceneObject->SetActive(false);
    const auto next = [&] {
        Frame::Run();
        return CountQuads();
    };
    Frame::Run();
    EXPECT_EQ(next(), 1);
    // Reaches a field by its name through reflection. Nothing checks the cast, so the name must be
    // that of a bool.
    const auto is = [&](const char* field) -> bool& { return *static_cast<bool*>(SimpleShadow::StaticType().FindField(field)->In(&box)); };
    is("staticEnvironment") = true;
    const Quaternion view = camera.transform->GetRotation();
    camera.transform->SetRotation(Quaternion::Euler(0, 180, 0));
    EXPECT_EQ(next(), 0);
    camera.transform->SetRotation(view);
    EXPECT_EQ(next(), 1) << "also where nothing but the camera moves";

    for (const bool checks : {true, false}) {
        is("checkRealtimeShadow") = checks;
        // Far beyond the lawn, which ends at z = 4.
        box.transform->SetPosition({-2, 1, 50});
        EXPECT_EQ(next(), 0) << "no ground";
        box.transform->SetPosition({-2, 1, 0});
        EXPECT_EQ(next(), 1) << "and back on it";
    }
    // The loop has left checkRealtimeShadow false, so the real shadows do not drive the spot away
    // yet.
    asset->shadow.isSupportShadow = true;
    EXPECT_EQ(next(), 1);
    is("checkRealtimeShadow") = true;
    EXPECT_EQ(next(), 0) << "a real shadow takes its place";
    *static_cast<Ref<Renderer>*>(SimpleShadow::StaticType().FindField("relativeRenderer")->In(&box)) = box.GetComponent<Renderer>();
    box.GetComponent<Renderer>()->shadowCastingMode = Rendering::ShadowCastingMode::Off;
    EXPECT_EQ(next(), 1);

    // The ground found earlier is kept until the box moves, so a new mask shows no effect before
    // the next change of position.
    box.GroundMask = 0;
    EXPECT_EQ(next(), 1) << "the ground does not change while it stands";
    box.transform->SetPosition({-2, 1, 0.5f});
    EXPECT_EQ(next(), 0) << "on no layer";
    box.GroundMask = -1;
    const Ref<Material> other = MakeSpot();
    box.RawSetShadowMaterial(other.Get());
    box.transform->SetPosition({-2, 1, 0});
    EXPECT_EQ(next(), 0) << "it came back in another one";
    DestroyNow(spot.Get());
    DestroyNow(other.Get());
    // The meshes go with their materials: one frame after both are destroyed, none is left.
    Frame::Run();
    EXPECT_EQ(SimpleShadowMesh::StaticType().objects.size(), 0u);
}

} // namespace Kestrom
