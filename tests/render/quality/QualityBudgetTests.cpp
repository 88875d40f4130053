/*
 * Checks how payloads with a priority and a cost share a budget of 10. Effects note each switch in
 * one common string, so a test can compare the order of callbacks as well as the sum of what is
 * on. The later tests use callbacks that themselves change the budget or its payloads.
 */
#include "render/quality/QualityBudget.h"

#include "engine/object/text/Text.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::QualityBudget;

namespace {

// Notes what is on and off: "+fog -rain".
class Effect : public Sys::Object {
    ENGINE_TYPE(Effect, Sys::Object)

public:
    static inline std::string notes;
    const std::string name;

    explicit Effect(std::string name) : name(std::move(name)) {}
    void SwitchOn() { notes += "+" + name + " "; }
    void SwitchOff() { notes += "-" + name + " "; }
};
ENGINE_DESCRIBE(Effect) {}

struct QualityBudgetTest : testing::Test {
    const Ref<QualityBudget> budget = New<QualityBudget>(10);

    // The handle serves to remove the payload; dropping it leaves the payload in place.
    Ref<QualityBudget::PayloadHandle> Add(const std::string& name, int priority, int cost) {
        const Ref<Effect> effect = New<Effect>(name);
        return budget->AddPayload(priority, cost, Bind<&Effect::SwitchOn>(*effect), Bind<&Effect::SwitchOff>(*effect));
    }
    static void Nothing() {}
    static std::string Notes() { return std::exchange(Effect::notes, ""); }
};

TEST_F(QualityBudgetTest, WhatIsMoreImportantTakesThePlaceOfTheRest) {
    Add("a", 1, 6);
    EXPECT_EQ(Notes(), "+a ");
    Add("b", 2, 6);
    EXPECT_EQ(Notes(), "-a +b ");
    EXPECT_EQ(budget->GetPayload(), 6);
    Add("c", 1, 6);
    EXPECT_EQ(Notes(), "-c ") << "nothing less important gives way";
    Add("d", 1, 4);
    EXPECT_EQ(Notes(), "+d ") << "it fits";
    Add("e", 3, 10);
    EXPECT_EQ(Notes(), "-e ") << "all others together are just as dear";
}

TEST_F(QualityBudgetTest, ALargerBudgetBringsBackTheMostImportantFirst) {
    for (const auto& [name, priority, cost] : {std::tuple("a", 1, 2), {"b", 1, 3}, {"c", 2, 5}}) Add(name, priority, cost);
    Notes();
    budget->SetBudget(4);
    // The least important go first: 10 falls to 8, then to 5, which is still above 4, so c goes
    // too.
    EXPECT_EQ(Notes(), "-a -b -c ");
    budget->SetBudget(4);
    EXPECT_EQ(Notes(), "") << "c does not fit, and the others wait for it";
    budget->SetBudget(9);
    // c and a take 5 + 2 = 7. With b it would be 10, one too many.
    EXPECT_EQ(Notes(), "+c +a ");
    budget->SetBudget(7);
    EXPECT_EQ(Notes(), "");
}

TEST_F(QualityBudgetTest, ARemovedPayloadIsGoneOnce) {
    const auto a = Add("a", 1, 4), b = Add("b", 1, 5), c = Add("c", 1, 5);
    EXPECT_EQ(Notes(), "+a +b -c ");
    for (int times = 0; times < 2; ++times) budget->RemovePayload(a.Get());
    EXPECT_EQ(budget->GetPayload(), 5);
    budget->RemovePayload(nullptr);
    New<QualityBudget>(10)->RemovePayload(b.Get());
    EXPECT_EQ(budget->GetPayload(), 5);
    // Removing a calls no callback, nor does it bring back c, though 5 + 5 would fit. That waits
    // for the next SetBudget.
    EXPECT_EQ(Notes(), "");
    budget->SetBudget(11);
    EXPECT_EQ(Notes(), "+c ");
    budget->RemovePayload(c.Get());
    budget->SetBudget(0);
    budget->SetBudget(10);
    EXPECT_EQ(Notes(), "-b +b ");
}

// Both callbacks are the scripts', who may fail or change the budget.
TEST_F(QualityBudgetTest, CallbacksMayDoAnything) {
    static QualityBudget* changed;
    changed = budget.Get();
    // Counted as on although its callback throws. When "a" pushes it out, its other callback
    // lowers the budget to 3, and the 5 of "a" no longer fit.
    budget->AddPayload(
        1, 8, +[] { throw std::runtime_error("no"); }, +[] { changed->SetBudget(3); });
    EXPECT_EQ(budget->GetPayload(), 8);
    Add("a", 2, 5);
    EXPECT_EQ(budget->GetPayload(), 0);
    EXPECT_EQ(Notes(), "-a ") << "too dear before it was on";
}

TEST_F(QualityBudgetTest, WhoAsksAgainWhileHeIsSwitchedOffTakesNoRoom) {
    static QualityBudget* asked;
    static int times;
    static void (*const ask)() = [] {
        ++times;
        asked->AddPayload(1, 10, &Nothing, ask);
    };
    asked = budget.Get(), times = 0;
    ask();
    Add("a", 2, 5);
    // Once by hand and once when "a" pushes the payload out. Were the new, waiting payload
    // switched off as well, it would ask again without end.
    EXPECT_EQ(times, 2);
    EXPECT_EQ(budget->GetPayload(), 5);
    budget->SetBudget(15);
    EXPECT_EQ(budget->GetPayload(), 15);
}

TEST_F(QualityBudgetTest, WhoReplacesHimselfWhenHeIsSwitchedOnWaitsForTheNextChange) {
    static QualityBudget* changed;
    static Ref<QualityBudget::PayloadHandle> last;
    static void (*const replace)() = [] {
        const auto next = changed->AddPayload(1, 10, replace, &Nothing); // has no room yet
        // The new handle is stored before the old payload is removed. The new one must not be
        // switched on within the same SetBudget, or each would replace itself again for ever.
        changed->RemovePayload(std::exchange(last, next).Get());
    };
    changed = budget.Get();
    budget->SetBudget(0);
    last = budget->AddPayload(1, 10, replace, &Nothing);
    budget->SetBudget(10);
    EXPECT_EQ(budget->GetPayload(), 0);
    // The handle is static and would otherwise outlive the test's budget.
    last = nullptr;
}

} // namespace
