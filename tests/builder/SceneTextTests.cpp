/*
 * Turns scenes and templates written as JSON into bundles, opens the scene and checks the objects
 * that come out, or the messages if the text is wrong. Each test first adds its texts to the
 * bundles and then either loads the scene through the fixture or writes a bundle and catches the
 * error. Two small components declared here give the texts something to fill: values, references,
 * lists, events and a component that needs another. The expected messages name a line and a path
 * within the text, so the line breaks inside the raw strings are part of the tests.
 */
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/ContentScenes.h"
#include "engine/object/EngineEvent.h"
#include "engine/scene/Transform.h"
#include "engine/ui/canvas/RectTransform.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// Has a field for each kind of link that a scene can write: to a transform, to an object, to a
// list of them and to a method by way of an event.
struct Lamp : Component {
    ENGINE_TYPE(Lamp, Component)
public:
    float strength = 1;
    Ref<Transform> aim;
    Ref<SceneObject> owner;
    std::vector<Ref<Transform>> wires;
    EngineEvent<> onBreak;
    // No text here writes a strength of 100, so finding it proves that the event reached this very
    // lamp.
    void Repair() { strength = 100; }
};
ENGINE_DESCRIBE(Lamp) {
    type.Field("strength", &Lamp::strength)
        .Field("aim", &Lamp::aim)
        .Field("owner", &Lamp::owner)
        .Field("wires", &Lamp::wires)
        .Field("onBreak", &Lamp::onBreak)
        .Method("Repair", &Lamp::Repair);
}

// Cannot do without a lamp.
struct Shade : Component {
    ENGINE_TYPE(Shade, Component)
public:
    Color color;
};
// The requirement brings a Lamp along when a Shade is added. The tests below rely on that to see
// whether a written Lamp fills it or comes on top.
ENGINE_DESCRIBE(Shade) { type.Field("color", &Shade::color).Requires<Lamp>(); }

struct SceneTextTest : testing::Test {
    const TemporaryFolder folder;
    // Made from `folder`, so it has to be declared after it.
    const std::string file = folder / "field";
    Builder::TextBundles bundles;
    std::vector<Ref<SceneObject>> objects; // of the scene, asleep

    ~SceneTextTest() override {
        // The body runs while the folder still exists. The scene's objects are ended one by one
        // before the sweep, which can then clear away what nothing holds any more.
        AssetBundle::UnloadAllAssetBundles(true);
        for (const auto& object : objects) Objects::End(*object); // they hold each other
        Objects::Sweep();
    }

    // Call this after the texts are added: it writes the bundle "field", loads it and opens the
    // scene. Mistakes in the text come out of the first line as an exception.
    void LoadScene() {
        bundles.Write("field", file);
        AssetBundle::LoadFromFile(file);
        objects = ContentScenes().Open("field").make().roots;
    }
};

TEST_F(SceneTextTest, AScenesObjectsStandAsWritten) {
    // The text can then call the layer by name. The table is static, so the name outlasts this
    // test.
    LayerMask::names[8] = "Walkable";
    bundles.Add("field", "Field.scene", R"({ "objects": [
        { "name": "Main", "layer": "Walkable", "tag": "Root", "children": [
            { "name": "Door", "active": false, "components": [
                { "Transform": { "localPosition": [1, 2, 3], "localRotation": [0, 90, 0] } },
                { "Shade": { "color": "#FF0000" } }, { "Lamp": { "strength": 5, "aim": "@Main/Post", "owner": "@Main" } }, { "Lamp": {} } ] },
            { "name": "Post", "layer": 3 } ] },
        { "name": "Sky" } ] })");
    LoadScene();
    ASSERT_EQ(objects.size(), 2u);
    SceneObject& main = *objects[0];
    EXPECT_EQ(main.name + main.tag + objects[1]->name, "MainRootSky");
    ASSERT_EQ(main.Children().size(), 2u);
    SceneObject &door = *main.Children()[0], &post = *main.Children()[1];
    // The three layers are packed into one number: 8 for Main, 8 for Door, which writes none and
    // takes its parent's, and 3 for Post, which writes its own. That makes 883.
    EXPECT_EQ(main.layer * 100 + door.layer * 10 + post.layer, 883) << "an object takes its parent's layer";
    EXPECT_FALSE(door.IsActiveSelf());
    EXPECT_EQ(door.transform->GetLocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(door.transform->GetLocalRotation(), Quaternion::Euler(0, 90, 0));
    const auto lamps = door.GetComponents<Lamp>();
    // Shade stands first and brings a lamp. The first Lamp written fills that one with strength 5,
    // and the second, empty one is a new lamp, so there are two and not three.
    ASSERT_EQ(lamps.size(), 2u) << "the shade's own lamp is filled, one more is added";
    EXPECT_EQ(lamps[0]->strength, 5);
    // Post is written after Door, so a reference may point to an object further down in the text.
    EXPECT_EQ(lamps[0]->aim, post.transform);
    EXPECT_EQ(lamps[0]->owner, &main);
}

