/*
 * Plays through walking in a scene, once with bundles fetched from a local server and once in a
 * bare scene with templates from Resources, and then tests the free camera and the matrix printer.
 * The fixture writes the camera rig and a role as prefabs, along with the bundle names they are
 * built into. Tests write their own scenes, start the game, and then steer by keys and touches
 * while frames pass. What they check is where the figure ends up, its state and the lines in the
 * log.
 */
#include "core/host/GameTest.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "engine/platform/PlayerPrefs.h"
#include "support/ContentServer.h"
#include "tools/gui/RuntimeGUIMgr.h"
#include "tools/scenes/FlyCamera.h"
#include "tools/scenes/RuntimeGUIResMgr.h"
#include "tools/scenes/RuntimeSceneDriver.h"
#include "tools/scenes/SceneDriver.h"
#include "tools/scenes/SceneMarkers.h"

using namespace Engine;
using namespace Client;
using SrpEngine::Analyze::FlyCamera;

namespace {

// A place of 20 x 20 units, and what is needed to walk there.
struct SceneWalkTest : GameTest {
    // The parent at y = 5 and the child at -5.5 put the middle of the box at -0.5. Being 1 high,
    // its top is at y = 0, where a figure stands.
    static constexpr const char* place = R"({ "name": "Main", "components": [{ "Transform": { "localPosition": [0, 5, 0] } }], "children": [
        { "name": "Place", "layer": 8, "components": [{ "Transform": { "localPosition": [0, -5.5, 0] } },
            { "BoxCollider": { "size": [20, 1, 20] } }] }] })";

    SceneWalkTest() {
        std::filesystem::remove_all(folder / "content");
        std::filesystem::copy("content", folder / "content", std::filesystem::copy_options::recursive);
        settings = {"screen=[1280,720]", R"(sdk={"com.kestrom.channel.ChannelAgent":{"getChannelID":"test"}})"};
        Write("assets/rig/folder.import", R"({ "bundle": "scenes_prefab" })");
        Write("assets/rig/CameraFollow.prefab", R"({ "components": [{ "CameraFollow": {} }], "children": [
            { "name": "Main Camera", "tag": "MainCamera", "components": [{ "Camera": { "backgroundColor": "#405060" } }] }] })");
        // {name} is replaced by the name of the asset, so the role ends up in the bundle
        // actors/role/1201001_prefab.
        Write("assets/role/folder.import", R"({ "bundle": "actors/role/{name}_prefab" })");
        Write("assets/role/1201001.prefab", R"({ "components": [{ "Animator": {} }] })");
    }
    ~SceneWalkTest() override { End(); }

    void Hold(KeyCode key, int frames) {
        Input::Key(key, true);
        Frames(frames);
        // The frame after the release lets the game notice that the key is up.
        Input::Key(key, false);
        Frames(1);
    }
    void Tap(const Vector2& fromTopLeft) {
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            // 720 is the screen height set in the constructor; touches count y from the bottom.
            Input::Touch(0, phase, {fromTopLeft.x, 720 - fromTopLeft.y});
            Frames(1);
        }
    }
};

