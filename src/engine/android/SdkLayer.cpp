/*
 * Answers calls to Java classes on a desktop. A call on an `AnsweringObject` passes through
 * `Note`, which records it and finds the listener, and then `Answer`, which looks in the settings,
 * among the deeds and in the built-in table. Callbacks named by an answer are queued in
 * `lateCalls` and reach the listener later, on that thread. Calls, listeners and fields are shared
 * by all objects under `state.lock`, which must not be held while a listener or a deed runs.
 */
#include "engine/android/SdkLayer.h"

#include "engine/android/SdkAnswers.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Debug.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/OpenWithSystem.h"
#include "engine/platform/Settings.h"
#include "engine/platform/SystemInfo.h"
#include "engine/scene/FrameTasks.h"
#include "engine/web/Socket.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <thread>

namespace Engine {

using Java::Value;
using Arguments = std::vector<Value>;

namespace {

// Calls functions on a thread of its own, in order of their time.
class LateCalls {
    using Clock = std::chrono::steady_clock;

public:
    // The first call starts the thread, and so does the first one after `Stop`. Both happen under
    // the lock, so two callers cannot start two threads.
    void Add(double seconds, std::function<void()> call) {
        const std::scoped_lock guard(lock);
        waiting.emplace(Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds)),
                        std::move(call));
        if (!thread.joinable()) thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
        isChanged.notify_one();
    }
    // Calls that are not yet due are dropped, while one that is running is waited for. So this
    // must not be called from a callback, whose thread would wait for itself, nor with `lock`
    // held, which the thread needs to end.
    void Stop() {
        thread = {}; // asks it to end, and waits
        waiting.clear();
    }

private:
    std::mutex lock;
    std::condition_variable_any isChanged;
    // Calls with equal times keep the order in which they were added.
    std::multimap<Clock::time_point, std::function<void()>> waiting;
    // Declared last, so that it is destroyed first and the thread ends while the members it uses
    // still exist.
    std::jthread thread;

    void Run(const std::stop_token& stop) {
        std::unique_lock guard(lock);
        while (!stop.stop_requested()) {
            const auto due = waiting.empty() ? Clock::now() + std::chrono::hours(1) : waiting.begin()->first;
            if (due > Clock::now()) {
                // An earlier call ends the wait too: while one is due in 5 seconds, a new one for
                // 1 second wakes the loop, which works out `due` again. With nothing waiting it
                // wakes after an hour and goes back to sleep.
                isChanged.wait_until(guard, stop, due, [&] { return !waiting.empty() && waiting.begin()->first < due; });
                continue;
            }
            // Taken out of the map while locked, so the function stays alive during the call,
            // whatever is added meanwhile.
            const auto call = waiting.extract(waiting.begin());
            // A callback may add further calls, as `WatchNetwork` does, and would block forever on
            // a lock still held here.
            guard.unlock();
            Debug::Guard("SdkLayer", "callback", call.mapped());
            guard.lock();
        }
    }
};

struct State {
    std::mutex lock;
    std::deque<SdkLayer::Call> calls;
    std::map<std::string, std::shared_ptr<Java::Listener>> ofClass, ofInterface; // listeners
    // Number of the newest watch. It is atomic because it is raised and read on different threads
    // without the lock.
    std::atomic<int> networkWatch = 0;
    std::map<std::string, Value> fields; // "class.field"
} state;
// Defined after `state`, so it is destroyed before it, and no callback can find `state` gone.
LateCalls lateCalls;

// Reports the kind of network to the listener, now and at every change, until another listener is set.
void WatchNetwork(const std::shared_ptr<Java::Listener>& listener, int watch, Sockets::Network last) {
    // A newer listener has raised the number, so this older watch ends by not queuing itself
    // again.
    if (watch != state.networkWatch) return;
    const Sockets::Network now = Sockets::Reachability();
    constexpr const char* names[] = {"none", "mobile", "wifi"};
    // The number is also the index into `names`, so the network kinds must keep the values 0 to 2
    // in this order.
    const int number = static_cast<int>(now);
    if (now != last) listener->Called("onComplete", {number, names[number]});
    lateCalls.Add(1, [=] { WatchNetwork(listener, watch, now); });
}

// Null gives an empty text; a missing argument or one of another type raises.
std::string TextAt(const Arguments& arguments, size_t index) { return Java::As<std::string>(arguments.at(index)); }

