/*
 * Follows an EffectControl through its life: waiting out its delay, running or looping, fading,
 * finishing, and going back to the pool it was spawned from. Play resets the effect, hooks both
 * its events to the log through Calls and starts it; After lets time pass and returns what was
 * logged meanwhile, so a test reads as spans of time and the events due in them. Tests that spawn
 * from the shared pool clear it at their end.
 */
#include "Calls.h"
#include "core/Scheduler.h"
#include "engine/animation/Clips.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/scene/Instantiate.h"
#include "render/particles/MeshParticleRenderer.h"
#include "world/effects/EffectControl.h"

namespace Kestrom {

struct EffectControlTest : PhysicsTest {
    std::string log;

    EffectControl& MakeEffect(float delay, float duration, float fadeout) {
        auto& effect = Make<EffectControl>({});
        effect.delay = delay;
        effect.duration = duration;
        effect.fadeout = fadeout;
        return effect;
    }
    void Play(
        EffectControl& effect, const std::function<void()>& then = [] {}) {
        effect.Reset();
        effect.FadeoutEvent = Calls([this] { log += "fade "; });
        // Takes the listener by value, as the caller's function may be a temporary and the finish
        // comes later.
        effect.FinishEvent = Calls([this, then] {
            log += "finish ";
            then();
        });
        effect.Play();
    }
    std::string After(float seconds) {
        Run(seconds);
        return std::exchange(log, "");
    }
};

// Fading is due at 0.2 + 1 = 1.2 s, here 0.8 and 0.4 with a pause between that doesn't count, and
// the finish 0.5 s after. At speed 2 the whole 1.7 s takes 0.85, within the 0.9 allowed; had the
// delay kept its pace it would be 0.95.
TEST_F(EffectControlTest, PlaysFadesAndEndsInItsOwnTime) {
    for (const int rate : {60, 15}) {
        Time::captureFramerate = rate;
        EffectControl& effect = MakeEffect(0.2f, 1, 0.5f);
        Play(effect);
        EXPECT_EQ(After(0.8f), "");
        effect.Pause();
        EXPECT_EQ(After(3), "");
        effect.Resume();
        EXPECT_EQ(After(0.4f), "fade ");
        EXPECT_EQ(After(0.5f), "finish ");
        effect.SetPlaybackSpeed(2);
        effect.SetPlaybackSpeed(NAN); // nothing
        Play(effect);
        EXPECT_EQ(After(0.9f), "fade finish ");
    }
}

TEST_F(EffectControlTest, LoopsUntilItIsStopped) {
    EffectControl& effect = MakeEffect(0, 0.2f, 0.5f);
    effect.looping = true;
    Play(effect);
    // The handle stands for one play, not for the object: it holds through the fade, is empty
    // after the finish and stays empty when the same effect is played anew.
    const RunningEffect running(&effect);
    EXPECT_EQ(After(0.4f), "");
    effect.Stop();
    EXPECT_EQ(After(0.1f), "fade ");
    EXPECT_EQ(running.Get(), &effect);
    EXPECT_EQ(After(0.5f), "finish ");
    EXPECT_EQ(running.Get(), nullptr);
    Play(effect);
    EXPECT_EQ(running.Get(), nullptr) << "somebody else's by now";
}

// The listener resets the effect and replaces FinishEvent while that event is being raised. The
// second play is given no listener, so it stops there: twice 0.2 + 0.1 s fits in the one second.
TEST_F(EffectControlTest, MayBePlayedAgainByWhoHearsOfItsEnd) {
    EffectControl& effect = MakeEffect(0, 0.2f, 0.1f);
    Play(effect, [&] { Play(effect); });
    EXPECT_EQ(After(1), "fade finish fade finish ");
}

TEST_F(EffectControlTest, EndsWithTheFigureOnWhichItHangs) {
    Scheduler::Instance();
    const Ref<SceneObject> spark = New<SceneObject>("spark");
    spark->AddComponent<EffectControl>()->looping = true;
    SceneObject& figure = *SceneObject::Make("figure");
    const Ref<SceneObject> shown = EffectControl::Spawn(spark.Get());
    EffectControl::PlayPooled(shown.Get(), 0, [&](Transform& transform) { transform.SetParent(figure.transform); });
    After(0.1f);
    // Off and on again with no time between leaves the effect where it is; staying off for a
    // while, below, ends it and detaches it.
    figure.SetActive(false);
    figure.SetActive(true);
    After(0.1f);
    EXPECT_EQ(shown->transform->GetParent(), figure.transform);
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&figure));
    After(0.1f);
    EXPECT_EQ(copy->transform->GetChildCount(), 0) << "nobody would end it there";
    figure.SetActive(false);
    After(0.1f);
    EXPECT_EQ(figure.transform->GetChildCount(), 0);
    EXPECT_EQ(EffectControl::Spawn(spark.Get()), shown.Get()) << "the pool has it back";
    SceneObjectPool::Instance().Clear();
}

