/*
 * Throws single and multiple projectiles, loaded from a bundle of texts, and checks when they tell
 * hit and end, where they land and which effects play meanwhile. Play wires both listeners to the
 * log through Calls, After runs time and returns what was logged, and Playing looks up the effects
 * now showing. Arrows and bursts are made from the bundle's templates and kept in the shared pool,
 * so the fixture clears the pool and the scenes before it unloads the bundle.
 */
#include "Calls.h"
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/scene/Instantiate.h"
#include "support/TemporaryFolder.h"
#include "world/effects/Projectile.h"

namespace Client {

using Kestrom::EffectControl;

struct ProjectileTest : PhysicsTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;
    Transform& target = *SceneObject::Make("target")->transform;
    std::string log;

    ProjectileTest() {
        Builder::TextBundles texts;
        // The curve peaks at 1 half way, which the multiplier turns into a height of 2, and is
        // back at 0 on arrival.
        texts.Add("things", "stone.prefab", R"({ "components": [ { "ProjectileSingle": { "moveYMultiplier": 2, "moveYCurve": [
            [0, 0], [0.5, 1], [1, 0] ], "hitEffect": "burst.prefab" } } ] })");
        texts.Add("things", "arrows.prefab", R"({ "components": [ { "ProjectileMulitiply": { "projectileObjects": [
            { "effectTemplate": "arrow.prefab", "hitEffect": "burst.prefab", "moveXMultiplier": 0, "moveYMultiplier": 0 },
            { "effectTemplate": "arrow.prefab", "delay": 0.5 } ] } } ] })");
        // Looping, so an arrow plays until its flight or somebody else stops it.
        texts.Add("things", "arrow.prefab",
                  R"({ "components": [ { "EffectControl": { "looping": true, "duration": 0.1, "fadeout": 0.1 } } ] })");
        texts.Add("things", "burst.prefab", R"({ "components": [ { "EffectControl": { "duration": 0.3, "fadeout": 0.1 } } ] })");
        texts.Write("things", folder / "things");
        bundle = AssetBundle::LoadFromFile(folder / "things");
        target.SetPosition({0, 0, 10});
    }
    ~ProjectileTest() override {
        Kestrom::SceneObjectPool::Instance().Clear();
        SceneManager::UnloadAll();
        bundle->Unload(true);
    }

    Projectile& MakeProjectile(const std::string& name) const {
        return *Instantiate(bundle->LoadAsset<SceneObject>(name + ".prefab"))->GetComponent<Projectile>();
    }
    void Play(
        Projectile& projectile, Transform* at, const std::function<void()>& onHit = [] {}, const std::function<void()>& onEnd = [] {}) {
        const auto note = [this](const char* what, const std::function<void()>& then) {
            return Calls([=, this] {
                // Logged before the listener runs, so the word is there even if that throws.
                log += what;
                then();
            });
        };
        projectile.Play(Vector3::one, at, 3, note("hit ", onHit), note("end ", onEnd));
    }
    std::string After(float seconds) {
        Run(seconds);
        return std::exchange(log, "");
    }
    // Of a template's instances those that play.
    static std::vector<SceneObject*> Playing(const std::string& name) {
        std::vector<SceneObject*> found;
        for (EffectControl* effect : FindObjectsOfType<EffectControl>())
            if (effect->GetName().starts_with(name)) found.push_back(effect->sceneObject);
        return found;
    }
};

TEST_F(ProjectileTest, FliesInAnArcToWhereTheTargetIs) {
    for (const int rate : {60, 15}) {
        Time::captureFramerate = rate;
        target.SetPosition({0, 0, 10});
        Projectile& stone = MakeProjectile("stone");
        Play(stone, &target);
        EXPECT_EQ(After(0.6f), "");
        EXPECT_GT(stone.transform->GetPosition().y, 1);
        // Moved in mid-flight, as the stone heads for where the target is now, not where it was
        // when thrown.
        target.SetPosition({5, 0, 10});
        EXPECT_EQ(After(0.55f), "hit end ");
        EXPECT_EQ(stone.transform->GetPosition(), Vector3(5, 0, 10));
        ASSERT_EQ(Playing("burst").size(), 1u);
        EXPECT_EQ(Playing("burst")[0]->layer, 3);
        EXPECT_EQ(Playing("burst")[0]->transform->GetPosition(), Vector3(5, 0, 10));
        After(1);
        EXPECT_EQ(Playing("burst").size(), 0u);
    }
}

