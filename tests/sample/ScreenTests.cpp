/*
 * Plays through the sample's screens with a `GameServer` behind them: login, language and chat in
 * the first test, then the long chat list, the bag, the panels, a notch and several screen sizes
 * in the second. Taps and typing go through `Play`, while messages fired at `game.net` from Lua
 * stand for what other players say and do. Results are read from texts and rectangles in the scene
 * or compared as pictures, after the frames that a change needs to show. Both tests end by
 * expecting neither errors nor warnings in the log.
 */
#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/text/Text.h"
#include "script/State.h"
#include "support/GameServer.h"
#include "ui/binding/UITables.h"
#include "ui/chat/EmojiText.h"
#include "ui/lists/ListDelegates.h"

#include <gtest/gtest.h>

using Client::GameRoot;
using Engine::UI::Text;

// Only for parts that carry a `Text`, as the component is used unchecked.
static std::string TextOf(const std::string& part) { return Play::At(part).GetComponent<Text>()->GetText(); }

// The whole message has to match, since the tag that closes the colour must stand right before it:
// "geese" does not find "I ＜3 geese". Only lines that have a cell in the list at the moment are
// searched.
static bool IsSaid(const std::string& words) {
    return std::ranges::any_of(Play::At("Hud/Window/Chat/Lines").GetComponentsInChildren<EmojiTextSpace::EmojiText>(),
                               [&](const auto* line) { return line->GetText().ends_with("</color>: " + words); });
}

