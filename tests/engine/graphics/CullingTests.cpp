/*
 * Checks what a camera's culling lets through: renderers, levels of detail, lights and the
 * cascades of shadows. The tests build a small scene, take the camera's CullingParameters, pass
 * them to CullingResults::Cull and compare what comes out, names in their order included.
 * Parameters are taken again after a change to the camera or the scene. Frame::Run is used where
 * visibility flags or the drawn picture matter.
 */
#include "support/pictures/PictureTest.h"

#include "engine/graphics/renderers/LODGroup.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/graphics/scene/CullingResults.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/maths/Random.h"

#include <functional>

namespace Engine {

// Does what a test wants when it is about to be drawn.
struct DrawWatcher : CameraBehaviour {
    ENGINE_TYPE(DrawWatcher, CameraBehaviour)

public:
    // Shared by every watcher and empty at first; it has to be set before a frame draws one, since
    // calling an empty std::function throws.
    static inline std::function<void(DrawWatcher&)> react;

private:
    void OnWillDraw(Camera&) override { react(*this); }
};
ENGINE_DESCRIBE(DrawWatcher) {}

struct CullingTest : PictureTest {
    static std::string Names(const CullingResults& results) {
        std::string names;
        for (const Renderer* renderer : results.GetRenderers()) names += renderer->GetName() + " ";
        return names;
    }
    static Renderer& Make(const std::string& name, const Vector3& position) {
        SceneObject& object = MakeThing(PrimitiveType::Cube, position);
        object.name = name;
        return *object.GetComponent<Renderer>();
    }
};

TEST_F(CullingTest, WhatIsSeen) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    Make("near", {0, 0, 5});
    Renderer &layered = Make("layered", {1, 0, 5}), &off = Make("off", {0, 1, 5}), &moved = Make("moved", {0, 0, -5});
    Make("behind", {0, 0, -5});
    EXPECT_EQ(Names(CullingResults::Cull(camera.GetCullingParameters())), "near layered off ");
    layered.sceneObject->layer = 7;
    camera.cullingMask = ~(1 << 7);
    off.forceRenderingOff = true;
    moved.transform->SetPosition({0, 0, 9});
    EXPECT_EQ(Names(CullingResults::Cull(camera.GetCullingParameters())), "near moved ");
    // Bounds set on the renderer go before those of its mesh: the cube still stands at z 9 but
    // counts as 500 up.
    moved.SetBounds({{0, 500, 0}, {1, 1, 1}});
    EXPECT_EQ(Names(CullingResults::Cull(camera.GetCullingParameters())), "near ");
    moved.ResetBounds();
    // The mesh's bounds count again and move with the object, to z 9 - 50 = -41 behind the camera.
    // near is still seen, so GetMesh must have given a mesh that the other cubes don't share.
    moved.GetComponent<MeshFilter>()->GetMesh()->SetBounds({{0, 0, -50}, {1, 1, 1}});
    EXPECT_EQ(Names(CullingResults::Cull(camera.GetCullingParameters())), "near ");
}

TEST_F(CullingTest, OnlyACamerasOwnViewCounts) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    Renderer &front = Make("front", {0, 0, 5}), &back = Make("back", {0, 0, -5});
    Frame::Run();
    EXPECT_TRUE(front.IsVisible() && !back.IsVisible());

    CullingParameters mirrored = camera.GetCullingParameters();
    // Flipping z ahead of the camera's matrix makes it look backwards. The planes are kept beside
    // the matrix and have to be computed anew from it. With isOwnView off, culling must leave
    // IsVisible as the last frame set it.
    mirrored.cullingMatrix = mirrored.cullingMatrix * Matrix4x4::Scale({1, 1, -1});
    mirrored.planes = GeometryUtility::CalculateFrustumPlanes(mirrored.cullingMatrix);
    mirrored.isOwnView = false;
    EXPECT_EQ(Names(CullingResults::Cull(mirrored)), "back ");
    EXPECT_TRUE(front.IsVisible() && !back.IsVisible());

    camera.transform->LookAt({0, 0, -1});
    Frame::Run();
    EXPECT_TRUE(!front.IsVisible() && back.IsVisible());
}

TEST_F(CullingTest, MaterialsMayChangeBeforeTheDraw) {
    MakeCamera({0, 0, -3}, {});
    SceneObject& cube = MakeThing(PrimitiveType::Cube, {}, Color::red);
    SceneObject& unseen = MakeThing(PrimitiveType::Cube, {0, 0, -9});
    cube.AddComponent<DrawWatcher>();
    unseen.AddComponent<DrawWatcher>();
    int calls = 0;
    // The replacement must show in the same frame, so the draw has to read the material after this
    // call. The local Ref ends here, which leaves the renderer to hold the material. The cube at z
    // -9 is behind the camera and must not be asked.
    DrawWatcher::react = [&](DrawWatcher& watcher) {
        ++calls;
        const Ref<Material> green = New<Material>(MaterialOf(*watcher.sceneObject));
        green->SetColor(Color::green);
        watcher.GetComponent<Renderer>()->SetSharedMaterial(green.Get());
    };
    Frame::Run();
    const Color32 pixel = ScreenPixel(32, 32);
    EXPECT_TRUE(pixel.g > 40 && pixel.r == 0) << int(pixel.r) << " " << int(pixel.g);
    EXPECT_EQ(calls, 1);
}

