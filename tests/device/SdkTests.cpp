/*
 * Runs Lua scripts against the bound device functions and checks both directions of the traffic. A
 * script's call goes through the bindings to SdkLayer, which notes it in Calls(); what the layer
 * or Raise answers from another thread reaches the Lua handlers when a frame runs. Those handlers
 * are mostly made by hear() and add to the Lua global heard, which Heard and Wait read and empty.
 * Settings::Override decides what the layer answers, and the tests that use it put an empty table
 * back at their end.
 */
#include "binding/LuaBinder.h"
#include "device/AudioVoice.h"
#include "device/ChannelAgent.h"
#include "device/DeviceTool.h"
#include "device/SdkScheduler.h"
#include "engine/android/SdkLayer.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Debug.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"
#include "support/StepUntil.h"
#include "support/TemporaryFolder.h"

using namespace Engine;
using Java::Value;

namespace {

// Scripts on a phone whose SDK layer the test plays.
struct SdkTest : ScriptTest {
    // Destroyed after the destructor's body, so the folder is still there while the layer and the
    // scripts shut down.
    const TemporaryFolder folder;

    SdkTest() {
        Application::Start({.package = folder.path, .data = folder / "data"});
        Frame::AddSceneSteps();
        Kestrom::SdkScheduler::CheckInstance();
        Client::LuaBinder::Bind(*state);
        // hear(name) makes a handler that adds its name, its arguments and a semicolon:
        // hear('login') called with '{}' adds "login {}; ". An empty text shows as a second space.
        // Since ipairs stops at the first nil, a nil argument hides itself and whatever follows
        // it.
        Run("heard = '' function hear(name) return function(...) heard = heard .. name for _, value in ipairs({...}) do "
            "heard = heard .. ' ' .. tostring(value) end heard = heard .. '; ' end end");
    }
    // The order matters: the layer stops first, so that it raises nothing more, and the handlers
    // and callers, which hold Lua functions, are forgotten while the Lua state they belong to is
    // still alive.
    ~SdkTest() override {
        SdkLayer::Stop();
        Kestrom::ChannelAgent::ForgetHandlers();
        Kestrom::AudioVoice::ForgetCallers();
        state.reset();
        SceneManager::UnloadAll();
        Frame::Clear();
    }
    std::string Heard() {
        const std::string heard = Get("heard");
        Run("heard = ''");
        return heard;
    }
    // What the layer's own thread tells, seen from the frame.
    std::string Wait(const std::string& end) {
        std::string heard;
        // Heard empties the Lua text at each look, so the pieces of several frames are gathered
        // here and the end is sought in the whole.
        const auto isHeard = [&] { return (heard += Heard()).find(end) != heard.npos; };
        StepUntil(isHeard, &Frame::Run);
        return heard;
    }
    // Raises from a thread of its own, as the layer does, and joins it, so that events raised one
    // after another keep that order and the captured references stay valid. The handlers run at
    // the next frame.
    static void Raise(const std::string& name, const std::string& method, const std::vector<Value>& values) {
        std::thread([&] { SdkLayer::Raise(name, method, values); }).join();
    }
};

TEST_F(SdkTest, ScriptsLogInThroughTheChannel) {
    Run(R"(
        ChannelAgent.InitializedEvent = ChannelAgent.InitializedEvent + hear("initialized")
        ChannelAgent.LoginEvent = ChannelAgent.LoginEvent + hear("login")
        ChannelAgent.PayEvent = ChannelAgent.PayEvent + hear("paid")
        ChannelAgent.LogoutEvent = ChannelAgent.LogoutEvent + hear("logout")
        user = ChannelUserInfo.New()
        user.RoleName, user.RoleLevel, user.CreateTime = 'Li "the fast"\n', -1, int64("1")
        ChannelAgent.Initialize()
        ChannelAgent.Login(user)
        ChannelAgent.Pay(user, "order7", "gems", 0.99)
        ChannelAgent.Logout(user))");
    EXPECT_EQ(Heard(), "") << "nothing comes inside the calls";
    EXPECT_EQ(Wait("logout"), "initialized true; login {\"userID\":\"1001\"}; paid true {\"orderID\":\"order7\"}; logout; ");
    const auto calls = SdkLayer::Calls();
    const auto login = std::ranges::find(calls, "login", &SdkLayer::Call::method);
    ASSERT_NE(login, calls.end());
    // The user travels as JSON text. The quotes and the line break in the name arrive escaped, the
    // level stays a number, the int64 time becomes the text "1", and fields that were not set go
    // as 0 or as empty text.
    EXPECT_EQ(
        std::get<std::string>(login->arguments[0]),
        R"({"ZoneID": 0, "ZoneName": "", "RoleID": 0, "RoleName": "Li \"the fast\"\n", "RoleLevel": -1, "Currency": 0, "Diamond": 0, )"
        R"("VIP": 0, "GuildName": "", "UserID": "", "CreateTime": "1", "ProductName": "", "ProductDesc": "", "Ratio": "", "paramStr": "", )"
        R"("roleCapability": ""})");
}