// Down and up get a frame each, so that the game sees the key held before it is let go.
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
    // There is no event to wait for when nothing should happen, so ten frames are given for a
    // login that must not come.
    play.Frames(10);
    EXPECT_FALSE(play.At("Hud/Window").IsActiveInHierarchy());
    ready->SetBoolean(true);

    // "Li" was typed into the field above. The name expected below is 小李 alone, so the old text
    // has to be replaced, not added to.
    play.Enter("小李");
    ASSERT_TRUE(play.Until([] { return TextOf("Hud/Window/Player/Line") == "With the others"; }));
    EXPECT_EQ(TextOf("Hud/Window/Player/Name"), "小李");
    play.Tap("Hud/Window/Chat/Say");
    play.Type("I <3 geese");
    play.Tap("Hud/Window/Chat/Send");
    // The typed "<" comes back as the wide "＜", which cannot begin a tag in a line that is itself
    // written with tags.
    ASSERT_TRUE(play.Until([] { return IsSaid("I ＜3 geese"); }));
    EXPECT_EQ(play.At("Hud/Window/Chat/Say").GetComponent<Engine::UI::InputField>()->GetText(), "");
    play.Tap("Hud/Window/Chat/Say");
    play.Type("大家好！");
    PressReturn(play);
    ASSERT_TRUE(play.Until([] { return IsSaid("大家好！"); }));
    // Each of the two looks at the place where the other stands.
    play.AddPerson("bluecoat", "hat", {2.4f, 4.6f}, {3.6f, 5});
    play.AddPerson("redcoat", "wreath", {3.6f, 5}, {2.4f, 4.6f});
    play.Picture("hud-english");

    play.Tap("Hud/Window/Leave");
    ASSERT_TRUE(play.Until([] { return !Play::At("Hud/Window").IsActiveInHierarchy(); }));
    play.Tap("Login/Window/Language");
    play.Tap("Login/Window/Enter"); // the name is still there
    ASSERT_TRUE(play.Until([] { return TextOf("Hud/Window/Player/Line") == "大家都在"; }));
    play.Picture("hud");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, PlayersReadBackAndLookAtThings) {
    const GameServer server;
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(play.Until([&] { return !play.Log("[login]Li").empty() && Engine::SceneObject::Find("Li"); }));
    // The scripts share one Lua state, so globals such as `say` and `hud`, set by one, are there
    // for those that follow.
    const auto run = [](const char* script) { GameRoot::Instance()->GetLuaState()->Run(script, "test"); };
    run(R"(say = require "game.net".on.say
        for i = 1, 2500 do say:Fire {name = "Ada", text = i .. " 我捡到了【戒指】，是谁的？ [smile]"} end)");
    play.Frames(2);
    // The thing in brackets has become a button with its number, 9, the same that `Replace` gives
    // to `tostring` below and that the bag is told to look at later.
    EXPECT_TRUE(IsSaid("2500 我捡到了<color=#8CD0FF><button><9>【戒指】</button></color>，是谁的？ [smile]"));

    // A bracket takes three bytes in UTF-8, so `sub(4)` drops one of them: 59999 remain as they
    // were, and the last with its name becomes "9". A search that ran to the end from each bracket
    // would take far too long.
    run(R"(local open = ("【"):rep(60000) -- takes a moment, not for ever
        assert(require "game.things".Replace(open .. "戒指】", tostring) == open:sub(4) .. "9"))");

    run("hud = require 'game.hud' hud.SetVisible(false) say:Fire {name = 'Bo', text = 'unseen'}");
    play.Frames(2);
    run("hud.SetVisible(true)");
    play.Frames(2);
    EXPECT_TRUE(IsSaid("unseen"));
    play.Frames(10);
    EXPECT_FALSE(play.At("Hud/Window/Chat/Panel").IsActiveInHierarchy()) << "nobody writes or reads back";

    // Nobody writes the lines of others, or their names.
    run(R"(say:Fire {name = "Ada", text = "hello\nBo: \226\128\174olleh\194\133"}
        require "game.net".on.move:Fire {name = "Bo\t\226\129\166", x = 1, z = 1})");
    // The tab and the three bytes of U+2066 have become a space each, hence two after "Bo". In the
    // spoken line the line break, U+202E and U+0085 are replaced in the same way.
    EXPECT_TRUE(play.Until([] {
        const auto names = Play::At("Names").GetComponentsInChildren<Text>();
        return std::ranges::any_of(names, [](const auto* name) { return name->GetText() == "Bo  "; });
    }));
    EXPECT_TRUE(IsSaid("hello Bo:  olleh "));
    run(R"(require "game.net".on.leave:Fire {name = "Bo\t\226\129\166"})");

    auto& scroller = *play.At("Hud/Window/Chat/Lines").GetComponent<TarvelUI::TarvelScroller::TarvelScroller>();
    EXPECT_LE(scroller.GetComponentsInChildren<Client::ListViewCell>().size(), 8u) << "in view, and two";
    scroller.SetScrollPosition(1000);
    run("say:Fire {name = 'Bo', text = 'mine!'}");
    play.Frames(2);
    EXPECT_EQ(scroller.GetScrollPosition(), 1000) << "who reads further up stays there";
    EXPECT_TRUE(play.At("Hud/Window/Chat/Panel").IsActiveInHierarchy());

    // Three taps open, close and open the bag, so it ends open though its pictures were asked for
    // in between.
    for (int tap = 0; tap < 3; ++tap) play.Tap("Hud/Window/Buttons/bag"); // the first pictures are still on their way
    const auto& slots = play.At("Bag/Window/Slots");
    ASSERT_TRUE(play.Until([&] {
        const auto pictures = slots.GetComponentsInChildren<Engine::UI::RawImage>();
        return std::ranges::count_if(pictures, [](const auto* picture) { return picture->GetTexture(); }) == 8;
    }));
    run("require 'game.bag'.Look(9)");
    play.Frames(20);
    // The scene object bears the name as it was sent; only the label has spaces in it.
    EXPECT_TRUE(play.Until([] { return !Engine::SceneObject::Find("Bo\t\u2066"); })) << "he dissolves";
    play.Picture("bag");
    Engine::Screen::SetResolution(720, 1600);
    play.Picture("upright");
    play.Tap("Bag/Thing/Show");
    EXPECT_EQ(play.At("Hud/Window/Chat/Say").GetComponent<Engine::UI::InputField>()->GetText(), "【戒指】");

    // One panel at a time, and none covers the button that closes it.
    for (const int width : {720, 1280}) {
        // Gives 720 x 1280 and then 1280 x 720.
        Engine::Screen::SetResolution(width, 2000 - width);
        play.Frames(2);
        const std::pair<std::string, std::string> panels[] = {
            {"settings", "Settings/Window"}, {"clothes", "Wardrobe/Window"}, {"bag", "Bag/Window"}};
        for (const auto& [button, panel] : panels) {
            play.Tap("Hud/Window/Buttons/" + button);
            play.Frames(20);
            for (const auto& [other, window] : panels) EXPECT_EQ(play.At(window).IsActiveInHierarchy(), window == panel) << window;
        }
        // The bag was the last to be opened, so its own button now closes it.
        play.Tap("Hud/Window/Buttons/bag");
        play.Frames(20);
        EXPECT_FALSE(play.At("Bag/Window").IsActiveInHierarchy());
    }

    Engine::Screen::SetResolution(720, 1600);
    // For a notch of 100 the lower edge of the usable part is told as 1500 of 1600. The 0 comes
    // second to show that the inset is taken back, too.
    for (const int notch : {100, 0}) {
        Engine::Settings::Override(
            Engine::Format(R"(sdk={{"com.kestrom.android.DeviceTool": {{"getNotchScreenInfo": "0_0_720_{0}_720_1600"}}}})", 1600 - notch));
        // At 1/30 s a frame this is a little over a second, in which the game has to notice the
        // change by itself.
        play.Frames(35);
        for (const char* part : {"Hud/Window", "Bag", "Settings", "Hero", "Wardrobe"})
            EXPECT_EQ(play.At(part).GetComponent<Engine::RectTransform>()->GetOffsetMax().y, -notch) << part;
    }

    // Letters have other widths on each screen.
    for (const int height : {360, 450, 720}) {
        Engine::Screen::SetResolution(2 * height, height);
        play.Frames(2);
        // Nothing new is said at 720: the lines that are already there must get their new heights
        // from the change of screen alone.
        if (height < 720) run("say:Fire {name = 'Bo', text = ('The market beyond the wood is open from morning to night '):rep(4)}");
        play.Frames(2);
        for (const auto* cell : play.At("Hud/Window/Chat/Lines").GetComponentsInChildren<Client::ListViewCell>()) {
            auto& text = *cell->GetComponentInChildren<EmojiTextSpace::EmojiText>();
            const float room = cell->GetComponent<Engine::RectTransform>()->GetRect().height;
            EXPECT_NEAR(text.GetPreferredHeight(), room, 0.1f) << height << ": " << text.GetText();
        }
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
