#include "support/pictures/UiTest.h"

#include "engine/graphics/Texture2D.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "ui/layout/ResolutionAdapters.h"
#include "ui/layout/SafeAreaAdpater.h"

using namespace Engine;
using namespace Client;

namespace {

struct FitTest : UiTest {
    FitTest() { Time::captureFramerate = 4; }
    ~FitTest() override {
        Time::captureFramerate = 0;
        Settings::Override("sdk={}");
    }

    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    static void SetNotch(const std::string& text) {
        Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"getNotchScreenInfo": ")" + text + R"("}})");
    }
};

TEST_F(FitTest, AllOfTheReferenceScreenFitsOnEveryScreen) {
    Canvas& canvas = MakeCanvas();
    auto& scaler = *canvas.sceneObject->AddComponent<UI::CanvasScaler>();
    canvas.sceneObject->AddComponent<ResolutionAdapter>();
    scaler.referenceResolution = {100, 50};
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
    void OnCreate() override { OnFrame(); }
    void OnFrame() override { widths.push_back(strip->GetRect().width); }
};
ENGINE_DESCRIBE(Measure) { type.Field("strip", &Measure::strip); }

TEST_F(FitTest, ScreensHaveTheirSizeBeforeAnybodyMeasuresThem) {
    const auto widths = [] { return std::exchange(Measure::widths, {}); };
    UseScreen(400, 100);
    const Ref<SceneObject> game = SceneObject::Make("Game");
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
    EXPECT_EQ(widths(), std::vector<float>{160});
    const Ref<SceneObject> copy = Instantiate(game);
    EXPECT_EQ(widths(), std::vector<float>{160});
    DestroyNow(copy.Get());

    Frame::Run();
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
    for (const bool isSeenAlone : {false, true}) {
        const Ref<SceneObject> window = Instantiate(source);
        auto& rectangle = static_cast<RectTransform&>(*window->transform);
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
    EXPECT_EQ(panel.GetLocalScale().x, 2) << "the height counts";
    EXPECT_EQ(panel.GetPosition(), (Vector3{200, 200, 0}));
    image.SetTexture(texture.Get());
    Frame::Run();
    EXPECT_EQ(image.transform->GetLocalScale().x, 4);
    EXPECT_EQ(image.GetRectTransform()->GetRect().GetSize(), Vector2(200, 100));

    const auto scales = [&] {
        UseScreen(400, 399);
        Frame::Run();
        UseScreen(400, 400);
        Frame::Run();
        return Vector2(image.transform->GetLocalScale().x, panel.GetLocalScale().x);
    };
    imageFit.isMatch = panelFit.isMatch = true;
    EXPECT_EQ(scales(), Vector2(2, 0.5f));
    panelFit.isLimitScale = true;
    imageFit.customSize = {800, 800};
    EXPECT_EQ(scales(), Vector2(1, 1)) << "neither may shrink";
    imageFit.is_limit_scale = true;
    EXPECT_EQ(scales(), Vector2(0.5f, 1));
}

TEST_F(FitTest, PanelsStayClearOfTheNotch) {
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
    EXPECT_EQ(SafeAreaAdpater::GetRefSafeArea(), (Rect{49, 0, 1235, 750}));
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(49, 0));
    EXPECT_EQ(panel.GetOffsetMax(), Vector2(-50, 0));

    RectTransform& later = MakeRect(canvas, {0, 0, 10, 10});
    SafeAreaAdpater::Bind(*later.sceneObject)->SetSafeAreaChangeCallBack(+[] { ++calls; });
    EXPECT_EQ(later.GetOffsetMin(), Vector2(49, 0)) << "at once";
    EXPECT_EQ(calls, 2);
    RectTransform& hidden = MakeRect(canvas, {0, 0, 10, 10});
    hidden.sceneObject->SetActive(false);
    SafeAreaAdpater::Bind(*hidden.sceneObject)->SetSafeAreaChangeCallBack(+[] { ++calls; });
    hidden.sceneObject->SetActive(true);
    EXPECT_EQ(calls, 3);

    SetNotch("0_88_1080_2204_1080_2380");
    RunFrames(6);
    EXPECT_EQ(calls, 6);
    EXPECT_EQ(SafeAreaAdpater::GetRefSafeArea(), (Rect{0, 27, 1334, 694}));
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(0, 22)) << "of 605";

    SetNotch("88_0_2204_1080_2380_1080");
    scaler.matchWidthOrHeight = 1;
    RectTransform& told = MakeRect(canvas, {0, 0, 10, 10});
    told.sceneObject->SetActive(false);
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

TEST_F(FitTest, PanelsStayClearOfTheNotchWhenThePhoneIsTurned) {
    Canvas& canvas = MakeCanvas();
    RectTransform& panel = MakeRect(canvas, {0, 0, 10, 10});
    SafeAreaAdpater::Bind(*panel.sceneObject);
    const auto turn = [](int width, int height, const char* notch) {
        UseScreen(width, height);
        SetNotch(notch);
        Frame::Run();
    };
    turn(2380, 1080, "88_0_2204_1080_2380_1080");
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(88, 0));
    turn(1080, 2380, "0_88_1080_2204_1080_2380");
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(0, 88)) << "in the same frame";
    Time::timeScale = 0;
    turn(2380, 1080, "88_0_2204_1080_2380_1080");
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(0, 88)) << "a paused game does not ask";
    Time::timeScale = 1;
    Frame::Run();
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(88, 0));
}

} // namespace
