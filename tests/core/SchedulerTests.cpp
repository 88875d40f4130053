#include "core/SRPScheduler.h"
#include "core/Singleton.h"
#include "core/Timers.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"

#include <gtest/gtest.h>

using namespace Kestrom;
using SrpEngine::SRPEngine;
using SrpEngine::Modules::SRPScheduler;

namespace {

std::string events;

struct FrameTest : testing::Test {
    FrameTest() {
        Time::captureFramerate = 10;
        Frame::Clear();
        Frame::AddSceneSteps();
        events.clear();
    }
    ~FrameTest() override {
        Scheduler::Clear();
        Frame::Clear();
        Time::captureFramerate = 0;
        Time::timeScale = 1;
    }
    // What happens in so many frames, a blank between them.
    static std::string Frames(int count) {
        events.clear();
        for (int i = 0; i < count; ++i) {
            if (i) events += ' ';
            Frame::Run();
        }
        return events;
    }
    static Scheduler::Task Note(const char* text) {
        return [text] { events += text; };
    }
};

struct SchedulerTest : FrameTest {};
struct TimerTest : FrameTest {};
struct SingletonTest : FrameTest {};
struct SRPEngineTest : FrameTest {};

TEST_F(SchedulerTest, ItsObjectSurvivesSceneLoadsAndHostsRoutines) {
    Scheduler::PostTask(Note("early"));
    const Ref<Scheduler> scheduler = &Scheduler::Instance();
    EXPECT_EQ(scheduler->sceneObject->name, "Scheduler");
    EXPECT_EQ(&Scheduler::Instance(), scheduler.Get());
    EXPECT_EQ(Frames(1), "early");

    const RoutineHandle routine = Scheduler::RunRoutine([]() -> Routine {
        for (;;) {
            co_await NextFrame();
            events += 'r';
        }
    }());
    Scheduler::AddFrameListener(Note("l"));
    EXPECT_EQ(Frames(1), "lr");
    Scheduler::Clear();
    EXPECT_EQ(Frames(1), "r");

    DestroyNow(scheduler->sceneObject);
    EXPECT_FALSE(routine);
    Scheduler::AddFrameListener(Note("l"));
    EXPECT_EQ(Frames(1), "");
    Scheduler::CheckInstance();
    EXPECT_EQ(Frames(1), "l");
}

TEST_F(TimerTest, DelayTimersFireOnceInGameTime) {
    Scheduler::CheckInstance();
    DelayTimer::Delay(0.25f, Note("a"));
    const Ref<DelayTimer> stopped = DelayTimer::Delay(0.1f, Note("never"));
    stopped->Dispose();
    const Ref<DelayTimer> fails = DelayTimer::Delay(0, [] { throw std::runtime_error("failed"); });
    EXPECT_EQ(Frames(2), " ");
    Time::timeScale = 0;
    EXPECT_EQ(Frames(3), "  ");
    Time::timeScale = 1;
    EXPECT_EQ(Frames(3), "a  ");
    for (const auto& timer : {stopped, fails}) timer->Dispose(); // is over
}

TEST_F(TimerTest, RepeatedTimersFireOnceAFrameAtMost) {
    Scheduler::CheckInstance();
    const Ref<RepeatedTimer> fast = RepeatedTimer::Repeat(0.01f, Note("f"));
    const Ref<RepeatedTimer> slow = RepeatedTimer::Repeat(0.05f, 0.25f, Note("s"));
    EXPECT_EQ(Frames(5), "fs f f fs f");
    slow->speed = 5;
    fast->speed = 0;
    EXPECT_EQ(Frames(2), "s s");
    Scheduler::Clear();
    EXPECT_EQ(Frames(2), " ");
    slow->Dispose();
}

class Conductor : public BehaviourSingleton<Conductor> {
    ENGINE_TYPE(Conductor, ScriptBehaviour)
};
ENGINE_DESCRIBE(Conductor) {}

TEST_F(SingletonTest, AComponentIsMadeAnewOnceItIsGone) {
    EXPECT_FALSE(Conductor::InstanceExisted());
    const Ref<Conductor> first = &Conductor::Instance();
    EXPECT_EQ(first->sceneObject->name, "Conductor");
    const Ref<SceneObject> other = SceneObject::Make("Other");
    other->AddComponent<Conductor>();
    DestroyNow(other.Get());
    EXPECT_EQ(&Conductor::Instance(), first.Get()) << "another one's end does not count";
    DestroyNow(first->sceneObject);
    EXPECT_FALSE(Conductor::InstanceExisted());
    EXPECT_TRUE(Conductor::Instance().sceneObject);
    DestroyNow(Conductor::Instance().sceneObject);
}

template <char Name> class Module : public Singleton<Module<Name>>, public SrpEngine::EngineModule {
    ENGINE_TYPE(Module, Singleton<Module<Name>>)

public:
    void Initialize() override { events += Name; }
    void Step() override {
        events += Name;
        if (Name == 'B') throw std::runtime_error("B fails");
    }
    void Dispose() override {
        events += std::tolower(Name);
        if (Name == 'B') throw std::runtime_error("B fails");
    }
};
template <char Name>
Type Module<Name>::staticType(TypeNames::CppName<Module>(), &Singleton<Module>::StaticType(), nullptr, &TypeSetup<Module>::Describe);
template <char Name> void Module<Name>::Describe(TypeBuilder<Module>&) {}

TEST_F(SRPEngineTest, ModulesStartInOrderAndStopInReverse) {
    SRPEngine::AddModule<Module<'A'>>();
    SRPEngine::AddModule<Module<'B'>>();
    SRPEngine::AddModule<SRPScheduler>();
    SRPEngine::AddModule<Module<'C'>>();
    SRPEngine::StartUpEngine();
    SRPEngine::StartUpEngine();
    EXPECT_EQ(events, "ABC");
    Frame::At(Phase::Frame, "engine modules", &SRPEngine::StepModules);
    SRPScheduler& scheduler = SRPScheduler::Instance();
    const auto wait = []() -> Routine {
        co_await NextFrame();
        events += 'r';
        co_await NextFrame();
    };
    EXPECT_FALSE(scheduler.RunRoutine(wait())) << "no host yet";

    const Ref<SceneObject> authored = SceneObject::Make("SRPEngine");
    SRPEngine::CheckRuntimeInstance();
    EXPECT_EQ(SRPEngine::RuntimeInstance()->sceneObject, authored.Get());
    const auto handle = scheduler.AddFrameListener(Note("l"));
    const RoutineHandle routine = scheduler.RunRoutine(wait());
    EXPECT_EQ(Frames(1), "ABlCr");

    events.clear();
    SRPEngine::DisposeEngine();
    EXPECT_EQ(events, "cba");
    EXPECT_FALSE(handle || routine);
    scheduler.Delay(Note("later"));
    EXPECT_EQ(Frames(1), "") << "it stands still with the engine";
    SRPEngine::StartUpEngine();
    EXPECT_EQ(Frames(1), "ABlaterC");
}

} // namespace
