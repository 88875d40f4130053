/*
 * Draws small scenes with projectors and with features that draw chosen things in a way of their
 * own, then holds the screen against named pictures or against pixels read back. A shared fixture
 * sets up camera, sky, sun and a ground box; most tests add their objects and the component they
 * are about, run a frame and look. One test draws nothing and checks the direction of the light by
 * numbers. Some components are switched off and on after their first settings, because adding them
 * has already enabled them.
 */
#include "support/pictures/PipelineTest.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/platform/Time.h"
#include "render/features/projectors/NpcModelFovHack.h"
#include "render/features/projectors/ProjectorStartup.h"
#include "render/features/projectors/QxFurStartup.h"
#include "render/features/projectors/UI3DShadow.h"
#include "render/scene/SceneOptimize.h"
#include "support/BakedInstances.h"

namespace SrpEngine {

using Client::GameLayers, Client::ShadowProjector, Client::ProjectorStartup, Client::QxFurStartup, Client::NpcModelFovHack;

struct ProjectorTest : PipelineTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 3, -6}, {0, 0.5f, 0});

    ProjectorTest() {
        UseScreen(192, 144);
        UseSky();
        camera.clearFlags = CameraClearFlags::Skybox;
        MakeSun({0.5f, -1, 1});
        // The box is 1 high around y = -0.5, so its top lies at y = 0. Its rendering layers are 1
        // and 512, those of the figures in the first test 1 and 4, so a mask can tell the ground
        // from what stands on it.
        MakeBox({0, -0.5f, 0}, {10, 1, 10}, {0.6f, 0.6f, 0.5f, 1}, 1 | 512);
    }
    static SceneObject& MakeBox(const Vector3& position, const Vector3& size, const Color& color, uint32_t layers) {
        SceneObject& box = MakeThing(PrimitiveType::Cube, position, color);
        box.transform->SetLocalScale(size);
        box.GetComponent<Renderer>()->renderingLayerMask = layers;
        return box;
    }
    // The material is new for each projector, so a property set for one does not show in another.
    static Projector& MakeProjector(const char* shader) {
        Projector& projector = *SceneObject::Make("Projector")->AddComponent<Projector>();
        projector.orthographic = true;
        projector.orthographicSize = 1.5f;
        projector.farClipPlane = 20;
        projector.material = New<Material>(*Shader::Find(shader));
        return projector;
    }
};

TEST_F(ProjectorTest, TwoFiguresThrowTwoShadowsOnGroundAndWall) {
    MakeBox({0, 1, 3}, {10, 3, 0.2f}, {0.5f, 0.6f, 0.7f, 1}, 1 | 512);
    std::vector<ShadowProjector*> shadows;
    for (const float x : {-1.5f, 1.5f}) {
        // The left figure is 1.6 high around y = 0.8 and stands on the ground; the right one is
        // 0.8 high around the same point, so it floats from 0.4 to 1.2. Two different shapes show
        // which shadow belongs to whom.
        SceneObject& figure = MakeBox({x, 0.8f, 1}, {0.4f, x < 0 ? 1.6f : 0.8f, 0.4f}, {0.9f, 0.3f, 0.2f, 1}, 1 | 4);
        auto& shadow = *MakeProjector("features/ProjectorReceive").sceneObject->AddComponent<ShadowProjector>();
        shadow.shadowCaster = New<Material>(*Shader::Find("features/ProjectorCaster"));
        // The receiving material is the very one the projector carries, so both must go on
        // pointing to the same object.
        shadow.shadowReceive = shadow.GetComponent<Projector>()->material;
        shadow.offset = -5;
        shadow.SetTarget(figure.transform);
        shadow.SetLightForward(Maths::Normalize(Vector3{0.9f, -0.7f, 1}));
        shadows.push_back(&shadow);
    }
    Frame::Run();
    ExpectPicture("projected_shadows");
    // The projector goes, but its figure stays, so the next picture has two figures and one
    // shadow. From here on shadows[0] dangles and only shadows[1] may be used.
    DestroyNow(shadows[0]->sceneObject);
    Frame::Run();
    ExpectPicture("projected_shadow");

    SceneObject& figure = *shadows[1]->target->sceneObject;
    // The pixels are copied into a vector, so that the first picture outlives its capture and can
    // be compared with the second one.
    const auto look = [] {
        Frame::Run();
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return std::vector(pixels.begin(), pixels.end());
    };
    // An inactive figure shows neither itself nor a shadow, which gives the picture to expect. The
    // active figure on layer 7, which the camera made for layer 0 does not draw, must then give
    // the same bytes.
    figure.SetActive(false);
    const auto without = look();
    figure.SetActive(true);
    figure.layer = 7;
    EXPECT_EQ(look(), without) << "whom the camera leaves out throws none";
}