TEST_F(SdkTest, EventsOfOtherThreadsKeepTheirOrder) {
    // The count goes on only with the very next number. If 2 came before 1, the count would reach
    // 1, then wait for a 2 that has passed, and never get to 2000; a lost event has the same
    // effect.
    Run(R"(count = 0
        ChannelAgent.ReserveEvent = ChannelAgent.ReserveEvent + function(text)
            if tonumber(text) == count + 1 then count = count + 1 end
        end
        ChannelAgent.GetChannelID())");
    std::thread layer([] {
        for (int i = 1; i <= 2000; ++i) SdkLayer::Raise("com.kestrom.channel.ChannelListener", "onReserve", {std::to_string(i)});
    });
    for (int i = 0; i < 100; ++i) Frame::Run();
    layer.join();
    // Takes what was raised after the last of the frames above.
    Frame::Run();
    EXPECT_EQ(Get<int>("count"), 2000);
}

TEST_F(SdkTest, AFailedCallbackIsLoggedAndTheNextOneRuns) {
    static int errors;
    errors = 0;
    // Kept under a name so that the same delegate can be taken off again below; messageReceived
    // outlives the test. It counts whatever is not a plain log message.
    const Delegate<void(const std::string&, const std::string&, LogType)> count = [](const std::string&, const std::string&, LogType type) {
        errors += type != LogType::Log;
    };
    Run("ChannelAgent.LoginEvent = ChannelAgent.LoginEvent + hear('login') ChannelAgent.GetChannelID()");
    Debug::messageReceived += count;
    Raise("com.kestrom.channel.ChannelListener", "onLogin", {}); // lacks its text
    Raise("com.kestrom.channel.ChannelListener", "onLogin", {std::string("{}")});
    Frame::Run();
    Debug::messageReceived -= count;
    EXPECT_EQ(errors, 1);
    EXPECT_EQ(Heard(), "login {}; ");
}

TEST_F(SdkTest, EachFunctionCallsItsJavaMethod) {
    // With null the layer notes the call but answers nothing of its own, and true for UpdateApk is
    // what the assert in its row needs.
    Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"openWeb": null, "finish": null, "UpdateApk": true},
                               "com.kestrom.android.GameWebView": {"open": null}})");
    // Each row holds a script, the Java method it has to end in and the number of arguments that
    // method gets, which can exceed those in Lua. The rows run in order: the brightness read back
    // is the one set just before.
    const std::tuple<const char*, const char*, size_t> cases[] = {
        {"ChannelAgent.GetAgentID()", "getAgentID", 0},
        {"ChannelAgent.GetInitUrl()", "getInitUrl", 0},
        {"ChannelAgent.GetInitData()", "getInitData", 0},
        {"ChannelAgent.Reserve('no JSON')", "reserve", 1},
        {"ChannelAgent.ReportEnterZone(ChannelUserInfo.New())", "reportEnterZone", 1},
        {"ChannelAgent.ReportCreateRole(ChannelUserInfo.New())", "reportCreateRole", 1},
        {"ChannelAgent.ReportLoginRole(ChannelUserInfo.New())", "reportLoginRole", 1},
        {"ChannelAgent.ReportLogoutRole(ChannelUserInfo.New())", "reportLogoutRole", 1},
        {"ChannelAgent.ReportLevelUp(ChannelUserInfo.New())", "reportLevelUp", 1},
        {"ChannelAgent.OpenGameCommunity(ChannelUserInfo.New())", "gameCommunity", 1},
        {"AudioVoice.InitFeesVoice('app', 'key', 'player')", "initVoice", 5},
        {"AudioVoice.StartRecorder()", "startRecorder", 0},
        {"assert(AudioVoice.StartRecorder2())", "startRecorder2", 0},
        {"AudioVoice.StopPlay()", "stopPlay", 0},
        {"AudioPlayer.Play('a.ogg')", "play", 1},
        {"AudioPlayer.Stop()", "stop", 0},
        {"assert(AudioRecorder.Start())", "start", 0},
        {"assert(AudioRecorder.Stop() == 'record.wav')", "stop", 0},
        {"assert(#DeviceTool.GetDeviceID() > 0)", "getDeviceID", 0},
        {"DeviceTool.SetScreenBrightness(0.75)", "setScreenBrightness", 1},
        {"assert(DeviceTool.GetScreenBrightness() == 0.75)", "getScreenBrightness", 0},
        {"assert(not DeviceTool.IsEmulator())", "isEmulator", 0},
        {"assert(DeviceTool.IsAndroid64())", "isART64", 0},
        {"assert(DeviceTool.UpdateApk('data'))", "UpdateApk", 1},
        {"DeviceTool.OpenWebView('http://localhost', 1, 'title')", "openWeb", 3},
        {"DeviceTool.Quit()", "finish", 0},
        {"WebView.Open('http://localhost')", "open", 1},
        {"assert(type(ClipboardTool.GetTextClipboard()) == 'string')", "getTextClipboard", 0},
        {"NetWorkState.SetNetWorkStateListener(hear('network'))", "setListener", 1},
        {"assert(ImageTool.IsPhotoPurview())", "isPhotoPurview", 0},
        {"ImagePicker.PickFromCamera(1, 2, hear('picked'))", "pickFromCamera", 3},
        {"LocalNotification.SendNotification(1, int64('5'), 'title', 'message')", "SetNotification", 5},
    };
    for (const auto& [script, method, arguments] : cases) {
        SCOPED_TRACE(script);
        Run(script);
        // A script may cause several calls, so the expected one has to be the last.
        const SdkLayer::Call call = SdkLayer::Calls().back();
        EXPECT_EQ(call.method, method);
        EXPECT_EQ(call.arguments.size(), arguments);
    }
    // Setting the listener calls it at once with the state known so far, before a frame has run.
    // The report of the layer itself comes with a later frame.
    EXPECT_TRUE(Heard().starts_with("network 0 ; ")) << "what was known before";
    EXPECT_NE(Wait("network").find("network"), std::string::npos);
    Settings::Override("sdk={}");
}