// What a desktop can really do. If such a call returns nothing, the answer comes from the table.
struct Deed {
    std::string_view name;
    // A plain function pointer, so the lambdas in the table cannot capture anything.
    Value (*act)(const Arguments& arguments);
};
constexpr Deed deeds[] = {
    {"com.kestrom.android.DeviceTool.getDeviceID", [](const Arguments&) -> Value { return SystemInfo::GetDeviceUniqueIdentifier(); }},
    {"com.kestrom.android.DeviceTool.finish", [](const Arguments&) { return Application::Quit(), Value(); }},
    {"com.kestrom.android.DeviceTool.setScreenBrightness",
     [](const Arguments& arguments) { return DeviceState::brightness = Java::As<float>(arguments.at(0)), Value(); }},
    {"com.kestrom.android.DeviceTool.getScreenBrightness", [](const Arguments&) -> Value { return DeviceState::brightness; }},
    {"com.kestrom.android.DeviceTool.openWeb", [](const Arguments& arguments) { return OpenWithSystem(TextAt(arguments, 0)), Value(); }},
    {"com.kestrom.android.GameWebView.open", [](const Arguments& arguments) { return OpenWithSystem(TextAt(arguments, 0)), Value(); }},
    {"com.kestrom.android.ClipboardTool.copyTextToClipboard",
     [](const Arguments& arguments) { return Clipboard::Set(TextAt(arguments, 0)), Value(); }},
    {"com.kestrom.android.ClipboardTool.getTextClipboard", [](const Arguments&) -> Value { return Clipboard::Get(); }},
    {"com.kestrom.android.NetWorkState.setListener",
     [](const Arguments& arguments) {
         const auto listener = Java::As<std::shared_ptr<Java::Listener>>(arguments.at(0));
         // The first report comes from the other thread, not from inside `setListener`. The kind
         // -1 equals no real one, so that report is made whatever the network is.
         lateCalls.Add(0, [listener, watch = ++state.networkWatch] { WatchNetwork(listener, watch, Sockets::Network(-1)); });
         return Value();
     }},
    {"com.kestrom.android.DialogManager.showMessage",
     [](const Arguments& arguments) {
         // Returning null lets `Answer` go on to the table, which has `onPick` called half a
         // second later.
         Debug::Log(Format("[SdkLayer]{0}: {1}", TextAt(arguments, 0), TextAt(arguments, 1)));
         return Value();
     }},
    {"java.io.File.getCanonicalPath", [](const Arguments&) -> Value { return Application::GetPersistentDataPath() + "/external"; }},
    {"android.view.Window.setAttributes",
     [](const Arguments& arguments) {
         const auto attributes = Java::As<std::shared_ptr<Java::Object>>(arguments.at(0));
         // If nobody has set the field, the value comes from the settings or the table, which has
         // -1.
         return DeviceState::brightness = attributes->Get<float>("screenBrightness"), Value();
     }},
};

// Null if the table lacks the member.
const Json::Value* Find(const Json::Value& table, const std::string& className, const std::string& member) {
    // A member whose answer is null in the table is found, and differs from a missing one: the
    // first returns nothing, the second is an error in `Answer`. The pointer is valid only as long
    // as `table`.
    const auto type = table.find(className);
    if (type == table.end() || !type->is_object()) return nullptr;
    const auto answer = type->find(member);
    return answer == type->end() ? nullptr : &*answer;
}

Value ToValue(const Json::Value& json) {
    switch (json.type()) {
    case Json::Value::value_t::boolean: return json.get<bool>();
    case Json::Value::value_t::number_unsigned:
    case Json::Value::value_t::number_integer:
        // Java's int is used where the number fits: 33 becomes an `int32_t`, 3000000000 an
        // `int64_t`.
        if (const auto number = json.get<int64_t>(); !std::in_range<int32_t>(number)) return number;
        return json.get<int32_t>();
    case Json::Value::value_t::number_float: return json.get<double>();
    case Json::Value::value_t::string: return json.get<std::string>();
    case Json::Value::value_t::array: return Json::Read(json, std::vector<std::string>());
    case Json::Value::value_t::object: return Java::Class(Json::Get(json, "object", ""));
    default: return {};
    }
}

// "$1" becomes the first argument of the call that is answered.
Value ToCallbackValue(const Json::Value& json, const Arguments& arguments) {
    if (!json.is_string()) return ToValue(json);
    // For `pay`, a second argument "A7" turns "$2" in the order's text into "A7". Arguments that
    // are not texts leave their mark as it is.
    std::string text = json.get<std::string>();
    for (size_t i = 0; i < arguments.size(); ++i)
        if (const auto* argument = std::get_if<std::string>(&arguments[i])) text = Replace(text, "$" + std::to_string(i + 1), *argument);
    return text;
}

// Makes the callbacks that the answer names.
void CallBack(const Json::Value& answer, const Arguments& arguments, const std::shared_ptr<Java::Listener>& listener) {
    if (!listener) return;
    for (const Json::Value& call : Json::Get(answer, "calls", Json::Value::array())) {
        Arguments values;
        // Item 0 is the method's name, so the arguments start at 1.
        for (size_t i = 1; i < call.size(); ++i) values.push_back(ToCallbackValue(call[i], arguments));
        // The lambda holds copies, because the call and its arguments are over when it runs.
        lateCalls.Add(Json::Get(answer, "after", 0.05),
                      [listener, method = Json::Read(call.at(0), std::string()), values] { listener->Called(method, values); });
    }
}