TEST_F(ProjectorTest, ProjectedShadowsFollowTheHeroLight) {
    EXPECT_EQ(ShadowProjector::GetSceneLightForward(), Vector3::zero);
    SceneObject& main = *SceneObject::Make("Main");
    // Turned by 90 degrees the light looks along +x, and tilted by 30 it looks down: x = cos 30 =
    // sqrt(0.75), y = -sin 30 = -0.5.
    SceneObject::Make("Hero light", main.transform)->transform->SetRotation(Quaternion::Euler(30, 90, 0));
    auto& scene = *main.AddComponent<Client::SceneOptimize>();
    EXPECT_LT(Maths::Distance(ShadowProjector::GetSceneLightForward(), {std::sqrt(0.75f), -0.5f, 0}), 1e-5f);
    // This rotation comes on top of the light's own instead of replacing it: 30 + 60 = 90 degrees
    // of tilt, which is straight down.
    scene.shadowLightRotation = {60, 0, 0};
    EXPECT_LT(Maths::Distance(ShadowProjector::GetSceneLightForward(), Vector3::down), 1e-5f);
    DestroyNow(&main);
}

// The plate below the figure wears nothing but the shadow.
TEST_F(ProjectorTest, AFigureOnAScreenThrowsItsShadowOnAPlate) {
    // With an empty mask the main camera draws none of the objects, so figure and plate can only
    // come from the UI camera. That one sees the terrain layer besides its own.
    camera.cullingMask = 0;
    MakeCameraFor("UICamera", GameLayers::UI3D, {0, 3, -6}, {0, 0.5f, 0}).cullingMask |= LayerMask::Bit(GameLayers::UI3DTerrain);
    SceneObject& figure = MakePlate(GameLayers::UI3D, {0, 0.8f, 0}, {0.5f, 1.6f, 0.2f}, {0.9f, 0.3f, 0.2f, 1});
    Projector& projector = MakeProjector("features/ProjectorReceive");
    auto& shadow = *projector.sceneObject->AddComponent<ShadowProjector>();
    shadow.isUIProjector = true;
    // The component was enabled when it was added, before the flag was set. Off and on again
    // enables it with the flag in place.
    shadow.SetEnabled(false), shadow.SetEnabled(true);
    shadow.shadowCaster = New<Material>(*Shader::Find("features/ProjectorCaster"));
    shadow.shadowReceive = projector.material;
    shadow.shadowReceive->SetFloat("_ZTest", 4);
    shadow.offset = -5;
    SceneObject& plate = MakeThing(PrimitiveType::Plane, {});
    plate.layer = GameLayers::UI3DTerrain; // or it would cast one, too
    plate.transform->SetLocalScale({0.5f, 1, 0.5f});
    // The plate gets the same material object, not a copy, so whatever is set on shadowReceive
    // shows on the plate.
    plate.GetComponent<Renderer>()->SetSharedMaterial(shadow.shadowReceive.Get());
    SceneObject& window = *SceneObject::Make("Window");
    // Projector and light are placed below the window before UI3DShadow is added to it; that
    // component is told nothing but the figure.
    projector.transform->SetParent(window.transform);
    SceneObject::Make("Light", window.transform)->AddComponent<Light>()->transform->SetForward({0.8f, -1, 0.5f});
    window.AddComponent<Client::UI3DShadow>()->SetTarget(figure.transform);
    Frame::Run();
    ExpectPicture("shadow_on_screen");
}

TEST_F(ProjectorTest, AFilmRunsAsLongAtAnyFrameRate) {
    ProjectorStartup& film = *MakeProjector("features/ProjectorFrames").sceneObject->AddComponent<ProjectorStartup>();
    Material& material = *film.GetComponent<Projector>()->material;
    film.transform->SetPosition({0, 5, 0});
    film.transform->SetRotation(Quaternion::Euler(90, 0, 0));
    LetRun(Old::SRP::ProjectorEx::StaticType());
    for (const Color& color : {Color::red, Color::green, Color::blue}) {
        const Ref<Texture2D> frame = New<Texture2D>(1, 1);
        frame->SetPixels(std::array{color});
        frame->Apply();
        film.frames.push_back(frame);
    }
    film.fps = 10;
    // Frames and speed are set first, so that the film is enabled with both known.
    film.SetEnabled(false), film.SetEnabled(true);
    for (const int rate : {50, 20}) {
        // Each run now advances the time by 1 / rate seconds, however long it really takes, so the
        // loop below covers one second at either rate.
        Time::captureFramerate = rate;
        std::vector<Texture*> seen;
        for (int frame = 0; frame < rate; ++frame) {
            Frame::Run();
            // Only a change from the last texture counts, as the three textures come round again.
            // At 10 pictures a second one lasts 5 frames at rate 50 and 2 at rate 20, which makes
            // about 10 changes both times; the tolerance of 1 allows for where the second begins.
            if (seen.empty() || seen.back() != material.GetTexture("_Texture")) seen.push_back(material.GetTexture("_Texture"));
        }
        EXPECT_NEAR(static_cast<double>(seen.size()), 10, 1) << rate;
    }
    ExpectPicture("film");

    // The same picture is expected once more while the mesh renderers are baked. The object has a
    // name so that it lives to the end of the test.
    const BakedInstances baked(FindObjectsOfType<MeshRenderer>());
    Frame::Run();
    ExpectPicture("film");
}

