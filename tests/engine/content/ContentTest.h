#pragma once

#include "builder/TextBundles.h"
#include "engine/content/Resources.h"
#include "engine/scene/ScriptableObject.h"
#include "engine/scene/Transform.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Engine {

// A data asset that knows others.
struct Knight : ScriptableObject {
    ENGINE_TYPE(Knight, ScriptableObject)
public:
    int strength = 1;
    float speed = 1.5f;
    std::string motto = "none";
    std::vector<float> wounds;
    Ref<Knight> liege;
    std::vector<Ref<Knight>> friends;
    Ref<SceneObject> house;

    static inline std::string events;
    void OnEnable() override { events += "+" + name + (liege ? liege->name : ""); }
    void OnDisable() override { events += "-" + name; }
};

// A component that refers to assets.
struct Door : Component {
    ENGINE_TYPE(Door, Component)
public:
    Ref<Knight> owner;
    Ref<SceneObject> leadsTo;
    Ref<Door> next;
};

// Writes bundles of text assets into a folder of its own and closes all at the end.
struct ContentTest : testing::Test {
    const TemporaryFolder folder;
    Builder::TextBundles texts;

    ContentTest() { Knight::events.clear(); }
    ~ContentTest() override {
        ContentLoader::Stop();
        for (Object* knight : Resources::FindObjectsOfTypeAll(Knight::StaticType())) Objects::End(*knight); // rings outlive their bundles
        Objects::Sweep();
    }

    std::string Write(const std::string& bundle) {
        texts.Write(bundle, folder / bundle);
        return folder / bundle;
    }
    Ref<AssetBundle> Open(const std::string& bundle) { return AssetBundle::LoadFromFile(Write(bundle)); }
};

} // namespace Engine
