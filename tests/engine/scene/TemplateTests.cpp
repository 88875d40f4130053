/*
 * Checks what Instantiate makes of a template: which fields are copied, where references lead
 * afterwards, and when the copy wakes. Objects from New sleep and serve as templates, while those
 * from SceneObject::Make stand in the scene. Guide has described fields of many shapes beside
 * members left out of the description, so that one copy can show both. Recorder tells when a copy
 * wakes, and Deed does the same for data assets.
 */
#include "SceneTest.h"

#include "engine/object/EngineEvent.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/ScriptableObject.h"

using namespace Engine;

namespace {

struct Route {
    Ref<Transform> goal;
    int length = 0;
    static void Describe(TypeBuilder<Route>& type) { type.Field("goal", &Route::goal).Field("length", &Route::length); }
};

struct Lamp {
    float height = 0;
    bool isOil = false;
    bool isLit = false; // run-time state
    bool operator==(const Lamp&) const = default;
    static void Describe(TypeBuilder<Lamp>& type) { type.Field("height", &Lamp::height).Field("isOil", &Lamp::isOil); }
};

struct Guide : Behaviour {
    ENGINE_TYPE(Guide, Behaviour)
public:
    Ref<SceneObject> inside, outside;
    WeakRef<Guide> self;
    std::vector<Ref<Transform>> stops;
    std::vector<Route> routes;
    std::array<Ref<Object>, 2> pair;
    Lamp lamp;
    std::vector<Lamp> lamps;
    std::string text;
    std::vector<float> numbers;
    int level = 0;
    EngineEvent<> left;
    int visits = 0;   // run-time state
    int restored = 0; // level when the fields were complete

    void Visit() { ++visits; }
    void Restore() { restored = level; }
};
ENGINE_DESCRIBE(Guide) {
    type.Field("inside", &Guide::inside).Field("outside", &Guide::outside).Field("self", &Guide::self).Field("stops", &Guide::stops);
    type.Field("routes", &Guide::routes).Field("pair", &Guide::pair).Field("text", &Guide::text).Field("numbers", &Guide::numbers);
    type.Field("lamp", &Guide::lamp).Field("lamps", &Guide::lamps);
    // Restore runs when the described fields are filled: restored can be 3 in a copy only if level
    // was set before it.
    type.Field("level", &Guide::level).Field("left", &Guide::left).Method("Visit", &Guide::Visit).AfterRestore<&Guide::Restore>();
}

struct Deed : ScriptableObject {
    ENGINE_TYPE(Deed, ScriptableObject)
public:
    int value = 0;
    // Counts OnEnable less OnDisable over all instances, so 0 at the end means that none was left
    // enabled.
    static inline int enabled = 0;

private:
    void OnEnable() override { ++enabled; }
    void OnDisable() override { --enabled; }
};
ENGINE_DESCRIBE(Deed) { type.Field("value", &Deed::value); }

} // namespace

TEST_F(SceneTest, ACopyRefersToItsOwnPartsAndStartsAfresh) {
    const Ref<SceneObject> away = SceneObject::Make("away"), tower = New<SceneObject>("tower"), room = New<SceneObject>("room");
    room->transform->SetParent(tower->transform);
    room->transform->SetLocalPosition({1, 2, 3});
    room->layer = 5, room->tag = "Room";
    auto* guide = tower->AddComponent<Guide>();
    // One reference leads into the template, one out of it and one to itself. In a copy the first
    // and last have to lead to the copy's own parts, the second still to away.
    guide->inside = room, guide->outside = away, guide->self = guide;
    guide->stops = {room->transform, away->transform, nullptr};
    guide->routes = {{room->transform, 4}, {away->transform, 5}};
    guide->pair = {guide, away};
    guide->text = "up", guide->numbers = {1, 2}, guide->level = 3;
    // An authored entry holds its target and the method's name; the listener added next exists at
    // run time alone.
    guide->left.authored.push_back({guide, "Visit"});
    guide->left.AddListener(Bind<&Guide::Visit>(*guide));
    guide->visits = 9;
    guide->lamp = {1, true, true};
    guide->lamps = {{2, false, true}, {3, true, false}};

    // Asked for a component, Instantiate copies the whole object with its children and returns the
    // matching component of the copy.
    const Ref<Guide> copy = Instantiate(Ref<Guide>(guide));
    const Ref<SceneObject> copiedRoom = copy->transform->GetChild(0)->sceneObject;
    EXPECT_EQ(copy->GetName(), "tower(Clone)");
    EXPECT_TRUE(copy->IsActiveAndEnabled());
    EXPECT_NE(copiedRoom, room);
    EXPECT_TRUE(copiedRoom->name == "room" && copiedRoom->layer == 5 && copiedRoom->tag == "Room");
    EXPECT_EQ(copiedRoom->transform->GetPosition(), (Vector3{1, 2, 3}));
    EXPECT_TRUE(copy->inside == copiedRoom && copy->outside == away && copy->self == copy.Get());
    EXPECT_EQ(copy->stops, (std::vector<Ref<Transform>>{copiedRoom->transform, away->transform, nullptr}));
    EXPECT_TRUE(copy->routes[0].goal == copiedRoom->transform && copy->routes[1].goal == away->transform && copy->routes[1].length == 5);
    EXPECT_TRUE(copy->pair[0] == copy.Get() && copy->pair[1] == away.Get());
    EXPECT_TRUE(copy->text == "up" && copy->numbers == guide->numbers && copy->restored == 3 && copy->visits == 0);
    EXPECT_EQ(copy->lamp, (Lamp{1, true}));
    EXPECT_EQ(copy->lamps, (std::vector<Lamp>{{2, false}, {3, true}}));
    // The authored entry now points to the copy, so its visits go from 0 to 1. Had the old target
    // or the added listener come along, the template's 9 would have grown.
    copy->left.Invoke();
    EXPECT_EQ(copy->visits, 1) << "authored listeners are copied, others are not";
    EXPECT_EQ(guide->visits, 9);
}