TEST_F(CullingTest, LevelsOfDetailByHeightInThePicture) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    LODGroup& group = *SceneObject::Make("Group")->AddComponent<LODGroup>();
    group.transform->SetPosition({0, 0, 10});
    group.size = 2;
    group.levels = {{0.15f, {&Make("fine", {0, 0, 10})}}, {0.05f, {&Make("coarse", {0, 0, 10})}}};
    const auto seen = [&](float z) {
        camera.transform->SetPosition({0, 0, z});
        return Names(CullingResults::Cull(camera.GetCullingParameters()));
    };
    // At distance d it fills 2 / (2 d tan 30) of the height.
    EXPECT_EQ(seen(-1), "fine ");
    // With the camera at z -1 the distance is 11 and the share 0.157, above 0.15. At -3 it is 13
    // and 0.133, enough for the second level, and at -30 it is 40 and 0.043, below both.
    EXPECT_EQ(seen(-3), "coarse ");
    EXPECT_EQ(seen(-30), "");
    group.SetEnabled(false);
    EXPECT_EQ(seen(-30), "fine coarse ");
}

TEST_F(CullingTest, LightsByBrightness) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    const auto lamp = [](const char* name, const Vector3& position, float intensity, float range) -> Light& {
        Light& light = *SceneObject::Make(name)->AddComponent<Light>();
        light.transform->SetPosition(position);
        light.type = LightType::Point, light.intensity = intensity, light.range = range;
        return light;
    };
    lamp("far", {0, 0, 40}, 3, 10);
    lamp("near", {0, 0, 5}, 1, 10);
    lamp("behind", {0, 0, -20}, 9, 10);
    lamp("masked", {0, 0, 6}, 0.5f, 10).cullingMask = ~1;
    camera.cullingMask = ~(1 << 7);
    lamp("of a window", {0, 0, 6}, 2, 10).cullingMask = 1 << 7;
    MakeSun(Vector3::down, 0.1f).sceneObject->name = "sun";
    CullingResults results = CullingResults::Cull(camera.GetCullingParameters());
    std::string names;
    for (const VisibleLight& light : results.GetVisibleLights()) names += light.light->GetName() + " ";
    // Intensity alone does not decide: the sun leads with 0.1, and far comes last with 3. The
    // light of behind ends at z -10, out of view, and the lamp for layer 7 lights nothing that
    // this camera shows.
    EXPECT_EQ(names, "sun near masked far ");

    // Maps a place among the visible lights to the number that GetLightsAt reports; the sun gets
    // -1. On layer 0 at z 5 only near counts, because masked excludes that layer and far begins at
    // z 30. The larger box on layer 3 gets all three lamps: far 7, near 5, masked 6.
    results.SetLightIndexMap(std::vector{-1, 5, 6, 7});
    float indices[8];
    EXPECT_EQ(results.GetLightsAt({{0, 0, 5}, {1, 1, 1}}, 0, indices), 1);
    EXPECT_EQ(indices[0], 5);
    ASSERT_EQ(results.GetLightsAt({{0, 0, 25}, {15, 15, 15}}, 3, indices), 3);
    EXPECT_EQ(indices[0] * 100 + indices[1] * 10 + indices[2], 756) << "the brightest first";

    MakeSun(Vector3::up, 0.1f).cullingMask = 1 << 3;
    results = CullingResults::Cull(camera.GetCullingParameters());
    // Three lamps with room for one leave 2 over; counting the second sun would make it 3.
    EXPECT_EQ(results.SetLamps(results.GetMainLightIndex(), 1), 2) << "the other sun is no lamp that a device could save";

    camera.cullingMask = 0;
    MakeSun(Vector3::up, 9).cullingMask = 1 << 7;
    results = CullingResults::Cull(camera.GetCullingParameters());
    EXPECT_EQ(results.GetVisibleLights()[0].light->GetName(), "sun") << "a sky alone shows that of the world";
}

