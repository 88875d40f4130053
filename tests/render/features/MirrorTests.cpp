/*
 * Checks planar mirrors of several kinds: ponds kept in a list by one component, single water
 * surfaces, a mirror on a wall and a mirror on a screen. The base fixture builds a small shore
 * scene and registers the pond feature's setting with the pipeline asset; the second fixture
 * switches those ponds off and supplies the settings for the surfaces that mirror by themselves.
 * Most checks compare whole pictures with and without mirrors, or read a pixel whose colour can
 * only come from a reflection. Others watch what is left behind: textures, materials and
 * allocations.
 */
#include "support/pictures/PipelineTest.h"

#include "engine/content/Resources.h"
#include "engine/graphics/Shader.h"
#include "render/features/mirrors/ReflectionCom.h"
#include "render/features/mirrors/SRPScenePlanarReflections.h"
#include "render/features/mirrors/UiMirrorCom.h"
#include "render/features/mirrors/WaterReflection.h"
#include "render/looks/MaterialMgr.h"
#include "support/BakedInstances.h"
#include "support/pictures/Allocations.h"

#include <algorithm>

namespace SrpEngine {

using Feature::SRPScenePlanarReflections, Feature::SRPScenePlanarReflectionsSetting;

// A house and a post at a pond, with a stone on its ground.
struct MirrorTest : PipelineTest {
    // Bit 1 makes a thing visible to the camera and bit 2 makes it visible in mirrors, so 3 means
    // both.
    static constexpr uint32_t mirrored = 1 | 2;
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 2, -7}, {0, 0.5f, 0});
    SceneObject& water = MakeThing(PrimitiveType::Plane, {});
    SRPScenePlanarReflections& ponds = *SceneObject::Make("Ponds")->AddComponent<SRPScenePlanarReflections>();
    // Exists before the constructor body, which fills it in and hands it to the pipeline asset.
    const Ref<SRPScenePlanarReflectionsSetting> setting = ScriptableObject::CreateInstance<SRPScenePlanarReflectionsSetting>();

    MirrorTest() {
        UseScreen(192, 144);
        UseSky();
        camera.clearFlags = CameraClearFlags::Skybox;
        MakeSun({0.5f, -1, 1});
        // The setting finds its feature by this full type name.
        setting->typeFeatureFullName = SRPScenePlanarReflections::StaticType().fullName;
        setting->useReflectionTex = setting->useRefractionTex = true;
        // Mirror textures as large as the screen, so that the stored pictures don't depend on a
        // coarser size.
        setting->reflectionRtSize = setting->refractionRtSize = RtDimensionSize::Full;
        asset->srpFeaturesSetting->components.push_back(setting);

        // The house is 2 high around y = 1 and so stands on the water level of 0, as does the post
        // with 1.5 around 0.75.
        MakeBox({-1.5f, 1, 4}, {2, 2, 2}, {0.8f, 0.2f, 0.1f, 1}, mirrored);
        MakeBox({1.5f, 0.75f, 3.2f}, {0.3f, 1.5f, 0.3f}, {1, 0.9f, 0.1f, 1}, mirrored);
        MakeBox({0, -1, 0}, {20, 0.1f, 20}, {0.5f, 0.4f, 0.3f, 1}, mirrored);
        // The stone reaches from -0.95 to -0.45. It rests on the ground, whose top is at -1 + 0.05
        // = -0.95, and stays wholly under water, so it is seen through the surface and not above
        // it.
        MakeBox({0.5f, -0.7f, -1}, {1, 0.5f, 1}, {0.1f, 0.9f, 0.1f, 1}, mirrored);
        water.transform->SetLocalScale({0.8f, 1, 0.6f});
        water.GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Shader::Find("features/Water")).Get());
        // The true lets this pond compete with others for the places of the largest; see
        // OnlyTheLargestPondsShowThings.
        ponds.AddPlanar(water, true);
    }

    // Position is the middle of the box, not its foot. Layers is the rendering mask, with the bits
    // described at mirrored.
    static SceneObject& MakeBox(const Vector3& position, const Vector3& size, const Color& color, uint32_t layers) {
        SceneObject& box = MakeThing(PrimitiveType::Cube, position, color);
        box.transform->SetLocalScale(size);
        box.GetComponent<Renderer>()->renderingLayerMask = layers;
        return box;
    }
    // Makes water without waves or light: a fragment takes the reflection texture at its own place
    // on the screen. Dividing by w gives -1 to 1, and * 0.5 + 0.5 turns that into 0 to 1, so the
    // middle of the screen reads the middle of the texture. While nobody supplies a reflection the
    // white default shows, which several tests use to tell the two cases apart.
    static Ref<Material> MakeStillWater() {
        return New<Material>(*New<Shader>(R"(@shader StillWater
@property _WaterRefelctionTexture texture2D white
@queue 2550
@pass Forward
@vertex
out vec4 place;
void main() { place = gl_Position = ToClip(ToWorld(Position)); }
@fragment
in vec4 place;
uniform sampler2D _WaterRefelctionTexture;
out vec4 color;
void main() { color = texture(_WaterRefelctionTexture, place.xy / place.w * 0.5 + 0.5); }
)"));
    }
};