TEST_F(SceneWalkTest, AnySceneOfTheServerCanBeWalked) {
    Write("assets/Field_Test.scene", std::string(R"({ "objects": [)") + place + "] }");
    Write("assets/Inn.scene", R"({ "objects": [{ "name": "Door" }] })");
    // Field_Test is missing from the scenes listed here, so it has to come from the server, while
    // Inn is in the package.
    Write("project.json",
          R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["content", "assets"], "scenes": ["Start.scene", "Inn.scene"],
        "packaged": ["luajit64/*"] })");
    ASSERT_TRUE(Build()) << mistakes;
    ContentServer server(options.out / "server");
    server.Damage("actors/role/1201001_prefab");
    Start();
    Frames(5);
    RuntimeGUIResMgr& bundles = RuntimeGUIResMgr::Instance();
    bundles.SetUpdateUrl(server.Url());
    bundles.Startup();
    // The damaged bundle makes the first load fail. The failure is not remembered, so the second
    // try gets the prefab.
    EXPECT_FALSE(bundles.LoadPrefab("actors/role/1201001_prefab", "1201001.prefab")) << "it was damaged";
    EXPECT_TRUE(bundles.LoadPrefab("actors/role/1201001_prefab", "1201001.prefab"));
    // Here the bundle exists and the prefab does not. In the next line the bundle itself has no
    // known version, and that is what gets logged.
    EXPECT_FALSE(bundles.LoadPrefab("scenes_prefab", "none.prefab"));
    EXPECT_FALSE(bundles.LoadPrefab("none", "none.prefab"));
    EXPECT_EQ(Log("[RuntimeResMgr]不存在资源的版本号, none").size(), 1u);
    // Taken after the role has been fetched, so what is counted from here on is the scene.
    const size_t requests = server.Requests().size();
    for (int i = 0; i < 2; ++i) { // the second time after a restart, which destroys all bundles
        // Stands for the camera of the running game. The driver switches it off while somebody
        // walks, and must switch it on again when it is destroyed.
        Camera& gameCamera = *SceneObject::Make("Main Camera")->AddComponent<Camera>();
        gameCamera.sceneObject->tag = "MainCamera";
        gameCamera.transform->SetParent(GameRoot::Instance()->transform);
        RuntimeGUIResMgr::LoadScene("Field_Test");
        ASSERT_TRUE(Until([] { return FindObjectOfType<RuntimeSceneDriver>() != nullptr; }));
        // The log runs on over the restart, so the second round finds two such lines.
        EXPECT_EQ(Log("加载场景成功 Field_Test 1").size(), i + 1u);
        auto& driver = *FindObjectOfType<RuntimeSceneDriver>();
        ASSERT_TRUE(driver.GetPlayer());
        const Transform& figure = *driver.GetPlayer()->transform;
        EXPECT_EQ(figure.GetPosition().y, 0);
        // The direction is taken from the walking camera, and movement is measured along it, so
        // the test does not depend on which way the rig looks.
        const Vector3 forward = Camera::Main()->transform->GetForward();
        Hold(KeyCode::W, 10);
        Frames(30);
        const Vector3 way = figure.GetPosition();
        EXPECT_GT(Maths::Dot(way, forward), 5);
        // Below the middle of the screen, so the point on the ground is nearer to the camera than
        // the figure, and the way there goes against forward.
        Tap({640, 500}); // towards the camera
        Frames(30);
        EXPECT_LT(Maths::Dot(figure.GetPosition() - way, forward), -0.5f);
        EXPECT_FALSE(gameCamera.GetEnabled());
        DestroyNow(&driver);
        EXPECT_TRUE(gameCamera.GetEnabled());
        if (i == 0) {
            GameRoot::Instance()->Restart();
            Frames(5);
            EXPECT_EQ(FindObjectsOfType<RuntimeSceneDriver>().size(), 0u);
        }
    }
    // The bundle fetched in the first round is still used after the restart, without another
    // request.
    EXPECT_EQ(server.Requests().size(), requests + 1) << "the scene, once";
    RuntimeGUIResMgr::LoadScene("Inn");
    EXPECT_TRUE(Until([] { return !Log("加载场景成功 Inn 1").empty(); })) << "the package has it";
    EXPECT_EQ(RuntimeSceneDriver::GetAnimatorOCPath("1201001.prefab", "2"), "TestController/Role/1201_ Controller2");
}

