/*
 * Checks that scripts can switch and override the post effects of a camera. The fixture puts three
 * effects into the profile of a volume on the camera and keeps references to them, so that a test
 * can read in C++ what a script changed through PostEffectHelper.
 */
#include "binding/LuaBinder.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/scene/SceneManager.h"
#include "render/pipeline/post/Bloom.h"
#include "render/pipeline/post/ColorLut.h"
#include "render/pipeline/post/DepthOfField.h"
#include "script/ScriptTest.h"

using namespace SrpEngine;

namespace {

struct PostEffectScriptTest : ScriptTest {
    const Ref<Bloom> bloom = New<Bloom>();
    const Ref<ColorAdjustments> colors = New<ColorAdjustments>();
    const Ref<DepthOfField> blur = New<DepthOfField>();

    PostEffectScriptTest() {
        // The script finds the camera by this name.
        const Ref<SceneObject> camera = SceneObject::Make("View");
        camera->AddComponent<Camera>();
        auto& volume = *camera->AddComponent<Volume>();
        volume.profile = New<Rendering::VolumeProfile>();
        volume.profile->components = {bloom, colors, blur};
        Client::LuaBinder::Bind(*state);
        state->Start();
    }
    ~PostEffectScriptTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
    }
};

TEST_F(PostEffectScriptTest, ScriptsChangeThePictureOfACamera) {
    // The profile has no tone mapping and no white balance, and one call passes nil for the
    // camera; none of these may raise an error. The list is read by place: the first text is the
    // exposure, the second the filter colour, the fifth the contrast.
    Run(R"(
        view = Engine.SceneObject.Find("View")
        PostEffectHelper.SetBloomActive(view, false)
        PostEffectHelper.SetToneMappingActive(view, true)
        PostEffectHelper.SetWhiteBalanceActive(nil, true)
        PostEffectHelper.OverrideColorAdjust(view, {"0.5", "#f00", "", "", "12"})
        view:AddComponent(typeof(PostEffectHelper)):OpenDepthOfField(true, 2, 6, 1))");
    EXPECT_FALSE(bloom->active);
    EXPECT_EQ(colors->postExposure.GetValue(), 0.5f);
    EXPECT_EQ(colors->colorFilter.GetValue(), Color::red);
    EXPECT_FALSE(colors->saturation.overrideState);
    EXPECT_EQ(colors->contrast.GetValue(), 12);
    EXPECT_EQ(blur->gaussianEnd.GetValue(), 6);
    // A nil in place of the list takes the overrides back.
    Run("PostEffectHelper.OverrideColorAdjust(view, nil) PostEffectHelper.SetColorAdjustActive(view, false)");
    EXPECT_FALSE(colors->contrast.overrideState);
    EXPECT_FALSE(colors->active);
}

} // namespace