// One template is used twice, once with changes to its components and once with a child added. The
// template itself contains another template, and the paths in the scene are written in other case
// than the files' names.
TEST_F(SceneTextTest, TemplatesAreCopiedInAndChanged) {
    bundles.Add("props", "props/bulb.prefab", R"({ "components": [ { "Lamp": { "strength": 2 } } ] })");
    bundles.Add("props", "props/Post.prefab", R"({ "tag": "Prop",
        "components": [ { "Lamp": { "strength": 3, "aim": "@Post/Top", "onBreak": [{ "target": "@Post/Top", "method": "Repair" }] } } ],
        "children": [ { "prefab": "./bulb.prefab", "name": "Top" } ] })");
    bundles.Add("field", "Field.scene", R"({ "objects": [
        { "prefab": "props/post.prefab", "name": "First", "layer": 7, "components": [ { "Lamp": { "strength": 9 } }, { "Shade": {} } ] },
        { "prefab": "props/post.prefab", "children": [ { "name": "Sign" } ] } ] })");
    LoadScene();
    ASSERT_EQ(objects.size(), 2u);
    SceneObject &first = *objects[0], &second = *objects[1];
    // The first object has a name of its own. The second has none and is called after the file,
    // while its tag comes from inside the template.
    EXPECT_EQ(first.name + second.name + second.tag, "FirstPostProp");
    // The Lamp written in the scene changes the template's lamp, and Shade is content with the
    // same one, so no second lamp appears.
    EXPECT_EQ(first.GetComponents<Lamp>().size(), 1u);
    EXPECT_EQ(first.GetComponent<Lamp>()->strength, 9);
    EXPECT_EQ(second.GetComponent<Lamp>()->strength, 3);
    // The layer written beside the template reaches the child that came with it too.
    EXPECT_EQ(first.transform->Find("Top")->sceneObject->layer, 7);
    // "@Post/Top" means the Top of the same copy, even in the copy that has been renamed to
    // "First".
    EXPECT_EQ(first.GetComponent<Lamp>()->aim, first.transform->Find("Top"));
    EXPECT_EQ(second.GetComponent<Lamp>()->aim, second.transform->Find("Top"));
    // The child written in the scene is added to the template's own: Top and Sign.
    EXPECT_EQ(second.transform->GetChildCount(), 2);
    first.GetComponent<Lamp>()->onBreak.Invoke();
    // The first copy's Top had strength 2 from its own template, and the call through the event
    // raises it to 100.
    EXPECT_EQ(first.transform->Find("Top")->GetComponent<Lamp>()->strength, 100);
}

// The label stretches over its whole parent: anchors from 0 to 1 and no extra size give it the
// parent's 240 by 64. The parent's pivot lies on its lower edge, 32 below the middle, so a label
// placed by its parent's origin instead of its own anchors would show an offset here.
TEST_F(SceneTextTest, WhatIsAddedToATemplateLiesAsWritten) {
    bundles.Add("ui", "Low.prefab", R"({ "components": [ { "RectTransform": { "pivot": [0.5, 0], "sizeDelta": [240, 64] } } ] })");
    bundles.Add("ui", "Label.prefab",
                R"({ "components": [ { "RectTransform": { "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0] } } ] })");
    bundles.Add("field", "Field.scene", R"({ "objects": [ { "prefab": "low.prefab", "children": [ { "prefab": "label.prefab" } ] } ] })");
    LoadScene();
    const auto& label = static_cast<const RectTransform&>(*objects.at(0)->transform->GetChild(0));
    EXPECT_EQ(label.GetAnchoredPosition(), Vector2(0, 0));
    EXPECT_EQ(label.GetRect().GetSize(), Vector2(240, 64));
}

