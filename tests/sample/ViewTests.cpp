/*
 * Takes pictures of the sample's field in pairs, one with culling and detail reduction at work and
 * one with them off, and expects the two to match block by block. A `Views` enters the field and
 * clears away what moves; a test then picks a quality level, places a camera and calls
 * `ExpectPlain`, which takes both pictures itself. The settings of the pipeline asset are shared:
 * `UseLevel` sets them, and `ShootPlain` changes them just for its own picture. What a test does
 * to the scene stays in force for its later comparisons.
 */
#include "sample/Play.h"

#include "core/SRPEngine.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Instantiate.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/settings/ClusterSetting.h"
#include "render/pipeline/settings/CullingSetting.h"
#include "render/pipeline/settings/LodSetting.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

constexpr int width = 480, height = 270, block = 8;

struct Place {
    const char* name;
    Vector3 eye, at;
};
constexpr Place market = {"market", {104, 18, 250}, {128, 19.5f, 264}}, street = {"main street", {113, 18.5f, 268}, {118, 18.5f, 290}},
                wood = {"wood", {88, 15, 206}, {120, 17, 217}}, village = {"village", {-10, 2, 3}, {-10, 2, 10.5f}}; // before a wall

// The field without what moves, and without the sun's shadows, which only the main camera has.
struct Views : Play {
    // The field must have been entered first, since the UI layer has to exist when it is looked
    // up. The moving things are optional: a name that isn't found is passed over.
    Views() {
        EXPECT_TRUE(Until([] { return !Log("[field]entered").empty(); }));
        SceneObject::Find("GameRoot/UILayer")->SetActive(false);
        Screen::SetResolution(width, height);
        Frames(5);
        HoldStill();
        for (const char* name : {"Main/Waters", "Main/Geese", "Main/Clouds", "Main/Effects", "Main/Animation"})
            if (SceneObject* object = SceneObject::Find(name)) object->SetActive(false);
    }
    // The script goes first, so that the changes made here to the asset have the last word.
    // Clusters are on at level 1 alone and off at 0, 2 and 3.
    static void UseLevel(int level) {
        Run(Format("local quality = require 'game.quality' quality.SetLevel({0}) quality.SetShadows(false)", level));
        std::erase_if(Asset().srpFeaturesSetting->components,
                      [](const auto& entry) { return entry && entry->typeFeatureFullName == "SrpEngine.Taa.TAAPass"; }); // trembles
        Asset().clusterSetting->useCluster = level == 1;
    }
    static void Look(Camera& camera, const Place& place) {
        camera.transform->SetPosition(place.eye);
        camera.transform->LookAt(place.at);
    }
    static SrpEngine::VukRenderPipelineAsset& Asset() { return *SrpEngine::SRPEngine::GetPipelineAsset(); }
    // The sky's clock is put back before the frames run, so both pictures of a comparison start
    // from the same light.
    Ref<Texture2D> Shoot(int frames) {
        Run("require('game.sky').SetTime(480)");
        Frames(frames);
        return ScreenCapture::CaptureAsTexture();
    }
    // While nothing is left out or drawn with less detail.
    Ref<Texture2D> ShootPlain() {
        using SrpEngine::PVS::SRPSceneOcclusionCulling;
        // These refer into the shared asset, so writing to them changes the settings themselves.
        // The old values are therefore copied into `before`, in the same order: levels, clusters,
        // hiding.
        bool &hasNoLevels = Asset().lodSetting->analyze.off, &hasClusters = Asset().clusterSetting->useCluster,
             &hidesThings = Asset().cullingSetting->hiz.useHiz;
        const std::array before = {hasNoLevels, hasClusters, hidesThings};
        hasNoLevels = true, hasClusters = hidesThings = false;
        SRPSceneOcclusionCulling::SetEnable(false);
        const Ref<Texture2D> picture = Shoot(5);
        hasNoLevels = before[0], hasClusters = before[1], hidesThings = before[2];
        // This switch is turned on whatever it was before, so a test can't keep it off across a
        // comparison.
        SRPSceneOcclusionCulling::SetEnable(true);
        return picture;
    }
    // No more blocks of 8 x 8 pixels differ by more than 20 of 255.
    void ExpectPlain(int frames, const std::string& name, int most = 0) {
        // The order matters: the plain picture runs five more frames, and if it came first, a view
        // taken after one frame would have had time to catch up.
        const Ref<Texture2D> shown = Shoot(frames), plain = ShootPlain();
        const auto a = shown->GetRawTextureData(), b = plain->GetRawTextureData();
        ASSERT_EQ(a.size(), size_t{4} * width * height);
        // 480 / 8 gives 60 columns. 270 / 8 leaves 6 lines over, hence one row more than 33;
        // without it those lines would be counted past the end.
        std::vector<int> differences(width / block * (height / block + 1));
        for (size_t i = 0; i < a.size(); ++i) {
            const size_t pixel = i / 4, x = pixel % width / block, y = pixel / width / block;
            if (i % 4 < 3) differences[y * (width / block) + x] += std::abs(std::to_integer<int>(a[i]) - std::to_integer<int>(b[i]));
        }
        // The limit is 20 * 3 * 64 = 3840 for a whole block, so a few stray pixels at an edge
        // pass: 15 that are off by 255 in one channel add up to 3825, while 16 make 4080.
        const auto wrong = std::ranges::count_if(differences, [](int sum) { return sum > 20 * 3 * block * block; });
        EXPECT_LE(wrong, most) << name;
        if (wrong <= most) return;
        FileWriter::Write("build/pictures/" + name + ".png", shown->EncodeToPNG());
        FileWriter::Write("build/pictures/" + name + " plainly.png", plain->EncodeToPNG());
    }
};

} // namespace