TEST_F(MirrorTest, APondShowsWhatStandsAtItsShore) {
    Frame::Run();
    ExpectPicture("pond");
}

TEST_F(MirrorTest, PondsMayBeDarkAtNight) {
    water.GetComponent<Renderer>()->GetSharedMaterial()->SetColor("_Color", {0.9f, 0.2f, 0.2f, 1});
    // Looks straight down from above, so that the pixel read below lies on the red water.
    camera.transform->SetPosition({0, 4, 0});
    camera.transform->SetRotation(Quaternion::Euler(90, 0, 0));
    // Sets the flag, draws and returns the red of one pixel, from 0 to 255.
    const auto redAt = [&](bool isNight) {
        ponds.dayNightOn = isNight;
        Frame::Run();
        return ScreenPixel(20, 72).r;
    };
    Shader::Globals().SetColor("_DayNightColor", {0.1f, 0.1f, 0.2f, 1});
    const auto expectDarkerAtNight = [&](const char* when) {
        // Day is read first and kept, as both readings come from the same pixel. A drop of more
        // than 40 is asked for, so small differences don't pass as night.
        const int day = redAt(false);
        EXPECT_LT(redAt(true), day - 40) << when;
    };
    expectDarkerAtNight("while they mirror");
    // From here on the tint has to work without a reflection: first with the pass off, then with
    // the setting inactive.
    ponds.DisableRenderPass();
    expectDarkerAtNight("without mirrors");
    ponds.EnableRenderPass();
    setting->active = false;
    expectDarkerAtNight("on a weak phone");
    // This second component leaves dayNightOn at its default and must not overrule the first.
    SceneObject::Make("Next")->AddComponent<SRPScenePlanarReflections>();
    expectDarkerAtNight("beside a scene whose ponds don't follow the hour");
    // The globals don't belong to the scene, so the colour is put back for whatever runs next.
    Shader::Globals().SetVector("_DayNightColor", {});
}

