/*
 * Checks two ways of giving single objects a look of their own: cloned materials from MaterialMgr,
 * and a KestromRenderer beside the renderer that holds keywords, a queue and a property block. The
 * fixture gives the objects one shared material and offers helpers that apply the same look either
 * way. The tests compare pictures, count materials and allocations, and check which camera sees an
 * object by its custom bounds. Quality levels, keyword names and the engine are global state, so
 * the fixture sets them up and puts them back.
 */
#include "core/SRPEngine.h"
#include "engine/content/Resources.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "render/looks/CullingCamera.h"
#include "render/looks/KestromRenderer.h"
#include "render/looks/MaterialMgr.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

using namespace Engine;
using Client::MaterialMgr;
using Kestrom::CullingCamera;
using Kestrom::KestromRenderer;
using Kestrom::ShaderKeywords;
using SrpEngine::SRPEngine;

namespace {

// On a field, drawn as the player's quality level says.
struct CrowdTest : PictureTest {
    static constexpr int grey = 3, // a further keyword
        transparent = 3000;
    // Shared by the objects that Make creates, so a look written straight into it would show on
    // all of them.
    const Ref<Material> coat = New<Material>(*Shader::Find("scene/Actor_Pbr"));
    Camera& camera = MakeCamera({0, 9, -9}, {0, 0, -1});

    CrowdTest() {
        UseScreen(320, 240);
        // The levels must be in use before one of them is chosen by its index.
        QualitySettings::Use(Resources::Bundle().LoadAsset<QualityLevels>("Quality"));
        QualitySettings::SetQualityLevel(0);
        SRPEngine::StartUpEngine();
        ShaderKeywords::SetKeywordName(grey, "ENABLE_POST_EFFECT");
        camera.sceneObject->tag = "MainCamera";
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = {0.5f, 0.7f, 0.9f, 1};
        MakeSun({-1, -2, 1.5f});
        MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1}).transform->SetLocalScale({2, 1, 2});
        coat->SetColor({0.8f, 0.3f, 0.2f, 1});
    }
    // Undoes what would otherwise reach the next test. It runs before coat is released and before
    // the base class is torn down.
    ~CrowdTest() override {
        ShaderKeywords::SetKeywordName(grey, "");
        SRPEngine::DisposeEngine();
        QualitySettings::Use(nullptr);
        MaterialMgr::Instance().OnGameStop();
    }

    // A capsule is 2 high at scale 1, so an object whose height above the field equals its size
    // stands on it, as with 0.35 and 0.35.
    SceneObject& Make(const Vector3& position, float size = 0.35f) const {
        SceneObject& thing = MakeThing(PrimitiveType::Capsule, position);
        thing.transform->SetLocalScale({size, size, size});
        thing.GetComponent<Renderer>()->SetSharedMaterial(coat.Get());
        return thing;
    }
    // The companion takes the materials that the renderer has at this moment, so the object needs
    // its shared material first; Make sees to that.
    static KestromRenderer& Accompany(SceneObject& thing) {
        auto& companion = *thing.AddComponent<KestromRenderer>();
        companion.materials = thing.GetComponent<Renderer>()->GetSharedMaterials();
        return companion;
    }

    // Three looks at once, each from 0 to 1: through copies, and through shared variants.
    static void Show(ShaderProperties& look, float share) {
        // Takes the type that a material and a property block both pass for, so both ways get
        // exactly the same values. With a share of 0.7 the alpha is 1 - 0.56 = 0.44.
        look.SetFloat("_RimIntensity", share);
        look.SetFloat("_RimFresnel", 2);
        look.SetFloat("_PostEffectType", 2);
        look.SetColor("_MainColor", {1, 1, 1, 1 - 0.8f * share});
        look.SetFloat("_SrcBlend", 5);
        look.SetFloat("_DstBlend", 10);
    }
    // Keywords, queue and values go into the clones, so the shared coat stays as it is.
    // ResumeSharedMaterials is the way back.
    static void ShowByCopies(SceneObject& thing, float share) {
        for (const Ref<Material>& copy : MaterialMgr::Instance().GetClonedMaterials(thing.GetComponent<Renderer>())) {
            for (const char* keyword : {"ENABLE_RIM", "ENABLE_POST_EFFECT"}) copy->EnableKeyword(keyword);
            copy->SetRenderQueue(transparent);
            Show(*copy, share);
        }
    }
    // The same look as by copies, but keywords go by number here. The number grey works because
    // the constructor gave it the name that the copies enable directly.
    static void ShowByVariants(KestromRenderer& companion, float share) {
        for (const int keyword : {static_cast<int>(ShaderKeywords::Rim), grey}) companion.SetKeyword(keyword);
        companion.renderQueue = transparent;
        Show(companion.GetPropertyBlock(), share);
    }

    static std::vector<std::byte> Picture() {
        const auto pixels = std::as_bytes(std::span(ScreenCapture::CaptureAsTexture()->GetRawTextureData()));
        return {pixels.begin(), pixels.end()};
    }
    // Counts the materials alive in the whole program, so a clone or variant left behind shows up
    // wherever it is held.
    static size_t CountMaterials() { return Material::StaticType().AllObjects().size(); }
};

