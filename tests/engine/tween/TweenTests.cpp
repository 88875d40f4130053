/*
 * Steps tweens and sequences by hand and checks the values they write and the order of their
 * callbacks. The fixture offers steps of a chosen length, a static value to move and a log; a test
 * builds tweens, runs some steps and compares both. The first step of a new tween takes no time,
 * so n steps of 0.25 s reach (n - 1) / 4 seconds. Several tests repeat a case with fine and with
 * huge steps, since the outcome must not depend on how time is cut. Others cover odd numbers,
 * vanished targets, eases, blended values and shapes.
 */
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"
#include "engine/tween/Property.h"
#include "support/pictures/Allocations.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace Tweening;

namespace {

constexpr float infinite = std::numeric_limits<float>::infinity(), none = std::numeric_limits<float>::quiet_NaN();
// An ease whose result is no number, to see whether it gets as far as the value.
const EaseFunction noNumber = [](float, float, float, float) { return none; };

// Notes the end of a tween, which holds it.
struct Listener : Sys::Object {
    ENGINE_TYPE(Listener, Sys::Object)

public:
    void Hear();
};
ENGINE_DESCRIBE(Listener) {}

// Frames of a given length, and a value and a log for tweens to write.
struct TweenTest : testing::Test {
    // Static, so that callbacks without captures can reach them; the constructor sets both back
    // for each test.
    static inline std::string log;
    static inline float value;
    Ref<SceneObject> object = SceneObject::Make("thing");
    Transform& transform = *object->transform;

    TweenTest() {
        log.clear();
        value = 0;
        SetStep(0.25);
        // Engine messages go into the same log in braces, so a test that compares the log also
        // notices errors it did not expect.
        Debug::messageReceived = [](const std::string& text, const std::string&, LogType) { log += "{" + text + "}"; };
    }
    ~TweenTest() override {
        Debug::messageReceived = nullptr;
        Time::captureFramerate = 0;
        // Tweens go before the object they move. The receiver above is taken off first, so the
        // clearing up logs no messages.
        TweenSystem::Clear();
        TweenSystem::Sweep();
        DestroyNow(object.Get());
        Objects::Sweep();
    }

