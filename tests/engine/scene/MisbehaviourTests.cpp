/*
 * Lets one component misbehave in each way listed here, in each of nine callbacks, and checks that
 * callbacks still come in a sensible order. Each deed is one test, which builds a small scene per
 * callback and takes it through frames, switching, reparenting and destruction. The deed is done
 * the first time that callback reaches a recorder named bad. A Witness follows the callbacks
 * through Recorder::react, and at the end nothing may be left alive.
 */
#include "SceneTest.h"

#include "engine/scene/SceneManager.h"

using namespace Engine;

namespace {

// What a callback may do to its own object and those around it.
const std::map<std::string, void (*)(Recorder&)> deeds = {
    {"destroys its object now", [](Recorder& self) { DestroyNow(self.sceneObject); }},
    {"destroys its object later", [](Recorder& self) { Destroy(self.sceneObject); }},
    {"destroys itself now", [](Recorder& self) { DestroyNow(&self); }},
    {"destroys its neighbours now",
     [](Recorder& self) {
         for (Recorder* one : self.GetComponents<Recorder>())
             if (one != &self) DestroyNow(one);
     }},
    {"destroys what is below",
     [](Recorder& self) {
         while (self.transform->GetChildCount()) DestroyNow(self.transform->GetChild(0)->sceneObject);
     }},
    {"destroys what is above", [](Recorder& self) { DestroyNow(self.transform->GetRoot()->sceneObject); }},
    {"deactivates its object", [](Recorder& self) { self.sceneObject->SetActive(false); }},
    {"deactivates the top", [](Recorder& self) { self.transform->GetRoot()->sceneObject->SetActive(false); }},
    {"switches its object",
     [](Recorder& self) {
         // Reads the state anew for each call, so an active object goes off and on, an inactive
         // one on and off.
         self.sceneObject->SetActive(!self.sceneObject->IsActiveSelf());
         self.sceneObject->SetActive(!self.sceneObject->IsActiveSelf());
     }},
    {"disables itself", [](Recorder& self) { self.SetEnabled(false); }},
    {"switches itself",
     [](Recorder& self) {
         self.SetEnabled(!self.GetEnabled());
         self.SetEnabled(!self.GetEnabled());
     }},
    {"moves away", [](Recorder& self) { self.transform->SetParent(nullptr); }},
    {"moves below another", [](Recorder& self) { self.transform->SetParent(SceneObject::Make("other")->transform); }},
    {"adds components",
     [](Recorder& self) {
         self.sceneObject->AddComponent<Recorder>();
         self.transform->GetRoot()->sceneObject->AddComponent<Recorder>();
     }},
    {"adds objects",
     [](Recorder& self) {
         SceneTest::MakeRecorder("new", self.transform);
         SceneTest::MakeRecorder("new", self.transform->GetRoot());
     }},
    {"survives loads", [](Recorder& self) { SurviveSceneLoads(self); }},
    {"fails", [](Recorder&) { throw std::runtime_error("on purpose"); }},
};

// Sees to it that the callbacks of each component come in an order that makes sense, whatever happens in them.
struct Witness {
    struct State {
        bool isCreated = false, isEnabled = false, isStarted = false, isGone = false;
    };
    // Kept by ID and not by pointer, as the states are read after the components are gone.
    std::map<int, State> states;

    void Check(const Recorder& recorder, const std::string& callback) {
        State& state = states[recorder.GetInstanceID()];
        EXPECT_TRUE(!state.isGone && Follows(state, callback)) << recorder.GetName() << '.' << callback;
    }

private:
    // Checks a callback against the state and moves the state on in one go: std::exchange returns
    // the old flag while setting the new one. OnEnable and OnDisable must alternate, OnDestroy
    // needs a component that is not enabled, and OnParentChanged may come at any time between
    // creation and end.
    static bool Follows(State& state, const std::string& callback) {
        if (callback == "OnCreate") return !std::exchange(state.isCreated, true);
        if (!state.isCreated) return false;
        if (callback == "OnEnable") return !std::exchange(state.isEnabled, true);
        if (callback == "OnDisable") return std::exchange(state.isEnabled, false);
        if (callback == "OnDestroy") return !state.isEnabled && !std::exchange(state.isGone, true);
        if (callback == "OnParentChanged") return true;
        // Of the remaining callbacks OnStart must come first, and once only: for it false == false
        // holds, a second one gives true == false, and OnFrame before it gives false == true.
        // OnFrame afterwards compares true with true.
        return state.isEnabled && std::exchange(state.isStarted, true) == (callback != "OnStart");
    }
};

} // namespace

struct MisbehaviourTest : SceneTest, testing::WithParamInterface<std::string> {};

TEST_P(MisbehaviourTest, InAnyCallbackHarmsNobody) {
    for (const std::string bad :
         {"OnCreate", "OnEnable", "OnStart", "OnPhysicsStep", "OnFrame", "OnLateFrame", "OnDisable", "OnDestroy", "OnParentChanged"}) {
        SCOPED_TRACE("in " + bad);
        Witness witness;
        bool isDone = false;
        Recorder::react = [&](Recorder& recorder, const std::string& callback) {
            witness.Check(recorder, callback);
            // isDone is set before the deed runs, so callbacks that the deed sets off cannot
            // repeat it.
            if (callback == bad && recorder.GetName() == "bad" && !std::exchange(isDone, true)) deeds.at(GetParam())(recorder);
        };
        const Ref<SceneObject> top = SceneObject::Make("top"), object = New<SceneObject>("bad");
        const Ref<SceneObject> below = New<SceneObject>("below");
        top->AddComponent<Recorder>();
        // Two recorders on each of the lower objects, so that the one misbehaving has a neighbour
        // and something below it.
        for (const auto& one : {object, object, below, below}) one->AddComponent<Recorder>();
        below->transform->SetParent(object->transform);
        object->transform->SetParent(top->transform);
        Frame::Run();
        // The deed may have destroyed the object already, which empties the Ref; the step is then
        // left out.
        const auto whileAlive = [](const Ref<SceneObject>& one, auto action) {
            if (one) action(*one);
        };
        whileAlive(object, [](SceneObject& one) { one.SetActive(false), one.SetActive(true); });
        whileAlive(object, [](SceneObject& one) { one.transform->SetParent(nullptr); });
        Frame::Run();
        whileAlive(object, [](SceneObject& one) { DestroyNow(&one); });
        whileAlive(top, [](SceneObject& one) { Destroy(&one); });
        Frame::Run();
        // Without this, a callback that did not reach bad would pass untested.
        EXPECT_TRUE(isDone);
        SceneManager::UnloadAll();
        for (const auto& [id, state] : witness.states) EXPECT_TRUE(state.isGone) << id;
        EXPECT_TRUE(Recorder::StaticType().objects.empty());
    }
}

static std::vector<std::string> NamesOfDeeds() {
    std::vector<std::string> names;
    for (const auto& [name, deed] : deeds) names.push_back(name);
    return names;
}
INSTANTIATE_TEST_SUITE_P(WhatACallbackDoes, MisbehaviourTest, testing::ValuesIn(NamesOfDeeds()), [](const auto& info) {
    std::string name = info.param;
    // GoogleTest allows letters, digits and underscores in these names. Deeds must therefore stay
    // distinct without their blanks and contain no other signs.
    std::erase(name, ' ');
    return name;
});
