/*
 * Checks when components get their callbacks and what survives when those callbacks change the
 * scene. Recorders write each callback into a shared log, Frame::Run plays one whole frame, and
 * Recorder::Take hands over what was logged since it was last called. Through Recorder::react a
 * test runs its own code inside a callback, for instance to destroy or reparent the very objects
 * being worked on.
 */
#include "SceneTest.h"

#include "engine/object/Delegate.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"

using namespace Engine;

TEST_F(SceneTest, CallbacksComeInTheOrderOfAnObjectsLife) {
    Recorder* a = MakeRecorder("a");
    Recorder* b = MakeRecorder("b", a->transform);
    EXPECT_EQ(Recorder::Take(), "a.OnCreate a.OnEnable b.OnCreate b.OnEnable");
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "a.OnStart b.OnStart a.OnPhysicsStep b.OnPhysicsStep a.OnFrame b.OnFrame a.OnLateFrame b.OnLateFrame");

    a->sceneObject->SetActive(false);
    EXPECT_EQ(Recorder::Take(), "a.OnDisable b.OnDisable");
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "");
    // Disabled while its object is inactive, b hears nothing of it and is passed over when a comes
    // back; its own SetEnabled later brings OnEnable, without a second OnStart.
    b->SetEnabled(false);
    a->sceneObject->SetActive(true);
    EXPECT_EQ(Recorder::Take(), "a.OnEnable");
    b->SetEnabled(true);
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "b.OnEnable a.OnPhysicsStep b.OnPhysicsStep a.OnFrame b.OnFrame a.OnLateFrame b.OnLateFrame");

    // Destroy only marks the object: the next frame still runs in full for both, and then both
    // OnDisable calls come before the first OnDestroy, the parent's first.
    Destroy(a->sceneObject);
    EXPECT_EQ(Recorder::Take(), "");
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "a.OnPhysicsStep b.OnPhysicsStep a.OnFrame b.OnFrame a.OnLateFrame b.OnLateFrame "
                                "a.OnDisable b.OnDisable a.OnDestroy b.OnDestroy");
}

// The number is a static constant of the type, so it sets the place in OnLateFrame for all its
// objects: types without one, then 1, then 2.
template <int Turn> struct Follower : Recorder { static constexpr int lateTurn = Turn; };
struct First : Follower<1> {
    ENGINE_TYPE(First, Recorder)
};
struct Second : Follower<2> {
    ENGINE_TYPE(Second, Recorder)
};
ENGINE_DESCRIBE(First) {}
ENGINE_DESCRIBE(Second) {}

TEST_F(SceneTest, TypesWithATurnComeLastInAFrame) {
    // Made in the reverse of the expected order, so that order of creation cannot pass for order
    // by turn.
    SceneObject::Make("second")->AddComponent<Second>();
    SceneObject::Make("first")->AddComponent<First>();
    MakeRecorder("other");
    Frame::Run();
    EXPECT_TRUE(Recorder::Take().ends_with(" other.OnLateFrame first.OnLateFrame second.OnLateFrame"));
}

TEST_F(SceneTest, WhatStandsBelowADestroyedObjectMayLeaveIt) {
    for (const std::string callback : {"OnDisable", "OnDestroy"}) {
        Recorder* doomed = MakeRecorder("doomed");
        Recorder* guest = MakeRecorder("guest", doomed->transform);
        MakeRecorder("own", guest->transform);
        Recorder::react = [&](const Recorder& recorder, const std::string& now) {
            // Leaves from inside the parent's own end. Guest and the object below it must then be
            // spared, which the frame after shows by calling them once more.
            if (&recorder == doomed && now == callback) guest->transform->SetParent(nullptr);
        };
        DestroyNow(doomed->sceneObject);
        Recorder::Take();
        Frame::Run();
        EXPECT_TRUE(Recorder::Take().ends_with("guest.OnLateFrame own.OnLateFrame")) << callback;
        DestroyNow(guest->sceneObject);
    }
}

