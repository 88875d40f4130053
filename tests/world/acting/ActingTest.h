/*
 * Builds an animated figure from JSON text: the states go into a controller, the controller and
 * any further components into a prefab, and both into a bundle in a temporary folder, which is
 * loaded and instantiated. Callbacks made by Note append to one log, and Told hands that log over
 * and empties it, so each check sees what came since the last.
 */
#pragma once

#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/scene/Instantiate.h"
#include "support/TemporaryFolder.h"
#include "world/acting/AnimatorEvents.h"

namespace Kestrom {

// Figures whose states and components are written down by each test. A cycle takes a second.
struct ActingTest : PhysicsTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;
    std::string log;

    ~ActingTest() override {
        // Scenes go before the bundle whose assets their objects use.
        SceneManager::UnloadAll();
        if (bundle) bundle->Unload(true);
    }
    // The text in besides is pasted right behind the Animator's entry, so it must begin with a
    // comma.
    Animator& MakeFigure(const std::string& states, const std::string& besides = "") {
        // A loop may ask for one figure after another: the old bundle is let go before the same
        // file is written again.
        if (bundle) bundle->Unload(true);
        Builder::TextBundles texts;
        texts.Add("figures", "figure.controller",
                  R"({ "AnimatorController": {
            "parameters": [ { "name": "speed", "value": 1 }, { "name": "count", "type": "Int" }, { "name": "armed", "type": "Bool" },
                            { "name": "go", "type": "Trigger" } ],
            "layers": [ { "name": "Base", "states": [)" +
                      states + "] } ] } }");
        texts.Add("figures", "figure.prefab",
                  R"({ "components": [ { "Animator": { "runtimeAnimatorController": "figure.controller" } })" + besides + "] }");
        texts.Write("figures", folder / "figures");
        bundle = AssetBundle::LoadFromFile(folder / "figures");
        return *Instantiate(bundle->LoadAsset<SceneObject>("figure.prefab"))->GetComponent<Animator>();
    }
    AnimatorEventDispatcher::Callback Note(const std::string& what) {
        // The callback keeps a plain pointer to the fixture and must not be called after it. With
        // "hit" and the parameter "!" it adds "hit! ".
        return [this, what](const std::string& param, const AnimatorStateInfo&) { log += what + param + " "; };
    }
    std::string Told() { return std::exchange(log, ""); }
};

} // namespace Kestrom
