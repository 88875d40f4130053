#include "binding/LuaBinder.h"
#include "device/SdkScheduler.h"
#include "engine/android/SdkLayer.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/Settings.h"
#include "engine/scene/Frame.h"
#include "script/ScriptTest.h"
#include "support/TemporaryFolder.h"

#include <thread>

using namespace Engine;
using Java::Value;

namespace {

// Scripts on a phone whose SDK layer the test plays.
struct SdkTest : ScriptTest {
    const TemporaryFolder folder;

    SdkTest() {
        Application::Start({.package = folder.path, .data = folder / "data"});
        Frame::AddSceneSteps();
        Kestrom::SdkScheduler::CheckInstance();
        Client::LuaBinder::Bind(*state);
        Run("heard = '' function hear(name) return function(...) heard = heard .. name for _, value in ipairs({...}) do "
            "heard = heard .. ' ' .. tostring(value) end heard = heard .. '; ' end end");
    }
    ~SdkTest() override {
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
        for (int i = 0; i < 3000 && heard.find(end) == heard.npos; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame::Run();
            heard += Heard();
        }
        return heard;
    }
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
    EXPECT_EQ(
        std::get<std::string>(login->arguments[0]),
        R"({"ZoneID": 0, "ZoneName": "", "RoleID": 0, "RoleName": "Li \"the fast\"\n", "RoleLevel": -1, "Currency": 0, "Diamond": 0, )"
        R"("VIP": 0, "GuildName": "", "UserID": "", "CreateTime": "1", "ProductName": "", "ProductDesc": "", "Ratio": "", "paramStr": "", )"
        R"("roleCapability": ""})");
}

TEST_F(SdkTest, ResultsOfTheVoiceServiceReachTheirOwnOperations) {
    Run(R"(AudioVoice.InitFeesVoice("app", "key", "player", "", 0, hear("init"))
        AudioVoice.StopRecorder(hear("record"))
        AudioVoice.StartPlay("a", hear("play a")))");
    Wait("record"); // what the layer answers by itself, but for the sound, which takes a second
    Run(R"(AudioVoice.StartPlay("b", hear("play b")) AudioVoice.StopRecorder(hear("record")))");
    const std::string listener = "com.kestrom.android.AudioVoiceListener";
    Raise(listener, "onRecorderCallback", {std::string("voice2"), std::string("")});
    Raise(listener, "onErrorCallback", {std::string("12"), std::string("busy")});
    Raise(listener, "onPlayerCallback", {});
    Raise(listener, "onPlayerCallback", {}); // of nobody
    Frame::Run();
    EXPECT_EQ(Heard(), "record true voice2 ; play a false 12 busy; play b true 0 0; ");
}

TEST_F(SdkTest, DeviceServicesAnswerScripts) {
    Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"getNotchScreenInfo": "10_20_300_400_320_480_9"}})");
    EXPECT_EQ(
        Get("(function() local area, w, h = DeviceTool.GetScreenSafeArea2(nil, 0, 0) return area.x .. ' ' .. area.height .. ' ' .. w .. "
            "' ' .. h end)()"),
        "10 400 320 480");
    Settings::Override(R"(sdk={"com.kestrom.android.DeviceTool": {"getNotchScreenInfo": "ten_20_300_400_320_480"}})");
    EXPECT_EQ(Get("(function() local area, w, h = DeviceTool.GetScreenSafeArea2(nil, 0, 0) return area.width .. ' ' .. w end)()"), "0 0");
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
    for (const char* answer : {"right true {}; ", "added true {}; ", "picked photo.jpg photo.jpg; ", "recorded true 0 record.wav; "})
        EXPECT_NE(heard.find(answer), heard.npos) << heard;
    EXPECT_EQ(DeviceState::brightness, 0.25f);
    const auto calls = SdkLayer::Calls();
    const auto repeated = std::ranges::find(calls, "SetRepeatingNotification", &SdkLayer::Call::method);
    EXPECT_EQ(std::get<int64_t>(repeated->arguments[2]), 86'400'000);
}

} // namespace
