/*
 * Builds a small world for cutscene tests out of asset texts, which the constructor packs into a
 * bundle in a temporary folder, loads again and instantiates from. A derived fixture hands in the
 * text of its stage prefab and makes the stage itself, while the hero is made here. Tests move
 * time on with Frames, at a tenth of a second a frame. Engine messages and the callbacks of
 * derived tests write to one static log, and Told returns and empties it, so a check covers what
 * came since the last one.
 */
#pragma once

#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Engine {

// A stage on which an actor bows for a second and a goose walks, and a hero who stands elsewhere, at rest.
struct CutsceneTest : testing::Test {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;
    Ref<SceneObject> hero;
    static inline std::string log;

    explicit CutsceneTest(const std::string& stage) {
        log.clear();
        Debug::messageReceived = [](const std::string& text, const std::string&, LogType) { log += "{" + text + "} "; };
        Time::captureFramerate = 10;
        Frame::Clear();
        Frame::AddSceneSteps();
        Frame::At(Phase::Animation, "animations", &AnimationSystem::Step);
        Builder::TextBundles texts;
        texts.Add("show", "bow.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips"],
            "positions": { "bones": [0], "values": [0, 0, 0, 0, 10, 0] } } })");
        // Both rows hold Hips at y 1, so that value means the hero's own controller moves him
        // again, as against 10 from the show.
        texts.Add("show", "rest.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips"],
            "positions": { "bones": [0], "values": [0, 1, 0, 0, 1, 0] } } })");
        texts.Add("show", "rest.controller",
                  R"({ "AnimatorController": { "layers": [ { "states": [ { "name": "rest", "clip": "rest.asset" } ] } ] } })");
        // The nested track begins its clip at 1 s and stands still there, so Hips is held at the
        // bow's last row, y 10, while the bow itself is still under way.
        texts.Add("show", "show.timeline", R"({ "TimelineAsset": { "rootTracks": [
            { "AnimationTrack": { "name": "MainRoleActTrack", "position": [5, 0, 0], "clips": [ { "clip": "bow.asset" } ],
                "children": [ { "AnimationTrack": { "name": "nod", "clips": [ { "clip": "bow.asset", "clipIn": 1, "timeScale": 0 } ] } } ] } },
            { "AnimationTrack": { "name": "Goose", "position": [0, 0, 2], "clips": [ { "clip": "bow.asset" } ] } },
            { "SignalTrack": { "markers": [ { "time": 0.5, "signal": "bell" } ] } } ] } })");
        texts.Add("show", "encore.timeline", R"({ "TimelineAsset": { "fixedDuration": 3 } })");
        texts.Add("show", "hero.prefab", R"({
            "components": [ { "Transform": { "localPosition": [1, 2, 3], "localRotation": [0, 90, 0] } },
                { "Animator": { "runtimeAnimatorController": "rest.controller" } }, { "LODGroup": {} } ],
            "children": [ { "name": "Hips" }, { "name": "Coat", "components": [ { "SkinnedMeshRenderer": {} } ] },
                { "name": "Coat_LOD1", "components": [ { "SkinnedMeshRenderer": {} } ] } ] })");
        texts.Add("show", "stage.prefab", stage);
        texts.Write("show", folder / "show");
        bundle = AssetBundle::LoadFromFile(folder / "show");
        hero = Make("hero");
    }
    // Instances go before the assets: scenes are unloaded and the hero let go before the bundle is
    // unloaded with what it loaded. The log handler and the capture rate are static and would
    // outlive the fixture, so they are reset too.
    ~CutsceneTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
        hero = nullptr;
        bundle->Unload(true);
        Objects::Sweep();
        Frame::Clear();
        Debug::messageReceived = nullptr;
        Time::captureFramerate = 0;
    }

    Ref<SceneObject> Make(const std::string& name) const {
        Ref<SceneObject> made = Instantiate(bundle->LoadAsset<SceneObject>(name + ".prefab"));
        made->name = name;
        return made;
    }
    // Switches the prefab itself off while it is copied, so the copy has never been on. Make loads
    // the same prefab, which has to be on again afterwards or later copies would come out switched
    // off.
    Ref<SceneObject> MakeSwitchedOff(const std::string& name) const {
        const Ref<SceneObject> source = bundle->LoadAsset<SceneObject>(name + ".prefab");
        source->SetActive(false);
        Ref<SceneObject> made = Make(name);
        source->SetActive(true);
        return made;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    static std::string Told() { return std::exchange(log, {}); }
    static Transform& Part(const Ref<SceneObject>& whole, std::string_view path) { return *whole->transform->Find(path); }
    Vector3 Hips() const { return Part(hero, "Hips").GetLocalPosition(); }
    // The numbers repeat the Transform of hero.prefab and must change with it.
    void ExpectHeroAsBefore(bool isActive = true) const {
        EXPECT_EQ(hero->transform->GetParent(), nullptr);
        EXPECT_EQ(hero->transform->GetLocalPosition(), Vector3(1, 2, 3));
        EXPECT_EQ(hero->transform->GetLocalRotation(), Quaternion::Euler(0, 90, 0));
        EXPECT_EQ(hero->IsActiveSelf(), isActive);
        EXPECT_TRUE(hero->GetComponent<Animator>()->GetEnabled());
    }
};

} // namespace Engine