TEST_F(ProjectorTest, FurGrowsInShells) {
    SceneObject& cat = MakeThing(PrimitiveType::Cube, {0, 1, 0}, {0.9f, 0.6f, 0.3f, 1});
    cat.layer = 3;
    cat.transform->SetLocalScale({2, 2, 2});
    const Ref<Material> fur = New<Material>(*Shader::Find("scene/Fur"));
    const Ref<Texture2D> hairs = New<Texture2D>(16, 16);
    std::vector<Color> lengths;
    // Lengths from 0 to 1 that look scattered but are the same on each run: i = 1 gives 0.37, i =
    // 2 gives 0.74, i = 3 gives 111 % 101 = 10, so 0.1.
    for (int i = 0; i < 256; ++i) lengths.push_back(Color::white * (static_cast<float>(i * 37 % 101) / 100));
    hairs->SetPixels(lengths);
    hairs->Apply();
    fur->SetTexture("_FurTex", hairs.Get());
    fur->SetColor({0.9f, 0.6f, 0.3f, 1});
    fur->SetFloat("_FurLength", 0.3f), fur->SetFloat("_FurScale", 3);
    cat.GetComponent<Renderer>()->SetSharedMaterial(fur.Get());
    // The cat is on layer 3, while the fixture's camera was made for layer 0.
    camera.cullingMask = -1;
    LetRun(Client::QxRenderObj::StaticType());
    QxFurStartup& startup = *SceneObject::Make("Fur")->AddComponent<QxFurStartup>();
    startup.cameraTag = CameraTagFlag::MainCamera;
    startup.SetEnabled(false), startup.SetEnabled(true);
    // The mask is set after the component was enabled, here and again below, so it has to take
    // effect at the next frame without another switch.
    startup.cullingMask = {1 << 3};
    Frame::Run();
    ExpectPicture("fur");

    SceneObject& post = MakeBox({-2, 1, 0}, {0.6f, 2, 0.1f}, Color::green, 1);
    const BakedInstances baked(std::array{post.GetComponent<MeshRenderer>()});
    // The red plate stands nearer to the camera than the green post and is made after the baking,
    // so it is not baked itself. If the startup, whose mask now takes in all layers, drew the post
    // again on top, the pixel in the middle of the plate would turn green.
    MakePlate(0, {-2, 1, -0.5f}, {0.6f, 2, 0.02f}, Color::red);
    startup.cullingMask = {-1};
    Frame::Run();
    const Vector3 middle = camera.WorldToScreenPoint({-2, 1, -0.5f});
    const Color32 pixel = ScreenPixel(Maths::ToInt(middle.x), Maths::ToInt(middle.y));
    EXPECT_GT(pixel.r, pixel.g) << "baked things are not drawn once more, over what is before them";
}

TEST_F(ProjectorTest, AFigureHasAFieldOfViewOfItsOwn) {
    MakePlate(GameLayers::NpcModel, {0, 1, 0}, {1, 2, 0.1f}, {0.9f, 0.3f, 0.2f, 1});
    MakeBox({0.6f, 1, -1}, {0.5f, 2, 0.1f}, {0.2f, 0.3f, 0.9f, 1}, 1); // before it
    LetRun(Client::QxFovHack::StaticType());
    auto& lens = *SceneObject::Make("Lens")->AddComponent<NpcModelFovHack>();
    lens.fieldOfView = 40;
    Frame::Run();
    ExpectPicture("own_field_of_view");
    camera.orthographic = true; // which has none
    Frame::Run();
    // The pixel is the middle of the 192 x 144 screen, where the figure stands and the blue box,
    // which begins at x = 0.35, does not reach. The figure must still be drawn when the camera has
    // no field of view to replace.
    EXPECT_GT(ScreenPixel(96, 72).r, 2 * ScreenPixel(96, 72).b);
}

} // namespace SrpEngine
