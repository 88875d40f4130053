/*
 * A rider is put on a horse and must stay in the saddle while his mover moves, is pooled, copied
 * or loses the horse. The fixture writes an animator controller and a rider prefab into a bundle
 * and hangs the rider beside the horse below one mover. ActorAttachment drives both the animator
 * parameters and the rider's place, so the tests change the mount, run frames and compare the seat
 * with the mount_point. The later tests take a lamp, a sword and a trail, where following too late
 * or drawing across a jump would show.
 */
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/PictureTest.h"
#include "world/attachments/ActorAttachment.h"
#include "world/attachments/AttachObject.h"
#include "world/attachments/AttachTransform.h"
#include "world/attachments/TrailRendererController.h"

namespace Client {

// A rider below somebody who moves, and a horse beside him.
struct RidingTest : PictureTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;
    const Ref<SceneObject> mover = SceneObject::Make("mover"), horse = SceneObject::Make("horse", mover->transform),
                           saddle = SceneObject::Make("mount_point", horse->transform);
    Ref<SceneObject> rider;

    RidingTest() {
        // The step is hooked into the frame loop here, so that Frame::Run also advances the
        // animators.
        Frame::At(Phase::Animation, "animations", &AnimationSystem::Step);
        Builder::TextBundles texts;
        // The way into sit asks for the mount flag, but the way out asks for the MountDown
        // trigger: clearing the flag alone would leave him sitting.
        texts.Add("riders", "rider.controller", R"({ "AnimatorController": {
            "parameters": [{ "name": "mount", "type": "Bool" }, { "name": "MountDown", "type": "Trigger" }],
            "layers": [{ "name": "Base", "states": [{ "name": "stand" }] }, { "name": "Riding", "states": [
                { "name": "none", "transitions": [{ "target": "sit", "conditions": [{ "parameter": "mount" }] }] },
                { "name": "sit", "transitions": [{ "target": "none", "conditions": [{ "parameter": "MountDown" }] }] }] }] } })");
        // Hand is attach point 0 and Seat is number 8. The seat lies 0.5 above the rider's root,
        // so a seated rider has his root at 2 - 0.5 = 1.5, half a unit below the saddle.
        texts.Add("riders", "rider.prefab", R"({
            "components": [{ "Animator": { "runtimeAnimatorController": "rider.controller" } },
                           { "ActorAttachment": { "prof": 3, "attachPoints": ["@rider/Hand", null, null, null, null, null, null, null, "@rider/Seat"] } }],
            "children": [{ "name": "Hand" }, { "name": "Seat", "components": [{ "Transform": { "localPosition": [0, 0.5, 0] } }] }] })");
        texts.Write("riders", folder / "riders");
        bundle = AssetBundle::LoadFromFile(folder / "riders");
        saddle->transform->SetLocalPosition({0, 2, 0});
        rider = Instantiate(bundle->LoadAsset<SceneObject>("rider.prefab"), mover->transform);
    }
    ~RidingTest() override {
        SceneManager::UnloadAll();
        rider = nullptr;
        bundle->Unload(true);
    }
    ActorAttachment& Attachment() const { return *rider->GetComponent<ActorAttachment>(); }
    bool Rides() const { return rider->GetComponent<Animator>()->GetBool("mount"); }
    // Whether one who hangs below a mover sits on his horse, or else stands at the mover's place.
    static void Expect(const SceneObject& someone, bool sits) {
        const Transform& body = *someone.transform->Find("rider(Clone)");
        Frame::Run();
        Frame::Run();
        EXPECT_EQ(body.GetComponent<Animator>()->GetCurrentAnimatorStateInfo(1).IsName("sit"), sits);
        if (sits)
            EXPECT_EQ(body.Find("Seat")->GetPosition(), someone.transform->Find("horse/mount_point")->GetPosition());
        else
            EXPECT_EQ(body.GetLocalPosition(), Vector3::zero);
    }
};

TEST_F(RidingTest, HeSitsInTheSaddleUntilHeClimbsDown) {
    const Transform& seat = *rider->transform->Find("Seat");
    EXPECT_EQ(Attachment().GetAttachPoint(0)->GetName(), "Hand");
    // A number past the end of the list falls back to the rider's own transform.
    EXPECT_EQ(Attachment().GetAttachPoint(99), rider->transform);
    Attachment().AddMount(horse.Get());
    EXPECT_TRUE(Rides());
    for (int i = 1; i < 5; ++i) {
        mover->transform->SetPosition({static_cast<float>(i), 0, 0});
        Frame::Run();
        EXPECT_EQ(seat.GetPosition(), saddle->transform->GetPosition());
    }
    Attachment().RemoveMount();
    EXPECT_FALSE(Rides());
    EXPECT_EQ(rider->transform->GetLocalPosition(), Vector3::zero);

    // On this kind of mount his root, not his seat, meets the saddle, so he is at height 2 instead
    // of 1.5.
    Attachment().AddFightMount(horse.Get());
    Frame::Run();
    EXPECT_EQ(rider->transform->GetPosition(), saddle->transform->GetPosition()) << "stands on it";
    DestroyNow(horse.Get());
    Frame::Run();
    EXPECT_FALSE(Attachment().HasMount());
    Attachment().RemoveMount();
    EXPECT_FALSE(Rides()) << "also if the horse is gone";
}

