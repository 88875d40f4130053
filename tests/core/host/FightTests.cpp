/*
 * Lets a hero play one attack whose timed events set off a footstep, effects, a sound, a slowing
 * of time, a camera shake and a projectile, and checks what scripts hear of it and what is left.
 * Fight() runs it at a fixed frame rate, with a script thrown in at a chosen moment; WaitFor()
 * lets assets arrive while game time nearly stands still. The tests vary the rate, remove the
 * hero, his target or the game, share out hits, play the attack backwards and count the sounds of
 * crowds and loops.
 */
#include "core/host/GameTest.h"
#include "device/audio/AudioManager.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "world/effects/EffectControl.h"
#include "world/effects/Footprint.h"

using namespace Engine;
using namespace Kestrom;

namespace {

// A hero strikes at a straw man and throws a stone: scripts hear of all of it.
struct FightTest : GameTest {
    FightTest() {
        // The meadow is 2 high about y 0, so its top is at 1, the height at which fight() sets the
        // hero; his foot is 0.1 above it.
        Write("assets/Start.scene", R"({ "objects": [ { "name": "Loading" },
            { "name": "GameRoot", "components": [ { "GameRoot": {} }, { "EventDispatcher": {} }, { "CameraShake": {} } ] },
            { "components": [ { "Camera": {} } ] },
            { "name": "meadow", "layer": 8, "components": [ { "BoxCollider": { "size": [20, 2, 20] } } ] } ] })");
        // The times are shares of the attack, from 0 to 1, and set the order of the notes. At 1 it
        // goes back to "stand". "speed" scales it, and a negative value plays it backwards.
        Write("assets/Resources/fight.controller", R"({ "AnimatorController": { "parameters": [ { "name": "speed", "value": 1 } ],
            "layers": [ { "name": "Base", "states": [ { "name": "stand" }, { "name": "attack", "speedParameter": "speed",
                "transitions": [ { "target": "stand", "exitTime": 1 } ], "behaviours": [
                { "AnimatorTimelineBehaviour": { "timelineEvents": [
                    { "normalizedTime": 0.1, "action": { "eventName": "step" } }, { "normalizedTime": 0.2, "action": { "eventName": "slash" } },
                    { "normalizedTime": 0.35, "action": { "eventName": "swing" } }, { "normalizedTime": 0.5, "action": { "eventName": "halt" } },
                    { "normalizedTime": 0.65, "action": { "eventName": "shake" } },
                    { "normalizedTime": 0.8, "action": { "eventName": "throw" } } ] } } ] } ] } ] } })");
        Write("assets/Resources/print.material", R"({ "Material": {} })");
        Write("assets/Resources/print.asset", R"({ "Footprint": { "material": "./print.material" } })");
        // One event may start several things: "slash" starts an effect attached to the hero and a
        // looping glow that waits for "throw" to stop it. "throw" also names the projectile and
        // the hurt, whose three intervals of 0.2 go with its HitCount of 3.
        Write("assets/Resources/hero.prefab", R"({ "components": [ { "Animator": { "runtimeAnimatorController": "./fight.controller" } },
            { "MeshRenderer": { "sharedMaterials": ["./print.material"] } },
            { "ActorRender": { "renderList": [ { "renderer": "@hero", "pbrMaterial": "./print.material" } ] } },
            { "ActorTriggers": {
                "effects": [ { "eventName": "slash", "effectAsset": "effects/slash.prefab", "isAttach": true },
                             { "eventName": "slash", "effectAsset": "effects/glow.prefab", "stopEvent": "throw" } ],
                "halts": [ { "eventName": "halt", "haltTime": 0.3, "slowDown": 0.1 } ],
                "sounds": [ { "eventName": "swing", "audioAsset": "sounds/swing.asset" } ],
                "footsteps": [ { "eventName": "step", "footNode": "@hero/Foot", "footprint": "./print.asset",
                                 "footsetpDust": "./dust.prefab" } ] } },
            { "ActorController": {
                "projectiles": [ { "Action": "throw", "Projectile": "effects/stone.prefab" } ],
                "hurts": [ { "Action": "throw", "HitCount": 3, "HitInterval": "0.2|0.2|0.2", "HitEffect": "effects/slash.prefab" } ] } } ],
            "children": [ { "name": "Foot", "components": [ { "Transform": { "localPosition": [0, 0.1, 0] } } ] } ] })");
        Write("assets/Resources/foe.prefab", R"({ "components": [ { "Animator": { "runtimeAnimatorController": "./fight.controller" } },
            { "ActorTriggers": { "sounds": [ { "eventName": "swing", "audioAsset": "sounds/swing.asset" } ] } } ] })");
        Write("assets/Resources/dust.prefab", R"({ "components": [ { "EffectControl": { "duration": 0.3 } } ] })");
        // After 0.3 s it fades for 0.2 s, so it lasts about half a second, or 10 frames at 20 a
        // second.
        Write("assets/effects/slash.prefab", R"({ "components": [ { "EffectControl": { "duration": 0.3, "fadeout": 0.2 } } ] })");
        Write("assets/effects/glow.prefab", R"({ "components": [ { "EffectControl": { "looping": true, "duration": 0.3 } } ] })");
        // The stone loops, so no duration ends it; that is left to its flight.
        Write("assets/effects/stone.prefab", R"({ "components": [ { "EffectControl": { "looping": true } },
            { "ProjectileSingle": { "hitEffect": "./slash.prefab" } } ] })");
        WriteWave("assets/sounds/swing.wav", 200);
        Write("assets/sounds/swing.asset", R"({ "AudioItem": { "subItems": [ { "audioClip": "./swing.wav" } ] } })");
        // hero and straw are globals, so that a later script can destroy them by name. The
        // listeners are set before Play(), so that even "step", at 0.1, is heard. The calls then
        // nest: "throw" sends the stone, its arrival notes "arrived" and starts the hurts, and
        // each of these notes "hit". The shake notes "still" when it is over.
        WriteStartUp(R"(
            function GameUpdate() end
            function GameLateUpdate() end
            function ProjectileSingleEffectEvent() note("burst") end
            function shout()
                for i = 1, 4 do
                    local foe = Engine.Object.Instantiate(Engine.Resources.Load("foe"))
                    foe:GetComponent(typeof(Engine.Animator)):Play("attack")
                end
            end
            function fight()
                hero = Engine.Object.Instantiate(Engine.Resources.Load("hero"))
                hero.transform.position = Vector3.New(0, 1, 0)
                hero:GetComponent(typeof(ActorRender)):PlayDissolveEffect(Engine.Texture2D.New(4, 4))
                straw = Engine.SceneObject.New("straw")
                local body = straw.transform
                body.position = Vector3.New(0, 1, 3)
                local fighter, animator = hero:GetComponent(typeof(ActorController)), hero:GetComponent(typeof(Engine.Animator))
                fighter.Target = body
                for _, event in ipairs { "step", "slash", "swing", "halt", "shake", "throw" } do
                    animator:ListenEvent(event, function() note(event) end)
                end
                animator:ListenEvent("shake", function() CameraShake.Shake(function() note("still") end) end)
                animator:ListenEvent("throw", function()
                    fighter:PlayProjectile("throw", nil, body, function()
                        note("arrived")
                        fighter:PlayHurtShow("throw", body, body, function() note("hit") end)
                    end)
                end)
                animator:Play("attack")
            end)");
    }

    // So many seconds of a fight, then what the script says, then the rest.
    void Fight(int rate, float seconds, const std::string& script = "") {
        // With this set, a frame counts as 1/rate of a second however long it really takes, so a
        // moment is a fixed number of frames: 1.2 s at 20 are 24.
        Time::captureFramerate = rate;
        Run("fight()");
        Frames(static_cast<int>(seconds * static_cast<float>(rate)));
        Run(script);
        // Five more seconds let the shake, the flight, the hits and the fades come to their end.
        Frames(5 * rate);
    }
    // Hardly any time of the game goes by until then.
    void WaitFor(const std::function<bool()>& isThere) {
        // A frame now counts as 0.00001 s, so even a thousand frames of loading take just 0.01 s
        // from the running effects. The former rate is put back afterwards.
        const int rate = std::exchange(Time::captureFramerate, 100000);
        EXPECT_TRUE(Until(isThere));
        Time::captureFramerate = rate;
    }
    static size_t CountEffects() { return FindObjectsOfType<EffectControl>().size(); }
};