TEST_F(MirrorTest, OnlyTheLargestPondsShowThings) {
    // The order here is the order of the signs in the string below: the original pond first, then
    // the others as they are added.
    std::vector<Renderer*> waters = {water.GetComponent<Renderer>()};
    const auto add = [&](const Vector3& position, float size, bool isCull) {
        SceneObject& made = MakeThing(PrimitiveType::Plane, position);
        made.transform->SetLocalScale({size, 1, size});
        waters.push_back(made.GetComponent<Renderer>());
        waters.back()->SetSharedMaterial(New<Material>(*Shader::Find("features/Water")).Get());
        ponds.AddPlanar(made, isCull);
    };
    std::vector<std::string> log;
    const Ref<Listener> reader = New<Listener>("reader", log);
    std::string mirroring;
    // Reads the keywords in the middle of the frame, after the opaque things, and writes a plus
    // for a pond that mirrors and a minus for one that doesn't.
    reader->act = [&](PassEvent, PipelineContext&) {
        mirroring.clear();
        for (const Renderer* one : waters) mirroring += one->GetSharedMaterial()->IsKeywordEnabled("ENABLE_REFLECT") ? "+" : "-";
    };
    Features::Instance().AddFeature(*reader, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, {.ignoreQualityCheck = true});
    const auto draw = [&] { return Frame::Run(), mirroring; };
    // The far pond of size 0.2 loses against the original one and the one of size 0.5, since two
    // of these three get a mirror.
    add({0, 0, 30}, 0.2f, true);
    add({0, 0, 12}, 0.5f, true);
    EXPECT_EQ(draw(), "+-+");
    // With the largest one hidden, its place must pass to the small far pond in the very next
    // frame.
    water.SetActive(false);
    EXPECT_EQ(draw(), "-++");
    water.SetActive(true);
    // Tiny, far off and behind the camera, but added with false, so it doesn't compete and takes
    // no place from the others.
    add({200, 0, -200}, 0.1f, false);
    EXPECT_EQ(draw(), "+-++") << "the last one always does";
    // A pond taken off the list loses its mirror though it is still drawn, and the small one moves
    // up.
    ponds.RemovePlanar(water);
    EXPECT_EQ(draw(), "-+++");
}

// The camera itself sees nothing but water, which here mirrors all light.
TEST_F(MirrorTest, APondShowsTheHouseAlsoWhenTheCameraLooksDown) {
    // The house stands ahead of this steep view. A mirror that drew merely what the camera itself
    // sees would leave it out.
    camera.transform->SetPosition({-0.5f, 2, -1});
    camera.transform->SetRotation(Quaternion::Euler(62, 0, 0));
    water.GetComponent<Renderer>()->SetSharedMaterial(MakeStillWater().Get());
    Frame::Run();
    ExpectPicture("pond_down");
}

TEST_F(MirrorTest, APondShowsWhateverShaderAThingHasButNotItself) {
    auto& pond = *water.GetComponent<Renderer>();
    pond.SetSharedMaterial(MakeStillWater().Get());
    // The camera doesn't draw this layer, so green pixels can only come from the reflection.
    auto& thing = *MakeBox({0, 1, 3.5f}, {1, 2, 1}, Color::white, 2).GetComponent<Renderer>(); // in mirrors alone
    // Counts pixels that match exactly. That works because the still water passes the texture on
    // unchanged and the thing has a plain colour.
    const auto count = [](const Color& color) {
        Frame::Run();
        int found = 0;
        for (int y = 0; y < 144; ++y)
            for (int x = 0; x < 192; ++x) found += ScreenPixel(x, y) == Color32(color);
        return found;
    };
    // 7 contains the mirror bit 2, so the pond would be drawn into its own reflection and could
    // cover the thing if nothing kept it out.
    for (const uint32_t layers : {1, 7}) {
        pond.renderingLayerMask = layers;
        // Three pass tags, each with an opaque queue of 2000 and a transparent one of 3000: a
        // mirror must draw them all.
        for (const char* tag : {"Forward", "SRPDefaultUnlit", "BaseOnly"})
            for (const int queue : {2000, 3000}) {
                thing.SetSharedMaterial(MakeOwnMaterial({{tag, Color::green}}, queue).Get());
                EXPECT_GT(count(Color::green), 200) << tag << ", " << queue << ", " << layers;
            }
    }
    // Bit 32 marks the thing as a detail: it is still mirrored at the present quality, but no
    // longer once the level falls to Good.
    thing.renderingLayerMask = 2 | 32;
    EXPECT_GT(count(Color::green), 200);
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    EXPECT_EQ(count(Color::green), 0) << "left to the best level";
}

