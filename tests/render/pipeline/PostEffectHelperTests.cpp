/*
 * Checks the helper that game code uses to start waves and to switch or override effects in the
 * profile of a camera's volume. The fixture puts a volume with an empty profile and the helper on
 * one camera, and each test adds the effects it needs. The tests then look at the components'
 * values and active flags, not at pictures. Much of it concerns what the helper must leave alone
 * or put back.
 */
#include "render/pipeline/post/PostEffectHelper.h"

#include "engine/platform/Time.h"
#include "render/pipeline/post/ColorLut.h"
#include "render/pipeline/post/DepthOfField.h"
#include "render/pipeline/post/Distortion.h"
#include "support/pictures/PictureTest.h"

using namespace SrpEngine;

namespace Client {

struct PostEffectHelperTest : PictureTest {
    // The order of these members matters: they are initialised from top to bottom, and the other
    // two are added to the camera's object.
    Camera& camera = MakeCamera({}, {0, 0, 1});
    Volume& volume = *camera.sceneObject->AddComponent<Volume>();
    PostEffectHelper& helper = *camera.sceneObject->AddComponent<PostEffectHelper>();

    PostEffectHelperTest() { volume.profile = New<Rendering::VolumeProfile>(); }
    // The profile's list holds on to the component, so the reference outlives the local Ref.
    template <class T> static T& AddTo(Volume& volume) {
        const Ref<T> component = New<T>();
        volume.profile->components.push_back(component);
        return *component;
    }
};

TEST_F(PostEffectHelperTest, WavesLastAsLongAtAnyFrameRate) {
    auto& waves = AddTo<Distortion>(volume);
    for (const int rate : {15, 60}) {
        Time::captureFramerate = rate;
        helper.StartDistortion(2, 4, 0.5f);
        EXPECT_EQ(waves.waveStrength.GetValue(), 2);
        int frames = 0;
        // The limit of 100 keeps the test from hanging if the waves never stop.
        for (; waves.active && frames < 100; ++frames) {
            Frame::Run();
            // The strength goes evenly from 2 to 4 in half a second. At 15 frames a second the
            // first frame is 0.067 s, a share of 0.133, hence about 2.27.
            const float share = std::min(static_cast<float>(frames + 1) / static_cast<float>(rate) / 0.5f, 1.0f);
            EXPECT_NEAR(waves.waveStrength.GetValue(), 2 + 2 * share, 0.3);
        }
        // Half a second is 7.5 frames at a rate of 15, so the end may be off by about one frame.
        EXPECT_NEAR(static_cast<float>(frames) / static_cast<float>(rate), 0.5, 1.1 / rate);
    }
    // A length of zero still begins active and ends with the next frame.
    helper.StartDistortion(1, 0, 0);
    EXPECT_TRUE(waves.active);
    Frame::Run();
    EXPECT_FALSE(waves.active);
    helper.StartDistortion(1, 1, 100);
    Objects::End(*camera.sceneObject);
    EXPECT_FALSE(waves.active) << "the profile may serve another camera";
}

TEST_F(PostEffectHelperTest, SwitchesWhatTheProfileHas) {
    helper.OpenDepthOfField(true, 1, 2, 1); // which it lacks
    auto& blur = AddTo<DepthOfField>(volume);
    helper.OpenDepthOfField(false, 3, 8, 9);
    EXPECT_FALSE(blur.active);
    EXPECT_TRUE(blur.gaussianStart.overrideState && blur.gaussianEnd.overrideState && blur.gaussianMaxRadius.overrideState);
    // 3 + 8 + 1.5: the radius of 9 is limited to 1.5. The values are written although the effect
    // is switched off.
    EXPECT_EQ(blur.gaussianStart.GetValue() + blur.gaussianEnd.GetValue() + blur.gaussianMaxRadius.GetValue(), 12.5f);
    PostEffectHelper::SetDepthOfFieldActive(camera.sceneObject, true);
    EXPECT_TRUE(blur.active);
    // None of these three finds a bloom: the profile lacks it, there is no object, or the object
    // has no volume. Each call has to pass quietly.
    PostEffectHelper::SetBloomActive(camera.sceneObject, true);
    PostEffectHelper::SetBloomActive(nullptr, true);
    PostEffectHelper::SetBloomActive(SceneObject::Make().Get(), true);
    helper.EnablePostEffect(false);
    EXPECT_FALSE(volume.IsActiveAndEnabled());
}

// Each profile remembers what it held before the first change.
TEST_F(PostEffectHelperTest, OverriddenColorsComeBack) {
    Camera& other = MakeCamera({}, {0, 0, 1});
    auto& otherVolume = *other.sceneObject->AddComponent<Volume>();
    otherVolume.profile = New<Rendering::VolumeProfile>();
    auto &colors = AddTo<ColorAdjustments>(volume), &others = AddTo<ColorAdjustments>(otherVolume);
    colors.colorFilter.Override({4, 2, 1, 1});
    colors.contrast.Override(10);
    others.hueShift.Override(20);
    // Writes all five values in the order of the arguments below, with a dash for one that is not
    // overridden, so that a lost override state is noticed too.
    const auto tell = [](const ColorAdjustments& of) {
        const auto value = [](const auto& parameter) { return parameter.overrideState ? Format("{0}", parameter.GetValue()) : "-"; };
        return value(of.postExposure) + " " + value(of.colorFilter) + " " + value(of.hueShift) + " " + value(of.saturation) + " " +
               value(of.contrast);
    };
    const std::string authored = tell(colors), othersAuthored = tell(others);

    const auto change = [](const Camera& of, std::vector<std::string> args) {
        PostEffectHelper::OverrideColorAdjust(of.sceneObject, args);
    };
    change(camera, {"1.5", "#FF000080", "", "-20", ""});
    // An empty argument takes the override away: the authored contrast of 10 is gone. The alpha of
    // hexadecimal 80 is 128.
    EXPECT_EQ(tell(colors), "1.5 " + Format("{0}", Color(Color32{255, 0, 0, 128})) + " - -20 -");
    change(other, {"", "no color", "30", "", ""});
    EXPECT_EQ(others.colorFilter.GetValue(), Color::clear);
    change(camera, {"", "", "", "", "7"});
    // The valid exposure comes before the bad saturation, so all arguments have to be read before
    // the first is applied.
    EXPECT_THROW(change(camera, {"1", "", "", "much", ""}), FormatError);
    EXPECT_EQ(tell(colors), "- - - - 7") << "a mistake changes nothing";
    colors.active = false;
    // An empty list restores the authored values. The second time there is nothing left to
    // restore, and they must stay.
    for (int i = 0; i < 2; ++i) {
        change(camera, {});
        EXPECT_EQ(tell(colors), authored);
    }
    EXPECT_FALSE(colors.active);
    change(other, {});
    EXPECT_EQ(tell(others), othersAuthored);
}

} // namespace Client
