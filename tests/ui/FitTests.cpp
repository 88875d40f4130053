/*
 * Checks how canvases, pictures and panels adapt to the size of the screen and to its notch. The
 * tests set a screen and a faked answer about the notch, run frames, and compare sizes and offsets
 * with numbers worked out by hand. Two small behaviours, Measure and Surveyor, read sizes from
 * inside the frame, so that a value which is put right too late shows up. Screen, time scale and
 * settings are shared by the whole process, which is why the fixture and the tests put some of
 * them back.
 */
#include "support/pictures/UiTest.h"

#include "engine/graphics/Texture2D.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "ui/layout/ResolutionAdapters.h"
#include "ui/layout/SafeAreaAdpater.h"

using namespace Engine;
using namespace Client;

namespace {

struct FitTest : UiTest {
    // Each frame counts as a quarter of a second, so that a test can tell by counting frames when
    // a check that is made once a second is due.
    FitTest() { Time::captureFramerate = 4; }
    ~FitTest() override {
        Time::captureFramerate = 0;
        Settings::Override("sdk={}");
    }

    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    // The text holds six numbers: x, y, width and height of the free area, then width and height
    // of the screen they refer to. In 88_0_2204_1080_2380_1080 the area ends at 88 + 2204 = 2292,
    // which leaves 88 pixels on the right as well.
    static void SetNotch(const std::string& text) {
        Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"getNotchScreenInfo": ")" + text + R"("}})");
    }
};

TEST_F(FitTest, AllOfTheReferenceScreenFitsOnEveryScreen) {
    Canvas& canvas = MakeCanvas();
    auto& scaler = *canvas.sceneObject->AddComponent<UI::CanvasScaler>();
    canvas.sceneObject->AddComponent<ResolutionAdapter>();
    scaler.referenceResolution = {100, 50};
    // The smaller of the two ratios wins. For 400 x 100 these are 400 / 100 = 4 and 100 / 50 = 2,
    // so the factor is 2; for 400 x 400 they are 4 and 8, so it is 4.
    for (const auto& [width, height, factor] : {std::tuple(400, 100, 2), {100, 400, 1}, {400, 400, 4}}) {
        UseScreen(width, height);
        Frame::Run();
        EXPECT_EQ(canvas.GetScaleFactor(), factor) << width << " x " << height;
    }
}

// Tells how wide a strip is, from the moment it wakes.
struct Measure : Behaviour {
    ENGINE_TYPE(Measure, Behaviour)

public:
    static inline std::vector<float> widths;
    Ref<RectTransform> strip;

private:
    // Takes a reading on waking too, so that a canvas which gets its size only in a later step is
    // caught with the wrong width.
    void OnCreate() override { OnFrame(); }
    void OnFrame() override { widths.push_back(strip->GetRect().width); }
};
ENGINE_DESCRIBE(Measure) { type.Field("strip", &Measure::strip); }

TEST_F(FitTest, ScreensHaveTheirSizeBeforeAnybodyMeasuresThem) {
    // Hands over the readings and empties the list, so that each check sees just what came since
    // the last one.
    const auto widths = [] { return std::exchange(Measure::widths, {}); };
    UseScreen(400, 100);
    const Ref<SceneObject> game = SceneObject::Make("Game");
    // Keeps everything asleep until the strip is assigned, as Measure reads through it as soon as
    // it wakes.
    game->SetActive(false);
    auto& measure = *game->AddComponent<Measure>(); // wakes first
    Canvas& canvas = *SceneObject::Make("Canvas", game->transform)->AddComponent<Canvas>();
    canvas.sceneObject->AddComponent<UI::CanvasScaler>()->referenceResolution = {100, 50};
    canvas.sceneObject->AddComponent<ResolutionAdapter>();
    RectTransform& strip = MakeRect(canvas, {0, 0, 10, 10});
    strip.SetAnchorMax({1, 0});
    strip.SetSizeDelta({-40, 10});
    measure.strip = &strip;
    game->SetActive(true);
    // The factor is 2, so the canvas is 400 / 2 = 200 wide. The strip is anchored to both sides
    // and 40 narrower, which gives 160. A single reading means that no frame was needed.
    EXPECT_EQ(widths(), std::vector<float>{160});
    const Ref<SceneObject> copy = Instantiate(game);
    EXPECT_EQ(widths(), std::vector<float>{160});
    DestroyNow(copy.Get());

    Frame::Run();
    // Throws away the reading at the old size. At 600 x 100 the factor stays 2, the canvas is 300
    // wide and the strip 260.
    widths();
    UseScreen(600, 100);
    Frame::Run();
    EXPECT_EQ(widths(), std::vector<float>{260});
}