TEST_F(CrowdTest, LooksComeAndGo) {
    // Three columns and two rows: i = 4 gives column 1 and row 1, so x = 0 and z = -1.8.
    const auto at = [](int i) { return Vector3{static_cast<float>(i % 3) * 1.5f - 1.5f, 0.6f, static_cast<float>(i / 3) * -1.8f}; };
    Make(at(0), 0.6f);
    for (int i = 1; i < 6; ++i) {
        SceneObject& thing = Make(at(i), 0.6f);
        // The last object has no companion and gets its look through copies. Its neighbour, number
        // 4, gets the same look through variants, so the picture shows both ways side by side.
        if (i == 5) {
            ShowByCopies(thing, 0.7f);
            continue;
        }
        KestromRenderer& companion = Accompany(thing);
        PropertyBlock& block = companion.GetPropertyBlock();
        // The commas keep all the calls under the one condition; semicolons would let the later
        // ones run for every companion.
        if (i == 1) companion.SetKeyword(ShaderKeywords::Rim), block.SetFloat("_RimIntensity", 1), block.SetFloat("_RimFresnel", 2);
        if (i == 2) companion.SetKeyword(grey), block.SetFloat("_PostEffectType", 2);
        if (i == 3) companion.SetKeyword(ShaderKeywords::TintColor), block.SetColor("_MainColor", {0.4f, 0.6f, 1, 1});
        if (i == 4) ShowByVariants(companion, 0.7f);
    }
    camera.transform->SetPosition({0, 3, -6});
    camera.transform->LookAt({0, 0.5f, -0.8f});
    Frame::Run();
    ExpectPicture("looks");
}

// 300 things blink, turn grey and fade, while the player changes the quality and half of them go.
TEST_F(CrowdTest, TheOthersLookAsBeforeAndNothingIsLeft) {
    // References are kept rather than plain pointers, because half of the objects are destroyed on
    // the way and the loop asks each reference whether its object is still there.
    std::vector<Ref<SceneObject>> crowd;
    for (int i = 0; i < 300; ++i)
        crowd.push_back(&Make({static_cast<float>(i % 20) * 0.5f - 4.75f, 0.35f, static_cast<float>(i / 20) * 0.5f - 4}));
    const auto companionOf = [&](size_t i) { return crowd[i]->GetComponent<KestromRenderer>(); };
    // Every third object gets a companion, 100 of 300; the others change by copies.
    for (size_t i = 0; i < crowd.size(); i += 3) Accompany(*crowd[i]);
    const auto hide = [&](bool isOn) {
        for (size_t i = 1; i < crowd.size(); i += 2) crowd[i]->SetActive(!isOn);
    };
    // The odd objects will be destroyed later, so the picture to return to is taken without them.
    // The materials are counted after a frame has run, so those made for drawing are already
    // included.
    hide(true);
    Frame::Run();
    const auto before = Picture();
    const size_t materials = CountMaterials();
    hide(false);

    for (int frame = 1; frame <= 30; ++frame) {
        for (size_t i = 0; i < crowd.size(); ++i) {
            if (!crowd[i]) continue;
            // Neighbours are at different stages and each moves on by a tenth per frame: object 0
            // starts at 0.1, object 9 at 0, and after 0.9 it starts over.
            const float share = static_cast<float>((frame + static_cast<int>(i)) % 10) / 10;
            if (KestromRenderer* companion = companionOf(i))
                ShowByVariants(*companion, share);
            else
                ShowByCopies(*crowd[i], share);
        }
        // These go with their looks still on and are never reset, so the count at the end also
        // tells whether their materials went with them.
        if (frame == 15)
            for (size_t i = 1; i < crowd.size(); i += 2) Destroy(crowd[i].Get());
        if (frame == 5) QualitySettings::SetQualityLevel(3);
        if (frame == 10) QualitySettings::SetQualityLevel(0);
        if (frame == 20) QualitySettings::SetQualityLevel(2);
        Frame::Run();
        MaterialMgr::Instance().Update();
    }
    // Makes sure that the picture did change, since coming back to it would otherwise prove
    // little.
    EXPECT_NE(Picture(), before);
    // The first picture was taken at level 0, and the loop ended at level 2.
    QualitySettings::SetQualityLevel(0);
    for (size_t i = 0; i < crowd.size(); i += 2) {
        MaterialMgr::Instance().ResumeSharedMaterials(crowd[i]->GetComponent<Renderer>());
        KestromRenderer* companion = companionOf(i);
        if (!companion) continue;
        // Takes back what ShowByVariants set: both keywords, the queue, where -1 stands for the
        // material's own, and the properties.
        companion->UnsetKeyword(ShaderKeywords::Rim);
        companion->UnsetKeyword(grey);
        companion->renderQueue = -1;
        companion->GetPropertyBlock().Clear();
    }
    Frame::Run();
    // The bytes must match exactly, without the tolerance a picture might be given.
    EXPECT_EQ(Picture(), before);
    EXPECT_EQ(CountMaterials(), materials);
}