TEST_F(SdkTest, ResultsOfTheVoiceServiceReachTheirOwnOperations) {
    Run(R"(AudioVoice.InitFeesVoice("app", "key", "player", "", 0, hear("init"))
        AudioVoice.StopRecorder(hear("record"))
        AudioVoice.StartPlay("a", hear("play a")))");
    Wait("record"); // what the layer answers by itself, but for the sound, which takes a second
    Settings::Override(
        R"(sdk={"com.kestrom.android.AudioVoice": {"stopRecorder": null}})"); // from now on it doesn't, however slow the machine is
    // StopPlay drops the caller of the first sound, so "second", "play b" and "third" wait in this
    // order. An error names no operation and goes to the oldest, "second"; the recorder's result
    // then goes to "third" and the player's to "play b". The second player callback finds nobody
    // waiting and is ignored.
    Run(R"(AudioVoice.StopRecorder(hear("second")) AudioVoice.StopPlay() AudioVoice.StartPlay("b", hear("play b"))
        AudioVoice.StopRecorder(hear("third")))");
    const std::string listener = "com.kestrom.android.AudioVoiceListener";
    Raise(listener, "onErrorCallback", {std::string("12"), std::string("busy")});
    Raise(listener, "onRecorderCallback", {std::string("voice3"), std::string("")});
    Raise(listener, "onPlayerCallback", {});
    Raise(listener, "onPlayerCallback", {}); // of nobody
    Frame::Run();
    EXPECT_EQ(Heard(), "second false 12 busy; third true voice3 ; play b true 0 0; ");
    Settings::Override("sdk={}");
}