// Windows are often made first, and then put into their layer.
TEST_F(FitTest, AWindowHasItsOwnSizeAgainBelowAnotherCanvas) {
    UseScreen(400, 100);
    Canvas& layer = MakeCanvas();
    const Ref<SceneObject> source = New<SceneObject>("Window");
    source->AddComponent<Canvas>();
    source->AddComponent<UI::CanvasScaler>()->referenceResolution = {100, 50};
    auto& authored = static_cast<RectTransform&>(*source->transform);
    authored.SetSizeDelta({30, 20});
    authored.SetAnchoredPosition({5, 6});
    // The window moves once before any frame has run and once after one, since both orders have to
    // give back the authored values.
    for (const bool isSeenAlone : {false, true}) {
        const Ref<SceneObject> window = Instantiate(source);
        auto& rectangle = static_cast<RectTransform&>(*window->transform);
        // While it stands alone the scaler rules its size: the width gives the factor 400 / 100 =
        // 4, so the screen is 100 x 25 units.
        EXPECT_EQ(rectangle.GetRect().GetSize(), Vector2(100, 25));
        if (isSeenAlone) Frame::Run();
        rectangle.SetLocalRotation(Quaternion::Euler({0, 0, 90})); // somebody's own wish
        rectangle.SetParent(layer.transform, false);
        EXPECT_EQ(rectangle.GetRect().GetSize(), Vector2(30, 20));
        EXPECT_EQ(rectangle.GetAnchoredPosition(), Vector2(5, 6));
        EXPECT_EQ(rectangle.GetLocalScale(), Vector3::one);
        EXPECT_EQ(rectangle.GetLocalRotation(), Quaternion::Euler({0, 0, 90}));
    }
}

TEST_F(FitTest, PicturesAndPanelsCoverTheirParents) {
    UseScreen(400, 400);
    Canvas& canvas = MakeCanvas();
    const Ref<Texture2D> texture = New<Texture2D>(200, 100);
    auto& image = Make<UI::RawImage>(MakeRect(canvas, {0, 0, 10, 10}), {0, 0, 10, 10});
    auto& imageFit = *image.transform->GetParent()->sceneObject->AddComponent<ResolutionImageAdapter>();
    auto& panel = MakeRect(MakeRect(canvas, {0, 0, 10, 10}), {0, 0, 800, 200});
    auto& panelFit = *panel.GetParent()->sceneObject->AddComponent<ResolutionRectAdapter>();
    panelFit.targetRectTrans = &panel;
    imageFit.rawimage = &image;
    RunFrames(2);
    EXPECT_EQ(image.transform->GetLocalScale(), Vector3::one) << "there is no picture yet";
    // To cover 400 x 400 the panel of 800 x 200 needs the larger of 400 / 800 = 0.5 and 400 / 200
    // = 2. The picture of 200 x 100 needs 4 below for the same reason.
    EXPECT_EQ(panel.GetLocalScale().x, 2) << "the height counts";
    EXPECT_EQ(panel.GetPosition(), (Vector3{200, 200, 0}));
    image.SetTexture(texture.Get());
    Frame::Run();
    EXPECT_EQ(image.transform->GetLocalScale().x, 4);
    EXPECT_EQ(image.GetRectTransform()->GetRect().GetSize(), Vector2(200, 100));

    // The detour over a height of 399 gives both adapters a change of size to react to, so that
    // new flags are in force when the scales are read.
    const auto scales = [&] {
        UseScreen(400, 399);
        Frame::Run();
        UseScreen(400, 400);
        Frame::Run();
        return Vector2(image.transform->GetLocalScale().x, panel.GetLocalScale().x);
    };
    // Now all of the content has to fit, so the smaller ratio counts: 400 / 200 = 2 for the
    // picture and 400 / 800 = 0.5 for the panel.
    imageFit.isMatch = panelFit.isMatch = true;
    EXPECT_EQ(scales(), Vector2(2, 0.5f));
    panelFit.isLimitScale = true;
    imageFit.customSize = {800, 800};
    EXPECT_EQ(scales(), Vector2(1, 1)) << "neither may shrink";
    // This flag works the other way round from the panel's isLimitScale: it lets the picture go
    // below 1, to 400 / 800 = 0.5, while the panel's flag holds it at 1.
    imageFit.is_limit_scale = true;
    EXPECT_EQ(scales(), Vector2(0.5f, 1));
}

