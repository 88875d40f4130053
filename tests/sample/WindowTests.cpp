/*
 * Drives the sample's windows by taps, as a player would, and checks what they show, where they
 * lie, how the guide leads through them, what they leave behind and whether they need memory.
 * Waits go through `Until` for things that take an unknown time and through `Frames` for slides
 * and timers. The tests share `OpenBoth` for the hero's window and the wardrobe, and `BoxOf` to
 * bring figures and controls into the same pixels. Taps on the same button open and close a
 * window, so the order of the taps decides what is open.
 */
#include "sample/Play.h"

#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/text/Text.h"
#include "support/GameServer.h"
#include "support/pictures/Allocations.h"
#include "ui/effects/GuideMask.h"
#include "world/cameras/CameraFollow.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// Both of these give null when the window isn't open, which the tests use to see that it has gone.
SceneObject* FindCopy() { return SceneObject::Find("GameRoot/UILayer/Hero/Window/Figure/Copy"); }
SceneObject* FindPiece() { return SceneObject::Find("GameRoot/UILayer/Wardrobe/Stage/redcoat(Clone)"); }

// The hero in his window, and the wardrobe.
void OpenBoth(Play& play) {
    play.Enter("Li");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Li"); }));
    play.Tap("Hud/Window/Player");
    play.Tap("Hud/Window/Buttons/clothes");
    ASSERT_TRUE(play.Until([] { return FindCopy() && FindPiece(); }));
}

} // namespace