TEST_F(EffectControlTest, ComesOutOfThePoolAsItsTemplateIs) {
    const Ref<SceneObject> wave = New<SceneObject>("wave"), ring = New<SceneObject>("ring");
    auto& authored = *wave->AddComponent<EffectControl>();
    authored.delay = 0.1f, authored.duration = 0.3f, authored.fadeout = 0;
    ring->transform->SetParent(wave->transform, false);
    ring->transform->SetLocalPosition({7, 0, 0});
    ring->layer = 9;
    auto& mark = *SceneObject::Make("mark", wave->transform)->AddComponent<SrpEngine::Particle::MeshParticleRenderer>();
    mark.enableParticleFunc = SrpEngine::Particle::MeshParticleRenderer::Scales;
    mark.animCurveValueArray = {{306, AnimationCurve::Constant(0, 1, 0.5f)}};
    wave->AddComponent<Animation>()->SetClip(MakeClip("grow", 1, "ring", {5, 0, 0}).Get());
    Ref<SceneObject> first;
    // Layer 5 comes before the empty one, so that reading 9 next shows the template's own layer
    // restored. The end of the round spoils speed, place and activity, which the next Spawn has to
    // undo.
    for (const std::optional<int> layer : std::initializer_list<std::optional<int>>{5, {}, 3}) {
        const Ref<SceneObject> shown = EffectControl::Spawn(wave.Get());
        if (!first) first = shown;
        EXPECT_EQ(shown, first);
        EffectControl& effect = *EffectControl::PlayPooled(shown.Get(), layer, [](Transform&) {});
        Transform& part = *shown->transform->Find("ring");
        EXPECT_EQ(part.GetLocalPosition().x, 7);
        EXPECT_EQ(shown->transform->Find("mark")->GetLocalScale().x, 0.5f);
        EXPECT_TRUE(part.sceneObject->IsActiveSelf() && shown->GetComponent<Animation>()->GetEnabled());
        EXPECT_EQ(part.sceneObject->layer, layer.value_or(9));
        EXPECT_EQ(effect.GetPlaybackSpeed(), 1);
        After(0.12f);
        EXPECT_EQ(part.GetLocalPosition().x, 0) << "the beginning of its clip, in the very picture in which it starts";
        effect.SetPlaybackSpeed(2);
        part.SetLocalPosition({5, 0, 0});
        part.sceneObject->SetActive(false);
        // Of 0.4 s about 0.28 are left, at speed 2 some 0.14, so the effect is back in the pool
        // before the next round spawns.
        After(0.3f);
    }
    SceneObjectPool::Instance().Clear();
}

TEST_F(EffectControlTest, StartsAllItsPartsAfresh) {
    EffectControl& effect = MakeEffect(0, 10, 0);
    const auto part = [&](const char* name) { return SceneObject::Make(name, effect.transform); };
    auto& animator = *part("wing")->AddComponent<Animator>();
    auto& particles = *part("dust")->AddComponent<ParticleSystem>();
    const Ref<SceneObject> hidden = part("hidden");
    hidden->AddComponent<Animator>();
    hidden->SetActive(false);
    // Set before the first Play, this must reach the parts and outlast both Reset and the pause's
    // zero.
    effect.SetPlaybackSpeed(0.5f);
    Play(effect);
    After(0.1f);
    effect.Pause();
    EXPECT_EQ(animator.speed, 0);
    EXPECT_FALSE(particles.IsPlaying());
    effect.Stop();
    EXPECT_FALSE(animator.GetEnabled());
    // One activation more after the replay means that wing was switched off and on again once to
    // start afresh. The hidden part has an animator too, but must not be switched on by this.
    const int activations = animator.sceneObject->GetActivations();
    Play(effect);
    After(0.1f);
    EXPECT_TRUE(animator.GetEnabled() && particles.IsPlaying());
    EXPECT_EQ(animator.speed, 0.5f);
    EXPECT_EQ(particles.main.simulationSpeed, 0.5f);
    EXPECT_EQ(animator.sceneObject->GetActivations(), activations + 1);
    EXPECT_FALSE(hidden->IsActiveSelf());
}

} // namespace Kestrom