TEST_F(FitTest, PanelsStayClearOfTheNotch) {
    // Static because the callbacks are plain function pointers and cannot capture; it is set to 0
    // by hand in case the test is repeated in one process.
    static int calls;
    calls = 0;
    UseScreen(2380, 1080);
    Canvas& canvas = MakeCanvas();
    auto& scaler = *canvas.sceneObject->AddComponent<UI::CanvasScaler>();
    SetNotch("");
    RectTransform& panel = MakeRect(canvas, {0, 0, 10, 10});
    panel.SetAnchoredPosition({0, 0});
    panel.SetPivot({0, 0});
    SafeAreaAdpater& adapter = *SafeAreaAdpater::Bind(*panel.sceneObject);
    EXPECT_EQ(SafeAreaAdpater::Bind(*panel.sceneObject), &adapter);
    adapter.SetSafeAreaChangeCallBack(+[] { ++calls; });
    Frame::Run();
    EXPECT_EQ(calls, 0);

    SetNotch("88_0_2204_1080_2380_1080");
    RunFrames(2);
    EXPECT_EQ(calls, 0) << "it asks once a second";
    RunFrames(3);
    EXPECT_EQ(calls, 1);
    // Scaled to 1334 units and cut to whole numbers: 88 * 1334 / 2380 = 49 and 2204 * 1334 / 2380
    // = 1235. The right margin is what remains, 1334 - 49 - 1235 = 50.
    EXPECT_EQ(SafeAreaAdpater::GetRefSafeArea(), (Rect{49, 0, 1235, 750}));
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(49, 0));
    EXPECT_EQ(panel.GetOffsetMax(), Vector2(-50, 0));

    RectTransform& later = MakeRect(canvas, {0, 0, 10, 10});
    SafeAreaAdpater::Bind(*later.sceneObject)->SetSafeAreaChangeCallBack(+[] { ++calls; });
    EXPECT_EQ(later.GetOffsetMin(), Vector2(49, 0)) << "at once";
    EXPECT_EQ(calls, 2);
    RectTransform& hidden = MakeRect(canvas, {0, 0, 10, 10});
    hidden.sceneObject->SetActive(false);
    // The callback is set while the object is inactive, and it comes when the object is switched
    // on.
    SafeAreaAdpater::Bind(*hidden.sceneObject)->SetSafeAreaChangeCallBack(+[] { ++calls; });
    hidden.sceneObject->SetActive(true);
    EXPECT_EQ(calls, 3);

    SetNotch("0_88_1080_2204_1080_2380");
    // Only the answer about the notch changes here, not the size of the screen, so the news waits
    // for the next timed check, which scaled time holds back.
    Time::timeScale = 0;
    RunFrames(6);
    EXPECT_EQ(calls, 3) << "not in a pause";
    Time::timeScale = 1;
    RunFrames(6);
    // One more call for each of the three bound panels.
    EXPECT_EQ(calls, 6);
    EXPECT_EQ(SafeAreaAdpater::GetRefSafeArea(), (Rect{0, 27, 1334, 694}));
    // The canvas is 1334 wide and therefore 1080 * 1334 / 2380 = 605 high, which makes the margin
    // 88 * 605 / 2380 = 22. GetRefSafeArea counts in 750 units of height instead and gives 27.
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(0, 22)) << "of 605";

    SetNotch("88_0_2204_1080_2380_1080");
    scaler.matchWidthOrHeight = 1;
    RectTransform& told = MakeRect(canvas, {0, 0, 10, 10});
    told.sceneObject->SetActive(false);
    // With a reference of its own the adapter takes 88 * 1334 / 2380 = 49 whatever the scaler
    // does. The other panel follows the canvas: matched by height it is 2380 * 750 / 1080 = 1653
    // wide, hence 61.
    SafeAreaAdpater::Bind(*told.sceneObject)->referenceResolution = {1334, 750};
    told.sceneObject->SetActive(true);
    RunFrames(6);
    EXPECT_EQ(panel.GetOffsetMin().x, 61) << "of 1653";
    EXPECT_EQ(told.GetOffsetMin().x, 49);
    scaler.referenceResolution = {750, 1334};
    RunFrames(6);
    EXPECT_EQ(panel.GetOffsetMin().x, 108) << "of 2940";
    EXPECT_EQ(told.GetOffsetMin().x, 49);
}