TEST_F(FightTest, GoesTheSameWayAtAnyFrameRate) {
    Start();
    Frames(1);
    for (const int rate : {60, 15}) {
        // No moment and no script: the five seconds run undisturbed, in 300 frames at 60 and 75 at
        // 15.
        Fight(rate, 0);
        EXPECT_EQ(Notes(), "step slash swing halt shake throw still burst arrived hit hit hit") << rate;
        EXPECT_EQ(CountEffects(), 0u);
        // The halt slowed time down and has to give it back.
        EXPECT_EQ(Time::timeScale, 1);
        // Still one mesh in the second round, when a second hero has left his step.
        EXPECT_EQ(FindObjectsOfType<FootprintMesh>().size(), 1u);
    }
    // One message for each of the two heroes that fight() made.
    EXPECT_EQ(Errors(), std::vector<std::string>(2, "ActorController has been obsoleted at sceneObject hero(Clone)!"));
}

TEST_F(FightTest, LeavesNothingBehindWhenSomebodyGoes) {
    Start();
    Frames(1);
    // The hero owns the effects and throws the stone, and the straw man is its target. Each is
    // taken away at moments from early in the attack to late in the fight: 0.15 s is 3 frames, 1.7
    // s is 34.
    for (const char* who : {"hero", "straw"})
        for (const float moment : {0.15f, 0.3f, 0.55f, 0.9f, 1.2f, 1.7f}) {
            Fight(20, moment, "Engine.Object.Destroy(" + std::string(who) + ")");
            EXPECT_EQ(CountEffects(), 0u) << who << " at " << moment;
            // Should the hero go during his halt, time must still return to normal.
            EXPECT_EQ(Time::timeScale, 1) << who << " at " << moment;
        }
    for (const std::string& error : Errors()) EXPECT_TRUE(error.starts_with("ActorController has been obsoleted")) << error;
}

