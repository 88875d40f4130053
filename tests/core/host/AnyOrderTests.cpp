/*
 * Puts scene objects and components through random but repeatable operations, and checks that the
 * game still runs its scripts afterwards. Muddle draws from a seeded generator whether to build a
 * new object or change an existing one, and the Meddler components it adds call back into it, so
 * that changes nest inside other changes. The fixture starts a small game whose script counts
 * frames, which lets the last test see that none was missed. The other tests check the errors that
 * name a missing component or field, and the limit on bubbles that spawn themselves.
 */
#include "client/FirstRun.h"
#include "core/host/GameTest.h"
#include "core/host/scripts/ScriptLooper.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/TypedTextView.h"
#include "engine/ui/graphics/Image.h"
#include "render/features/picture/UnderWater.h"
#include "tools/log/LogRecording.h"
#include "ui/graphics/MeshSprite.h"
#include "ui/lists/LoopScrollView.h"
#include "ui/loading/PrefabLoaders.h"

#include <random>

using namespace Engine;
using namespace Client;

namespace {

// Does what content and scripts may do to things of all types, in an order that nobody has thought of, also from within callbacks.
class Muddle {
public:
    explicit Muddle(unsigned seed);
    ~Muddle();
    void Act();
    static void Call() { // from a callback
        // Acts one time in eight, and only while a Muddle lives and fewer than three Acts are
        // under way; without that limit changes could set off further changes without end.
        if (running && running->depth < 3 && !running->Pick(8)) running->Act();
    }

private:
    // The Muddle that callbacks reach, null outside its lifetime. There may be one at a time, as
    // the destructor clears this whichever object it points to.
    static inline Muddle* running = nullptr;
    std::mt19937 random;
    std::vector<const Type*> types;
    std::vector<Ref<Object>> assets;
    // Weak, so that recording an object does not keep it alive; AnyThing drops the dead entries.
    std::vector<WeakRef<SceneObject>> things;
    int depth = 0;