// An object with an Image or a RectTransform must have a RectTransform in place of the plain one.
// The five objects cover the orders in which that can be written, the last with the scale coming
// from a template. In each case the scale of 2 has to survive the change.
TEST_F(SceneTextTest, WidgetsHaveWhatIsWrittenForATransformWhereverThatStands) {
    bundles.Add("ui", "Large.prefab", R"({ "components": [ { "Transform": { "localScale": [2, 2, 2] } } ] })");
    bundles.Add("field", "Field.scene", R"({ "objects": [
        { "components": [ { "Image": {} }, { "Transform": { "localScale": [2, 2, 2] } } ] },
        { "components": [ { "Transform": { "localScale": [2, 2, 2] } }, { "Image": {} } ] },
        { "components": [ { "Transform": { "localScale": [2, 2, 2] } }, { "RectTransform": {} } ] },
        { "components": [ { "RectTransform": {} }, { "Transform": { "localScale": [2, 2, 2] } } ] },
        { "prefab": "large.prefab", "components": [ { "Image": {} } ] } ] })");
    LoadScene();
    ASSERT_EQ(objects.size(), 5u);
    for (const auto& object : objects) {
        EXPECT_TRUE(Cast<RectTransform>(object->transform));
        EXPECT_EQ(object->transform->GetLocalScale(), Vector3(2, 2, 2));
    }
}

// The scene's file and its object share the name "Field". The reference has to find the object, or
// the event would reach nothing.
TEST_F(SceneTextTest, AnObjectMayBeCalledLikeItsScene) {
    bundles.Add("field", "Field.scene", R"({ "objects": [
        { "name": "Field", "components": [ { "Lamp": { "onBreak": [{ "target": "@Field", "method": "Repair" }] } } ] } ] })");
    LoadScene();
    Lamp& lamp = *objects.at(0)->GetComponent<Lamp>();
    lamp.onBreak.Invoke();
    EXPECT_EQ(lamp.strength, 100);
}

// What is written in the scene takes the place of the template's value and is not merged with it:
// null clears a reference, three wires replace two, and an empty list removes the listener.
TEST_F(SceneTextTest, WhatStandsBesideATemplateReplacesItsReferences) {
    bundles.Add("props", "Post.prefab", R"({ "components": [ { "Lamp": { "aim": "@Post", "owner": "@Post", "wires": ["@Post", "@Post"],
        "onBreak": [{ "target": "@Post", "method": "Repair" }] } } ] })");
    bundles.Add("field", "Field.scene", R"({ "objects": [ { "name": "Main" },
        { "prefab": "post.prefab", "components": [ { "Lamp": { "aim": null, "owner": "@Main", "wires": ["@Main", "@Main", "@Main"], "onBreak": [] } } ] } ] })");
    LoadScene();
    ASSERT_EQ(objects.size(), 2u);
    const Lamp& lamp = *objects[1]->GetComponent<Lamp>();
    EXPECT_EQ(lamp.aim, nullptr);
    EXPECT_EQ(lamp.owner, objects[0]);
    EXPECT_EQ(lamp.wires, std::vector<Ref<Transform>>(3, objects[0]->transform));
    EXPECT_FALSE(lamp.onBreak.HasListeners());
}