TEST_F(FightTest, EndsWithItsGame) {
    Start();
    Frames(1);
    for (const float moment : {2.5f, 0.1f, 0.3f, 0.55f, 0.9f, 1.2f, 1.7f}) {
        // Counted anew for each moment: the first round gives the number and the second must match
        // it, so anything that a restart in mid-fight leaves behind shows as a difference.
        size_t objects = 0;
        for (int round = 0; round < 2; ++round) {
            Fight(20, moment, "GameRoot.Instance:Restart()");
            EXPECT_EQ(Time::timeScale, 1);
            // True asks for inactive effects as well, which CountEffects() passes over.
            EXPECT_TRUE(FindObjectsOfType<EffectControl>(true).empty()) << "at " << moment;
            EXPECT_TRUE(round == 0 || Objects::Count() == objects) << Objects::Count() << " objects, not " << objects << ", at " << moment;
            objects = Objects::Count();
        }
    }
    for (const std::string& error : Errors()) EXPECT_TRUE(error.starts_with("ActorController has been obsoleted")) << error;
}

TEST_F(FightTest, ScriptsShareOutHitsAndShowWounds) {
    Start();
    Frames(1);
    // The first share comes within the call and the next two follow at 0.2 s intervals. An unknown
    // action hands over the whole, 1, at once, so the notes begin with "share 1".
    Run(R"(
        hero = Engine.Object.Instantiate(Engine.Resources.Load("hero")):GetComponent(typeof(ActorController))
        sum = 0
        hero:PlayHurt("throw", function(share) sum = sum + share note("share") end)
        hero:PlayHurt("unknown", function(share) note(share) end)
        hero.beHurtEffecct, hero.beHurtPosition, hero.beHurtAttach = AssetID.New("effects", "slash.prefab"), hero.transform:Find("Foot"), true
        hero.sceneObject.layer = 3
        hero:PlayBeHurt())");
    Time::captureFramerate = 20;
    EXPECT_EQ(Notes(), "share 1");
    const SceneObject* foot = SceneObject::Find("hero(Clone)/Foot");
    // Waits only until the effect exists. Game time nearly stands still meanwhile, so the second
    // share is not due yet.
    WaitFor([&] { return foot->GetComponentInChildren<EffectControl>(true); });
    // 5 frames at 20 are 0.25 s: past the second share at 0.2 and short of the third at 0.4.
    Frames(5);
    ASSERT_TRUE(foot->GetComponentInChildren<EffectControl>());
    // The script set this layer on the hero, and the effect below his foot has to take it on.
    EXPECT_EQ(foot->GetComponentInChildren<EffectControl>()->sceneObject->layer, 3);
    EXPECT_EQ(Notes(), "share");
    // One more second passes both the third share and the effect's 0.3 s with its fade of 0.2 s.
    Frames(20);
    EXPECT_FALSE(foot->GetComponentInChildren<EffectControl>(true));
    EXPECT_EQ(Notes(), "share");
    // Three shares need not add up to exactly 1 in floating point, hence the small margin.
    Run("note(math.abs(sum - 1) < 0.00001 and 'all' or sum)");
    EXPECT_EQ(Notes(), "all");
}

