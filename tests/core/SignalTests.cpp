/*
 * Tests subscribing to a signal, raising it and disposing of the handles it gives out. Subscribers
 * append to one shared string, so a single comparison shows who was called, in which order and
 * with which argument. The fixture's constructor and its Invoke empty that string, even when
 * Invoke runs inside a callback.
 */
#include "core/Signal.h"

#include <gtest/gtest.h>

using namespace Kestrom;

namespace {

std::string events;

// Adds its name and the first argument; may react.
struct Subscriber : Sys::Object {
    ENGINE_TYPE(Subscriber, Sys::Object)

public:
    std::string name;
    std::function<void()> react;

    explicit Subscriber(std::string name, std::function<void()> react = {}) : name(std::move(name)), react(std::move(react)) {}
    void Hear(const std::vector<Script::Any>& arguments) {
        // The first argument has to hold a string and the rest are ignored: {"7", 8} gives "a7 ",
        // no arguments give "a ".
        events += name + (arguments.empty() ? "" : *arguments[0].As<std::string>()) + " ";
        if (react) react();
    }
};
ENGINE_DESCRIBE(Subscriber) {}

struct SignalTest : testing::Test {
    Signal signal;

    SignalTest() { events.clear(); }
    Ref<SignalHandle> Add(const char* name, std::function<void()> react = {}) {
        return signal.Add(Bind<&Subscriber::Hear>(*New<Subscriber>(name, std::move(react))));
    }
    std::string Invoke(const std::vector<Script::Any>& arguments = {}) {
        events.clear();
        signal.Invoke(arguments);
        return events;
    }
};

TEST_F(SignalTest, EachSubscriptionIsCalledInOrderUntilItIsDisposed) {
    EXPECT_EQ(Invoke(), "");
    const SignalDelegate twice = Bind<&Subscriber::Hear>(*New<Subscriber>("a"));
    const Ref<SignalHandle> first = signal.Add(twice);
    signal.Add(twice);
    Add("b");
    EXPECT_EQ(Invoke({"7", 8}), "a7 a7 b7 ");
    first->Dispose();
    // A repeated Dispose must not take the second subscription of the same delegate.
    first->Dispose();
    EXPECT_EQ(Invoke(), "a b ");
    signal.Clear();
    first->Dispose();
    New<SignalHandle>()->Dispose();
    EXPECT_EQ(Invoke(), "");
}

TEST_F(SignalTest, SubscribersMayDisposeAddAndRaiseWhileTheyAreCalled) {
    Ref<SignalHandle> self, next;
    self = Add("a", [&] {
        self->Dispose();
        next->Dispose();
        // Empties events, so the outer "a " is lost. This call reaches c alone; the outer walk
        // then skips b and goes on to c and the new d, which gives "c c d ".
        Invoke(); // of the others, before the walk goes on
        Add("d");
    });
    next = Add("b");
    Add("c");
    signal.Invoke({});
    EXPECT_EQ(events, "c c d ");
}

TEST_F(SignalTest, AnErrorEndsTheCallAndReachesTheCaller) {
    Add("a", [] { throw std::runtime_error("failed"); });
    Add("b");
    EXPECT_THROW(Invoke(), std::runtime_error);
    EXPECT_EQ(events, "a ");
    // A call cut short by an error must leave the signal usable and its subscribers in place.
    EXPECT_THROW(Invoke(), std::runtime_error) << "the same again";
}

TEST_F(SignalTest, AHandleOutlivesItsSignal) {
    Ref<SignalHandle> handle;
    {
        Signal shortLived;
        handle = shortLived.Add([](const std::vector<Script::Any>&) {});
    }
    handle->Dispose();
}

} // namespace