TEST_F(MirrorTest, APondLeavesNothingBehind) {
    // Counts textures and materials after twenty frames, which give pooled textures the time to be
    // let go.
    const auto count = [] {
        for (int frame = 0; frame < 20; ++frame) Frame::Run(); // temporary textures wait a while for others
        return Resources::FindObjectsOfTypeAll(Texture::StaticType()).size() +
               Resources::FindObjectsOfTypeAll(Material::StaticType()).size();
    };
    const std::vector<std::byte> mirroring = Draw();
    ponds.SetEnabled(false);
    const std::vector<std::byte> plain = Draw();
    // Counted with the ponds off. The count at the end is taken in the same state, so a difference
    // would be something left over from the switching between them.
    const size_t before = count();
    EXPECT_NE(plain, mirroring);
    ponds.SetEnabled(true);
    EXPECT_EQ(Draw(), mirroring);

    // Each way to stop the mirrors must give the plain picture, and each way back must give the
    // full reflection in the first frame, not one frame late.
    setting->active = false;
    EXPECT_EQ(Draw(), plain);
    setting->active = true;
    EXPECT_EQ(Draw(), mirroring) << "the very first picture";
    ponds.DisableRenderPass();
    EXPECT_EQ(Draw(), plain);
    ponds.EnableRenderPass();
    // Going to another screen size and back makes textures of the old size useless; the reflection
    // must come out the same afterwards.
    UseScreen(96, 72);
    Frame::Run();
    UseScreen(192, 144);
    EXPECT_EQ(Draw(), mirroring);
    ponds.SetEnabled(false);
    EXPECT_EQ(Draw(), plain);
    EXPECT_EQ(count(), before);
    ponds.SetEnabled(true);
    EXPECT_EQ(Draw(), mirroring);
    // The pond vanishes while it is still on the list. The next frame has to cope with that.
    DestroyNow(&water);
    Frame::Run();

    // A pixel has 4 bytes, so a row has 768 and the shore begins at byte 61440. Above row 80 the
    // two pictures must agree byte for byte.
    const size_t row = 192 * 4, shore = 80 * row; // rows from the bottom
    EXPECT_TRUE(std::ranges::equal(std::span(plain).subspan(shore), std::span(mirroring).subspan(shore)))
        << "all else is as without a pond";
}

TEST_F(MirrorTest, APondShowsItsGroundWithoutPerspective) {
    camera.transform->SetPosition({0.5f, 5, -1});
    camera.transform->SetRotation(Quaternion::Euler(90, 0, 0));
    Frame::Run();
    // The camera looks straight down on the stone, which therefore fills the middle pixel in
    // either projection.
    const int green = ScreenPixel(96, 72).g; // of the stone below
    // A different projection needs a different way to look up the ground under water. The green
    // may differ by no more than 10.
    camera.orthographic = true;
    camera.orthographicSize = 3;
    Frame::Run();
    EXPECT_NEAR(ScreenPixel(96, 72).g, green, 10);
}

TEST_F(MirrorTest, AMaterialMayGoWhileItMirrors) {
    Frame::Run();
    // What the renderer holds while it mirrors is a copy. Destroying it must not harm the
    // original, which has to be back once the ponds are off.
    DestroyNow(water.GetComponent<Renderer>()->GetSharedMaterial());
    Frame::Run();
    ponds.SetEnabled(false);
    Frame::Run();
    EXPECT_TRUE(water.GetComponent<Renderer>()->GetSharedMaterial()) << "it was but a copy";
}

TEST_F(MirrorTest, SteadyPondsAskForNoMemory) {
    // The warm-up lets textures and lists reach their final size before counting starts.
    for (int frame = 0; frame < 20; ++frame) Frame::Run();
    const size_t before = CountAllocations();
    for (int frame = 0; frame < 5; ++frame) Frame::Run();
    EXPECT_EQ(CountAllocations(), before);
}

// Things that mirror without a list of ponds.
struct SurfaceTest : MirrorTest {
    const Ref<Client::QxFeaturesSettings> settings = ScriptableObject::CreateInstance<Client::QxFeaturesSettings>();