    static void SetStep(double seconds) { step = seconds; }
    static void Frame() {
        // The clock runs at a fixed 0.25 s and the time scale turns this into the wanted step: for
        // a step of 10 it is 40, and 0.25 * 40 = 10.
        Time::captureFramerate = 4;
        Time::NextFrame();
        TweenSystem::timeScale = static_cast<float>(step * 4);
        TweenSystem::Step();
        TweenSystem::StepLate();
        TweenSystem::Sweep();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame();
    }
    // The start is not given: the tween reads it through the getter when it begins, after any
    // delay.
    static auto To(float end, float seconds) {
        return TweenSystem::To<float>([] { return value; }, [](float next) { value = next; }, end, seconds);
    }
    // Notes the callbacks of a tween under its name.
    template <char Name> static void Listen(Tween& tween) {
        using E = Tween::Event;
        tween.On(E::Start, [] { log += std::string{Name} + ".start "; });
        tween.On(E::Complete, [] { log += std::string{Name} + ".complete "; });
        tween.On(E::Rewind, [] { log += std::string{Name} + ".rewind "; });
        tween.On(E::Kill, [] { log += std::string{Name} + ".kill "; });
    }
    // Returns the listener so that a test can hold it weakly; the tween's callback is then what
    // keeps it alive.
    static Ref<Listener> Listen(Tween& tween) {
        const Ref<Listener> listener = New<Listener>();
        tween.On(Tween::Event::Kill, Bind<&Listener::Hear>(*listener));
        return listener;
    }
    static std::string Take() { return std::exchange(log, {}); }

private:
    static inline double step;
};
void Listener::Hear() { TweenTest::log += "killed "; }

TEST_F(TweenTest, TheFirstStepTakesNoTime) {
    // Each step after the first covers a quarter of the way from 4 to 8. The exclamation mark
    // shows that the tween ends in the very step that arrives.
    value = 4;
    const auto tween = To(8, 1);
    tween->SetEase(Ease::Linear);
    Listen<'a'>(*tween);
    std::ostringstream seen;
    for (int i = 0; i < 6; ++i) {
        Frame();
        seen << value << (tween->IsActive() ? " " : "! ");
    }
    EXPECT_EQ(seen.str(), "4 5 6 7 8! 8! ");
    EXPECT_EQ(Take(), "a.start a.complete a.kill ");
    tween->Restart();
    Frame();
    EXPECT_EQ(value, 8) << "a killed one does nothing";
}

TEST_F(TweenTest, ADelayEndsWithinAStep) {
    const auto tween = To(1, 1);
    tween->SetEase(Ease::Linear);
    tween->SetDelay(0.375f);
    // Two steps reach 0.25 s, still inside the delay. The third ends at 0.5 s, so 0.125 s of it
    // belong to the tween, which goes that part of the way from 0.5 to 1.
    Frames(2);
    value = 0.5f; // the start is read when the delay is over
    Frame();
    EXPECT_EQ(value, 0.5f + 0.5f * 0.125f);
    EXPECT_TRUE(tween->IsInitialized());
}

TEST_F(TweenTest, SequencesDoTheSameInAnySteps) {
    const auto run = [&](double step) {
        SetStep(step);
        value = 0;
        transform.SetPosition({});
        const auto sequence = TweenSystem::MakeSequence();
        const auto first = To(1, 1);
        const auto move = TweenPart<&Transform::GetPosition, &Transform::SetPosition, &Vector3::x>(transform, 8, 0.5f);
        const auto second = To(5, 0.5f);
        Listen<'a'>(*first);
        Listen<'m'>(*move);
        Listen<'b'>(*second);
        Listen<'s'>(*sequence);
        // The delay counts as part of the sequence, so a round lasts 1 + 0.25 + 0.5 = 1.75 s.
        second->SetDelay(0.25f);
        sequence->AppendCallback([] { log += "0 "; });
        sequence->Append(*first);
        sequence->InsertCallback(0.5, [] { log += ".5 "; });
        sequence->InsertCallback(0.25, [] { log += ".25 "; });
        sequence->Insert(0.5, *move);
        sequence->AppendCallback([] { log += "1 "; });
        sequence->Append(*second);
        sequence->AppendCallback([] { log += "end "; });
        sequence->SetLoops(3, LoopType::Yoyo);
        EXPECT_EQ(sequence->Duration(), 3 * 1.75f);
        // The limit stops a sequence that does not end; the finest step needs about 5.25 * 64 =
        // 336 frames.
        for (int i = 0; i < 2000 && sequence->IsActive(); ++i) Frame();
        std::ostringstream end;
        end << "| " << value << " " << transform.GetPosition().x;
        return Take() + end.str();
    };
    // What shares a moment is called in the order it was added, and in reverse on the way back. A
    // callback on the edge where the sequence turns is heard once for the turn, not once for each
    // direction: end is not repeated before b.rewind, nor 0 before the last round. Starts are
    // heard in the first round alone.
    const std::string expected = "s.start 0 a.start .25 .5 m.start a.complete m.complete 1 b.start b.complete end "
                                 "b.rewind 1 m.rewind .5 .25 a.rewind 0 .25 .5 a.complete m.complete 1 b.complete end "
                                 "s.complete a.kill m.kill b.kill s.kill | 5 8";
    const std::string fine = run(1.0 / 64);
    EXPECT_EQ(fine, expected);
    EXPECT_EQ(run(0.25), fine);
    // This single step spans all three rounds, 5.25 s, and still has to make the same calls.
    EXPECT_EQ(run(10), fine);
}

TEST_F(TweenTest, RestartingLoopsBeginAnew) {
    const auto sequence = TweenSystem::MakeSequence();
    const auto tween = To(1, 0.5f);
    tween->SetEase(Ease::Linear);
    sequence->AppendCallback([] { log += "in "; });
    sequence->Append(*tween);
    sequence->AppendCallback([] { log += "out "; });
    sequence->SetLoops(-1);
    // Four steps reach 0.75 s with rounds of 0.5 s, so the second round is half done.
    Frames(4);
    EXPECT_EQ(Take(), "in out in ");
    EXPECT_EQ(value, 0.5f);
    // From 0.75 to 2.75 s the step passes the borders at 1, 1.5, 2 and 2.5, and each gives an out
    // and an in.
    SetStep(2);
    Frame();
    EXPECT_EQ(Take(), "out in out in out in out in ");
    sequence->PlayBackwards();
    // From 2.75 back to 2.25 s it passes the border at 2.5, now from behind, so in comes before
    // out.
    SetStep(0.5);
    Frame();
    EXPECT_EQ(Take(), "in out ");
    sequence->Complete();
    EXPECT_TRUE(sequence->IsActive()) << "it has no end";
}

TEST_F(TweenTest, PausingInACallbackStopsThere) {
    // Static, as the callbacks capture nothing. It is cleared at the end, or it would keep the
    // sequence beyond the test.
    static Ref<Sequence> sequence;
    sequence = TweenSystem::MakeSequence();
    sequence->Append(*To(1, 1));
    sequence->InsertCallback(0.5, [] { sequence->Pause(); });
    sequence->InsertCallback(0.5, [] { log += "same moment "; });
    sequence->InsertCallback(0.625, [] { log += "later "; });
    // The step would lead past the end, but the pause has to cut it at 0.5 s, where the default
    // ease gives 1 - 0.5 * 0.5 = 0.75. What lies at the same moment is still called.
    SetStep(2);
    Frames(3);
    EXPECT_EQ(Take(), "same moment ");
    EXPECT_EQ(value, 0.75f);
    sequence->Play();
    Frame();
    EXPECT_EQ(Take(), "later ");
    EXPECT_FALSE(sequence->IsActive());
    sequence = nullptr;
}

TEST_F(TweenTest, PausingAtTheEndOfARoundStopsThere) {
    static Ref<Sequence> sequence;
    // A step would cross more than two rounds. The pause has to hold the value at 1, the end of
    // the round, and not let the next round set it back to 0, whether the sequence is eased or
    // not.
    SetStep(2.5);
    for (const Ease ease : {Ease::Linear, Ease::InOutSine}) {
        sequence = TweenSystem::MakeSequence();
        sequence->AppendCallback([] { log += "in "; });
        sequence->Append(*To(1, 1));
        sequence->AppendCallback([] { sequence->Pause(); });
        sequence->SetEase(ease);
        sequence->SetLoops(-1);
        for (int round = 0; round < 3; ++round) {
            Frames(2);
            EXPECT_EQ(Take(), "in ");
            EXPECT_EQ(value, 1);
            sequence->Play();
        }
        sequence->Kill();
    }
    sequence = nullptr;
}

TEST_F(TweenTest, ASequenceMayBeCompletedOnItsWay) {
    static Ref<Sequence> sequence;
    for (const double step : {0.25, 10.0})
        for (const bool isKept : {false, true}) {
            SetStep(step);
            value = 0;
            sequence = TweenSystem::MakeSequence();
            sequence->Append(*To(1, 1));
            sequence->InsertCallback(0.5, [] { sequence->Complete(); });
            sequence->AppendCallback([] { log += "skipped "; });
            // If it is not kept, completing also kills it and the Kill below adds nothing; if it
            // is kept, that Kill is the one heard. The log is the same either way.
            sequence->SetAutoKill(!isKept);
            // Completes once more what is already complete, which must not report the end twice.
            sequence->On(Tween::Event::Update, [] {
                if (sequence->IsComplete()) sequence->Complete();
            });
            Listen<'s'>(*sequence);
            Frames(6);
            sequence->Kill();
            EXPECT_EQ(Take(), "s.start s.complete s.kill ") << step << isKept;
            EXPECT_EQ(value, 1);
        }
    sequence = nullptr;
}

// Also not what belongs to the same moment as the call.
TEST_F(TweenTest, CompletingLeavesNothingBehind) {
    static Ref<Sequence> sequence, inner;
    static bool withCallbacks;
    for (const double step : {0.25, 10.0})
        for (const bool all : {false, true}) {
            withCallbacks = all;
            SetStep(step);
            value = 0;
            transform.SetPosition({});
            inner = TweenSystem::MakeSequence();
            sequence = TweenSystem::MakeSequence();
            const auto complete = [] {
                log += "call ";
                // With true, callbacks still ahead are called on the way to the end; with false
                // they are left out. Values are brought to their end in both cases.
                sequence->Complete(withCallbacks);
            };
            inner->AppendInterval(1);
            inner->AppendCallback(complete);
            inner->AppendCallback([] { log += "inner "; });
            // Lies at the same moment as the callbacks before it, so it is still to come when the
            // first of them completes the outer sequence.
            inner->Append(*To(1, 0));
            sequence->Append(*inner);
            sequence->Join(*TweenPart<&Transform::GetPosition, &Transform::SetPosition, &Vector3::x>(transform, 8, 1));
            sequence->AppendCallback([] { log += "outer "; });
            Frames(6);
            EXPECT_EQ(Take(), all ? "call inner outer " : "call ") << step;
            EXPECT_EQ(value, 1) << step << all;
            EXPECT_EQ(transform.GetPosition().x, 8) << step << all;
            EXPECT_FALSE(sequence->IsActive());
        }
    sequence = inner = nullptr;
}

TEST_F(TweenTest, TurningInACallbackStartsBackFromThere) {
    static Ref<Sequence> sequence;
    for (const double step : {0.25, 0.4, 10.0})
        for (const bool isInside : {false, true}) {
            SetStep(step);
            sequence = TweenSystem::MakeSequence();
            // The callbacks sit in the sequence itself or in one inside of it, yet it is the outer
            // one that gets turned.
            const auto content = isInside ? TweenSystem::MakeSequence() : sequence;
            content->AppendCallback([] { log += "0 "; });
            content->Append(*To(1, 1));
            content->InsertCallback(0.375, [] { log += "1 "; });
            // Turning at 0.5 s puts the callback at 0.625 out of reach, even if one step would
            // have covered both. Those already passed are heard again in reverse.
            content->InsertCallback(0.5, [] { sequence->Flip(); });
            content->InsertCallback(0.625, [] { log += "2 "; });
            if (isInside) sequence->Append(*content);
            Listen<'s'>(*sequence);
            Frames(8);
            EXPECT_EQ(Take(), "s.start 0 1 1 0 s.rewind ") << step << isInside;
            EXPECT_EQ(value, 0);
            // Rewound is not ended, so it has to be killed here, and the call this makes is thrown
            // away below.
            sequence->Kill();
            Take();
        }
    sequence = nullptr;
}

TEST_F(TweenTest, ATweenMayEndItselfOrItsTarget) {
    static Ref<Tween> tween;
    const auto make = [&](TweenCallback<> callback) {
        tween = TweenProperty<&Transform::GetPosition, &Transform::SetPosition>(transform, {1, 0, 0}, 1);
        Listen<'t'>(*tween);
        tween->On(Tween::Event::Update, std::move(callback));
    };
    make([] { tween->Kill(); });
    Frames(3);
    EXPECT_EQ(Take(), "t.start t.kill ");
    // Killing with true first brings the tween to its end, so Complete is heard and x is 1.
    make([] { tween->Kill(true); });
    Frames(2);
    EXPECT_EQ(Take(), "t.start t.complete t.kill ");
    EXPECT_EQ(transform.GetPosition().x, 1);
    // Stands last, because it destroys the object that the fixture's transform belongs to.
    make([] { DestroyNow(static_cast<Transform&>(*tween->GetTarget()).sceneObject); });
    Frames(3);
    EXPECT_EQ(Take(), "t.start t.kill ");
    tween = nullptr;
}

TEST_F(TweenTest, ZeroLengthIsDoneBeforeTheFrameIsDrawn) {
    To(3, 0);
    const auto sequence = TweenSystem::MakeSequence();
    const auto hidden = TweenProperty<&Transform::GetLocalScale, &Transform::SetLocalScale>(transform, {}, 0);
    sequence->Append(*hidden);
    sequence->AppendInterval(0.5f);
    sequence->SetLoops(2, LoopType::Yoyo);
    // The late step alone has to deal with tweens made in this frame, or a picture would show the
    // state before them.
    TweenSystem::StepLate();
    EXPECT_EQ(value, 3);
    EXPECT_EQ(transform.GetLocalScale(), Vector3::zero);
    // The late step was already the first one of the sequence, so these four make the full second
    // of its two rounds.
    Frames(4);
    EXPECT_EQ(transform.GetLocalScale(), Vector3::one) << "backwards it shows its start";
}

TEST_F(TweenTest, WhatHasNoLengthEndsEachTime) {
    for (const std::string call : {"", "call "}) {
        Ref<Tween> kept = To(3, 0);
        // Runs once with a bare tween and once with a sequence around it, whose callback writes
        // the same string that is expected in the log.
        if (!call.empty()) {
            const auto sequence = TweenSystem::MakeSequence();
            sequence->Append(*kept);
            sequence->AppendCallback([] { log += "call "; });
            kept = sequence;
        }
        kept->SetAutoKill(false);
        Listen<'k'>(*kept);
        Frames(3);
        EXPECT_EQ(Take(), "k.start " + call + "k.complete ");
        kept->Restart();
        Frames(3);
        EXPECT_EQ(Take(), call + "k.complete ");
        // The end has been reached already, so its callback is not repeated on the way back, and
        // the value returns to its start.
        kept->PlayBackwards();
        Frames(3);
        EXPECT_EQ(Take(), "k.rewind ");
        EXPECT_EQ(value, 0);
    }
}

// Steps without a length lie on both edges of a sequence, and calls on those of one inside of another.
TEST_F(TweenTest, WhatLiesOnAnEdgeHappensInEachRound) {
    static float late;
    const auto make = [] {
        late = 0;
        value = 0;
        const auto inner = TweenSystem::MakeSequence(), sequence = TweenSystem::MakeSequence();
        inner->AppendCallback([] { log += "in "; });
        inner->AppendInterval(0.3f);
        inner->AppendCallback([] { log += "out "; });
        // Lies on the lower edge. The sequence turns there without showing the state before this
        // jump, so the value is 1 in every frame until the end.
        sequence->Append(*To(1, 0));
        sequence->AppendInterval(0.1f);
        sequence->Append(*inner);
        // In floating point 0.1 and 0.3 need not add up to exactly 0.4, yet this has to count as
        // lying on the upper edge.
        sequence->InsertCallback(0.4, [] { log += "end "; });
        sequence->Append(*TweenSystem::To<float>([] { return late; }, [](float next) { late = next; }, 1, 0));
        return sequence;
    };
    for (const double step : {0.03, 0.15, 10.0}) {
        SetStep(step);
        const auto sequence = make();
        sequence->SetLoops(5, LoopType::Yoyo);
        for (Frame(); sequence->IsActive(); Frame()) EXPECT_TRUE(value == 1 && late == 0) << value << late;
        // Three rounds lead up and give in, out and end. The two between them give only in, as out
        // and end lie on the edge where the sequence has just turned.
        EXPECT_EQ(Take(), "in out end in in out end in in out end ") << step;
        EXPECT_EQ(late, 1);
    }
    for (const char* how : {"Complete", "Goto"}) {
        const auto sequence = make();
        sequence->SetAutoKill(false);
        *how == 'C' ? sequence->Complete() : sequence->Goto(0.2f);
        // A jump carries out what lies before the new place: at 0.2 s the first step without
        // length is done and the last one is not.
        EXPECT_EQ(value, 1) << how;
        EXPECT_EQ(late, *how == 'C') << how;
        sequence->Kill();
    }
}

TEST_F(TweenTest, WhoeverEndsMayTurnOrBeginAgain) {
    static Ref<Tween> tween;
    const auto back = [] { tween->PlayBackwards(); };
    for (const bool byListener : {false, true}) {
        const auto sequence = TweenSystem::MakeSequence();
        tween = sequence;
        // The sequence is not kept, so its end would kill it. The call backwards made at that
        // moment has to win: it turns at 0.5 s and runs back to 0.
        sequence->Append(*To(1, 0.5f));
        byListener ? sequence->On(Tween::Event::Complete, back) : sequence->AppendCallback(back);
        sequence->On(Tween::Event::Rewind, [] { log += "back "; });
        Frames(8);
        EXPECT_EQ(Take(), "back ");
        EXPECT_EQ(value, 0);
        sequence->Kill();
    }
    tween = To(1, 1);
    Frames(3);
    tween->Goto(0, true);
    EXPECT_TRUE(tween->IsPlaying());
    tween->PlayBackwards();
    tween->Goto(1, true);
    Frames(2);
    EXPECT_TRUE(tween->IsPlaying() && value > 0 && value < 1) << "back from its end";
    tween = nullptr;
}

// Whatever was called before in the same frame, as if a moment had passed between them.
TEST_F(TweenTest, ACallCountsRightBehindAnother) {
    using Call = void (*)(Tween&);
    const std::pair<const char*, Call> states[] = {
        {"ended", [](Tween&) {}},
        {"at its start", [](Tween& tween) { tween.Rewind(); }},
        {"on its way", [](Tween& tween) { tween.Goto(0.5f); }},
    };
    const std::pair<const char*, Call> calls[] = {
        {"Play", [](Tween& tween) { tween.Play(); }},
        {"PlayForward", [](Tween& tween) { tween.PlayForward(); }},
        {"PlayBackwards", [](Tween& tween) { tween.PlayBackwards(); }},
        {"Flip", [](Tween& tween) { tween.Flip(); }},
        {"Pause", [](Tween& tween) { tween.Pause(); }},
        {"Rewind", [](Tween& tween) { tween.Rewind(); }},
        {"Restart", [](Tween& tween) { tween.Restart(); }},
        {"Goto", [](Tween& tween) { tween.Goto(0.5f, true); }},
        {"Complete", [](Tween& tween) { tween.Complete(); }},
    };
    // Brings a tween into a state, makes two calls and writes down what is heard, the value in
    // hundredths and whether it plays. With waits, three steps of 0.0001 s lie between the calls,
    // too short to show in the rounded value, so both ways have to give the same text.
    const auto play = [&](bool isSequence, Call state, Call first, Call second, bool waits) {
        value = 0;
        Ref<Tween> tween = To(1, 1);
        if (isSequence) {
            const auto sequence = TweenSystem::MakeSequence();
            sequence->Append(*tween);
            tween = sequence;
        }
        tween->SetAutoKill(false);
        tween->SetDelay(0.25f);
        SetStep(0.25);
        // Ten steps make 2.25 s, more than the delay and the length together, so the tween has
        // ended before the state is set. The listener is added later still and hears the two calls
        // alone.
        Frames(10);
        state(*tween);
        Frames(10);
        Listen<'t'>(*tween);
        Take();
        first(*tween);
        SetStep(1e-4);
        if (waits) Frames(3);
        second(*tween);
        SetStep(0.25);
        Frames(10);
        std::ostringstream end;
        end << Take() << std::round(value * 100) << (tween->IsPlaying() ? " plays" : "");
        tween->Kill();
        return end.str();
    };
    // Two kinds, three states and nine by nine calls make 486 cases, so the message names the one
    // that fails.
    for (const bool isSequence : {false, true})
        for (const auto& [stateName, state] : states)
            for (const auto& [firstName, first] : calls)
                for (const auto& [secondName, second] : calls)
                    EXPECT_EQ(play(isSequence, state, first, second, false), play(isSequence, state, first, second, true))
                        << (isSequence ? "a sequence " : "a tween ") << stateName << ": " << firstName << ", " << secondName;

    value = 0;
    const auto late = To(1, 1);
    late->SetEase(Ease::Linear);
    late->SetAutoKill(false);
    late->SetDelay(1);
    Frames(10);
    late->Restart();
    // The place does not count the delay, so 0.5 is half of the way. The first step after it takes
    // no time and the second leads to 0.75.
    late->Goto(0.5f, true);
    Frames(2);
    EXPECT_EQ(value, 0.75f) << "a place behind the delay";
}

TEST_F(TweenTest, WhatTurnsRoundAtItsStartHasEnded) {
    for (const bool hasMoved : {false, true}) {
        const auto tween = To(1, 1);
        tween->SetAutoKill(false);
        if (hasMoved) {
            Frames(3);
            tween->Goto(0, true);
        }
        // At its start there is nowhere to go back to, so it must not go on counting as playing.
        tween->PlayBackwards();
        Frames(2);
        EXPECT_FALSE(tween->IsPlaying()) << hasMoved;
    }
}

// Scripts divide a way by a speed, and either may be 0.
TEST_F(TweenTest, OddTimesNeitherHangNorLoseAnything) {
    const auto jump = TweenJump<&Transform::GetPosition, &Transform::SetPosition>(transform, {1, 0, 0}, 1, 1, 0);
    jump->SetEase(Ease::InOutSine);
    Frame();
    EXPECT_FALSE(jump->IsActive());
    EXPECT_EQ(transform.GetPosition(), Vector3::right);

    for (const float odd : {0.0f, none, infinite, -infinite, -1.0f, 1e30f}) {
        // A comparison with NaN is false, so it belongs with 0 and the negative ones, which count
        // as no time at all. Infinity and 1e30 last longer than the steps taken here.
        const bool isLong = odd > 0;
        const auto arrives = [&](const auto& tween) {
            value = 0;
            tween->On(Tween::Event::Complete, [] { log += "end "; });
            Frames(3);
            EXPECT_EQ(Take(), isLong ? "" : "end ") << odd;
            EXPECT_EQ(tween->IsActive(), isLong) << odd;
            EXPECT_TRUE(value >= 0 && value <= 1) << value << " after " << odd;
            tween->Kill();
            Take();
        };
        // Puts the odd time into a sequence beside a tween without length, so that the odd time
        // alone decides when it ends.
        const auto add = [&](const auto& change) {
            const Ref<Sequence> sequence = TweenSystem::MakeSequence();
            change(*sequence);
            sequence->Append(*To(1, 0));
            sequence->SetEase(Ease::OutQuad);
            return sequence;
        };
        arrives(To(1, odd));
        arrives(add([&](Sequence& s) { s.AppendInterval(odd); }));
        arrives(add([&](Sequence& s) { s.PrependInterval(odd); }));
        arrives(add([&](Sequence& s) { s.InsertCallback(odd, [] {}); }));
        arrives(add([&](Sequence& s) { s.Insert(odd, *To(1, 0)); }));
        arrives(add([&](Sequence& s) { s.SetDelay(odd); }));
    }

    // Backwards it comes to what has no length as if for the first time.
    const auto back = TweenSystem::MakeSequence();
    back->Append(*To(1, 1));
    back->Append(*TweenJump<&Transform::GetPosition, &Transform::SetPosition>(transform, {2, 0, 0}, 1, 1, 0));
    back->SetLoops(-1);
    // Seven steps reach 1.5 s, the middle of the second round. The seven back are enough to return
    // to 0, passing the jump at the border.
    Frames(7);
    back->PlayBackwards();
    Frames(7);
    EXPECT_FALSE(back->IsPlaying());
    back->Kill();

    // An endless one goes on as before, once its speed is sound again.
    const auto endless = TweenSystem::MakeSequence();
    endless->Append(*To(1, 1));
    endless->AppendCallback([] { log += "."; });
    endless->SetLoops(-1);
    endless->SetEase(noNumber);
    for (const float scale : {infinite, 1e30f, none, -1.0f}) {
        endless->timeScale = scale;
        // Each scale also serves as a place to jump to. None may leave behind a time that a
        // restart cannot clear.
        Frames(3);
        endless->Goto(scale);
    }
    EXPECT_LT(Take().size(), 1000);
    endless->timeScale = 1;
    endless->Restart();
    // Ten steps make 2.25 s, in which two rounds of one second end.
    Frames(10);
    EXPECT_EQ(Take(), "..");
    EXPECT_GT(value, 0);
}

TEST_F(TweenTest, OnlyEndlessSequencesLeaveOutRoundsOfALongStep) {
    static int calls;
    const auto make = [](int loops, LoopType type) {
        calls = 0;
        value = 0;
        const auto sequence = TweenSystem::MakeSequence();
        const auto tween = To(1, 1);
        tween->SetEase(Ease::Linear);
        sequence->Append(*tween);
        sequence->AppendCallback([] { ++calls; });
        sequence->SetLoops(loops, type);
        return sequence;
    };
    SetStep(3600.25);
    for (const LoopType type : {LoopType::Restart, LoopType::Yoyo}) {
        const auto endless = make(-1, type);
        Frames(2);
        // The step holds 3600 rounds, but an endless sequence may leave most of them out. Where it
        // arrives must not change by that: it is 0.25 into an upward round, also when rounds
        // alternate.
        EXPECT_TRUE(calls > 10 && calls < 200) << calls;
        EXPECT_NEAR(value, 0.25, 1e-4);
        endless->Kill();

        const auto counted = make(3000, type);
        Listen<'c'>(*counted);
        Frames(2);
        // A counted sequence leaves out none of its 3000 rounds here. When they alternate, the
        // callback on the upper edge is heard once for each way up, and an even number of rounds
        // ends at 0.
        EXPECT_EQ(calls, type == LoopType::Yoyo ? 1500 : 3000);
        EXPECT_EQ(value, type == LoopType::Yoyo ? 0 : 1);
        EXPECT_EQ(Take(), "c.start c.complete c.kill ");

        // More than anybody can wait for, also within each other.
        const auto inner = make(2000000001, type), outer = TweenSystem::MakeSequence();
        outer->Append(*inner);
        outer->SetLoops(2000000001, type);
        Listen<'o'>(*outer);
        outer->timeScale = 1e30f;
        Frames(2);
        EXPECT_TRUE(calls > 1000 && calls < 1000000) << calls;
        EXPECT_EQ(value, 1);
        EXPECT_EQ(Take(), "o.start o.complete o.kill ");
    }
}

TEST_F(TweenTest, WhatIsNoNumberNeverReachesTheThing) {
    const auto own = To(2, 1);
    own->SetEase(noNumber);
    Frames(3);
    EXPECT_EQ(value, 1) << "goes straight on";
    own->Kill();
    // Here the end values themselves are no numbers. The object keeps its place and turn, while
    // the tweens still complete.
    const auto turn = TweenProperty<&Transform::GetRotation, &Transform::SetRotation>(transform, {none, 0, 0, 1}, 0.5f);
    const auto move = TweenProperty<&Transform::GetPosition, &Transform::SetPosition>(transform, {none, 0, 0}, 0.5f);
    Listen<'m'>(*move);
    Frames(4);
    EXPECT_EQ(transform.GetPosition(), Vector3::zero);
    EXPECT_EQ(transform.GetRotation(), Quaternion::identity);
    EXPECT_TRUE(Take().ends_with("m.complete m.kill "));
}

// Whatever they do at the time, and with all that their functions hold.
TEST_F(TweenTest, TweensEndWithTheirTarget) {
    const auto move = [](Transform& thing) {
        return TweenPart<&Transform::GetPosition, &Transform::SetPosition, &Vector3::x>(thing, 1, 0.5f);
    };
    const auto sequence = [&](Transform& thing) {
        const Ref<Sequence> all = TweenSystem::MakeSequence(), inner = TweenSystem::MakeSequence();
        inner->Append(*move(thing));
        all->Append(*inner);
        all->AppendCallback([] { log += "call "; });
        return all;
    };
    const struct {
        const char* name;
        bool isSequence;
        void (*change)(Tween&);
    } cases[] = {
        {"playing", false, [](Tween&) {}},
        {"paused", false, [](Tween& tween) { tween.Pause(); }},
        {"waiting", false, [](Tween& tween) { tween.SetDelay(100); }},
        {"kept", false, [](Tween& tween) { tween.SetAutoKill(false); }},
        {"endless sequence", true, [](Tween& tween) { tween.SetLoops(-1); }},
        {"paused sequence", true, [](Tween& tween) { tween.Pause(); }},
        {"kept sequence", true, [](Tween& tween) { tween.SetAutoKill(false); }},
    };
    for (const auto& one : cases) {
        const Ref<SceneObject> thing = SceneObject::Make();
        const Ref<Tween> tween = one.isSequence ? Ref<Tween>(sequence(*thing->transform)) : move(*thing->transform);
        // Held weakly, so it shows whether the tween has let go of its callbacks, although the
        // tween itself is still held here.
        const WeakRef<Listener> listener = Listen(*tween);
        one.change(*tween);
        // A playing tween would reach its end at 0.5 s within four steps, so it gets one. The
        // others wait, repeat or are kept, and are still there after four.
        Frames(one.change == cases[0].change ? 1 : 4);
        Take();
        DestroyNow(thing.Get());
        Frame();
        EXPECT_EQ(Take(), "killed ") << one.name;
        EXPECT_FALSE(tween->IsActive() || listener) << one.name;
        Frames(4);
        EXPECT_EQ(Take(), "") << one.name;
    }

    const Ref<SceneObject> thing = SceneObject::Make();
    sequence(*thing->transform);
    const auto free = To(1, 10), dead = move(*thing->transform);
    const WeakRef<Listener> listener = Listen(*dead);
    const auto both = sequence(*thing->transform);
    // Mixes targets: this tween moves an object that stays, the one before and the one after it an
    // object that goes.
    both->Insert(0, *move(transform));
    both->Insert(0, *dead);
    both->SetLoops(-1);
    Frame();
    DestroyNow(thing.Get());
    Frame();
    EXPECT_EQ(Take(), "killed ");
    EXPECT_FALSE(listener) << "though the sequence goes on for the other thing";
    // The third step reaches 0.5 s, the end of a round in both sequences. The first has then
    // ended, so the two steps after it bring one call, from the endless one.
    Frame();
    EXPECT_EQ(Take(), "call call ") << "what plays to its end is heard";
    Frames(2);
    EXPECT_EQ(Take(), "call ");
    EXPECT_TRUE(free->IsActive());
    both->Kill();
}

TEST_F(TweenTest, AThingMayBeGoneBeforeItsTweenWithAnotherTarget) {
    const Ref<SceneObject> thing = SceneObject::Make();
    const auto look = TweenLookAt<&Transform::GetPosition, &Transform::GetRotation, &Transform::SetRotation>(*thing->transform, {}, 1);
    // With another target set, the loss of the thing does not end the tween by itself. The delay
    // keeps it from reading the thing before that is gone, so the failure comes when it starts.
    look->SetTarget(&transform);
    look->SetDelay(0.25f);
    Frame();
    DestroyNow(thing.Get());
    Objects::Sweep();
    Frames(3);
    EXPECT_FALSE(look->IsActive());
    EXPECT_EQ(Take(), "{[Tweener]missing object}");
}

TEST_F(TweenTest, HandlesControlTweens) {
    const auto tween = To(10, 1);
    tween->SetEase(Ease::Linear);
    tween->SetAutoKill(false);
    Listen<'a'>(*tween);
    tween->On(Tween::Event::Play, [] { log += "play "; });
    tween->On(Tween::Event::Pause, [] { log += "pause "; });
    Frames(2);
    tween->Pause();
    Frames(2);
    EXPECT_EQ(value, 2.5f);
    tween->Play();
    Frames(9);
    EXPECT_TRUE(tween->IsComplete() && !tween->IsPlaying());
    EXPECT_EQ(Take(), "a.start play pause play a.complete ");
    // It is kept, so it still stands at its end, and the next step takes it back from 10 to 7.5.
    tween->Flip();
    Frame();
    EXPECT_EQ(value, 7.5f);
    Frames(9);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(Take(), "play a.rewind ");
    // The value is set at once, without a step. The jump leaves the tween paused, which is why
    // PlayForward is heard as play.
    tween->Goto(0.5f);
    EXPECT_EQ(value, 5);
    tween->PlayForward();
    Frame();
    EXPECT_EQ(value, 7.5f);
    // Sets the value back at once. It was playing already, so no further play is heard, and as the
    // first step again takes no time, two steps give 2.5.
    tween->Restart();
    EXPECT_EQ(value, 0);
    Frames(2);
    EXPECT_EQ(value, 2.5f);
    tween->Complete();
    EXPECT_EQ(value, 10);
    EXPECT_EQ(Take(), "play a.complete ");
    tween->Kill();
    EXPECT_EQ(Take(), "a.kill ");
}

TEST_F(TweenTest, OneCallReachesAllOfATargetOrId) {
    const auto first = To(1, 1), second = To(2, 1), third = To(3, 1);
    for (const auto& tween : {first, second}) tween->SetId("menu");
    third->SetTarget(&transform);
    // Killing with true brings each tween to its end in turn, so the 2 of the second one remains.
    EXPECT_EQ(TweenSystem::ForEach("menu", [](Tween& tween) { tween.Kill(true); }), 2);
    EXPECT_EQ(value, 2);
    EXPECT_EQ(TweenSystem::ForEach(Ref<Sys::Object>(&transform), [](Tween& tween) { tween.Kill(true); }), 1);
    EXPECT_EQ(value, 3);
    EXPECT_EQ(TweenSystem::ForEach({}, [](Tween&) {}), 0);

    // Among many, and under changing names.
    std::vector<Ref<Tween>> all;
    for (int i = 0; i < 1000; ++i) {
        all.push_back(To(1, 1));
        all.back()->SetId(static_cast<double>(i));
        if (i % 100 == 0) all.back()->SetTarget(&transform);
    }
    // The transform is now both the id and the target of this tween, which must still be found
    // once. The next line takes 300 out, so nine of the ten remain, in the order they were made.
    all[900]->SetId(Ref<Sys::Object>(&transform));
    all[300]->SetTarget(object.Get());
    std::vector<Ref<Tween>> found;
    const auto note = [&](Tween& tween) { found.push_back(&tween); };
    EXPECT_EQ(TweenSystem::ForEach(Ref<Sys::Object>(&transform), note), 9);
    EXPECT_EQ(found, (std::vector{all[0], all[100], all[200], all[400], all[500], all[600], all[700], all[800], all[900]}));
    EXPECT_EQ(TweenSystem::ForEach(900.0, note), 0);
    EXPECT_EQ(TweenSystem::ForEach(901.0, note), 1);
    EXPECT_EQ(found.back(), all[901]);
}

TEST_F(TweenTest, FailuresEndOnlyTheirTween) {
    // A setter that throws ends its tween, while a callback that throws is reported and its tween
    // goes on.
    const auto bad = TweenSystem::To<float>([] { return 0.0f; }, [](float) { throw std::runtime_error("no"); }, 1, 1);
    const auto wild = To(4, 1);
    wild->On(Tween::Event::Update, [] { throw std::runtime_error("ouch"); });
    // An unknown ease is reported right here, hence before the two errors of the step.
    wild->SetEase(static_cast<Ease>(99));
    Frame();
    EXPECT_FALSE(bad->IsActive());
    EXPECT_TRUE(wild->IsActive());
    EXPECT_EQ(Take(), "{[Easing]there is no ease 99: OutQuad is taken}{[FloatTweener]no}{[FloatTweener]callback, ouch}");
}

TEST_F(TweenTest, FromRunsToWhereTheValueWas) {
    value = 2;
    const auto tween = To(6, 1);
    tween->SetEase(Ease::Linear);
    // Makes the given 6 the start and the present 2 the end, and shows the start at once. Halfway
    // between them is 4.
    tween->From();
    EXPECT_EQ(value, 6);
    Frames(3);
    EXPECT_EQ(value, 4);
    tween->Kill(true);
    EXPECT_EQ(value, 2);
    // With true the given value is added to the present one: 2 + 1 = 3.
    To(1, 1)->From(true);
    EXPECT_EQ(value, 3);
}

TEST_F(TweenTest, SteadyFramesCostNoMemory) {
    const auto sequence = TweenSystem::MakeSequence();
    sequence->Append(*To(1, 1));
    // Sets a number instead of writing to the log, whose growth could allocate as well.
    sequence->AppendCallback([] { value = 2; });
    sequence->SetLoops(-1, LoopType::Yoyo);
    TweenProperty<&Transform::GetRotation, &Transform::SetRotation>(transform, Quaternion::Euler(0, 90, 0), 1)->SetLoops(-1);
    // Ten steps make 2.25 s, so the turns in both directions and the restart have happened before
    // counting begins.
    Frames(10);
    const size_t before = CountAllocations();
    Frames(50);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(TweenTest, EasesBeginAndEndAtTheirEnds) {
    for (int number = 1; number <= 31; ++number) {
        const Easing ease(static_cast<Ease>(number));
        EXPECT_EQ(ease.At(0, 1), 0) << number;
        EXPECT_EQ(ease.At(1, 1), 1) << number;
        // Both sides of the middle have to meet, which finds eases whose two halves do not fit
        // together.
        EXPECT_NEAR(ease.At(0.5 - 1e-9, 1), ease.At(0.5 + 1e-9, 1), 1e-4) << number;
    }
    const struct {
        Ease ease;
        double at, value;
    } cases[] = {{Ease::InSine, 0.5, 0.292893},     {Ease::InQuint, 0.5, 0.03125},    {Ease::OutCubic, 0.5, 0.875},
                 {Ease::InOutQuart, 0.25, 0.03125}, {Ease::InExpo, 0.5, 0.03125},     {Ease::OutCirc, 0.5, 0.866025},
                 {Ease::InBack, 0.5, -0.0876975},   {Ease::OutBounce, 0.5, 0.765625}, {Ease::InOutBack, 0.25, -0.0996818}};
    for (const auto& one : cases) EXPECT_NEAR(Easing(one.ease).At(one.at, 1), one.value, 1e-6) << static_cast<int>(one.ease);
    EXPECT_NEAR(Easing(Ease::OutElastic, 1).At(0.075, 1), 1, 1e-9);
    // Four flashes are four legs of 0.25, up and down by turns. The place 0.625 is halfway up the
    // third; the last leads down, so this ease ends at 0 and not at 1.
    EXPECT_EQ(Easing(Ease::Flash, 4).At(0.625, 1), 0.5);
    EXPECT_EQ(Easing(Ease::Flash, 4).At(1, 1), 0);
    // The curve covers 4 units of time and is stretched to the length of the tween, so 0.25 reads
    // it at 1.
    EXPECT_NEAR(Easing(AnimationCurve::Linear(0, 0, 4, 1)).At(0.25, 1), 0.25, 1e-6);
}

TEST_F(TweenTest, ValuesOfAllKindsBlend) {
    EXPECT_EQ(TweenValues::Blend(0, 5, 0.5), 2) << "half to even";
    // The result would be -10, which an unsigned type cannot hold; it stops at 0 and does not wrap
    // round.
    EXPECT_EQ(TweenValues::Blend<uint64_t>(0, 10, -1), 0u);
    // Half of the new text's two characters, so one, replaces the first of the old. Characters are
    // counted, not bytes, of which each of these takes three in UTF-8.
    EXPECT_EQ(TweenValues::Blend(std::string("旧文字很长"), std::string("新的"), 0.5), "新文字很长");
    const Quaternion turned = TweenValues::Blend(Quaternion::identity, Quaternion::Euler(0, 90, 0), 1.5);
    EXPECT_TRUE(turned == Quaternion::Euler(0, 135, 0));
    EXPECT_EQ(TweenValues::Snap(Vector2{1.4f, 2.6f}), (Vector2{1, 3}));
}

TEST_F(TweenTest, ShapesLeadWhereTheyShall) {
    const Vector3 start{1, 0, 0}, end{5, 0, 0};
    // Two hops of height 2 over a way of 4. At 0.25 the first is at its top, and at 0.5 it has
    // landed.
    const auto jump = Shapes::Jump(2, 2);
    EXPECT_EQ(jump(start, end, 0.25), (Vector3{2, 2, 0}));
    EXPECT_EQ(jump(start, end, 0.5), (Vector3{3, 0, 0}));
    // The legs are 3 and 1 long, so half of the way is 2, still on the first leg: places follow
    // the length and not the number of points.
    const auto path = Shapes::Path({{1, 3, 0}, {2, 3, 0}}, PathType::Linear, 10);
    EXPECT_EQ(path(start, {}, 0.5), (Vector3{1, 2, 0}));
    EXPECT_EQ(Shapes::Path({{1, 3, 0}, {2, 3, 0}}, PathType::CatmullRom, 10)(start, {}, 1), (Vector3{2, 3, 0}));
    EXPECT_EQ(Shapes::Path({}, PathType::Linear, 10)(start, {}, 0.5), start);

    const auto punch = Shapes::Punch({4, 0, 0}, 1, 3, 0.5f); // three legs of 1, 2 and 3 sixths
    EXPECT_EQ(punch(start, {}, 1.0 / 6), (Vector3{5, 0, 0}));
    // The second leg swings back over the start, to 1 on its other side, and the third leads home.
    EXPECT_EQ(punch(start, {}, 0.5), (Vector3{0, 0, 0}));
    EXPECT_EQ(punch(start, {}, 1), start);
    const auto shake = Shapes::Shake({{1, 1, 1}, 10, 90, true, true}, 1);
    float furthest = 0;
    // Takes a thousand samples, since no single place is sure to show the full strength. The
    // furthest has to come within 0.05 of it.
    for (double part = 0; part < 1; part += 0.001) furthest = std::max(furthest, Maths::Distance(shake(start, {}, part), start));
    EXPECT_NEAR(furthest, 1, 0.05);
    EXPECT_EQ(shake(start, {}, 1), start);
}

} // namespace