// An event of its own last callback, for instance, that hides and shows the panel.
TEST_F(SceneTest, WhatEndsIsNotSwitchedOnAgain) {
    const Ref<SceneObject> window = SceneObject::Make("window");
    enum { Itself, ItsObject, ItsWindow };
    for (const auto switched : {Itself, ItsObject, ItsWindow}) {
        Recorder* one = MakeRecorder("one", window->transform);
        Frame::Run();
        Recorder::react = [&](Recorder& recorder, const std::string& callback) {
            if (callback != "OnDisable") return;
            // Off and on again while the end is under way; the log must show neither an OnEnable
            // nor a second OnDisable for it.
            for (const bool on : {false, true})
                switched == Itself ? recorder.SetEnabled(on) : (switched == ItsObject ? recorder.sceneObject : window.Get())->SetActive(on);
        };
        Recorder::Take();
        switched == ItsWindow ? DestroyNow(one->sceneObject) : DestroyNow(one);
        Frame::Run();
        EXPECT_EQ(Recorder::Take(), "one.OnDisable one.OnDestroy");
    }
}

TEST_F(SceneTest, WhatEndsMayTakeItsParentWithIt) {
    const Ref<SceneObject> parent = SceneObject::Make("parent");
    const Ref<SceneObject> child = SceneObject::Make("child", parent->transform);
    const Ref<SceneObject> grandchild = SceneObject::Make("grandchild", child->transform);
    child->AddComponent<Recorder>();
    Recorder::react = [&](Recorder&, const std::string& callback) {
        // Starts a second destruction, from above, that takes in the child whose own is still
        // running. The Refs to all three must read as empty afterwards.
        if (callback == "OnDestroy") DestroyNow(parent.Get());
    };
    DestroyNow(child.Get());
    EXPECT_FALSE(parent || child || grandchild);
}

struct Single : Recorder {
    ENGINE_TYPE(Single, Recorder)
};
ENGINE_DESCRIBE(Single) { type.OnePerObject(); }

struct Sister : Single {
    ENGINE_TYPE(Sister, Single)
};
ENGINE_DESCRIBE(Sister) {}

TEST_F(SceneTest, WhatStandsThereInsteadIsNotReturnedAsAnotherType) {
    const Ref<SceneObject> object = SceneObject::Make("object");
    Single* single = object->AddComponent<Single>();
    // The limit of Single counts derived types too. The Single in place is no Sister, so nothing
    // is returned; in reverse, a Sister is a Single and is handed out as one.
    EXPECT_FALSE(object->AddComponent<Sister>());
    EXPECT_EQ(object->AddComponent<Single>(), single);
    DestroyNow(single);
    Sister* sister = object->AddComponent<Sister>();
    EXPECT_TRUE(sister);
    EXPECT_EQ(object->AddComponent<Single>(), sister);
}

TEST_F(SceneTest, WhatAnObjectHasOnceMayBeDestroyedAndAddedInOneFrame) {
    const Ref<SceneObject> object = SceneObject::Make("object");
    size_t most = 0;
    Single* addedAtTheEnd = nullptr;
    Recorder::react = [&](Recorder&, const std::string& callback) {
        most = std::max(most, static_cast<size_t>(std::ranges::count_if(object->Components(), [](const auto& one) { //
                            return Cast<Single>(one.Get());
                        })));
        if (callback == "OnDestroy" && !addedAtTheEnd) addedAtTheEnd = object->AddComponent<Single>();
    };
    // Destroy leaves the first Single in place for now, so the next AddComponent has to end it on
    // the spot. Its OnDestroy adds a replacement, and that is the one returned.
    Destroy(object->AddComponent<Single>());
    Single* second = object->AddComponent<Single>(); // by then, the last callback of the first has added one
    EXPECT_EQ(second, addedAtTheEnd);
    EXPECT_EQ(Recorder::Take(), "object.OnCreate object.OnEnable object.OnDisable object.OnDestroy object.OnCreate object.OnEnable");
    Destroy(second);
    object->AddComponent<Single>();
    Frame::Run();
    EXPECT_TRUE(object->GetComponent<Single>());
    EXPECT_EQ(most, 1u);

    // Content that says otherwise is damaged.
    auto& components = *static_cast<std::vector<Ref<Component>>*>(SceneObject::StaticType().FindField("components")->In(object.Get()));
    // Goes round AddComponent, which would return the Single in place instead of adding a second.
    // It is taken out again below, so that object is whole when it ends.
    components.push_back(New<Single>());
    EXPECT_THROW(Instantiate(object.Get()), std::runtime_error);
    components.pop_back();
}