    // count must not be zero, as the remainder would be undefined; callers check for empty lists
    // where they can occur.
    size_t Pick(size_t count) { return random() % count; }
    template <class T> auto& Any(const T& list) { return list[Pick(list.size())]; }
    SceneObject* AnyThing();
    Transform* AnyParent(const SceneObject* child);
    Object* AnyObject(const Type& type);
    void Fill(void* owner, const std::vector<Field>& fields);
    void Fill(void* value, const ValueType& type);
    void Make();
    void Change(SceneObject& thing);
};

// Passes its callbacks on to the running Muddle, so that objects change while the engine is still
// creating, enabling, drawing or destroying them.
struct Meddler : CameraBehaviour {
    ENGINE_TYPE(Meddler, CameraBehaviour)

private:
    void OnCreate() override { Muddle::Call(); }
    void OnEnable() override { Muddle::Call(); }
    void OnDisable() override { Muddle::Call(); }
    void OnDestroy() override { Muddle::Call(); }
    void OnFrame() override { Muddle::Call(); }
    void OnParentChanged() override { Muddle::Call(); }
    void OnWillDraw(Camera&) override { Muddle::Call(); }
};
ENGINE_DESCRIBE(Meddler) {}

Muddle::Muddle(unsigned seed) : random(seed) {
    // Create is called just to learn whether a type can be made; the sweep below clears up the
    // components this leaves.
    for (const Type* type : Component::StaticType().Derived())
        if (type->Create() && !type->Is(Transform::StaticType()) && !type->Is(GameRoot::StaticType())) types.push_back(type);
    Objects::Sweep(); // nobody else finds components that belong to no object
    // Has to come before the cut to sixty, so that the seed also decides which types take part.
    std::ranges::shuffle(types, random);
    // Relies on sixty or more types: a shorter list would be padded with null pointers, which Make
    // and Change dereference.
    types.resize(60); // so that they meet more often
    // The references keep what was loaded alive. AnyObject draws its values from the types' own
    // lists of objects, not from this one.
    for (const auto& bundle : AssetBundle::AllOpen())
        for (const std::string& name : bundle->GetAllAssetNames())
            for (const auto& asset : bundle->LoadAssetWithSubAssets(name)) assets.emplace_back(asset);
    // Set last, as a callback that came earlier would find the lists half filled.
    running = this;
}

Muddle::~Muddle() {
    // Cleared first, so that callbacks of the destruction below start no new Act, which could
    // alter things under the loop.
    running = nullptr;
    for (const auto& thing : things) DestroyNow(thing.Get());
}

SceneObject* Muddle::AnyThing() {
    std::erase_if(things, [](const auto& thing) { return !thing; });
    if (things.empty()) return nullptr;
    SceneObject* thing = Any(things).Get();
    // A thing with children gives way to one of them half of the time, so that parts get changed,
    // too.
    return thing->Children().empty() || Pick(2) ? thing : Any(thing->Children()).Get();
}

Transform* Muddle::AnyParent(const SceneObject* child) {
    const SceneObject* parent = Pick(3) ? AnyThing() : SceneObject::Find("Screen");
    // A parent that lies below the child would close a ring, so null is returned instead, as it is
    // when there is nothing to choose from.
    return parent && !(child && parent->transform->IsChildOf(*child->transform)) ? parent->transform : nullptr;
}

Object* Muddle::AnyObject(const Type& type) {
    std::vector<Object*> fit = type.AllObjects(); // those of templates, too
    // Null one time in six even where something fits, as a reference in content may be empty.
    return fit.empty() || !Pick(6) ? nullptr : Any(fit);
}

void Muddle::Fill(void* owner, const std::vector<Field>& fields) {
    for (const Field& field : fields)
        if (Pick(2)) Fill(field.In(owner), *field.type);
}

// Writes random values by kind, going down into records and items. Kinds without a case here keep
// the values they have.
void Muddle::Fill(void* value, const ValueType& type) {
    switch (type.kind) {
    case Kind::Bool: *static_cast<bool*>(value) = Pick(2); break;
    case Kind::Reference:
    case Kind::WeakReference:
        if (type.type->Is(Object::StaticType())) type.set(value, AnyObject(*type.type));
        break;
    case Kind::Record: Fill(value, *type.fields); break;
    // Gives the list nought to two items, then fills them as in an array. The items are asked for
    // after the resize, as it may move them.
    case Kind::List: type.resize(value, Pick(3)); [[fallthrough]];
    case Kind::Array: {
        const auto items = type.items(value);
        for (size_t i = 0; i < items.count; ++i) Fill(static_cast<char*>(items.first) + i * type.element->size, *type.element);
        break;
    }
    default: break;
    }
}

// As content has it: fields first, then it wakes.
void Muddle::Make() {
    const Ref<SceneObject> plan = New<SceneObject>("Thing");
    const Ref<SceneObject> part = New<SceneObject>("Part");
    part->transform->SetParent(plan->transform);
    plan->AddComponent(*Any(types));
    if (Pick(2)) plan->AddComponent<Meddler>();
    part->AddComponent(*Any(types));
    for (SceneObject* object : {plan.Get(), part.Get()})
        for (size_t i = 1; i < object->Components().size(); ++i) {
            Component& component = *object->Components()[i];
            const Type& type = component.GetType();
            // Fill writes straight into memory, so a component learns of its new values just
            // through this pair of hooks, where its type has them.
            if (type.beforeStore) type.beforeStore(component);
            Fill(&component, type.fields);
            if (type.afterRestore) type.afterRestore(component);
        }
    // The copy is what gets recorded; the plan has done its work once its fields are copied.
    things.emplace_back(Instantiate(plan, AnyParent(nullptr)));
    DestroyNow(plan.Get());
}

void Muddle::Change(SceneObject& thing) {
    // This may be the Transform, which cases 5 and 6 spare, because code here takes
    // thing.transform for granted.
    Component* component = Any(thing.Components()).Get();
    auto* behaviour = Cast<Behaviour>(component);
    switch (Pick(8)) {
    case 0: thing.AddComponent(*Any(types)); break;
    case 1: thing.SetActive(!thing.IsActiveSelf()); break;
    case 2:
        if (behaviour) behaviour->SetEnabled(!behaviour->GetEnabled());
        break;
    case 3: thing.transform->SetParent(AnyParent(&thing)); break;
    case 4:
        // Copying stops at a hundred entries, dead ones counted until AnyThing drops them.
        if (things.size() < 100) things.emplace_back(Instantiate(Ref<SceneObject>(&thing), AnyParent(&thing)));
        break;
    case 5:
        if (component != thing.transform) DestroyNow(component);
        break;
    case 6:
        if (component != thing.transform) Destroy(component);
        break;
    case 7: Pick(2) ? Destroy(&thing) : DestroyNow(&thing); break;
    }
}

void Muddle::Act() {
    ++depth;
    try {
        // The strong reference keeps the object valid while Change works on it, even if a nested
        // Act destroys it. One draw in three, and an empty list, lead to Make.
        const Ref<SceneObject> thing = Pick(3) ? AnyThing() : nullptr;
        thing ? Change(*thing) : Make();
    } catch (const std::exception&) { // which whoever calls has to expect
    }
    // Reached after a caught error, too; a depth left too high would in time shut the callbacks
    // out.
    --depth;
}

struct AnyOrderTest : GameTest {
    // The files have to exist before Start. The script answers GetMainRoleLevel with its count of
    // frames, so that a test can read it through GameRoot.
    AnyOrderTest() {
        Write("project.json", R"({ "version": "1.0", "roots": [")" + std::filesystem::absolute("content").string() +
                                  R"(", "assets"], "settings": { "screen": [64, 48] }, "scenes": ["Start.scene"] })");
        Write("assets/Start.scene",
              R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }],
            "children": [{ "name": "Eye", "tag": "MainCamera", "components": [{ "Camera": {} }] },
                         { "name": "Screen", "components": [{ "Canvas": {} }, { "GraphicRaycaster": {} }] }] }] })");
        WriteStartUp("local frames = 0  function GameUpdate() frames = frames + 1 end  function GameLateUpdate() end "
                     "function GetMainRoleLevel() return frames end");
        Start();
        Frames(2);
        // Drops the errors of the start, so that Wake reports those of its own component.
        Errors();
    }

    ~AnyOrderTest() override { LogRecording::Stop(); } // `ShowFPS` may have begun it

    // Makes a T asleep, lets the function spoil it, and tells the first error of its waking.
    template <class T> std::string Wake(const auto& spoil) {
        const Ref<SceneObject> thing = SceneObject::Make("Thing", SceneObject::Find("GameRoot/Screen")->transform);
        // Inactive while it is put together, so that the component wakes after spoil has done its
        // part.
        thing->SetActive(false);
        spoil(*thing->AddComponent<T>());
        thing->SetActive(true);
        // Errors of OnStart or Rebuild may come in a later frame instead of within SetActive.
        Frames(2);
        DestroyNow(thing.Get());
        const auto errors = Errors();
        return errors.empty() ? "" : errors.front();
    }
};