TEST_F(SdkTest, AVoiceMessageNeverReachesTheChatOfOneThatGotLost) {
    const std::string listener = "com.kestrom.android.AudioVoiceListener";
    Settings::Override(R"(sdk={"com.kestrom.android.AudioVoice": {"stopRecorder": null}})");
    const auto report = [&](const std::string& id) {
        Raise(listener, "onRecorderCallback", {id, std::string()});
        Frame::Run();
        return Heard();
    };
    Run("AudioVoice.StopRecorder(hear('lost'))");
    // Makes each frame last a second, so that the time limit of the voice service is reached
    // within a few frames.
    Time::captureFramerate = 1;
    EXPECT_EQ(Wait("lost"), "lost false timeout The voice service does not answer.; ");
    Run("AudioVoice.StopRecorder(hear('guild'))");
    // The caller that timed out no longer waits, so the next result belongs to "guild".
    EXPECT_EQ(report("voice2"), "guild true voice2 ; ");

    Run("AudioVoice.StopRecorder(hear('old game'))");
    // Drops "old game" without calling it; otherwise it would be the oldest caller and get the
    // result meant for "new game".
    Kestrom::AudioVoice::ForgetCallers();
    Run("AudioVoice.StopRecorder(hear('new game'))");
    EXPECT_EQ(report("voice3"), "new game true voice3 ; ");

    // StopPlay takes the sound out of the waiting operations, so the error goes to "friend".
    Run("AudioVoice.StartPlay('a', hear('sound')) AudioVoice.StopPlay() AudioVoice.StopRecorder(hear('friend'))");
    Raise(listener, "onErrorCallback", {std::string("12"), std::string("busy")});
    Frame::Run();
    EXPECT_EQ(Heard(), "friend false 12 busy; ");
    // The fixture's destructor does not set the clock back.
    Time::captureFramerate = 0;
    Settings::Override("sdk={}");
}

TEST_F(SdkTest, DeviceServicesAnswerScripts) {
    // The parts are split at the underscores: the first is the area's x, the fourth its height,
    // and the fifth and sixth come back as w and h.
    Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"getNotchScreenInfo": "10_20_300_400_320_480_9"}})");
    EXPECT_EQ(
        Get("(function() local area, w, h = DeviceTool.GetScreenSafeArea2(nil, 0, 0) return area.x .. ' ' .. area.height .. ' ' .. w .. "
            "' ' .. h end)()"),
        "10 400 320 480");
    for (const char* text : {"", "0_0_0_0", "ten_20_300_400_320_480", "ten_20_300_400_320_480_9"}) {
        // The raw string ends with the opening quote of the value, and the last piece closes it. A
        // text with too few parts or a part that is no number has to give zeros and no Lua error.
        Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"getNotchScreenInfo": ")" + std::string(text) + "\"}}");
        EXPECT_EQ(Get("(function() local area, w, h = DeviceTool.GetScreenSafeArea2(nil, 0, 0) return area.width .. ' ' .. w end)()"),
                  "0 0")
            << text;
    }
    Settings::Override("sdk={}");

    Run(R"(
        ClipboardTool.CopyTextToClipboard("copied")
        ImageTool.RequestPhotoPurview(hear("right"))
        ImageTool.AddToPhoto("a.png", hear("added"))
        ImagePicker.PickFromPhoto(100, 10, hear("picked"))
        LocalNotification.SendRepeatingNotification(1, int64("5000000000"), CalendarUnit.Day, "Come back", "We miss you")
        LocalNotification.CancelAllNotifications()
        ApplicationBrightness.SetApplicationBrightnessTo(0.25)
        AudioRecorder.StartRecorder(hear("recorded"))
        AudioRecorder.StopRecorder()
        DialogManager.ShowMessage("Hello", "there", "OK", hear("pressed")))");
    EXPECT_EQ(Clipboard::Get(), "copied");
    const std::string heard = Wait("pressed");
    // Each answer is sought by itself, so their order among each other doesn't matter.
    for (const char* answer : {"right true {}; ", "added true {}; ", "picked photo.jpg photo.jpg; ", "recorded true 0 record.wav; "})
        EXPECT_NE(heard.find(answer), heard.npos) << heard;
    EXPECT_EQ(DeviceState::brightness, 0.25f);
    EXPECT_EQ(Client::ApplicationBrightness::GetApplicationBrightness(), 0.25f);

    Settings::Override(R"(sdk={"java.io.File": {"toString": "/photos/b.png"}})");
    // The handler hands on smaller == nil because hear would drop a bare nil.
    Run("ImagePicker.PickFromPhoto(100, 10, function(path, smaller) hear('object')(path, smaller == nil) end)");
    // The picked value is a Java object here and not a text, so its path has to come from
    // toString.
    Raise("com.kestrom.android.ImagePickListener", "onPick", {Java::Class("java.io.File"), Value()});
    Frame::Run();
    EXPECT_EQ(Heard(), "object /photos/b.png true; ");
    Settings::Override("sdk={}");

    const auto calls = SdkLayer::Calls();
    const auto repeated = std::ranges::find(calls, "SetRepeatingNotification", &SdkLayer::Call::method);
    // CalendarUnit.Day reaches Java in milliseconds: 24 * 60 * 60 * 1000.
    EXPECT_EQ(std::get<int64_t>(repeated->arguments[2]), 86'400'000);
}

} // namespace