    SurfaceTest() {
        // The base fixture has already set up its ponds. They are switched off so that a
        // reflection seen here comes from the component under test.
        ponds.SetEnabled(false);
        // Scene, water and screen mirrors each have their own setting, and a disabled one would
        // mirror nothing.
        for (Client::WaterReflectionSetting* one : {&settings->sceneReflection, &settings->waterReflection, &settings->uiReflection})
            one->enable = true, one->reflectionSize = RtDimensionSize::Full;
        asset->featuresSetting = settings;
    }
};

TEST_F(SurfaceTest, AMirrorAtAWallShowsWhoStandsBeforeIt) {
    SceneObject& mirror = MakeBox({1.2f, 1.5f, 1}, {1.6f, 0.1f, 2.6f}, Color::white, 1);
    // Turned this way the thin y axis points towards negative z, where the camera stands, and the
    // box becomes a pane 1.6 wide and 2.6 high.
    mirror.transform->SetRotation(Quaternion::Euler(-90, 0, 0)); // its y axis points out of the glass
    const Ref<Material> glass = New<Material>(*Shader::Find("scene/Floor"));
    // Fully metallic and smooth, so the pane shows its surroundings clearly.
    glass->SetFloat("_Metallic", 1), glass->SetFloat("_Smoothness", 1);
    mirror.GetComponent<Renderer>()->SetSharedMaterial(glass.Get());
    MakeBox({1.65f, 0.8f, -2}, {0.3f, 1.4f, 0.3f}, {0.1f, 0.8f, 0.2f, 1}, 1);
    // Sits on the side turned away from the camera, so it can be seen in the glass alone. The red
    // arm on one side would betray a picture with left and right exchanged.
    MakeBox({1.65f, 1.3f, -1.8f}, {0.2f, 0.2f, 0.1f}, Color::black, 1); // a face that looks into the mirror
    MakeBox({2, 1, -2}, {0.5f, 0.1f, 0.1f}, Color::red, 1);             // the right arm, seen from here
    mirror.AddComponent<Client::ReflectionCom>();
    Frame::Run();
    ExpectPicture("mirror");
    {
        // Takes the other meshes and draws them as baked instances for the length of this block.
        // Both the direct view and the reflection must stay the same to the pixel; the mirror and
        // the water keep their own way of drawing.
        std::vector<MeshRenderer*> others = FindObjectsOfType<MeshRenderer>();
        for (const SceneObject* one : {&mirror, &water}) std::erase(others, one->GetComponent<MeshRenderer>());
        const auto plain = Draw();
        const BakedInstances baked(others);
        EXPECT_EQ(CountDifferences(Draw(), plain), 0u);
    }
    settings->sceneReflection.enable = false;
    Frame::Run();
    ExpectPicture("mirror_off");
}

// Turns its camera as those do that follow somebody.
struct Turner : Behaviour {
    ENGINE_TYPE(Turner, Behaviour)
public:
    // Runs in the turn of the cameras, late in the frame. A reflection prepared before that would
    // still use the rotation of the previous frame.
    static constexpr int lateTurn = Client::LateTurn::Cameras;
    Quaternion rotation;
    void OnLateFrame() override { transform->SetRotation(rotation); }
};
ENGINE_DESCRIBE(Turner) {}

TEST_F(SurfaceTest, WaterMirrorsInTheFirstPictureAfterATurnOrACut) {
    const Quaternion down = Quaternion::Euler(62, 0, 0), away = Quaternion::Euler(-62, 0, 0);
    // The sky has far more blue than red, whereas the white of unmirrored water has both alike:
    // 255 is not more than 2 * 255.
    const auto isMirroring = [] { return ScreenPixel(96, 72).b > 2 * ScreenPixel(96, 72).r; };
    water.GetComponent<Renderer>()->SetSharedMaterial(MakeStillWater().Get());
    water.AddComponent<Client::WaterReflection>();
    camera.transform->SetPosition({-0.5f, 2, -1});
    auto& turner = *camera.sceneObject->AddComponent<Turner>();
    // Two frames without the water in view, then one that turns to it. A mirror that starts a
    // frame late would still show white.
    for (const Quaternion& rotation : {away, away, down}) {
        turner.rotation = rotation;
        Frame::Run();
    }
    EXPECT_TRUE(isMirroring());

    // Looks away again, so that nothing useful is left for the cut to the second camera, which
    // must mirror in its own first frame.
    turner.rotation = away;
    Frame::Run();
    Camera& next = MakeCameraFor("MainCamera", 0, {-0.5f, 2, -1}, {});
    // The new camera has to see the same things in the same way, or the pixel test would mean
    // something else.
    next.cullingMask = camera.cullingMask, next.clearFlags = camera.clearFlags, next.fieldOfView = camera.fieldOfView;
    next.transform->SetRotation(down);
    camera.SetEnabled(false);
    Frame::Run();
    EXPECT_TRUE(isMirroring());
}