TEST_F(AnyOrderTest, WhatIsMissingBesideIsNamed) {
    // Builds a spoiler that takes a neighbouring component away before the one under test wakes.
    const auto without = [](const Type& type) { return [&type](Component& one) { DestroyNow(one.sceneObject->GetComponent(type)); }; };
    EXPECT_EQ(Wake<MeshSprite>(without(MeshRenderer::StaticType())), "[MeshSprite]OnCreate, Thing has no MeshRenderer");
    EXPECT_EQ(Wake<FirstRun>(without(GameRoot::StaticType())), "[FirstRun]OnCreate, Thing has no GameRoot");
    EXPECT_EQ(Wake<ScriptLooper>([](ScriptLooper&) {}), "[ScriptLooper]OnStart, Thing has no GameRoot");
    // The word template is needed because the type of one depends on the lambda's auto parameter.
    EXPECT_EQ(Wake<UI::TypedTextView>([](auto& one) { one.sceneObject->template AddComponent<UI::Image>(); }),
              "[Image]Rebuild, Thing has no Text");
    EXPECT_EQ(Wake<LoopScrollView>([](auto& one) { one.loopRoot = SceneObject::Make("Strip", one.transform); }),
              "[LoopScrollView]OnCreate, loopRoot has no RectTransform");
    EXPECT_EQ(Wake<LoopScrollView>([](LoopScrollView&) {}), "[LoopScrollView]OnCreate, childItemPrefab is missing");
    EXPECT_EQ(Wake<UIPrefabLoaderSync>([](auto& one) { one.prefab = one.sceneObject; }),
              "[UIPrefabLoaderSync]OnEnable, prefab is what this stands in");
}

TEST_F(AnyOrderTest, BubblesOfBubblesAreFew) {
    auto* bubble = SceneObject::Make("Bubble")->AddComponent<QxBubbleBehaviour>();
    // The bubble spawns copies of itself, so without a limit each copy would bring more.
    bubble->smallBubble = bubble->sceneObject;
    Frames(6);
    EXPECT_EQ(FindObjectsOfType<QxBubbleBehaviour>().size(), 3u);
}

TEST_F(AnyOrderTest, TheGameOutlivesThemAll) {
    // The counter has run since the start, so just the difference counts: three seeds of sixty
    // frames make 180.
    const int before = GameRoot::Instance()->GetMainRoleLevel();
    for (const unsigned seed : {1, 2, 3}) {
        Muddle muddle(seed);
        for (int frame = 0; frame < 60; ++frame) {
            // Four outer Acts, then a frame in which the Meddlers may add theirs.
            for (int i = 0; i < 4; ++i) muddle.Act();
            Frames(1);
        }
    }
    EXPECT_EQ(GameRoot::Instance()->GetMainRoleLevel(), before + 3 * 60); // the scripts were called in each frame
}

} // namespace
