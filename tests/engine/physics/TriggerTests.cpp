/*
 * Runs physics frame by frame and compares the text that trigger callbacks leave behind. A
 * Gatekeeper adds an entry to one static log for each callback it gets, and Next runs a frame and
 * empties that log, so an expectation covers what happened since the log was last taken. Gates and
 * visitors both carry a Gatekeeper, so one meeting normally shows up from both sides. The log and
 * the reaction outlive a test, and the fixture's destructor clears them.
 */
#include "PhysicsTest.h"
#include "engine/physics/Receivers.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CharacterController.h"
#include "engine/physics/plane/BoxCollider2D.h"
#include "engine/physics/plane/CircleCollider2D.h"
#include "engine/physics/plane/PolygonCollider2D.h"

using namespace Engine;

// Notes who came and went, and does something about it.
struct Gatekeeper : Behaviour, TriggerReceiver, TriggerReceiver2D {
    ENGINE_TYPE(Gatekeeper, Behaviour)

public:
    static inline std::string log;
    static inline std::function<void(Gatekeeper&, Component& other)> react;

    static std::string Take() { return std::exchange(log, {}); }

private:
    // Both names are read before the reaction runs, because it may destroy either side; nothing is
    // touched after it. The trailing space parts one entry from the next, as in "gate+guest
    // guest+gate ".
    void Note(const char* what, Component& other) {
        log += GetName() + what + other.GetName() + " ";
        if (react) react(*this, other);
    }
    void OnTriggerEnter(Collider& other) override { Note("+", other); }
    void OnTriggerExit(Collider& other) override { Note("-", other); }
    // Leaving a 2D area is not noted, so a lost overlap leaves the log empty.
    void OnTriggerEnter2D(Collider2D& other) override { Note("+", other); }
};
ENGINE_DESCRIBE(Gatekeeper) {}

namespace {

class TriggerTest : public PhysicsTest {
protected:
    ~TriggerTest() override {
        Gatekeeper::react = nullptr;
        Gatekeeper::Take();
    }
    static BoxCollider& MakeGate(const Vector3& position, const std::string& name = "gate") {
        BoxCollider& gate = Make<BoxCollider>(position, name);
        gate.SetIsTrigger(true);
        gate.sceneObject->AddComponent<Gatekeeper>();
        return gate;
    }
    static BoxCollider& MakeVisitor(const Vector3& position, const std::string& name = "guest") {
        BoxCollider& visitor = Make<BoxCollider>(position, name);
        visitor.sceneObject->AddComponent<Rigidbody>()->isKinematic = true;
        visitor.sceneObject->AddComponent<Gatekeeper>();
        return visitor;
    }
    static std::string Next() {
        Frame::Run();
        return Gatekeeper::Take();
    }
};

TEST_F(TriggerTest, EachEntranceHasItsExit) {
    BoxCollider& gate = MakeGate({});
    Make<BoxCollider>({}, "wall"); // was always there, and is no visitor
    BoxCollider& guest = MakeVisitor({5, 0, 0});
    EXPECT_EQ(Next(), "");
    guest.transform->SetPosition({0.5f, 0, 0});
    EXPECT_EQ(Next(), "gate+guest guest+gate ");
    EXPECT_EQ(Next(), "");
    guest.transform->SetPosition({5, 0, 0});
    EXPECT_EQ(Next(), "gate-guest guest-gate ");

    guest.transform->SetPosition({});
    Next();
    // A disabled collider counts as gone for both sides, although its object and Gatekeeper live
    // on.
    guest.SetEnabled(false);
    EXPECT_EQ(Next(), "gate-guest guest-gate ");
    guest.SetEnabled(true);
    EXPECT_EQ(Next(), "gate+guest guest+gate ");
    // The gate's own receiver is inactive now, so only the guest tells of the parting.
    gate.sceneObject->SetActive(false);
    EXPECT_EQ(Next(), "guest-gate ");
    gate.sceneObject->SetActive(true);
    Next();
    Destroy(guest.sceneObject);
    EXPECT_EQ(Next(), "gate-guest ");
    EXPECT_EQ(Next(), "");

    // The hero carries no Gatekeeper, so the meeting has one entry instead of two.
    Make<CharacterController>({}, "hero");
    EXPECT_EQ(Next(), "gate+hero ");
}

// Whatever a callback does away with, the others hear of it, and nothing is touched that is gone.
TEST_F(TriggerTest, CallbacksMayDestroyEverybody) {
    const auto destroyAll = [](Gatekeeper& self, Component& other) {
        DestroyNow(other.sceneObject);
        DestroyNow(self.sceneObject);
    };
    const auto destroyOther = [](Gatekeeper&, Component& other) { DestroyNow(other.sceneObject); };
    const auto destroyCollider = [](Gatekeeper& self, Component&) { DestroyNow(self.GetComponent<Collider>()); };
    const auto crowd = [] {
        for (int i = 0; i < 4; ++i) {
            MakeGate({}, "g" + std::to_string(i)), MakeVisitor({}, "v" + std::to_string(i));
            CircleCollider2D& area = Make<CircleCollider2D>({}, "a" + std::to_string(i));
            area.isTrigger = true;
            area.sceneObject->AddComponent<Gatekeeper>();
        }
    };
    for (const auto& react : std::vector<std::function<void(Gatekeeper&, Component&)>>{destroyAll, destroyOther, destroyCollider}) {
        crowd();
        Gatekeeper::react = react;
        std::map<std::string, int> entries;
        Frame::Run(), Frame::Run();
        // Cleared first, so that the cleanup below sets off no further destruction.
        Gatekeeper::react = nullptr;
        for (const Object* object : SceneObject::StaticType().AllObjects()) DestroyNow(const_cast<Object*>(object));
        std::istringstream log(Gatekeeper::Take());
        for (std::string entry; log >> entry;) {
            const size_t sign = entry.find_first_of("+-");
            // Keeps a balance for each ordered pair: "g0+v1" takes "g0 v1" to 1 and "g0-v1" back
            // to 0. A second entrance without an exit would give 2, an exit without an entrance
            // -1.
            const int isIn = entries[entry.substr(0, sign) + " " + entry.substr(sign + 1)] += entry[sign] == '+' ? 1 : -1;
            EXPECT_TRUE(isIn == 0 || isIn == 1) << entry;
        }
        // With an empty log the loop above would check nothing and pass.
        EXPECT_FALSE(entries.empty());
    }
}

TEST_F(TriggerTest, AreasTellWhenTheyBeginToOverlap) {
    BoxCollider2D& area = Make<BoxCollider2D>({0, 0, 0}, "area");
    area.isTrigger = true;
    area.sceneObject->AddComponent<Gatekeeper>();
    Make<CircleCollider2D>({1.1f, 0, 50}, "near"); // beside it, but for its corner
    CircleCollider2D& ball = Make<CircleCollider2D>({0.8f, 0.8f, 0}, "ball");
    Make<PolygonCollider2D>({}, "zone").points = {{-1, -1}, {1, -1}, {0, 1}};
    EXPECT_EQ(Next(), "area+ball ");
    EXPECT_EQ(Next(), "");
    // For a box one unit wide and circles of radius 0.5, the turn moves a corner from 0.5 to 0.71
    // along x. That leaves 0.39 to the centre of "near", which is touched despite its z of 50.
    area.transform->SetEulerAngles({0, 0, 45});
    EXPECT_EQ(Next(), "area+near ");
    ball.transform->SetPosition({9, 0, 0});
    EXPECT_EQ(Next(), "");
    ball.radius = 8.5f;
    EXPECT_EQ(Next(), "area+ball ");
}

} // namespace