TEST_F(SceneTest, ACopyWakesInItsPlace) {
    const Ref<SceneObject> lamp = New<SceneObject>("lamp");
    lamp->AddComponent<Recorder>()->copied = 4;
    lamp->transform->SetLocalPosition({1, 0, 0});
    EXPECT_EQ(Recorder::Take(), "") << "templates sleep";
    const Ref<SceneObject> post = SceneObject::Make("post");
    post->transform->SetPosition({0, 5, 0});
    Vector3 wokeAt;
    // Notes the place within OnCreate, so a copy that was moved or filled only after waking would
    // be caught here.
    Recorder::react = [&](Recorder& recorder, const std::string& callback) {
        if (callback != "OnCreate") return;
        wokeAt = recorder.transform->GetPosition();
        EXPECT_EQ(recorder.copied, 4);
    };
    Instantiate(lamp);
    EXPECT_EQ(wokeAt, (Vector3{1, 0, 0}));
    // The template's (1, 0, 0) counts from the post at (0, 5, 0), which gives (1, 5, 0). With true
    // it is kept as a world position, and a position handed over is one in the world, too.
    Instantiate(lamp, post->transform);
    EXPECT_EQ(wokeAt, (Vector3{1, 5, 0}));
    Instantiate(lamp, post->transform, true);
    EXPECT_EQ(wokeAt, (Vector3{1, 0, 0}));
    Instantiate(lamp, Vector3{7, 7, 7}, Quaternion::identity, post->transform);
    EXPECT_EQ(wokeAt, (Vector3{7, 7, 7}));

    lamp->SetActive(false);
    Recorder::Take();
    const Ref<SceneObject> dark = Instantiate(lamp);
    EXPECT_EQ(Recorder::Take(), "");
    dark->SetActive(true);
    EXPECT_EQ(Recorder::Take(), "lamp(Clone).OnCreate lamp(Clone).OnEnable");
    // The Ref still holds on to the template, but the object counts as destroyed, so copying it
    // has to throw.
    DestroyNow(lamp.Get());
    EXPECT_THROW(Instantiate(lamp), MissingObject);
}

TEST_F(SceneTest, TemplatesThatMakeEachOtherComeToAnEnd) {
    const Ref<SceneObject> egg = New<SceneObject>("egg"), hen = New<SceneObject>("hen");
    for (const auto& one : {egg, hen}) one->AddComponent<Recorder>();
    Recorder::react = [&](Recorder& recorder, const std::string& callback) {
        if (callback == "OnEnable") Instantiate(recorder.GetName().starts_with("egg") ? hen : egg, recorder.transform);
    };
    const Ref<SceneObject> first = Instantiate(egg);
    // The egg makes a hen below itself, and that hen asks for an egg while the first is still
    // being made. This is refused, which leaves two recorders.
    EXPECT_EQ(first->GetComponentsInChildren<Recorder>().size(), 2u);
    EXPECT_EQ(Instantiate(hen, first->transform)->transform->GetParent(), first->transform) << "later it may well be a part";

    const Ref<SceneObject> rabbit = New<SceneObject>("rabbit");
    rabbit->AddComponent<Recorder>();
    Recorder::react = [&](Recorder&, const std::string& callback) {
        for (int i = 0; callback == "OnEnable" && i < 3; ++i) Instantiate(rabbit);
    };
    Instantiate(rabbit);
    // Three copies from each one that wakes: generations of 1, 3, 9 and 27 make 40, and a full
    // further one of 81 would already break the limit.
    EXPECT_LT(FindObjectsOfType<Recorder>().size(), 100u);
}

TEST_F(SceneTest, DataAssetsAreEnabledAndCopied) {
    Ref<Deed> deed = ScriptableObject::CreateInstance<Deed>();
    deed->value = 3;
    Ref<Deed> copy = Instantiate(deed);
    EXPECT_EQ(copy->value, 3);
    EXPECT_EQ(Deed::enabled, 2);
    DestroyNow(deed.Get());
    EXPECT_FALSE(deed);
    // Nobody destroys the copy. Letting go of the last reference has to be enough for its
    // OnDisable to have come by the end of the next frame.
    copy = nullptr;
    Frame::Run();
    EXPECT_EQ(Deed::enabled, 0);
}