TEST_F(CullingTest, AWindowWithoutASunHasThatOfTheScene) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    Light &sun = MakeSun(Vector3::down), &own = MakeSun(Vector3::down, 0.5f);
    // Gives for each visible light whether it is the scene's sun and which of the seen layers it
    // lights, then the index of the main light. "True:2 0" is the scene's sun on the layer of bit
    // 2, as main light.
    const auto look = [&](int seen, int ofScene, int ofWindow) {
        camera.cullingMask = seen, sun.cullingMask = ofScene, own.cullingMask = ofWindow;
        const CullingResults results = CullingResults::Cull(camera.GetCullingParameters());
        std::string lit;
        for (const VisibleLight& light : results.GetVisibleLights()) lit += Format("{0}:{1} ", light.light == &sun, light.layers & seen);
        return lit + ToText(results.GetMainLightIndex());
    };
    EXPECT_EQ(look(2, 1, 0), "-1");
    RenderSettings::Active().sun = &sun;
    EXPECT_EQ(look(2, 1, 0), "True:2 0");
    // The window's light takes bit 4, and the scene's sun fills in for bit 2, which has none.
    EXPECT_EQ(look(2 | 4, 1, 4), "False:4 True:2 0") << "beside one that has its own";
    EXPECT_EQ(look(2 | 4, 1 | 4, 0), "True:6 0") << "also beside what the sun itself names";
    EXPECT_EQ(look(1 | 2, 1, 0), "True:1 0") << "but nothing in the world that it leaves out";
    EXPECT_EQ(look(1, 2, 0), "-1") << "nor the world, if it is for figures alone";
}

// Every point that is seen within the distance lies in the sphere of its cascade, and nothing trembles when the camera moves.
TEST_F(CullingTest, CascadesHoldAllThatIsSeen) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    MakeSun({0.3f, -1, 0.4f});
    MakeThing(PrimitiveType::Plane, {0, -1, 20}).transform->SetLocalScale({50, 1, 50});
    RandomGenerator random(5);
    for (const int count : {1, 2, 4}) {
        // The ratios end the cascades at 5.6, 16, 40 and 80 for four, and at 24 and 80 for two; a
        // single one needs none.
        const Vector3 ratios = count == 4 ? Vector3{0.07f, 0.2f, 0.5f} : Vector3{0.3f, 0, 0};
        for (const float fieldOfView : {20.0f, 60.0f, 110.0f}) {
            camera.fieldOfView = fieldOfView;
            CullingParameters parameters = camera.GetCullingParameters();
            parameters.shadowDistance = 80;
            const CullingResults results = CullingResults::Cull(parameters);
            std::vector<ShadowSplit> splits(static_cast<size_t>(count));
            Matrix4x4 view, projection;
            for (int i = 0; i < count; ++i)
                ASSERT_TRUE(results.ComputeDirectionalShadowMatrices(0, i, count, ratios, 512, 0.2f, view, projection,
                                                                     splits[static_cast<size_t>(i)]));
            for (int i = 0; i < 500; ++i) {
                const float distance = random.Range(camera.nearClipPlane, 80.0f);
                const Vector3 point = camera.ViewportToWorldPoint({random.Value(), random.Value(), distance});
                // The last cascade takes whatever is left. With four, a distance of 20 passes 5.6
                // and 16 but not 40, so it belongs to cascade 2.
                int cascade = 0;
                while (cascade < count - 1 && distance > (&ratios.x)[cascade] * 80) ++cascade;
                const ShadowSplit& split = splits[static_cast<size_t>(cascade)];
                EXPECT_LE(Maths::Distance(point, split.center), split.radius + 1e-3f);
                for (const Plane& plane : split.planes) EXPECT_GE(plane.DistanceTo(point), 0);
            }
        }
    }
}

TEST_F(CullingTest, ShadowEdgesStandStill) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    MakeSun({0.3f, -1, 0.4f});
    MakeThing(PrimitiveType::Cube, {0, 0, 8});
    const Vector3 corner = {0.5f, -0.5f, 7.5f};
    std::set<std::pair<int, int>> fractions; // where in its texel the corner lies
    for (int step = 0; step < 20; ++step) {
        camera.transform->SetPosition({0.037f * static_cast<float>(step), 0.021f * static_cast<float>(step), 0});
        camera.transform->SetEulerAngles({0, static_cast<float>(step) / 3, 0});
        CullingParameters parameters = camera.GetCullingParameters();
        parameters.shadowDistance = 30;
        Matrix4x4 view, projection;
        ShadowSplit split;
        ASSERT_TRUE(CullingResults::Cull(parameters).ComputeDirectionalShadowMatrices(0, 0, 1, {}, 512, 0.2f, view, projection, split));
        const Vector3 pixel = (projection * view).MultiplyPoint(corner) * 256;
        // The 512 texels span -1 to 1, hence the factor 256 above. This gives twentieths of a
        // texel, in which 20 wraps to 0 so that 12.99 and 13.01 count as the same place. One entry
        // in the set means that the map moved by whole texels.
        const auto fraction = [](float texel) { return Maths::RoundToInt((texel - std::floor(texel)) * 20) % 20; };
        fractions.insert({fraction(pixel.x), fraction(pixel.y)});
    }
    EXPECT_EQ(fractions.size(), 1u);
}

} // namespace Engine
