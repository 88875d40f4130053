/*
 * Checks object lifetime, reflection, delegates and events on a small tower type. Ending an object
 * empties the references to it at once, but its memory stays until Objects::Sweep, so the tests
 * count living towers before and after sweeps. The count is shared by the tests, and the fixture
 * sweeps and expects zero after each one. A tower left over by one test would therefore upset the
 * numbers of the next.
 */
#include "engine/object/EngineEvent.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct Tower : Object {
    ENGINE_TYPE(Tower, Object)
public:
    // Raised and lowered by constructor and destructor, so it tells when memory really goes, not
    // when an object is ended.
    static inline int alive = 0;
    Tower() { ++alive; }
    ~Tower() { --alive; }

    Ref<Tower> neighbour;
    std::vector<Ref<Tower>> others;
    std::vector<float> heights;
    std::string motto = "none";
    int stones = 3;
    bool rang = false;

    void Ring(int times) { stones = times, rang = true; }
    void Fall() { Objects::End(*this); }
};
ENGINE_DESCRIBE(Tower) {
    type.Field("neighbour", &Tower::neighbour)
        .Field("others", &Tower::others)
        .Field("heights", &Tower::heights)
        .Field("motto", &Tower::motto)
        .Method("Ring", &Tower::Ring);
}

struct HighTower : Tower {
    ENGINE_TYPE(HighTower, Tower)
};
ENGINE_DESCRIBE(HighTower) {}

struct ObjectTest : testing::Test {
    // Runs after the test body, whose local references are gone by then, so this sweep can take
    // what they held.
    ~ObjectTest() override {
        Objects::Sweep();
        EXPECT_EQ(Tower::alive, 0);
    }
};

TEST_F(ObjectTest, RingsOfReferencesGoOnceDestroyed) {
    Ref<Tower> a = New<Tower>(), b = New<Tower>();
    // Each now holds the other, a ring that counting references alone would never free.
    a->neighbour = b, b->neighbour = a;
    WeakRef<Tower> weak = a;
    auto delegate = Bind<&Tower::Fall>(*a);
    delegate();
    EXPECT_FALSE(a);
    EXPECT_TRUE(a == nullptr && weak == nullptr && b->neighbour == nullptr);
    EXPECT_THROW(a->Fall(), MissingObject);
    EXPECT_EQ(Tower::alive, 2) << "members stay good until the sweep";
    Objects::Sweep();
    EXPECT_EQ(Tower::alive, 1);
    delegate(); // its only target is gone
    b = nullptr;
    EXPECT_EQ(Tower::alive, 1) << "goes in the next sweep";
}

TEST_F(ObjectTest, AnObjectTakenUpAgainBeforeTheSweepStays) {
    // The temporary reference dies with this statement, leaving the tower without an owner, though
    // not yet deleted.
    Tower* plain = New<Tower>().Get();
    Ref<Tower> again = plain;
    Objects::Sweep();
    EXPECT_TRUE(again);
}

TEST_F(ObjectTest, TypesKnowTheirNamesBasesFieldsAndObjects) {
    const Type* type = Type::Find("HighTower");
    ASSERT_TRUE(type);
    EXPECT_EQ(type->fullName, "HighTower");
    EXPECT_EQ(Object::StaticType().fullName, "Engine.Object");
    EXPECT_TRUE(type->Is(Tower::StaticType()) && type->Is(*type) && !Tower::StaticType().Is(*type));
    // HighTower is the one type derived from Tower; another one here changes this number.
    EXPECT_EQ(Tower::StaticType().Derived().size(), 1u);

    auto object = type->Create();
    auto* tower = Cast<Tower>(object);
    ASSERT_TRUE(tower);
    EXPECT_EQ(type->objects.size(), 1u);
    // HighTower describes nothing itself, so both the field and the method are found through
    // Tower.
    const Field* motto = type->FindField("motto");
    *static_cast<std::string*>(motto->In(tower)) = "higher";
    EXPECT_EQ(tower->motto, "higher");
    type->FindMethod("Ring")->Call(*object, 7);
    EXPECT_EQ(tower->stones, 7);
}

TEST_F(ObjectTest, DelegatesCompareAddAndTakeAwayLikeLists) {
    Ref<Tower> a = New<Tower>(), b = New<Tower>();
    static int calls;
    calls = 0;
    using Action = Delegate<void()>;
    const Action plain = [] { ++calls; };
    Action sum = plain + Bind<&Tower::Fall>(*a) + plain + Bind<&Tower::Fall>(*b);
    // The sum is plain, a, plain, b. Of two equal entries the last goes, leaving plain, a, b.
    EXPECT_EQ(sum - plain, plain + Bind<&Tower::Fall>(*a) + Bind<&Tower::Fall>(*b));
    EXPECT_EQ(sum - (plain + Bind<&Tower::Fall>(*a)), plain + Bind<&Tower::Fall>(*b));
    // These two never stand in this order side by side, so nothing is taken away.
    EXPECT_EQ(sum - (Bind<&Tower::Fall>(*b) + plain), sum);
    sum();
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(a || b);
    EXPECT_THROW(Action()(), EmptyDelegate);
}

TEST_F(ObjectTest, AuthoredListenersComeFirstAndGetTheirArgument) {
    Ref<Tower> tower = New<Tower>();
    EngineEvent<int> event;
    event.authored.push_back({tower, "Ring", AuthoredListener::Mode::EventArguments, {}});
    event.authored.push_back({tower, "NoSuchMethod", AuthoredListener::Mode::None, {}});
    static int seen;
    event.AddListener([](int) { throw std::runtime_error("first listener"); });
    event.AddListener([](int value) { seen = value; });
    // Neither the unknown method nor the exception of the first listener keeps the 5 from the last
    // one.
    event.Invoke(5);
    EXPECT_EQ(tower->stones, 5);
    EXPECT_EQ(seen, 5);
}

} // namespace