// Measures its panel in each frame, as lists do.
struct Surveyor : Behaviour {
    ENGINE_TYPE(Surveyor, Behaviour)

public:
    static inline Rect seen; // how far the panel stays away from the edges
    // Runs late in the frame and keeps the left and bottom margins, then the whole width and
    // height lost. A free area from 9 to 229 on a screen 238 wide reads as 9 and 18.
    void OnLateFrame() override {
        const auto& panel = static_cast<const RectTransform&>(*transform);
        const Vector2 all = panel.GetParentRect()->GetRect().GetSize(), room = panel.GetRect().GetSize();
        seen = {panel.GetOffsetMin().x, panel.GetOffsetMin().y, all.x - room.x, all.y - room.y};
    }
};
ENGINE_DESCRIBE(Surveyor) {}

TEST_F(FitTest, APhoneThatIsTurnedHasItsMarginsInTheSameFrame) {
    for (const RenderMode mode : {RenderMode::ScreenSpaceOverlay, RenderMode::ScreenSpaceCamera}) {
        SCOPED_TRACE(static_cast<int>(mode));
        Canvas& canvas = MakeCanvas(mode);
        canvas.worldCamera = &MakeCamera({0, 0, -10}, {});
        RectTransform& panel = MakeRect(canvas, {0, 0, 10, 10});
        SafeAreaAdpater::Bind(*panel.sceneObject);
        panel.sceneObject->AddComponent<Surveyor>();
        panel.sceneObject->AddComponent<UI::Image>();
        const auto turn = [](int width, int height, const char* notch) {
            Screen::SetResolution(width, height);
            SetNotch(notch);
            Frame::Run();
            return Surveyor::seen;
        };
        EXPECT_EQ(turn(238, 108, "9_0_220_108_238_108"), Rect(9, 0, 18, 0));
        EXPECT_EQ(turn(108, 238, "0_9_108_220_108_238"), Rect(0, 9, 0, 18));
        // The panel reaches from 9 to 229 in height, so 225 lies on it and 232 beyond its upper
        // edge.
        EXPECT_EQ(ScreenPixel(54, 225).g, 255) << "and it is drawn";
        EXPECT_EQ(ScreenPixel(54, 232).g, 0);
        Time::timeScale = 0;
        EXPECT_EQ(turn(238, 108, "9_0_220_108_238_108"), Rect(9, 0, 18, 0)) << "also in a pause";
        Time::timeScale = 1;

        // Turned by half a circle the screen keeps its size, so the turn counter is what tells
        // that the notch has changed sides.
        ++Screen::turns; // it stands on its head
        EXPECT_EQ(turn(238, 108, "0_0_229_108_238_108"), Rect(0, 0, 9, 0));

        // Without a turn the adapter leaves a moved panel alone; the next turn puts it back
        // between its margins.
        panel.SetAnchoredPosition({-100, 0}); // it slides
        Frame::Run();
        EXPECT_EQ(panel.GetAnchoredPosition(), Vector2(-100, 0));
        EXPECT_EQ(turn(108, 238, "0_9_108_220_108_238"), Rect(0, 9, 0, 18));

        canvas.sceneObject->SetActive(false);
        turn(238, 108, "9_0_220_108_238_108");
        canvas.sceneObject->SetActive(true);
        EXPECT_EQ(panel.GetRect().GetSize(), Vector2(220, 108)) << "before anybody asks";
        DestroyNow(canvas.sceneObject);
    }
}

// As when a script answers the turn by another reference screen.
TEST_F(FitTest, MarginsFollowWhateverChangesTheCanvasLaterInTheFrame) {
    UseScreen(200, 100);
    SetNotch("10_0_180_100_200_100");
    Canvas& canvas = MakeCanvas();
    auto& scaler = *canvas.sceneObject->AddComponent<UI::CanvasScaler>();
    scaler.referenceResolution = {200, 100};
    RectTransform& panel = MakeRect(canvas, {0, 0, 10, 10});
    SafeAreaAdpater::Bind(*panel.sceneObject);
    panel.sceneObject->AddComponent<Surveyor>();
    Frame::Run();
    EXPECT_EQ(Surveyor::seen, Rect(10, 0, 20, 0));
    // Changes the reference in the middle of the frame. The canvas becomes 400 units wide for 200
    // pixels, so the margin of 10 pixels is 20 units and the lost width 40, and the surveyor has
    // to see that in the same frame.
    Frame::At(Phase::Animation, "script", [&] { scaler.referenceResolution = {400, 200}; });
    Frame::Run();
    EXPECT_EQ(Surveyor::seen, Rect(20, 0, 40, 0));
}

} // namespace
