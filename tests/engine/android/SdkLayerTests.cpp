/*
 * Calls the SDK layer straight from C++ through Java::Class objects and checks its answers, its
 * notes of the calls and its callbacks. A test first calls Start, whose settings can replace
 * answers or describe callbacks, then makes Java calls; a Listening object given as an argument
 * collects what comes back from another thread. The layer belongs to the whole process, so the
 * fixture stops it after each test.
 */
#include "engine/android/SdkLayer.h"

#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/DeviceState.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <thread>

using namespace Engine;
using Java::Value;

namespace {

// Notes what it hears, and waits for it.
struct Listening : Java::Listener {
    using Listener::Listener;
    // Guards calls and thread, which the thread that raises the event writes while the test waits.
    std::mutex lock;
    std::condition_variable isCalled;
    std::vector<std::string> calls;
    std::thread::id thread;

    // Writes a call as one line, such as "onLogin me", with yes or no for a flag. Arguments of
    // other types, a null or an int64 for instance, add nothing.
    void Called(std::string_view method, const std::vector<Value>& arguments) override {
        std::string call(method);
        for (const Value& argument : arguments) {
            if (const auto* text = std::get_if<std::string>(&argument)) call += " " + *text;
            if (const auto* flag = std::get_if<bool>(&argument)) call += *flag ? " yes" : " no";
            if (const auto* number = std::get_if<int32_t>(&argument)) call += " " + std::to_string(*number);
        }
        const std::scoped_lock guard(lock);
        calls.push_back(call);
        thread = std::this_thread::get_id();
        isCalled.notify_all();
    }
    std::vector<std::string> Wait(size_t count) {
        // Returns a copy made under the lock. If too few calls come in three minutes it gives what
        // there is, so the test fails on its comparison and does not hang.
        std::unique_lock guard(lock);
        isCalled.wait_for(guard, std::chrono::minutes(3), [&] { return calls.size() >= count; });
        return calls;
    }
};

struct SdkLayerTest : testing::Test {
    const TemporaryFolder folder;
    // Also runs after a test that has called Stop itself, so Stop has to bear a second call.
    ~SdkLayerTest() override { SdkLayer::Stop(); }
    void Start(const std::vector<std::string>& settings = {}) {
        StartOptions options;
        options.package = folder.path;
        options.data = folder / "data";
        options.settings = settings;
        Application::Start(options);
    }
    static std::shared_ptr<Java::Object> Tool() { return Java::Class("com.kestrom.android.DeviceTool"); }
    static std::shared_ptr<Java::Object> Agent() {
        return Java::Class("com.kestrom.channel.ChannelAgent")->Call<std::shared_ptr<Java::Object>>("getInstance");
    }
};

TEST_F(SdkLayerTest, AnswersComeFromTheTableTheSettingsAndTheMachine) {
    // The settings replace the answer for getAgentID alone; getChannelID still has its own. The
    // count doesn't fit into 32 bits, so it shows that large numbers arrive whole.
    Start({R"(sdk={ "com.kestrom.channel.ChannelAgent": { "getAgentID": "shop" }, "com.kestrom.Own": { "count": 70000000000 } })"});
    EXPECT_EQ(Agent()->Call<std::string>("getChannelID"), "dev");
    EXPECT_EQ(Agent()->Call<std::string>("getAgentID"), "shop");
    EXPECT_EQ(Java::Class("com.kestrom.Own")->Call<int64_t>("count"), 70000000000);
    EXPECT_TRUE(Tool()->Call<bool>("isART64"));
    EXPECT_EQ(Tool()->Call<std::string>("getDeviceID").size(), 32u);
    EXPECT_EQ(Tool()->Call<std::string>("getDeviceID"), Tool()->Call<std::string>("getDeviceID"));
    Tool()->Call("setScreenBrightness", 0.25f);
    EXPECT_EQ(Tool()->Call<float>("getScreenBrightness"), 0.25f);
    Java::Class("com.kestrom.android.ClipboardTool")->Call("copyTextToClipboard", "copied");
    EXPECT_EQ(Clipboard::Get(), "copied");

    EXPECT_EQ(Java::Class("android.os.Build$VERSION")->Get<int>("SDK_INT"), 33);
    const auto storage = Java::Class("android.os.Environment")->Call<std::shared_ptr<Java::Object>>("getExternalStorageDirectory");
    EXPECT_EQ(storage->Call<std::string>("getCanonicalPath"), folder / "data/external");
    const auto window = Java::Activity()->Call<std::shared_ptr<Java::Object>>("getWindow");
    const auto attributes = window->Call<std::shared_ptr<Java::Object>>("getAttributes");
    attributes->Set("screenBrightness", 0.75f);
    // The brightness changes when the attributes are handed back to the window.
    window->Call("setAttributes", attributes);
    EXPECT_EQ(DeviceState::brightness, 0.75f);

    // A method without an answer and an answer that is no int are told apart by the type of the
    // exception.
    EXPECT_THROW(Tool()->Call("getNothing"), std::runtime_error);
    EXPECT_THROW(Tool()->Call<int>("getNotchScreenInfo"), std::invalid_argument);
    EXPECT_EQ(Agent()->Call<std::string>("reportLevelUp", "{}"), "") << "a null text";
    const SdkLayer::Call last = SdkLayer::Calls().back();
    EXPECT_EQ(last.className + "." + last.method, "com.kestrom.channel.ChannelAgent.reportLevelUp");
    EXPECT_EQ(Java::As<std::string>(last.arguments.at(0)), "{}");
}

TEST_F(SdkLayerTest, CallbacksComeFromAnotherThreadInOrderOfTheirTime) {
    // Half a second after login the layer makes two calls in this order, with "$1" replaced by the
    // first argument of login.
    Start({R"(sdk={ "com.kestrom.channel.ChannelAgent": { "login": { "after": 0.5, "calls": [["onLogin", "$1"], ["onExit"]] } } })"});
    const auto listener = std::make_shared<Listening>("com.kestrom.channel.ChannelListener");
    Agent()->Call("setEventListener", listener);
    Agent()->Call("login", "me");
    Agent()->Call("pay", "{}", "order7", "gold", 6.5);
    // The payment was asked for later but is due earlier, so its callback comes first.
    const std::vector<std::string> expected = {"onPayCallback yes {\"orderID\":\"order7\"}", "onLogin me", "onExit"};
    EXPECT_EQ(listener->Wait(3), expected);
    EXPECT_NE(listener->thread, std::this_thread::get_id());
    SdkLayer::Raise("com.kestrom.channel.ChannelListener", "onLogout", {});
    // Raise has called the listener by the time it returns, so no Wait is needed.
    EXPECT_EQ(listener->calls.back(), "onLogout");

    const auto network = std::make_shared<Listening>("com.kestrom.android.NetWorkStateReceiverListener");
    Java::Class("com.kestrom.android.NetWorkState")->Call("setListener", network);
    EXPECT_TRUE(network->Wait(1).at(0).starts_with("onComplete ")) << "now, and then at every change";

    const auto dialog = std::make_shared<Listening>("com.kestrom.android.DialogListener");
    Java::Class("com.kestrom.android.DialogManager")->Call("showMessage", "Title", "Text", "OK", dialog);
    // Stops the layer before the dialog is answered. The pause gives a late callback time to show
    // up, and none may come.
    SdkLayer::Stop();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_TRUE(dialog->calls.empty());
    // Once the layer has stopped, raising an event throws.
    EXPECT_ANY_THROW(SdkLayer::Raise("com.kestrom.android.DialogListener", "onPick", {}));
}

} // namespace
