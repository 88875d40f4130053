/*
 * Keeps the latest network state and a single listener. Each report from Java is stored before it
 * is passed on, so a listener that is set later can be told the state without waiting for a
 * change.
 */
#include "device/NetWorkState.h"

#include "device/SdkScheduler.h"

namespace Kestrom {

namespace Java = Engine::Java;

namespace {

NetWorkState::Listener networkListener;
// Until the first report, a new listener hears 0 and an empty text.
int lastState = 0;
std::string lastMessage;

} // namespace

void NetWorkState::SetNetWorkStateListener(const Listener& listener) {
    // One Java listener serves all calls, as it looks up the current action whenever it runs.
    static const std::shared_ptr<Java::Listener> hearing =
        std::make_shared<SdkListener>("com.kestrom.android.NetWorkStateReceiverListener",
                                      SdkListener::Handlers{{"onComplete", [](const SdkListener::Values& values) {
                                                                 lastState = IntAt(values, 0), lastMessage = TextAt(values, 1);
                                                                 Raise(networkListener, lastState, lastMessage);
                                                             }}});
    if (listener) listener(lastState, lastMessage);
    networkListener = listener;
    Java::Class("com.kestrom.android.NetWorkState")->Call("setListener", hearing);
}

// Reports are still stored after this, so the next listener starts with the current state.
void NetWorkState::ForgetListener() { networkListener = {}; }

} // namespace Kestrom