TEST_F(ProjectileTest, HitsWhereTheTargetWasLast) {
    Projectile& stone = MakeProjectile("stone");
    Play(stone, &target);
    After(0.2f);
    // From here on the stone flies to the last place it saw. With no target at all, below, it hits
    // at once where it stands.
    DestroyNow(target.sceneObject);
    EXPECT_EQ(After(2), "hit end ");
    EXPECT_EQ(stone.transform->GetPosition(), Vector3(0, 0, 10));
    stone.transform->SetPosition({3, 0, 0});
    Play(stone, nullptr);
    EXPECT_EQ(After(0.1f), "hit end ") << "it never had one";
    EXPECT_EQ(stone.transform->GetPosition(), Vector3(3, 0, 0));
}

// An exception from the hit listener doesn't keep the end from coming. In the second part the end
// listener plays the stone again, with no target and no listeners given, so one more hit and end
// follow and no third.
TEST_F(ProjectileTest, EndsOnceWhateverItsListenersDo) {
    Projectile& stone = MakeProjectile("stone");
    Play(stone, &target, [] { throw std::runtime_error("a script's mistake"); });
    EXPECT_EQ(After(3), "hit end ");
    stone.transform->SetPosition({});
    Play(
        stone, &target, [] {}, [&] { Play(stone, nullptr); });
    EXPECT_EQ(After(3), "hit end hit end ") << "thrown again from within";
}

TEST_F(ProjectileTest, SeveralHitWithTheFirstAndEndWithTheLast) {
    Projectile& arrows = MakeProjectile("arrows");
    Play(
        arrows, &target, [] {}, [&] { Play(arrows, &target); });
    After(0.3f);
    EXPECT_EQ(Playing("arrow(").size(), 1u);
    // A Play on busy arrows is turned away with an immediate end and no hit, and leaves the flight
    // under way, with its listeners, as it was.
    Play(arrows, &target);
    EXPECT_EQ(log, "end ") << "busy";
    log.clear();
    After(0.5f);
    EXPECT_EQ(Playing("arrow(").size(), 2u);
    // At 1.2 s in all the first arrow has hit; the end waits for the second, thrown at 0.5 s, and
    // comes before 1.8 s. Its listener then starts the next flight.
    EXPECT_EQ(After(0.4f), "hit ");
    EXPECT_EQ(After(0.6f), "end ");
    EXPECT_EQ(After(2), "hit end ") << "ready for the next flight";
    EXPECT_EQ(Playing("").size(), 0u);
}

TEST_F(ProjectileTest, LetsGoOfEffectsThatEndOnTheWay) {
    Projectile& arrows = MakeProjectile("arrows");
    Play(arrows, &target);
    After(0.2f);
    Playing("arrow(").at(0)->GetComponent<EffectControl>()->Stop();
    After(0.05f);
    // Somebody else takes an arrow of the same template; the flight that let go of its own must
    // not move this one.
    const Ref<SceneObject> arrow = bundle->LoadAsset<SceneObject>("arrow.prefab");
    EffectControl* other = EffectControl::PlayPooled(EffectControl::Spawn(arrow.Get()), 0, [](Transform& at) {
        at.SetPosition({7, 7, 7});
    });
    After(0.1f);
    EXPECT_EQ(other->transform->GetPosition(), Vector3(7, 7, 7));
    // The flight is 0.35 s old, before the second arrow's delay of 0.5 is over. At 0.85 s nothing
    // plays, so that arrow was never thrown.
    DestroyNow(arrows.sceneObject);
    other->Stop();
    After(0.5f);
    EXPECT_EQ(Playing("").size(), 0u);
}

} // namespace Client