// Records the call and returns the listener for its callbacks.
std::shared_ptr<Java::Listener> Note(const std::string& className, const std::string& method, const Arguments& arguments) {
    const std::scoped_lock guard(state.lock);
    state.calls.push_back({className, method, arguments});
    // Only the latest 1000 calls are kept.
    if (state.calls.size() > 1000) state.calls.pop_front();
    for (const Value& argument : arguments) {
        const auto* listener = std::get_if<std::shared_ptr<Java::Listener>>(&argument);
        if (!listener || !*listener) continue;
        state.ofInterface[(*listener)->interfaceName] = *listener;
        // Only these two methods set a listener for the whole class. One passed to any other
        // method gets the callbacks of that call alone, though `Raise` can still reach it by its
        // interface.
        if (method == "setListener" || method == "setEventListener") state.ofClass[className] = *listener;
        return *listener;
    }
    // For a class without a listener this adds a null entry, which is why `Stop` checks for null.
    return state.ofClass[className];
}

Value Answer(const std::string& className, const std::string& member, const Arguments& arguments = {},
             const std::shared_ptr<Java::Listener>& listener = nullptr) {
    static const Json::Value table = Json::Value::parse(sdkAnswers);
    const Json::Value settings = Settings::Get("sdk", Json::Value::object());
    // The settings win over everything else: a member found there is answered from them, and its
    // deed is not run.
    const Json::Value* answer = Find(settings, className, member);
    if (!answer) {
        const auto deed = std::ranges::find(deeds, className + "." + member, &Deed::name);
        const Value result = deed == std::end(deeds) ? Value() : deed->act(arguments);
        answer = Find(table, className, member);
        if (!answer && deed == std::end(deeds)) throw std::runtime_error("there is no " + className + "." + member);
        // Index 0 is null. So the text of `getDeviceID` is returned at once, while a deed without
        // a result goes on to the table if that has the member.
        if (!answer || result.index()) return result;
    }
    if (!answer->is_object() || answer->contains("object")) return ToValue(*answer);
    CallBack(*answer, arguments, listener);
    // Without "returns" the caller gets null. `startPlay` does so, and its `onPlayerCallback`
    // comes a second later.
    return ToValue(Json::Get(*answer, "returns", Json::Value()));
}

// Holds nothing but the class name, so objects of one class share their fields and listener.
class AnsweringObject final : public Java::Object {
public:
    explicit AnsweringObject(const std::string& className) : className(className) {}

    void Set(const std::string& field, const Value& value) override {
        const std::scoped_lock guard(state.lock);
        state.fields[className + "." + field] = value;
    }

private:
    const std::string className;

    Value CallMethod(const std::string& method, const Arguments& arguments) override {
        // `Note` has released the lock before `Answer` begins. The deed for `setAttributes` needs
        // that, since it reads a field, which takes the same lock.
        return Answer(className, method, arguments, Note(className, method, arguments));
    }
    Value GetField(const std::string& field) override {
        {
            // A value that was set hides the one in settings and table. The block ends the lock
            // before `Answer` runs.
            const std::scoped_lock guard(state.lock);
            if (const auto found = state.fields.find(className + "." + field); found != state.fields.end()) return found->second;
        }
        return Answer(className, field);
    }
};

} // namespace

// Any name is accepted here; an unknown class raises only when a member is used.
std::shared_ptr<Java::Object> Java::Class(const std::string& fullName) { return std::make_shared<AnsweringObject>(fullName); }
std::shared_ptr<Java::Object> Java::Activity() { return Class("android.app.Activity"); }
void Java::RunOnUiThread(std::function<void()> action) { MainThread().PostTask(std::move(action)); }

std::vector<SdkLayer::Call> SdkLayer::Calls() {
    const std::scoped_lock guard(state.lock);
    return {state.calls.begin(), state.calls.end()};
}

// Calls the listener on the caller's own thread and before returning, unlike the callbacks from
// the table. The lock is released first, because the listener may call this layer again.
void SdkLayer::Raise(const std::string& interfaceName, std::string_view method, const Arguments& arguments) {
    std::shared_ptr<Java::Listener> listener;
    {
        const std::scoped_lock guard(state.lock);
        listener = state.ofInterface[interfaceName];
    }
    if (!listener) throw std::logic_error("nobody listens as " + interfaceName);
    listener->Called(method, arguments);
}

void SdkLayer::Stop() {
    // Comes before the lock, because a callback that is still running may need `state.lock` to
    // finish.
    lateCalls.Stop();
    const std::scoped_lock guard(state.lock);
    state.calls.clear();
    state.fields.clear();
    state.ofInterface.clear();
    // Listeners set for a class stay and can still be reached by `Raise`; those passed to a single
    // call are forgotten.
    for (const auto& [className, listener] : state.ofClass)
        if (listener) state.ofInterface[listener->interfaceName] = listener;
}

} // namespace Engine
