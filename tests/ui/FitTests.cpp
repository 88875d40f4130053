#include "support/pictures/UiTest.h"

#include "engine/graphics/Texture2D.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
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
    canvas.sceneObject->AddComponent<UI::CanvasScaler>();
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
    EXPECT_EQ(panel.GetOffsetMin(), Vector2(0, 27));
}

} // namespace
