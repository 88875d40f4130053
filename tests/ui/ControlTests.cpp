/*
 * Checks the companions that sit beside a toggle and change other objects, along with the fading
 * of whole windows. Each test builds its controls in code, changes the toggle or taps the screen,
 * and runs frames by hand, so fades are measured in frames, at 50 a second unless a test sets
 * another rate. Where companions need their fields before they start, the toggle is inactive until
 * these are set, and activating it applies its first state. Listeners are plain functions that
 * count in static variables, which are set to zero first.
 */
#include "builder/TextBundles.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/UiTest.h"

#include "engine/content/AssetBundle.h"
#include "engine/platform/Time.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "ui/controls/ControlExtensions.h"
#include "ui/controls/ToggleCompanions.h"

using namespace Kestrom;

namespace {

struct ControlTest : UiTest {};

TEST_F(ControlTest, ThingsFollowTheToggleBesideThem) {
    Canvas& canvas = MakeCanvas();
    auto& toggle = Make<UI::Toggle>(canvas, {0, 0, 20, 20});
    UI::Image& own = *toggle.sceneObject->AddComponent<UI::Image>();
    UI::Image& mark = MakeImage(canvas, {20, 0, 20, 20}, Color::clear);
    SceneObject &page = *MakeRect(canvas, {}).sceneObject, &once = *MakeRect(canvas, {}).sceneObject;
    auto& group = *page.AddComponent<CanvasGroup>();
    auto& button = Make<UI::Button>(canvas, {});
    toggle.SetTargetGraphic(&own);
    toggle.sceneObject->SetActive(false); // while its author works on it

    auto& activator = *toggle.sceneObject->AddComponent<ToggleActivator>();
    activator.actives = {&page};
    activator.activesOnly = {&once};
    activator.transitionMode = TransitionModeEnum::Fade;
    activator.transitionTime = 0.1f; // five frames
    auto& color = *toggle.sceneObject->AddComponent<ToggleColor>();
    color.graphic = &mark;
    color.transitTime = 0.1f;
    toggle.sceneObject->AddComponent<ToggleInteractable>()->deactives = {&button};
    toggle.sceneObject->AddComponent<UIToggleSprite>()->toggledSprite = MakeSprite();
    once.SetActive(false);
    const auto run = [](int frames) {
        while (frames-- > 0) Frame::Run();
    };

    toggle.sceneObject->SetActive(true);
    // The toggle is off, so activating it starts a fade-out. Six frames outlast the five of the
    // fade, after which the page is switched off and not merely transparent.
    run(6);
    EXPECT_FALSE(page.IsActiveSelf() || once.IsActiveSelf() || mark.GetEnabled());
    toggle.SetIsOn(true);
    // Both are switched on within SetIsOn, before a frame has run; only the alpha takes time.
    EXPECT_TRUE(once.IsActiveSelf() && mark.GetEnabled());
    EXPECT_FALSE(button.GetInteractable());
    EXPECT_EQ(own.GetSprite(), MakeSprite());
    // Two frames of 0.02 s are 0.04 s out of 0.1 s, which puts both alphas at 0.4.
    run(2);
    EXPECT_NEAR(group.alpha, 0.4f, 0.01f);
    EXPECT_NEAR(mark.GetColor().a, 0.4f, 0.01f);
    toggle.SetIsOn(false); // the way back takes over
    run(2);
    EXPECT_LT(group.alpha, 0.4f);
    run(4);
    EXPECT_FALSE(page.IsActiveSelf() || mark.GetEnabled());
    // What is in activesOnly is switched on with the toggle but not off again, so once stays. The
    // button, from deactives, can be used again.
    EXPECT_TRUE(once.IsActiveSelf() && button.GetInteractable());
    EXPECT_EQ(own.GetSprite(), nullptr);
}

TEST_F(ControlTest, TabsMayShareAPage) {
    Canvas& canvas = MakeCanvas();
    SceneObject& page = *MakeRect(canvas, {}).sceneObject;
    auto& group = *page.AddComponent<CanvasGroup>();
    std::vector<UI::Toggle*> tabs;
    for (int i = 0; i < 2; ++i) {
        tabs.push_back(&Make<UI::Toggle>(canvas, {}));
        SceneObject& tab = *tabs[i]->sceneObject;
        tab.SetActive(false);
        auto& activator = *tab.AddComponent<ToggleActivator>();
        activator.actives = {&page};
        activator.transitionMode = TransitionModeEnum::Fade;
        tab.SetActive(true);
    }
    const auto run = [](int frames) {
        while (frames-- > 0) Frame::Run();
    };
    run(6);
    EXPECT_FALSE(page.IsActiveSelf());
    tabs[0]->SetIsOn(true);
    run(6);
    EXPECT_EQ(group.alpha, 1);
    tabs[0]->SetIsOn(false);
    run(2);
    tabs[1]->SetIsOn(true); // the page turns back half-way
    // Tab 0 began to fade the page out two frames before tab 1 turned on. The end of that first
    // fade must not switch off the page that tab 1 now shows.
    run(4);
    EXPECT_TRUE(page.IsActiveSelf());
    run(2);
    EXPECT_EQ(group.alpha, 1);
}

TEST_F(ControlTest, APageWithoutTimeToFadeIsSeenAtOnce) {
    SceneObject& page = *MakeRect(MakeCanvas(), {}).sceneObject;
    auto& group = *page.AddComponent<CanvasGroup>();
    for (const bool isWindowOpen : {false, true}) {
        // The parent is the canvas. It is inactive in the first round, so FadeObject has to work
        // on a page that nobody sees. No frame runs before the checks: a time of zero must finish
        // within the call.
        page.transform->GetParent()->sceneObject->SetActive(isWindowOpen);
        FadeObject(group, isWindowOpen, 0);
        EXPECT_EQ(page.IsActiveSelf(), isWindowOpen);
        EXPECT_EQ(group.alpha, isWindowOpen ? 1 : 0);
    }
}

TEST_F(ControlTest, ADoubleTapOnAWindowThatFadesBuysOnce) {
    UseScreen(200, 100);
    Canvas& canvas = MakeCanvas();
    static int bought, missed;
    bought = missed = 0;
    // A plain function pointer takes lambdas without captures only, which is why bought, missed
    // and group are static.
    const auto addButton = [&](const Rect& rect, void (*click)()) {
        UI::Image& image = MakeImage(canvas, rect);
        image.sceneObject->AddComponent<UI::Button>()->onClick.AddListener(click);
        return image.sceneObject;
    };
    // This button fills the screen behind the window. A tap that the fading window lets through
    // would land here and raise missed.
    addButton({0, 0, 200, 100}, [] { ++missed; });
    static CanvasGroup* group;
    group = addButton({50, 20, 100, 60}, [] {
                ++bought;
                FadeObject(*group, false, 0.2f);
            })->AddComponent<CanvasGroup>();
    // The 0.2 s of the fade are 3 frames at 15 a second, 12 at 60 and about 29 at 144.
    for (const int framerate : {15, 60, 144}) {
        Time::captureFramerate = framerate;
        bought = 0;
        // The last tap of the round before has started another fade-out. A time of zero replaces
        // it and brings the window back whole.
        FadeObject(*group, true, 0);
        Frame::Run();
        for (int i = 0; i < 2; ++i) Tap({100, 50});
        EXPECT_EQ(bought, 1) << framerate;
        EXPECT_EQ(missed, 0);
        FadeObject(*group, true, 0.2f); // back again
        // A window on its way back takes taps again before its fade has ended, so bought goes from
        // 1 to 2.
        Tap({100, 50});
        EXPECT_EQ(bought, 2);
    }
    Time::captureFramerate = 50;
}

TEST_F(ControlTest, ScriptsRemoveOnlyTheirOwnListeners) {
    auto& toggle = Make<UI::Toggle>(MakeCanvas(), {0, 0, 20, 20});
    toggle.SetTargetGraphic(toggle.sceneObject->AddComponent<UI::Image>());
    toggle.sceneObject->AddComponent<UIToggleSprite>()->toggledSprite = MakeSprite();
    static int calls;
    calls = 0;
    // The second listener takes the place of the first: one change of the toggle raises calls by
    // 1, not by 2.
    for (int i = 0; i < 2; ++i)
        Client::ToggleExtensions::AddClickListener(
            toggle, +[](bool) { ++calls; });
    toggle.SetIsOn(true);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(toggle.GetImage()->GetSprite(), MakeSprite());
    // An empty event drops the script's listener, so calls stays at 1, while UIToggleSprite still
    // hears the toggle and takes its sprite away below.
    toggle.onValueChanged.Replace(UI::Toggle::ToggleEvent());
    toggle.SetIsOn(false);
    toggle.SetIsOn(true);
    EXPECT_EQ(calls, 1);
    toggle.SetIsOn(false);
    EXPECT_EQ(toggle.GetImage()->GetSprite(), nullptr);
}

// The animator may be ready later than the toggle, which may have changed by then.
TEST_F(ControlTest, AnimatorsFollowTheToggleBesideThem) {
    const TemporaryFolder folder;
    Builder::TextBundles texts;
    texts.Add("figures", "door.controller", R"({ "AnimatorController": { "parameters": [ { "name": "isOpen", "type": "Bool" } ] } })");
    texts.Write("figures", folder / "figures");
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "figures");
    auto& toggle = Make<UI::Toggle>(MakeCanvas(), {0, 0, 20, 20});
    auto& door = *SceneObject::Make("Door")->AddComponent<Animator>();
    door.SetController(bundle->LoadAsset<RuntimeAnimatorController>("door").Get());
    door.sceneObject->SetActive(false);
    toggle.sceneObject->SetActive(false); // while its author works on it
    auto& follower = *toggle.sceneObject->AddComponent<ToggleAnimator>();
    follower.animator = &door;
    follower.stateName = "isOpen";
    toggle.SetIsOn(true);
    toggle.sceneObject->SetActive(true);
    toggle.SetIsOn(false);
    toggle.SetIsOn(true);
    door.sceneObject->SetActive(true);
    // The animator has only just become active and lacks the value; the follower hands it over in
    // the next frame. Later changes arrive within SetIsOn.
    EXPECT_FALSE(door.GetBool("isOpen"));
    Frame::Run();
    EXPECT_TRUE(door.GetBool("isOpen"));
    toggle.SetIsOn(false);
    EXPECT_FALSE(door.GetBool("isOpen")) << "at once";
    bundle->Unload(true);
}

} // namespace