TEST_F(SceneTest, ErrorsEndOneCallbackAndAreLoggedOrTaken) {
    static std::vector<std::string> logged;
    logged.clear();
    Debug::messageReceived = [](const std::string& text, const std::string&, LogType type) {
        if (type == LogType::Exception) logged.push_back(text);
    };
    Recorder::react = [](Recorder&, const std::string& callback) {
        if (callback == "OnFrame") throw MissingObject();
        if (callback == "OnLateFrame") throw ListenerGone("nobody listens any more"); // which is no fault
        if (callback == "OnCreate") throw std::out_of_range("too far");
        if (callback == "OnEnable") throw std::runtime_error("not ready");
    };
    {
        // While errors lives, it collects what callbacks throw. Raise throws a collected error of
        // the given type and so takes it; the rest is logged at the end of the scope, here the one
        // from OnEnable.
        CallbackErrors errors;
        MakeRecorder("a");
        EXPECT_TRUE(logged.empty());
        EXPECT_NO_THROW(errors.Raise<std::bad_alloc>());
        EXPECT_THROW(errors.Raise<std::out_of_range>(), std::out_of_range);
    }
    EXPECT_EQ(logged, std::vector<std::string>{"[Recorder]OnEnable, not ready"}) << "what nobody raised";
    Frame::Run();
    // ListenerGone came later in this frame, from OnLateFrame, yet it is not the last entry, as it
    // is not logged.
    EXPECT_EQ(logged.back(), "[Recorder]OnFrame, missing object");
    EXPECT_TRUE(Recorder::Take().ends_with("a.OnLateFrame"));
    Debug::messageReceived = nullptr;
}

// Objects that come, move, multiply and go by chance.
static std::string PlayByChance() {
    Random::Seed(5);
    std::string log;
    const Ref<SceneObject> top = SceneObject::Make("top");
    Recorder::react = [&](Recorder& recorder, const std::string& callback) {
        if (callback == "OnFrame") recorder.transform->Translate({Random::Value() * Time::GetDeltaTime(), 0, 0});
        if (callback == "OnPhysicsStep" && Random::Range(0, 40) == 0) Destroy(recorder.sceneObject, 0.1f);
        // Draws a number only in OnLateFrame. The draws share one sequence, so a single callback
        // out of order shifts those that follow, and the logs part.
        if (callback != "OnLateFrame" || Random::Range(0, 30) != 0) return;
        log += std::to_string(recorder.transform->GetPosition().x) + ' ';
        SceneTest::MakeRecorder("new", top->transform);
    };
    for (int i = 0; i < 10; ++i) SceneTest::MakeRecorder("first", top->transform);
    for (int frame = 0; frame < 300; ++frame) {
        Frame::Run();
        for (const std::string& line : std::exchange(Recorder::log, {})) log += line + '\n';
    }
    // The hook refers to locals of this function and must not outlive it.
    Recorder::react = nullptr;
    DestroyNow(top.Get());
    return log + Recorder::Take();
}

TEST_F(SceneTest, FramesRepeatExactly) {
    const std::string first = PlayByChance();
    EXPECT_GT(first.size(), 10000u);
    EXPECT_TRUE(first == PlayByChance());
}
