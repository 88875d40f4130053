/*
 * Prints log messages to stderr and passes them on to listeners. The logging functions lead to
 * `Write`, which filters, prints, finds a stack and calls `Deliver`. Threaded listeners run on the
 * thread that logs; those of `messageReceived` run only if that is the main thread. A flag for
 * each thread keeps messages logged by a listener from being delivered in turn, which could go on
 * forever.
 */
#include "engine/platform/Debug.h"

#include "engine/platform/CallStack.h"

#include <algorithm>
#include <cstdio>
#include <thread>

namespace Engine {

namespace {

// Set during static initialisation, which runs before `main` on the same thread.
const std::thread::id mainThread = std::this_thread::get_id();
// Aligned for the linker mold 1.10: a program whose thread-local data begins at an odd address sometimes does not start.
alignas(8) thread_local bool isDelivering = false;

// Lower numbers are more severe, except for `Exception`, which is handled apart. With the filter
// at Warning (2), Error (0) and Assert (1) pass and Log (3) does not.
bool Passes(LogType type) {
    if (!Debug::logEnabled) return false;
    const LogType filter = Debug::filterLogType;
    return type == LogType::Exception || (filter != LogType::Exception && type <= filter);
}

// One write a line, so that lines of several threads stay whole.
void Print(std::string_view text, const Object* context) {
    std::string line(text);
    if (context) line += " | " + context->ToString();
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), stderr);
}

void Deliver(const std::string& text, const std::string& stack, LogType type) {
    isDelivering = true;
    // Goes through a copy, so a listener can add or remove listeners without waiting for the lock
    // or upsetting the loop.
    for (const auto listener : Debug::messageReceivedThreaded.Listeners()) {
        try {
            listener(text, stack, type);
        } catch (const std::exception& error) {
            // The other listeners still get their turn. As `isDelivering` is set, this message is
            // printed and goes no further.
            Debug::LogException(error);
        }
    }
    if (std::this_thread::get_id() == mainThread) Raise(Debug::messageReceived, text, stack, type);
    isDelivering = false;
}

// Prints before it looks at `isDelivering`, so messages from within a listener still reach stderr.
// `caller` is where the described stack should begin; plain messages and warnings have none and
// pass null.
void Write(LogType type, std::string_view text, const Object* context, const void* caller) {
    if (!Passes(type)) return;
    Print(text, context);
    if (isDelivering) return;

    // Errors of scripts have a stack of their own after the message.
    const size_t scriptStack = text.find("\nstack traceback:");
    std::string stack;
    if (scriptStack != text.npos)
        stack = text.substr(scriptStack + 1);
    else if (type != LogType::Log && type != LogType::Warning)
        stack = DescribeCallStack(caller);
    // Without a script stack the position is `npos`, and `substr` keeps the whole text.
    Deliver(std::string(text.substr(0, scriptStack)), stack, type);
}

} // namespace

void ThreadedLogEvent::operator+=(Listener listener) {
    const std::scoped_lock guard(lock);
    listeners.push_back(listener);
}

// Removes one entry: a listener added twice is still called once. An unknown one is ignored.
void ThreadedLogEvent::operator-=(Listener listener) {
    const std::scoped_lock guard(lock);
    const auto found = std::ranges::find(listeners, listener);
    if (found != listeners.end()) listeners.erase(found);
}

std::vector<ThreadedLogEvent::Listener> ThreadedLogEvent::Listeners() const {
    const std::scoped_lock guard(lock);
    return listeners;
}

void Debug::Log(std::string_view text, const Object* context) { Write(LogType::Log, text, context, nullptr); }
void Debug::LogWarning(std::string_view text, const Object* context) { Write(LogType::Warning, text, context, nullptr); }
// The return address has to be taken in this function, where it points into the code that logged;
// taken in `Write` it would point back here.
void Debug::LogError(std::string_view text, const Object* context) { Write(LogType::Error, text, context, __builtin_return_address(0)); }
void Debug::LogException(const std::exception& error, const Object* context) {
    Write(LogType::Exception, error.what(), context, __builtin_return_address(0));
}
void Debug::LogAssertion(std::string_view text, const Object* context) {
    Write(LogType::Assert, text, context, __builtin_return_address(0));
}

void Debug::LogFailure(std::string_view place, std::string_view what, const std::exception& error, const Object* context) {
    if (dynamic_cast<const ListenerGone*>(&error)) return; // no fault, as with events
    const std::string text = "[" + std::string(place) + "]" + std::string(what) + ", " + error.what();
    Write(LogType::Exception, text, context, __builtin_return_address(0));
}

// `ListenerGone` is dropped without a line; for other errors the target becomes the context.
void LogListenerError(const std::exception& error, const Sys::Object* target) {
    if (dynamic_cast<const ListenerGone*>(&error)) return;
    Debug::LogException(error, Cast<Object>(const_cast<Sys::Object*>(target)));
}

} // namespace Engine