TEST_F(SurfaceTest, FiveWatersMirrorAndASixthWaitsForOneToGo) {
    water.GetComponent<Renderer>()->SetSharedMaterial(MakeStillWater().Get());
    camera.transform->SetPosition({-0.5f, 2, -1});
    camera.transform->SetRotation(Quaternion::Euler(62, 0, 0));
    const auto isMirroring = [] { return ScreenPixel(96, 72).b > 2 * ScreenPixel(96, 72).r; }; // the sky; else it is white
    std::vector<SceneObject*> others;
    for (int i = 0; i < 5; ++i) {
        // Below the pond, so they take up the places for mirrors without covering the pixel that
        // is read.
        others.push_back(&MakeThing(PrimitiveType::Plane, {0, -5, 0}));
        others.back()->GetComponent<Renderer>()->SetSharedMaterial(MakeStillWater().Get());
        others.back()->AddComponent<Client::WaterReflection>();
    }
    Frame::Run();
    water.AddComponent<Client::WaterReflection>();
    Frame::Run();
    EXPECT_FALSE(isMirroring());
    // One place becomes free, and the sixth water asks for it with a new component.
    DestroyNow(others[0]);
    DestroyNow(water.GetComponent<Client::WaterReflection>());
    auto& reflection = *water.AddComponent<Client::WaterReflection>();
    Frame::Run();
    EXPECT_TRUE(isMirroring());

    reflection.removeDistance = 3;
    water.transform->SetLocalScale({2, 1, 2});
    Frame::Run();
    EXPECT_TRUE(isMirroring()) << "it is as near as its shore";
    reflection.SetEnabled(false);
    Frame::Run();
    EXPECT_FALSE(isMirroring());

    const Ref<Material> plain = New<Material>(*Shader::Find("VukStandard"));
    others[1]->GetComponent<Renderer>()->SetSharedMaterial(plain.Get());
    others[1]->AddComponent<Client::WaterReflection>();
    Frame::Run();
    // The exchange takes the complaints out of the list as it counts them.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

TEST_F(SurfaceTest, AMirrorOnAScreenShowsWhatIsTransparent) {
    constexpr int layer = 19;
    MakeCameraFor("UICamera", layer, {0, 2, -6}, {});
    MakePlate(layer, {0, 1, 1}, {1, 1, 0.1f}, Color::red);
    SceneObject &mirror = *SceneObject::Make("Mirror"), &glass = MakeThing(PrimitiveType::Plane, {});
    glass.layer = layer;
    // The glass is a child, while the component is added to the parent once the glass is in place
    // with its material.
    glass.transform->SetParent(mirror.transform);
    glass.transform->SetLocalScale({0.4f, 1, 0.3f});
    glass.GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Shader::Find("features/Mirror")).Get());
    mirror.AddComponent<Client::UiMirrorCom>();
    // The main camera draws no layer, so the picture is that of the screen's camera.
    camera.cullingMask = 0;
    Frame::Run();
    ExpectPicture("ui_mirror");
    // Puts the glass back to its shared material behind the component's back. The reflection has
    // to be there again in the next picture, which is compared with the same stored one.
    Client::MaterialMgr::Instance().ResumeSharedMaterials(glass.GetComponent<Renderer>()); // the end of a tint
    Frame::Run();
    ExpectPicture("ui_mirror");
}

} // namespace SrpEngine