// The main camera stays in the village while the second one looks at other places, so whatever was
// culled for the first would be missing here if the second relied on it.
TEST(Sample, AnotherCameraSeesAllThatItHasBeforeIt) {
    Views views;
    for (int level = 0; level < 4; ++level) {
        Views::UseLevel(level);
        Views::Look(*Camera::Main(), village);
        const Ref<SceneObject> object = SceneObject::Make("Second");
        Camera& second = *object->AddComponent<Camera>();
        second.depth = 5;
        second.cullingMask = Camera::Main()->cullingMask;
        for (const Place& place : {market, street, wood}) {
            Views::Look(second, place);
            views.ExpectPlain(20, Format("{0} at level {1} from a second camera", place.name, level));
        }
        // Otherwise the next level would begin with two extra cameras.
        DestroyNow(object.Get());
    }
    EXPECT_EQ(views.Errors(), std::vector<std::string>());
}

TEST(Sample, NothingIsLateAfterAJumpOrAQuickTurn) {
    Views views;
    // From the same eye, `market` looks along (24, 1.5, 14) and this along (-24, 1.5, -14): half a
    // turn on the spot, with the same tilt.
    constexpr Place back = {"market, turned about", market.eye, {80, 19.5f, 236}};
    for (const int level : {1, 2}) { // by the card, by the processor
        Views::UseLevel(level);
        Views::Look(*Camera::Main(), village);
        views.Frames(30);
        for (const Place& place : {market, back, wood, village}) {
            Views::Look(*Camera::Main(), place);
            constexpr int simplerHouses = 4; // a missing one would be dozens
            // One frame is all the culling gets after the move, so anything it still judges from
            // the earlier view shows up as a difference.
            views.ExpectPlain(1, Format("{0} at level {1} in the first picture", place.name, level), simplerHouses);
            // The plain picture was just drawn without culling. These frames let it work normally
            // again, so that the next jump starts from a settled view.
            views.Frames(10);
        }
    }
    EXPECT_EQ(views.Errors(), std::vector<std::string>());
}

// A house with a see-through shader must stop hiding what is behind it, even though its mesh and
// place are unchanged.
TEST(Sample, SeeThroughHousesHideNothing) {
    Views views;
    Views::UseLevel(2);
    Views::Look(*Camera::Main(), street);
    for (MeshRenderer* house : SceneObject::Find("Main/Models/Town")->GetComponentsInChildren<MeshRenderer>()) {
        const Bounds box = house->GetBounds();
        // Just the pieces near the camera are changed, and flat ones stay as they are.
        if (Maths::Distance(box.center, street.eye) > 28 || box.extents.y < 2) continue;
        for (const Ref<Material>& material : house->GetMaterials()) {
            material->SetShader(Shader::Find("effects/Effect"));
            material->SetColor({1, 1, 1, 0.15f});
        }
    }
    views.ExpectPlain(20, "see-through houses");
    EXPECT_EQ(views.Errors(), std::vector<std::string>());
}

TEST(Sample, WhatScriptsDoToAHouseShowsAtEachLevel) {
    Views views;
    for (int level = 0; level < 4; ++level) {
        Views::UseLevel(level);
        Views::Look(*Camera::Main(), market);
        views.Frames(40);
        // Searches anew at each call, so it must not be used while the house is moved or off:
        // another one could then be nearest.
        const auto nearest = [] {
            const auto houses = SceneObject::Find("Main/Models/Town")->GetComponentsInChildren<MeshRenderer>();
            return *std::ranges::min_element(
                houses, {}, [](const MeshRenderer* house) { return Maths::Distance(house->GetBounds().center, market.at); });
        };
        SceneObject& house = *nearest()->sceneObject;
        const Vector3 place = house.transform->GetPosition();
        const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&house));
        copy->transform->SetPosition(place + Vector3{-10, 4, 0});
        const auto expect = [&](const char* what) { views.ExpectPlain(5, Format("{0} at level {1}", what, level)); };
        expect("a copied house");
        house.transform->SetPosition(place + Vector3{0, 10, 0});
        expect("a moved house");
        house.transform->SetPosition(place);
        house.SetActive(false);
        expect("a house that is off");
        house.SetActive(true);
        DestroyNow(copy.Get());
        // The house is back in its place and on, so the search finds it again. As it is destroyed
        // here, `house` is not to be used afterwards, and the next level works on another one.
        DestroyNow(nearest()->sceneObject);
        expect("a house that is gone");
    }
    EXPECT_EQ(views.Errors(), std::vector<std::string>());
}