TEST_F(FightTest, EffectsEndThoughTheirBlowGoesBackwards) {
    Write("assets/Resources/archer.prefab", R"({ "components": [ { "Animator": { "runtimeAnimatorController": "./fight.controller" } },
        { "ActorTriggers": { "effects": [ { "eventName": "slash", "effectAsset": "effects/slash.prefab" } ] } } ] })");
    Start();
    Frames(1);
    Time::captureFramerate = 20;
    // From 0.3 at speed -1 the attack runs back over "slash" at 0.2, so the effect starts although
    // the attack never gets to its end at 1.
    Run(R"(
        local animator = Engine.Object.Instantiate(Engine.Resources.Load("archer")):GetComponent(typeof(Engine.Animator))
        animator:SetFloat("speed", -1)
        animator:Play("attack", 0, 0.3))");
    Frames(5);
    WaitFor([] { return CountEffects() > 0; });
    // A second is twice the half second that the effect needs, so it must have ended by its own
    // time.
    Frames(20);
    EXPECT_EQ(CountEffects(), 0u);
}

TEST_F(FightTest, OnlyTwoOfTheOthersAreHeardAtOnce) {
    Start();
    Frames(1);
    Time::captureFramerate = 20;
    // The second game shows that the limit starts afresh after a restart: four new foes again give
    // two sources.
    for (int game = 0; game < 2; ++game) {
        const auto sources = [] { return AudioManager::Instance().GetComponentsInChildren<AudioSource>().size(); };
        Run("shout()");
        Frames(9);
        // The sound may still be loading after the swing. Waiting with the clock nearly stopped
        // keeps the first sources from ending before they are counted.
        WaitFor([&] { return sources() > 0; });
        EXPECT_EQ(sources(), 2u);
        Run("GameRoot.Instance:Restart()");
        Frames(3);
    }
}

TEST_F(FightTest, ALoopEndsWithItsFigureAndLeavesOthersTheirSounds) {
    // The hum loops, so it does not run out. Three events use it, two as sounds and one as a
    // footstep, which makes three sources for each bee.
    Write("assets/sounds/hum.asset", R"({ "AudioItem": { "playMode": "SequenceLoop", "subItems": [ { "audioClip": "./swing.wav" } ] } })");
    Write("assets/Resources/bee.prefab", R"({ "components": [ { "Animator": { "runtimeAnimatorController": "./fight.controller" } },
        { "ActorTriggers": { "sounds": [ { "eventName": "step", "audioAsset": "sounds/hum.asset" },
                                         { "eventName": "swing", "audioAsset": "sounds/hum.asset" } ],
                             "footsteps": [ { "eventName": "slash", "audioAsset": "sounds/hum.asset" } ] } } ] })");
    Start();
    Frames(1);
    Time::captureFramerate = 20;
    const auto sources = [] { return AudioManager::Instance().GetComponentsInChildren<AudioSource>().size(); };
    // who is the name of a Lua global. Each strike plays the attack from its start, and 30 frames
    // give it 1.5 s; the last check shows the actual number if the wait was in vain.
    const auto strike = [&](const std::string& who, size_t humming) {
        Run(who + ":GetComponent(typeof(Engine.Animator)):Play('attack', 0, 0)");
        Frames(30);
        WaitFor([&] { return sources() == humming; });
        EXPECT_EQ(sources(), humming);
    };
    Run("bee = Engine.Object.Instantiate(Engine.Resources.Load('bee'))");
    strike("bee", 3);
    // The count stays at 3, so a repeated event must not lay a second loop over its first.
    strike("bee", 3); // the same events again
    Run("shout()");
    Frames(9);
    WaitFor([&] { return sources() > 3; });
    // Four foes swing and two are heard; the bee's three loops do not use up that limit.
    EXPECT_EQ(sources(), 5u) << "two others";
    // Hiding the figure has to end its loops, and 30 frames also let the foes' swings run out, so
    // the count falls to 0.
    Run("bee:SetActive(false)");
    Frames(30);
    EXPECT_EQ(sources(), 0u);
    Run("bee:SetActive(true)");
    strike("bee", 3);
    // The copy hums with three sources of its own, which makes 6; destroying it must end just
    // those.
    Run("copy = Engine.Object.Instantiate(bee)");
    strike("copy", 6);
    Run("Engine.Object.Destroy(copy)");
    Frames(2);
    EXPECT_EQ(sources(), 3u) << "the first one hums on";
    Run("Engine.Object.Destroy(bee)");
    Frames(2);
    EXPECT_EQ(sources(), 0u);
}

} // namespace