TEST_F(SceneWalkTest, ABareSceneIsAPlayground) {
    // The scene below names its templates by paths under Resources, so the prefabs are copied
    // there before Start.
    for (const char* file : {"rig/CameraFollow.prefab", "role/1201001.prefab"})
        Write(std::string("assets/Resources/") + file, Files::Read(folder / "assets" / file));
    Write("assets/Start.scene", std::string(R"({ "objects": [)") + place + R"(, { "name": "Driver", "components": [
        { "SceneDriver": { "cameraTemplate": "Resources/rig/CameraFollow.prefab", "roleTemplate": "Resources/role/1201001.prefab" } }] }] })");
    Start();
    Frames(5);
    auto& driver = *FindObjectOfType<SceneDriver>();
    ASSERT_TRUE(driver.GetPlayer());
    const Transform& figure = *driver.GetPlayer()->transform;
    using State = SceneDriver::MoveState;
    // The key is pressed by hand instead of with Hold, so the state can be read while it is still
    // down.
    Input::Key(KeyCode::W, true);
    Frames(5);
    EXPECT_EQ(driver.GetMoveState(), State::Move);
    Input::Key(KeyCode::W, false);
    Frames(2);
    EXPECT_EQ(driver.GetMoveState(), State::Idle);
    // While text input is on, the key must not move the figure. It is released before text input
    // stops, or the figure would start walking then.
    Input::StartTextInput({});
    Input::Key(KeyCode::W, true);
    Frames(2);
    EXPECT_EQ(driver.GetMoveState(), State::Idle) << "somebody types";
    Input::Key(KeyCode::W, false);
    Input::StopTextInput();
    // A tap on the ground sends the figure there. 60 frames are enough to arrive, and the place is
    // kept for the way back below.
    Tap({640, 450});
    EXPECT_EQ(driver.GetMoveState(), State::Tap);
    Frames(60);
    EXPECT_EQ(driver.GetMoveState(), State::Idle);
    const Vector3 reached = figure.GetPosition();
    Tap({100, 639}); // flies
    EXPECT_EQ(driver.GetMoveState(), State::Fly);
    Hold(KeyCode::Q, 4);
    EXPECT_NEAR(figure.GetPosition().y, 6, 0.1f);
    Hold(KeyCode::W, 60); // beyond the place
    // The same tap that started the flight would end it, but there is no ground below now. The
    // figure flies on, and the refusal is logged.
    Tap({100, 639});
    EXPECT_EQ(driver.GetMoveState(), State::Fly);
    EXPECT_FALSE(Log("不能在不可行走区域停止飞行！").empty());
    Hold(KeyCode::Space, 1); // back to where the last tap was
    EXPECT_EQ(driver.GetMoveState(), State::Idle);
    EXPECT_NEAR((figure.GetPosition() - reached).Magnitude(), 0, 0.5f);
    // The gesture handler is static and outlives the scene. The driver has to take itself off it,
    // or a later tap would reach a destroyed object.
    DestroyNow(driver.sceneObject);
    EXPECT_FALSE(Touch::GestureInput::On_SimpleTap);
}

TEST_F(SceneWalkTest, CamerasFlyAndTellTheirMatrix) {
    Start();
    const Ref<SceneObject> object = SceneObject::Make("Eye");
    object->AddComponent<FlyCamera>();
    Hold(KeyCode::W, 5);
    EXPECT_EQ(object->transform->GetPosition(), Vector3::zero) << "nobody drags";
    Input::Touch(0, TouchPhase::Began, {100, 100});
    Frames(1);
    Input::Touch(0, TouchPhase::Moved, {140, 100});
    Input::Key(KeyCode::W, true);
    Frames(1);
    // A drag of 40 pixels turns the camera by 10 degrees, a quarter of a degree per pixel.
    EXPECT_NEAR(object->transform->GetEulerAngles().y, 10, 0.01f);
    EXPECT_NEAR(object->transform->GetPosition().Magnitude(), 10, 0.01f);
    Input::Key(KeyCode::LeftShift, true);
    Frames(1);
    // The direction has not changed since the frame before, so the two steps add up: 10 and then
    // 27.5 with shift.
    EXPECT_NEAR(object->transform->GetPosition().Magnitude(), 10 + 27.5f, 0.01f);
    // Ends the drag and releases the keys, so the camera does not fly on during the second half.
    Input::Touch(0, TouchPhase::Ended, {140, 100});
    Input::Key(KeyCode::LeftShift, false), Input::Key(KeyCode::W, false);
    Frames(1);

    auto& matrix = *object->AddComponent<GetCameraMatrix>();
    matrix.showMatrix = true;
    Frames(2);
    // Two frames give one line: a request is answered once, even when there is no camera. That is
    // why showMatrix is set again below.
    EXPECT_EQ(Log("无法获得摄像机组件！").size(), 1u);
    auto& camera = *object->AddComponent<Camera>();
    Matrix4x4 projection = Matrix4x4::identity;
    projection(1, 0) = 0.25f;
    camera.SetProjectionMatrix(projection);
    camera.SetWorldToCameraMatrix(Matrix4x4::identity);
    matrix.showMatrix = true;
    Frames(2);
    // The entry at row 1, column 0 is printed second, so the matrix is written column by column.
    // The view matrix is the identity and leaves the projection as it is.
    EXPECT_EQ(Log("Camera Matrix:\n1, 0.25, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1").size(), 1u);
}

} // namespace