TEST(Sample, TheHeroIsSeenAndDressedInWindows) {
    const GameServer server;
    Play play("", server.Address());
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    // Taken before a window opens, so that any shader logged later makes the lists differ at the
    // end.
    const std::vector<std::string> shaders = play.Log("[Shader]");
    OpenBoth(play);
    play.Frames(10); // it slides in
    play.Tap("Wardrobe/Window/Wear");
    // The figure in the field and its copy in the window have to agree. The same tap puts the coat
    // on and takes it off.
    const auto wears = [] { return SceneObject::Find("Li/redcoat(Clone)") && FindCopy()->transform->Find("redcoat(Clone)"); };
    EXPECT_TRUE(wears());

    // Half below the wardrobe, whose preview stands still for the picture.
    RectTransform& window = *Play::At("Hero/Window").GetComponent<RectTransform>();
    const Vector2 place = window.GetAnchoredPosition();
    window.SetAnchoredPosition({700, -60});
    // Stops the turning of the piece and gives it a fixed angle; otherwise the picture would
    // depend on the frame it is taken in.
    Play::Run("local piece = Engine.SceneObject.Find('GameRoot/UILayer/Wardrobe/Stage/redcoat(Clone)').transform "
              "piece:DOKill() piece.localRotation = Quaternion.Euler(0, 30, 0)");
    play.Picture("wardrobe");
    // Must be undone before the drag, which starts from the middle of the window.
    window.SetAnchoredPosition(place);
    play.Tap("Wardrobe/Window/Wear");
    play.Frames(1);
    EXPECT_FALSE(wears());
    play.Tap("Hud/Window/Buttons/clothes");

    const float yaw = FindCopy()->transform->GetLocalEulerAngles().y;
    const Vector2 middle = Play::OnScreen("Hero/Window");
    // One step a frame, so that the window sees a finger that comes down, goes 80 pixels to the
    // right and lifts, and not just its last state.
    for (const auto& [phase, way] :
         {std::pair{TouchPhase::Began, 0.0f}, {TouchPhase::Moved, 40}, {TouchPhase::Moved, 80}, {TouchPhase::Ended, 80}}) {
        Input::Touch(0, phase, middle + Vector2{way, 0});
        play.Frames(1);
    }
    EXPECT_LT(FindCopy()->transform->GetLocalEulerAngles().y, yaw - 15);
    play.Picture("window");
    play.Tap("Hud/Window/Player");
    play.Frames(1);
    EXPECT_FALSE(FindCopy());
    EXPECT_EQ(play.Log("[Shader]"), shaders) << "each of them stops the game: they belong into `sample/assets/warmup`";
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// As they lie on the screen, flat.
static Bounds BoxOf(const std::vector<Vector3>& points, Camera& camera) {
    const auto flat = [&](const Vector3& point) {
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        return Vector3{pixel.x, pixel.y, 0};
    };
    Bounds box = {flat(points[0]), {}};
    for (const Vector3& point : points) box.Encapsulate(flat(point));
    return box;
}

// Controls are seen by the UI's camera and the hero by the main one. Once in pixels, the two can
// be compared.
static Bounds BoxOf(SceneObject& part) {
    const auto corners = part.GetComponent<RectTransform>()->GetWorldCorners();
    return BoxOf({corners.begin(), corners.end()}, *SceneObject::Find("GameRoot/UICamera")->GetComponent<Camera>());
}

TEST(Sample, WindowsStandClearOfButtonsOfTheHeroAndOfEachOther) {
    Play play;
    Screen::SetResolution(320, 180);
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    play.Enter("Li");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Li/1201001(Clone)"); }));
    play.Frames(30);
    Camera& camera = *Camera::Main();

    struct Shape {
        int width, height, sides, top; // how far the notch and round corners reach in
    };
    // A value left out is 0, so each notched screen is followed by a plain one of the same size.
    for (const auto& [width, height, sides, top] :
         {Shape{1280, 720, 60}, {1280, 720}, {2400, 1080, 110}, {2400, 1080}, {720, 1280, 0, 64}, {720, 1280}}) {
        SCOPED_TRACE(Format("{0} x {1}, notch {2}, {3}", width, height, sides, top));
        // Double braces stand for single ones in `Format`. For 1280 x 720 with 60 at the sides the
        // answer reads 60_0_1160_720_1280_720, and for 720 x 1280 with 64 at the top
        // 0_0_720_1216_720_1280.
        Settings::Override(Format(R"(sdk={{"com.kestrom.android.DeviceTool": {{"getNotchScreenInfo": "{0}_0_{1}_{2}_{3}_{4}"}}}})", sides,
                                  width - 2 * sides, height - top, width, height));
        Screen::SetResolution(width, height);
        play.Frames(2);
        camera.SetEnabled(false); // nobody looks at the pictures
        // At 30 frames a second, 35 are sure to contain one question.
        play.Frames(35);          // the phone is asked once a second

        std::vector<Vector3> joints;
        for (const Transform* joint : SceneObject::Find("Li")->GetComponentsInChildren<Transform>()) joints.push_back(joint->GetPosition());
        // From here on the map holds what a window may not cover. The joints make one box around
        // the whole hero.
        std::map<std::string, Bounds> taken = {{"the hero", BoxOf(joints, camera)}};
        for (UI::Selectable* control : Play::At("Hud/Window").GetComponentsInChildren<UI::Selectable>())
            taken[control->GetName()] = BoxOf(*control->sceneObject);
        taken["the stick"] = BoxOf(Play::At("Hud/Window/Stick"));
        // Controls are kept by name, so two of the same name would be one entry. The count notices
        // that, as well as a button that is missing.
        EXPECT_EQ(taken.size(), 12u);

        // Checks a window against what is taken and then adds it, so windows that are opened later
        // have to keep clear of it as well.
        const auto expectClear = [&](const std::string& window) {
            ASSERT_TRUE(play.Until([&] { return Play::At(window).IsActiveInHierarchy(); })) << window;
            play.Frames(20); // it slides in
            const Bounds box = BoxOf(Play::At(window));
            for (const auto& [name, other] : taken) EXPECT_FALSE(box.Intersects(other)) << window << " covers " << name;
            // On the first screen x must lie between 60 and 1220 and y between 0 and 720. With y
            // counted from below, a notch at the top lowers the upper limit.
            const Vector3 least = box.GetMin(), most = box.GetMax();
            EXPECT_TRUE(least.x > sides && least.y > 0 && most.x < width - sides && most.y < height - top)
                << window << " leaves the screen";
            taken[window] = box;
        };
        play.Tap("Hud/Window/Player");
        expectClear("Hero/Window");
        for (const auto& [button, window] :
             {std::pair{"settings", "Settings/Window"}, {"clothes", "Wardrobe/Window"}, {"bag", "Bag/Window"}}) {
            play.Tap(std::string("Hud/Window/Buttons/") + button);
            expectClear(window);
            // The bag stays in the map, because the thing looked at next opens beside it. The
            // comparison is with a `std::string` so that it compares the text and not the
            // pointers.
            if (window != std::string("Bag/Window")) taken.erase(window); // the next one takes its place
        }
        Play::Run("require 'game.bag'.Look(1)");
        expectClear("Bag/Thing");
        play.Tap("Hud/Window/Player");
        play.Tap("Hud/Window/Buttons/bag");

        // The panel may cover these, but no other control.
        for (const char* part : {"Say", "Faces", "Send"}) taken.erase(part); // the chat's own
        EXPECT_FALSE(Play::At("Hud/Window/Chat/Panel").IsActiveInHierarchy());
        play.Tap("Hud/Window/Chat/Say");
        expectClear("Hud/Window/Chat/Panel");
        // Two taps open the hero's window and close it again, which takes the player away from the
        // chat and leaves the next screen the same start.
        play.Tap("Hud/Window/Player");
        play.Tap("Hud/Window/Player");
        play.Frames(20);
        EXPECT_FALSE(Play::At("Hud/Window/Chat/Panel").IsActiveInHierarchy()) << "nobody writes any more";
        camera.SetEnabled(true);
    }

    // What others say stays clear of a rider, too, and not for long.
    Screen::SetResolution(1280, 720);
    // Calls the handler directly, as if the server had sent the line. At 5 times 23 characters the
    // text is long, so it takes up much room.
    Play::Run(R"(local me = require('game.hero').GetFigure() me:Ride(true) me:Face(me.transform.position + Vector3.left)
                 require('game.net').on.say:Fire {name = 'Ada', text = ('Who has seen my goose? '):rep(5)})");
    play.Frames(2);
    camera.SetEnabled(false);
    play.Frames(40);
    const SceneObject& lines = Play::At("Hud/Window/Chat/Lines");
    EXPECT_TRUE(lines.IsActiveInHierarchy());
    const Bounds box = BoxOf(Play::At("Hud/Window/Chat/Lines"));
    // One joint at a time: a single box around a rider would also hold the empty corners beside
    // him.
    for (const Transform* joint : SceneObject::Find("Li")->GetComponentsInChildren<Transform>())
        EXPECT_FALSE(box.Intersects(BoxOf({joint->GetPosition()}, camera))) << joint->GetName();
    play.Frames(300);
    EXPECT_FALSE(lines.IsActiveInHierarchy());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, AGuideShowsBeginnersWhatThereIsToDo) {
    Play play;
    Screen::SetResolution(320, 180); // which is quicker
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    play.Enter("Li");
    play.Tap("Hud/Window/Leave");
    // The key is deleted between two entries, so that the second one counts as a beginner's.
    Play::Run("Engine.PlayerPrefs.DeleteKey 'guided'");
    ASSERT_TRUE(play.Until([] { return Play::At("Login/Window").IsActiveInHierarchy(); }));
    play.Frames(10);
    play.Tap("Login/Window/Enter");

    // A tap into the hole reaches what it shows.
    const auto isShown = [] { return SceneObject::Find("GameRoot/UILayer/Guide(Clone)") != nullptr; };
    // Uses EXPECT throughout, because an ASSERT can't stand in a function that returns a value.
    const auto findHole = [&]() -> Vector2 {
        EXPECT_TRUE(play.Until(isShown));
        const Material& mask = *Client::GuideMask::Instance->ma;
        float radius = 2;
        play.Frames(60);
        EXPECT_TRUE(play.Until([&] { return std::exchange(radius, mask.GetFloat("_Radius")) == radius; }));
        // The middle between two edges, given as parts of the screen: 0.2 and 0.3 on a width of
        // 320 give 0.25 * 320 = 80. The size is read at each call, so this stays right after the
        // phone is turned.
        return {(mask.GetFloat("_Center_X") + mask.GetFloat("_Center_XR")) / 2 * static_cast<float>(Screen::GetWidth()),
                (mask.GetFloat("_Center_Y") + mask.GetFloat("_Center_YR")) / 2 * static_cast<float>(Screen::GetHeight())};
    };

    play.Frames(150);
    EXPECT_FALSE(isShown()) << "he looks round first";
    EXPECT_LT(Maths::Distance(findHole(), Play::OnScreen("Hud/Window/Stick")), 5);
    Screen::SetResolution(180, 320); // the phone is turned
    play.Frames(10);
    // The same step must still be shown, with its hole moved to where the stick now is.
    const Vector2 hole = findHole();
    EXPECT_LT(Maths::Distance(hole, Play::OnScreen("Hud/Window/Stick")), 5);
    play.Tap(hole);
    play.Frames(2);
    EXPECT_FALSE(isShown()) << "one at a time";
    // This tap goes through the hole to the button under it, and that the wardrobe opens proves
    // it.
    play.Tap(findHole());
    EXPECT_TRUE(Play::At("Wardrobe/Window").IsActiveInHierarchy());
    play.Frames(300);
    EXPECT_FALSE(isShown()) << "he dresses";
    play.Tap("Hud/Window/Buttons/clothes");
    play.Frames(1);
    play.Tap(findHole());
    Animator& man = *SceneObject::Find("Main/Models/Straw man")->GetComponent<Animator>();
    EXPECT_TRUE(play.Until([&] { return man.GetCurrentAnimatorStateInfo(0).IsName("sway"); }));
    Play::Run("require('game.hero').GetFigure():Place(0.6, -3)");
    EXPECT_TRUE(play.Until(isShown));
    auto& follow = *FindObjectOfType<Client::CameraFollow>();
    const Vector2 angle = follow.GetAngle();
    // Half a turn puts the well behind the camera. A point there can still be projected onto the
    // screen, so a guide that didn't look at depth would show a hole in the wrong place.
    follow.ChangeAngle({angle.x, angle.y + 180});
    play.Frames(30);
    EXPECT_FALSE(isShown()) << "the well is behind him";
    follow.ChangeAngle(angle);
    play.Tap(findHole());
    EXPECT_TRUE(play.Until([] { return SceneObject::Find("Main/Models/Well/Wish(Clone)"); }));
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, WhateverEndsTheHerosWindowsLeavesNothing) {
    // Held by a pointer, so that it can be stopped in the middle of the test.
    auto server = std::make_unique<GameServer>();
    Play play("", server->Address());
    Screen::SetResolution(320, 180);
    for (const char* finish : {"Engine.SceneManagement.SceneManager.LoadScene 'Field_Main'", "GameRoot.Instance:Restart()"}) {
        SCOPED_TRACE(finish);
        ASSERT_TRUE(play.Until(&Play::IsFieldThere));
        OpenBoth(play);
        const auto line = Play::At("Hud/Window/Player/Line").GetComponent<UI::Text>();
        // Ends the server while both windows are open, so that they are torn down while the game
        // tries to connect. In the second round it is already gone and this does nothing.
        server = nullptr;
        ASSERT_TRUE(play.Until([&] { return line->GetText() == "正在连接…"; }));
        // Weak, so that holding them doesn't keep the objects alive, and taken before the end,
        // since afterwards there would be nothing to find.
        const WeakRef<SceneObject> copy = FindCopy(), piece = FindPiece();
        Play::Run(finish);
        play.Frames(5);
        EXPECT_FALSE(copy);
        EXPECT_FALSE(piece);
        std::vector<std::string> errors = play.Errors();
        // Without a server this error is expected; any other still fails the test.
        std::erase(errors, "[NetClient]Connect failed: Connection refused");
        EXPECT_EQ(errors, std::vector<std::string>());
        Play::Run("GameRoot.Instance:Restart()");
        play.Frames(5);
    }
}

TEST(Sample, SteadyFramesWithOpenWindowsNeedNoNewMemory) {
    Play play;
    Screen::SetResolution(320, 180);
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    OpenBoth(play);
    Play::HoldStill();
    // Three seconds for the windows to slide in and for what is made once to be made.
    play.Frames(90);
    size_t least = SIZE_MAX; // once a second the device is asked for the screen's safe area
    // The 50 frames hold at most two of those questions, so at least three spans are free of them.
    // Memory taken in each frame would show in all five, and the least would not be 0.
    for (int span = 0; span < 5; ++span) {
        const size_t before = CountAllocations();
        play.Frames(10);
        least = std::min(least, CountAllocations() - before);
    }
    EXPECT_EQ(least, 0u);
}
