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
        Builder::TextBundles texts;
        texts.Add("riders", "rider.controller", R"({ "AnimatorController": {
            "parameters": [{ "name": "mount", "type": "Bool" }, { "name": "MountDown", "type": "Trigger" }],
            "layers": [{ "name": "Base", "states": [{ "name": "stand" }] }, { "name": "Riding", "states": [{ "name": "sit" }] }] } })");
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
};

TEST_F(RidingTest, HeSitsInTheSaddleUntilHeClimbsDown) {
    const Transform& seat = *rider->transform->Find("Seat");
    EXPECT_EQ(Attachment().GetAttachPoint(0)->GetName(), "Hand");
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

    Attachment().AddFightMount(horse.Get());
    Frame::Run();
    EXPECT_EQ(rider->transform->GetPosition(), saddle->transform->GetPosition()) << "stands on it";
    DestroyNow(horse.Get());
    Frame::Run();
    EXPECT_FALSE(Attachment().HasMount());
    Attachment().RemoveMount();
    EXPECT_FALSE(Rides()) << "also if the horse is gone";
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
    move(20);
    controller->RefreshTrailRender();
    EXPECT_EQ(trail.GetPositionCount(), 0);
    move(21);
    trail.sceneObject->SetActive(false);
    trail.sceneObject->SetActive(true);
    EXPECT_EQ(trail.GetPositionCount(), 0);
}

} // namespace Client
