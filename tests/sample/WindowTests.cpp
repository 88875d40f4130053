#include "sample/Play.h"

#include "engine/graphics/Material.h"
#include "engine/input/Input.h"
#include "engine/platform/Screen.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/text/Text.h"
#include "support/GameServer.h"
#include "support/pictures/Allocations.h"
#include "ui/effects/GuideMask.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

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
    const std::vector<std::string> shaders = play.Log("[Shader]");
    OpenBoth(play);
    play.Frames(10); // it slides in
    play.Tap("Wardrobe/Window/Wear");
    const auto wears = [] { return SceneObject::Find("Li/redcoat(Clone)") && FindCopy()->transform->Find("redcoat(Clone)"); };
    EXPECT_TRUE(wears());

    // Half below the wardrobe, whose preview stands still for the picture.
    RectTransform& window = *Play::At("Hero/Window").GetComponent<RectTransform>();
    const Vector2 place = window.GetAnchoredPosition();
    window.SetAnchoredPosition({590, -60});
    Play::Run("local piece = Engine.SceneObject.Find('GameRoot/UILayer/Wardrobe/Stage/redcoat(Clone)').transform "
              "piece:DOKill() piece.localRotation = Quaternion.Euler(0, 30, 0)");
    play.Picture("wardrobe");
    window.SetAnchoredPosition(place);
    play.Tap("Wardrobe/Window/Wear");
    play.Frames(1);
    EXPECT_FALSE(wears());
    play.Tap("Hud/Window/Buttons/clothes");

    const float yaw = FindCopy()->transform->GetLocalEulerAngles().y;
    const Vector2 middle = Play::OnScreen("Hero/Window");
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

TEST(Sample, AGuideShowsBeginnersTheWardrobe) {
    Play play;
    Screen::SetResolution(320, 180); // which is quicker
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    play.Enter("Li");
    EXPECT_FALSE(SceneObject::Find("GameRoot/UILayer/Guide"));
    play.Tap("Hud/Window/Leave");
    Play::Run("Engine.PlayerPrefs.DeleteKey 'guided'");
    ASSERT_TRUE(play.Until([] { return Play::At("Login/Window").IsActiveInHierarchy(); }));
    play.Frames(10);
    play.Tap("Login/Window/Enter");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("GameRoot/UILayer/Guide"); }));
    float before = 0, radius = 1;
    ASSERT_TRUE(play.Until([&] {
        before = std::exchange(radius, Client::GuideMask::Instance->ma->GetFloat("_Radius"));
        return radius < 1 && radius == before;
    }));
    Screen::SetResolution(1280, 720);
    play.Picture("guide");
    play.Tap("Hud/Window/Buttons/clothes");
    play.Frames(1);
    EXPECT_FALSE(SceneObject::Find("GameRoot/UILayer/Guide"));
    EXPECT_TRUE(Play::At("Wardrobe/Window").IsActiveInHierarchy());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, WhateverEndsTheHerosWindowsLeavesNothing) {
    auto server = std::make_unique<GameServer>();
    Play play("", server->Address());
    Screen::SetResolution(320, 180);
    for (const char* finish : {"Engine.SceneManagement.SceneManager.LoadScene 'Field_Main'", "GameRoot.Instance:Restart()"}) {
        SCOPED_TRACE(finish);
        ASSERT_TRUE(play.Until(&Play::IsFieldThere));
        OpenBoth(play);
        const auto line = Play::At("Hud/Window/Player/Line").GetComponent<UI::Text>();
        server = nullptr;
        ASSERT_TRUE(play.Until([&] { return line->GetText() == "正在连接…"; }));
        const WeakRef<SceneObject> copy = FindCopy(), piece = FindPiece();
        Play::Run(finish);
        play.Frames(5);
        EXPECT_FALSE(copy);
        EXPECT_FALSE(piece);
        std::vector<std::string> errors = play.Errors();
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
    play.Frames(90);
    size_t least = SIZE_MAX; // once a second the device is asked for the screen's safe area
    for (int span = 0; span < 5; ++span) {
        const size_t before = CountAllocations();
        play.Frames(10);
        least = std::min(least, CountAllocations() - before);
    }
    EXPECT_EQ(least, 0u);
}
