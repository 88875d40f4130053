/*
 * Checks how components and objects are found: by type, base class and interface, up and down the
 * hierarchy, by path and by tag, and with inactive or doomed ones about. The last test replaces an
 * object's Transform by a derived one and checks that what pointed to the old one follows.
 */
#include "SceneTest.h"

#include "engine/scene/Instantiate.h"

using namespace Engine;

namespace {

struct Openable {
    virtual ~Openable() = default;
    virtual int Size() const = 0;
};
struct Door : Behaviour, Openable {
    ENGINE_TYPE(Door, Behaviour)
public:
    int size = 0;
    int Size() const override { return size; }
};
// Gate describes nothing of its own and still keeps both rules: adding one brings a Recorder along
// and makes AddComponent<Door> return the gate.
ENGINE_DESCRIBE(Door) { type.OnePerObject().Requires<Recorder>(); }
struct Gate : Door {
    ENGINE_TYPE(Gate, Door)
};
ENGINE_DESCRIBE(Gate) {}
struct Wide : Transform {
    ENGINE_TYPE(Wide, Transform)
public:
    Vector3 restoredAt;
    // Notes the position as it stands when the hook runs; a hook called before the base had its
    // values back would not note 7, 8, 9.
    void Restore() { restoredAt = GetLocalPosition(); }
};
ENGINE_DESCRIBE(Wide) { type.AfterRestore<&Wide::Restore>(); }

} // namespace

TEST_F(SceneTest, ComponentsAreFoundByTypeBaseAndInterface) {
    const Ref<SceneObject> house = SceneObject::Make("house"), room = SceneObject::Make("room", house->transform);
    Gate* gate = room->AddComponent<Gate>();
    gate->size = 7;
    EXPECT_TRUE(room->GetComponent<Recorder>()) << "gates require one";
    EXPECT_EQ(room->AddComponent<Door>(), gate) << "one door an object";
    EXPECT_EQ(house->GetComponent<Door>(), nullptr);
    EXPECT_EQ(house->GetComponentInChildren<Door>(), gate);
    ASSERT_TRUE(house->GetComponentInChildren<Openable>());
    EXPECT_EQ(house->GetComponentInChildren<Openable>()->Size(), 7);
    EXPECT_EQ(house->GetComponent<Openable>(), nullptr);
    EXPECT_EQ(room->GetComponentsInParent<Transform>(), (std::vector{room->transform, house->transform}));
    EXPECT_EQ(FindObjectsOfType<Door>(), std::vector<Door*>{gate});

    room->SetActive(false);
    EXPECT_EQ(house->GetComponentInChildren<Door>(), nullptr);
    EXPECT_EQ(house->GetComponentInChildren<Door>(true), gate);
    EXPECT_EQ(FindObjectOfType<Door>(), nullptr);
    EXPECT_EQ(FindObjectOfType<Door>(true), gate);
    room->SetActive(true);

    // The gate itself ends only later, but lookups leave it out from here on, so GetOrAddComponent
    // makes a new one.
    Destroy(gate);
    EXPECT_EQ(room->GetComponent<Door>(), nullptr);
    EXPECT_NE(room->GetOrAddComponent<Gate>(), gate);
}

TEST_F(SceneTest, ObjectsAreFoundByPathAndTag) {
    const auto make = [](const char* name, const Ref<SceneObject>& parent = nullptr) {
        return SceneObject::Make(name, parent ? parent->transform : nullptr);
    };
    // Two objects are named Main: the first at the top with nothing below it, the other in
    // World/Main/Models/Tree. A search has to go on after the first match of a name, each part of
    // a path means a direct child, and a leading slash ties the path to the top.
    const auto first = make("Main"), second = make("World"), main = make("Main", second), models = make("Models", main),
               tree = make("Tree", models);
    EXPECT_EQ(SceneObject::Find("Main/Models"), models) << "the first Main lacks them";
    EXPECT_EQ(SceneObject::Find("Main"), first);
    EXPECT_EQ(SceneObject::Find("Main/Tree"), nullptr);
    EXPECT_EQ(SceneObject::Find("/World/Main/Models"), models);
    EXPECT_EQ(SceneObject::Find("/Main/Models"), nullptr) << "that Main has a parent";
    EXPECT_EQ(second->transform->Find("Main/Models/Tree"), tree->transform);
    EXPECT_EQ(second->transform->Find("Models"), nullptr);
    tree->tag = "Green";
    EXPECT_EQ(SceneObject::FindWithTag("Green"), tree);
    main->SetActive(false);
    EXPECT_EQ(SceneObject::Find("Main/Models"), nullptr);
    EXPECT_EQ(SceneObject::FindWithTag("Green"), nullptr);
    // Finding from a transform includes inactive objects, unlike SceneObject::Find.
    EXPECT_EQ(second->transform->Find("Main/Models"), models->transform);
}

TEST_F(SceneTest, AnotherKindOfTransformTakesThePlaceOfThePlainOne) {
    const Ref<SceneObject> top = SceneObject::Make("top"), object = SceneObject::Make("object", top->transform),
                           below = SceneObject::Make("below", object->transform);
    Recorder* recorder = object->AddComponent<Recorder>();
    top->transform->SetPosition({1, 2, 3});
    const Ref<Transform> former = object->transform;
    Wide* wide = object->AddComponent<Wide>();
    EXPECT_FALSE(former);
    EXPECT_TRUE(object->transform == wide && recorder->transform == wide && below->transform->GetParent() == wide);
    // The Recorder and the Wide; the plain transform no longer counts.
    EXPECT_EQ(object->Components().size(), 2u);
    EXPECT_EQ(below->transform->GetPosition(), (Vector3{1, 2, 3}));
    EXPECT_EQ(object->AddComponent<Wide>(), wide);
    Frame::Run();
    top->transform->SetPosition({4, 5, 6});
    EXPECT_EQ(below->transform->GetPosition(), (Vector3{4, 5, 6}));

    wide->SetLocalPosition({7, 8, 9});
    EXPECT_EQ(Instantiate(Ref<Wide>(wide))->restoredAt, (Vector3{7, 8, 9})) << "what the base restores comes first";
}
