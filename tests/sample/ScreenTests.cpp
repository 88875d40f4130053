#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/text/Text.h"
#include "support/GameServer.h"
#include "ui/binding/UITables.h"

#include <gtest/gtest.h>

using Client::GameRoot;
using Engine::UI::Text;

static std::string TextOf(const std::string& part) { return Play::At(part).GetComponent<Text>()->GetText(); }

static void PressReturn(Play& play) {
    for (const bool isDown : {true, false}) {
        Engine::Input::Key(Engine::KeyCode::Return, isDown);
        play.Frames(1);
    }
}

TEST(Sample, PlayersSayWhoTheyAreAndTalk) {
    const GameServer server;
    Play play("", server.Address());
    const auto& button = *play.At("Login/Window/Enter").GetComponent<Engine::UI::Selectable>();
    ASSERT_TRUE(play.Until([&] { return button.IsInteractable(); }));
    play.Tap("Login/Window/Enter");
    EXPECT_EQ(TextOf("Login/Window/Trouble"), "请先输入你的名字");
    play.Picture("login");
    play.Tap("Login/Window/Language");
    play.Picture("login-english");

    // The button is off while the channel is busy; the Return key then does no more than the button.
    const auto ready = play.At("Login").GetComponent<Kestrom::UIVariableTable>()->FindVariable("ready");
    ready->SetBoolean(false);
    play.Tap("Login/Window/Name");
    play.Type("Li");
    PressReturn(play);
    play.Frames(10);
    EXPECT_FALSE(play.At("Hud/Window").IsActiveInHierarchy());
    ready->SetBoolean(true);

    play.Enter("小李");
    ASSERT_TRUE(play.Until([] { return TextOf("Hud/Window/Player/Line") == "With the others"; }));
    EXPECT_EQ(TextOf("Hud/Window/Player/Name"), "小李");
    play.Tap("Hud/Window/Chat/Say");
    play.Type("Is <b>anybody</b> here?");
    play.Tap("Hud/Window/Chat/Send");
    const std::string line = "小李: Is <b>anybody</b> here?";
    ASSERT_TRUE(play.Until([&] { return TextOf("Hud/Window/Chat/Lines/Text") == line; }));
    EXPECT_EQ(play.At("Hud/Window/Chat/Say").GetComponent<Engine::UI::InputField>()->GetText(), "");
    play.Tap("Hud/Window/Chat/Say");
    play.Type("大家好！");
    PressReturn(play);
    ASSERT_TRUE(play.Until([&] { return TextOf("Hud/Window/Chat/Lines/Text") == line + "\n小李: 大家好！"; }));
    play.Picture("hud-english");

    play.Tap("Hud/Window/Leave");
    ASSERT_TRUE(play.Until([] { return !Play::At("Hud/Window").IsActiveInHierarchy(); }));
    play.Tap("Login/Window/Language");
    play.Tap("Login/Window/Enter"); // the name is still there
    ASSERT_TRUE(play.Until([] { return TextOf("Hud/Window/Player/Line") == "大家都在"; }));
    play.Picture("hud");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
