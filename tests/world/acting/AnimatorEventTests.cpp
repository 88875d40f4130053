/*
 * Drives animators by hand, with Play and Update, and checks when the events written into their
 * states reach listeners. Timeline events depend on how far each update moves the state's time,
 * enter and exit events on the change of state. Listeners write to the fixture's log or to a
 * counter, which is emptied after each step, so that a late or doubled call shows at the step
 * where it happens. The last part covers parameters that components set, reset and keep.
 */
#include "ActingTest.h"
#include "world/acting/AnimatorParameters.h"

namespace Kestrom {

using AnimatorEventTest = ActingTest;

// The time is text because it is pasted into JSON as it stands.
static std::string Timeline(const std::string& time) {
    return R"({ "name": "hit", "behaviours": [ { "AnimatorTimelineBehaviour": { "timelineEvents": [
        { "normalizedTime": )" +
           time + R"(, "action": { "eventName": "hit", "eventParam": "!" } } ] } } ] })";
}

TEST_F(AnimatorEventTest, FiresOnceInEachCycle) {
    // The moments are seconds since the state's beginning, the first being where it starts to
    // play; calls holds the number of events at each. For "0.1" the update from 0.05 to 1.15
    // passes 0.1 and 1.1, hence "0,2,". A time of -1 fires at the start and again in the next
    // cycle, and 1.5, beyond the cycle's end, not at all.
    const struct {
        std::string time;
        std::vector<float> moments;
        std::string calls;
    } cases[] = {
        {"0", {0, 0.5f, 1.1f, 1.2f}, "1,0,1,0,"},
        {"0.98", {0.95f, 1.02f, 1.5f}, "0,1,0,"}, // the frame passes it by
        {"0.7", {0.5f, 2.5f}, "0,1,"},            // one for both cycles
        {"0.1", {0.05f, 1.15f}, "0,2,"},
        {"-1", {0.5f, 0.6f, 1.2f}, "1,0,1,"},
        {"1.5", {0.9f, 1.9f}, "0,0,"},
    };
    for (const auto& [time, moments, calls] : cases) {
        Animator& animator = MakeFigure(Timeline(time));
        int count = 0;
        AnimatorExtensions::ListenEvent(animator, "hit", [&](const std::string&, const AnimatorStateInfo&) { ++count; });
        std::string seen;
        // The -1 marks that nothing plays yet. A first moment of 0 is no longer below zero, so
        // Play is called just once.
        for (float now = -1; const float moment : moments) {
            // Play takes a share of the cycle, which equals seconds here because a cycle lasts
            // one. It also sets now, so the first update is a step of 0.
            if (now < 0) animator.Play("hit", 0, now = moments[0]);
            // The exchange yields the previous moment while storing this one, so the animator
            // moves by the difference.
            animator.Update(moment - std::exchange(now, moment));
            seen += std::to_string(std::exchange(count, 0)) + ",";
        }
        EXPECT_EQ(seen, calls) << "at " << time;
    }
}

TEST_F(AnimatorEventTest, StatesTellWhoEntersAndLeaves) {
    Animator& animator = MakeFigure(R"({ "name": "stand" }, { "name": "run", "behaviours": [ { "AnimatorStateBehaviour": {
        "enterActions": [ { "eventName": "step", "eventParam": "left" }, { "eventName": "unheard" } ],
        "exitActions": [ { "eventName": "step", "eventParam": "right" } ] } } ] })");
    const Ref<SignalHandle> always = AnimatorExtensions::ListenEvent(animator, "step", Note("heard:"));
    // This callback is called once, then forgotten. It asks for the next event from within the
    // call, and that new wait must not hear the event now being told: "again:" appears with
    // "right", not with "left".
    AnimatorExtensions::WaitEvent(animator, "step", [&](const std::string& param, const AnimatorStateInfo& state) {
        EXPECT_TRUE(state.IsName("run"));
        log += "waited:" + param + " ";
        AnimatorExtensions::WaitEvent(animator, "step", Note("again:"));
    });
    // Without a callback the wait is an operation that can be polled; it ends with the first
    // "step".
    const Ref<AsyncOperation> wait = AnimatorExtensions::WaitEvent(animator, "step");
    const auto go = [&](const char* state) {
        animator.Play(state);
        // An update of no length carries out the change of state without moving time.
        animator.Update(0);
        return Told();
    };
    EXPECT_TRUE(wait->KeepWaiting());
    EXPECT_EQ(go("run"), "heard:left waited:left ");
    EXPECT_FALSE(wait->KeepWaiting());
    EXPECT_EQ(go("stand"), "heard:right again:right ");
    // The wait for "again:" was used up by the last change, so with this listener gone nobody
    // hears the next "step".
    always->Dispose();
    EXPECT_EQ(go("run"), "");

    const Ref<AsyncOperation> last = AnimatorExtensions::WaitEvent(animator, "step");
    // A wait whose animator is destroyed must end too, or whoever waits for it would hang forever.
    DestroyNow(animator.sceneObject);
    Objects::Sweep();
    EXPECT_FALSE(last->KeepWaiting()) << "it can no longer come";
}