TEST_F(RidingTest, HeRidesOnAfterHeWasAwayAndSoDoesHisCopy) {
    const Ref<SceneObject> pool = SceneObject::Make("pool");
    pool->SetActive(false);
    const auto leaveAndReturn = [&](auto&& meanwhile) {
        // The pool is inactive, so whatever is moved below it is switched off with its children
        // and wakes again on return.
        mover->transform->SetParent(pool->transform);
        meanwhile();
        mover->transform->SetParent(nullptr);
    };
    Attachment().AddMount(horse.Get());
    Expect(*mover, true);
    leaveAndReturn([] {});
    Expect(*mover, true);
    rider->SetActive(false), rider->SetActive(true);
    Attachment().RemoveMount(); // before he has even sat down again
    Expect(*mover, false);
    Attachment().AddMount(horse.Get());
    Expect(*mover, true);

    const Ref<SceneObject> copy = Instantiate(mover), alone = SceneObject::Make("alone");
    // Instantiate adds another (Clone) to the name, and Expect looks for exactly rider(Clone).
    // This copy is made without a horse, so it has to stand.
    Instantiate(rider, alone->transform)->name = "rider(Clone)";
    Expect(*alone, false);
    // The copy must sit on the horse that was copied with it; had it kept the first horse, this
    // would unseat it.
    DestroyNow(horse.Get());
    copy->transform->SetPosition({9, 0, 0});
    Expect(*copy, true);
    leaveAndReturn([&] { Attachment().RemoveMount(); });
    Expect(*mover, false);

    auto& other = *copy->transform->Find("rider(Clone)")->GetComponent<ActorAttachment>();
    copy->SetActive(false);
    // Here the horse goes while the rider is inactive, so the loss has to show once he wakes.
    DestroyNow(other.GetMount());
    copy->SetActive(true);
    Expect(*copy, false);
}

TEST_F(RidingTest, WhatHangsOnHimIsNeverAFrameBehind) {
    auto& lamp = *SceneObject::Make("lamp")->AddComponent<AttachTransform>();
    lamp.target = Attachment().GetAttachPoint(0);
    lamp.offset = {0, 1, 0};
    auto& sword = *SceneObject::Make("sword")->AddComponent<AttachObject>();
    sword.SetAttached(Attachment().GetAttachPoint(0));
    Attachment().AddMount(horse.Get());
    for (int i = 1; i < 5; ++i) {
        mover->transform->SetPosition({static_cast<float>(i), 0, 0});
        Frame::Run();
        EXPECT_EQ(lamp.transform->GetPosition(), (Vector3{static_cast<float>(i), 2.5f, 0}));
        EXPECT_EQ(sword.transform->GetPosition(), (Vector3{static_cast<float>(i), 1.5f, 0}));
    }
    // As a child of the rider the sword is part of the copy, and its target must change to the
    // copied hand: the old hand is still at x = 4, the new one at 9.
    sword.transform->SetParent(rider->transform);
    const Ref<SceneObject> copy = Instantiate(mover);
    copy->transform->SetPosition({9, 0, 0});
    Frame::Run();
    EXPECT_EQ(copy->transform->Find("rider(Clone)/sword")->GetPosition(), (Vector3{9, 1.5f, 0})) << "in its own hand";
}

TEST_F(RidingTest, TrailsDoNotReachToWhereThingsLayBefore) {
    auto& trail = *SceneObject::Make("trail")->AddComponent<TrailRenderer>();
    trail.sceneObject->AddComponent<AttachObject>();
    auto* controller = trail.GetComponent<TrailRendererController>();
    ASSERT_TRUE(controller);
    const auto move = [&](float x) {
        trail.transform->SetPosition({x, 0, 0});
        Frame::Run();
    };
    for (const float x : {1.0f, 2.0f, 3.0f}) move(x);
    controller->RefreshTrailRender();
    EXPECT_GT(trail.GetPositionCount(), 1);
    // Steps of 1 leave the trail alone, but the leap from 3 to 20 clears it, and so does being
    // switched off and on.
    move(20);
    controller->RefreshTrailRender();
    EXPECT_EQ(trail.GetPositionCount(), 0);
    move(21);
    trail.sceneObject->SetActive(false);
    trail.sceneObject->SetActive(true);
    EXPECT_EQ(trail.GetPositionCount(), 0);
}

} // namespace Client