TEST_F(CrowdTest, SteadyFramesAllocateNothing) {
    std::vector<KestromRenderer*> crowd;
    for (int i = 0; i < 500; ++i) {
        SceneObject& thing = Make({static_cast<float>(i % 25) * 0.3f - 4, 0.35f, static_cast<float>(i / 25) * 0.3f - 4}, 0.2f);
        crowd.push_back(&Accompany(thing));
        crowd.back()->SetKeyword(ShaderKeywords::TintColor);
        // Every second object has a box far outside the view, so the culling camera has objects to
        // hide as well as objects to show.
        if (i % 2) crowd.back()->SetCustomBounds({Bounds{{100, 0, 0}, {1, 1, 1}}});
    }
    camera.sceneObject->AddComponent<CullingCamera>();
    float blue = 0;
    const auto run = [&] {
        // A new value in each frame keeps the property blocks changing, so the frames counted
        // below do real work. After 30 runs blue has reached only about 0.3.
        blue += 0.01f;
        for (KestromRenderer* one : crowd) one->GetPropertyBlock().SetColor("_MainColor", {0.5f, 0.5f, blue, 1});
        Frame::Run();
    };
    // The frames are counted with a pipeline and then without one. The ten runs before each count
    // may allocate, as buffers may have to grow after the switch; the five after it may not.
    for (const bool hasPipeline : {true, false}) {
        if (!hasPipeline) QualitySettings::Use(nullptr);
        for (int i = 0; i < 10; ++i) run();
        const size_t before = CountAllocations();
        for (int i = 0; i < 5; ++i) run();
        EXPECT_EQ(CountAllocations(), before) << hasPipeline;
    }
}

TEST_F(CrowdTest, BoxesDecideWhoSeesAThing) {
    SceneObject &left = Make({-2, 1, 0}, 1), &right = Make({2, 1, 0}, 1);
    KestromRenderer &leftBoxes = Accompany(left), &rightBoxes = Accompany(right);
    // Stands where the first camera stands but has no CullingCamera. It draws later, over the
    // right half, so while it is on only the left object can be checked in the first camera's
    // picture.
    Camera& other = MakeCamera({0, 9, -9}, {0, 0, -1}); // on the right half
    other.rect = {0.5f, 0, 0.5f, 1};
    other.clearFlags = CameraClearFlags::SolidColor;
    other.depth = 1;
    CullingCamera& culling = *camera.sceneObject->AddComponent<CullingCamera>();
    const Bounds inside{{0, 1, 0}, {1, 1, 1}}, outside{{100, 0, 0}, {1, 1, 1}};
    // Looks at the pixel over the object's centre. Field and background both have more green than
    // red, so more red means that the object was drawn.
    const auto sees = [](const Camera& view, const SceneObject& thing) { // red on green
        const Vector3 point = view.WorldToScreenPoint(thing.transform->GetPosition());
        const Color32 pixel = ScreenPixel(Maths::ToInt(point.x), Maths::ToInt(point.y));
        return pixel.r > pixel.g;
    };
    other.SetEnabled(false);
    leftBoxes.SetCustomBounds({outside});
    // One box in view is enough, even if another is outside.
    rightBoxes.SetCustomBounds({outside, inside});
    Frame::Run();
    EXPECT_TRUE(sees(camera, left)) << "a pipeline goes by the things themselves, whose shadows may be in view";
    QualitySettings::Use(nullptr);
    Frame::Run();
    EXPECT_FALSE(sees(camera, left));
    EXPECT_TRUE(sees(camera, right));
    // The boxes count only while their companion is enabled.
    leftBoxes.SetEnabled(false);
    Frame::Run();
    EXPECT_TRUE(sees(camera, left));
    leftBoxes.SetEnabled(true);
    Frame::Run();
    EXPECT_FALSE(sees(camera, left));

    // An empty list means that there are no boxes to go by, not that the object is nowhere.
    rightBoxes.SetCustomBounds({});
    Frame::Run();
    EXPECT_TRUE(sees(camera, right)) << "without boxes";
    other.SetEnabled(true);
    Frame::Run();
    // Both checks belong to one frame: what is hidden from the first camera must be back before
    // the second one draws.
    EXPECT_FALSE(sees(camera, left));
    EXPECT_TRUE(sees(other, left)) << "it does not go by boxes";
    other.SetEnabled(false);

    Renderer& renderer = *left.GetComponent<Renderer>();
    renderer.forceRenderingOff = true; // for a reason of somebody else's
    Frame::Run();
    // The boxes of this object are out of view, so culling hides it too, yet it must not clear a
    // flag that was set before. The exchange reads the flag and resets it for the steps below.
    EXPECT_TRUE(std::exchange(renderer.forceRenderingOff, false));
    culling.SetEnabled(false);
    Frame::Run();
    EXPECT_TRUE(sees(camera, left));
    culling.SetEnabled(true);
    // Culling is on again here, so the object can only be seen because its boxes are gone.
    leftBoxes.ClearCustomBounds();
    Frame::Run();
    EXPECT_TRUE(sees(camera, left));
}

} // namespace