// All mistakes are gathered and thrown in one exception. The text is compared as a whole, so the
// order of the messages counts as well as their words.
TEST_F(SceneTextTest, MistakesInObjectsAreToldWithTheirPlaces) {
    // The ring is used by the scene as well, but the mistake is told once, at the place in the
    // template where it closes.
    bundles.Add("props", "ring.prefab", R"({ "children": [ { "prefab": "ring.prefab" } ] })");
    // With this template, "LayoutGroup" in the last object means the VerticalLayoutGroup that is
    // already there, so its padding is no mistake. Only the HorizontalLayoutGroup beside it is
    // refused. "Collider" has no such component to stand for and is therefore told.
    bundles.Add("props", "column.prefab", R"({ "components": [ { "VerticalLayoutGroup": {} } ] })");
    bundles.Add("field", "Field.scene", R"({ "objects": [
        { "name": "A", "colour": 1,
          "components": [ { "Transform": {} }, { "Transform": {} }, { "SceneObject": {} },
            { "Lamp": { "aim": "@A/Top", "onBreak": [ { "target": "@A", "method": "Sing" }, { "target": "@A", "method": "Repair", "argument": 1 } ] } } ] },
        { "prefab": "ring.prefab" },
        { "prefab": "gone.prefab", "components": [ { "VerticalLayoutGroup": {} }, { "GridLayoutGroup": {} }, { "Collider": {} } ] },
        { "name": "Road", "components": [ { "Lamp": { "aim": "@Road/Post/Top" } } ], "children": [
            { "name": "Post", "children": [ { "name": "Top" } ] }, { "name": "Post", "children": [ { "name": "Top" } ] } ] },
        { "prefab": "column.prefab", "components": [ { "LayoutGroup": { "padding": [1, 1, 1, 1] } }, { "HorizontalLayoutGroup": {} } ] } ] })");
    try {
        bundles.Write("field", file);
        // Reached only if nothing was thrown, which would mean that the mistakes went unnoticed.
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_EQ(std::string(error.what()), R"(Field.scene:2: objects[0].colour: an object has no such field
Field.scene:3: objects[0].components[1]: an object has only one Transform
Field.scene:3: objects[0].components[2]: SceneObject is no Component
Field.scene:4: objects[0].components[3].Lamp.aim: there is no Transform "A/Top" in this file
Field.scene:4: objects[0].components[3].Lamp.onBreak[0]: the target has no method "Sing"
Field.scene:4: objects[0].components[3].Lamp.onBreak[1].argument: the method takes no argument
Field.scene:6: objects[2].components[1]: GridLayoutGroup cannot stand beside VerticalLayoutGroup
Field.scene:6: objects[2].components[2]: Collider is only a base of others
Field.scene:6: objects[2].prefab: there is no "gone.prefab"
Field.scene:7: objects[3].components[0].Lamp.aim: there is more than one Transform "Road/Post/Top" in this file: give the one that is meant a name that its siblings lack
Field.scene:9: objects[4].components[1]: HorizontalLayoutGroup cannot stand beside VerticalLayoutGroup
ring.prefab:1: children[0].prefab: the template holds itself
)");
    }
}

// Track and signal names are plain text, so a slip such as "Gosse" or "son" would otherwise show
// only when the timeline plays. Signals are looked for in nested tracks too: "honk" sits in a
// track below Goose and is accepted.
TEST_F(SceneTextTest, NamesInATimelineAreChecked) {
    bundles.Add("props", "show.timeline", R"({ "TimelineAsset": { "rootTracks": [
        { "AnimationTrack": { "name": "Goose", "children": [{ "SignalTrack": { "name": "Calls", "markers": [{ "signal": "honk" }] } }] } },
        { "SignalTrack": { "name": "Sky", "markers": [{ "signal": "sun" }, { "signal": "rain" }] } }] } })");
    bundles.Add("props", "show.prefab", R"({ "components": [
        { "PlayableDirector": { "playableAsset": "show.timeline", "bindings": [{ "track": "Goose" }, { "track": "Gosse" }, { "track": "Sky" }] } },
        { "SignalReceiver": { "reactions": [{ "signal": "honk" }, { "signal": "rain" }, { "signal": "son" }] } }] })");
    // The first object replaces the template's bindings by a single good one. The second has no
    // timeline yet, so its track name cannot be checked and must pass.
    bundles.Add("field", "Field.scene", R"({ "objects": [
        { "prefab": "show.prefab", "components": [{ "PlayableDirector": { "bindings": [{ "track": "Goose" }] } }] },
        { "components": [{ "PlayableDirector": { "bindings": [{ "track": "whose timeline comes later" }] } }] }] })");
    // Gives the whole message, or an empty string if the bundle was written without mistakes.
    const auto mistakesIn = [&](const std::string& bundle) {
        try {
            bundles.Write(bundle, file);
        } catch (const std::runtime_error& error) {
            return std::string(error.what());
        }
        return std::string();
    };
    // Expected from both bundles, since the scene replaces the bindings but leaves the template's
    // reactions as they are.
    const std::string signal = "show.prefab:3: components[1].SignalReceiver.reactions[2].signal: the timeline has no such signal\n";
    EXPECT_EQ(mistakesIn("field"), signal) << "the scene's bindings go over those of the template";
    // "Sky" does exist in the timeline but is a signal track, which moves no figure, so it is
    // refused just like the misspelt name.
    EXPECT_EQ(mistakesIn("props"),
              R"(show.prefab:2: components[0].PlayableDirector.bindings[1].track: the timeline has no such track that moves a figure
show.prefab:2: components[0].PlayableDirector.bindings[2].track: the timeline has no such track that moves a figure
)" + signal);
}

} // namespace