TEST_F(AnimatorEventTest, FiguresMayHaveTimesOfTheirOwn) {
    // The state says 0.9 and the figure 0.2 for the same event. The update reaches only 0.3, so a
    // call shows that the figure's time counts; the parameter "!" still comes from the state.
    Animator& animator = MakeFigure(Timeline("0.9"), R"(, { "ActorTimelineEvent": { "eventTimes": [
        { "EventName": "hit", "NormalizedTime": 0.2 } ] } })");
    AnimatorExtensions::ListenEvent(animator, "hit", Note("hit"));
    animator.Update(0);
    animator.Update(0.3f);
    EXPECT_EQ(Told(), "hit! ");
}

TEST_F(AnimatorEventTest, ParametersAreSetCopiedAndKept) {
    // Parameters can be named by hash or by name; the group below uses both ways.
    const auto id = [](const char* name) { return std::to_string(Animator::StringToHash(name)); };
    Animator& animator =
        MakeFigure(R"({ "name": "stand" }, { "name": "run", "behaviours": [ { "AnimatorResetBehaviour": {
        "enterResets": [ "go" ] } } ], "transitions": [ { "target": "stand", "conditions": [ { "parameter": "go", "test": "true" } ] } ] })",
                   R"(, { "PreserveAnimatorOnDisable": {} }, { "AnimatorParameterGroup": { "animator": "@figure", "parameters": [
        { "ID": )" + id("speed") +
                       R"(, "ParameterType": "Float", "FloatValue": 2.5 },
        { "ID": )" + id("count") +
                       R"(, "ParameterType": "Int", "IntegerValue": 7 },
        { "Name": "armed", "ParameterType": "Bool", "BooleanValue": true } ] } })");
    Run(0.1f);
    const auto values = [](Animator& one) {
        // The float is cut to three characters, so "2.500000" reads "2.5".
        return std::to_string(one.GetFloat("speed")).substr(0, 3) + " " + std::to_string(one.GetInteger("count")) + " " +
               std::to_string(one.GetBool("armed"));
    };
    EXPECT_EQ(values(animator), "2.5 7 1");
    // Entering "run" resets "go". If the trigger stayed set, the next update could take the
    // transition to "stand".
    animator.SetTrigger("go");
    animator.Play("run", 0);
    animator.Update(0); // takes the trigger back
    animator.Update(0.1f);
    EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName("run"));
    // The value differs from the 7 written in the group, so an 8 after switching off and on shows
    // that the value was kept and not set anew.
    animator.SetInteger("count", 8);
    animator.sceneObject->SetActive(false);
    animator.sceneObject->SetActive(true);
    animator.Update(0);
    EXPECT_EQ(values(animator), "2.5 8 1");
    EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName("run"));
}

} // namespace Kestrom
