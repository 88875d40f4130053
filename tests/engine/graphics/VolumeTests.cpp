/*
 * Checks how VolumeManager blends the settings of several volumes into one shared stack. Make
 * builds an object with a Volume whose profile holds one Glow, and the test then sets values and
 * marks them as overridden. Each Update starts again from the constructor's values and applies the
 * volumes from low to high priority. Local volumes also need a viewer in or near one of their
 * colliders.
 */
#include "engine/graphics/volume/Volume.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/SphereCollider.h"

#include <gtest/gtest.h>

namespace Engine::Rendering {

enum class Tone { Plain, Warm };
ENGINE_ENUM(Tone, Plain, Warm)

struct Glow : VolumeComponent {
    ENGINE_TYPE(Glow, VolumeComponent)

public:
    // Given as value, lower bound and upper bound. steps below has a lower bound only, so 9 is
    // accepted there while strength stops at 4.
    VolumeParameter<float> strength{1.0f, 0.0f, 4.0f};
    VolumeParameter<int> steps{4, 1};
    VolumeParameter<Color> tint{Color::white};
    VolumeParameter<Tone> tone{Tone::Plain};
};
ENGINE_DESCRIBE(Glow) {
    type.Field("strength", &Glow::strength).Field("steps", &Glow::steps).Field("tint", &Glow::tint).Field("tone", &Glow::tone);
}

struct VolumeTest : testing::Test {
    std::vector<Ref<SceneObject>> objects;

    // VolumeManager finds the volumes by itself, so objects left over would take part in the next
    // test.
    ~VolumeTest() override {
        for (const Ref<SceneObject>& object : objects) Objects::End(*object);
    }
    // The references stay valid when objects grows, as it holds Refs and not the objects
    // themselves. The profile keeps the Glow alive.
    std::pair<Volume&, Glow&> Make(float priority, float weight) {
        const Ref<Glow> glow = New<Glow>();
        objects.push_back(SceneObject::Make("Volume"));
        auto& volume = *objects.back()->AddComponent<Volume>();
        volume.priority = priority;
        volume.weight = weight;
        volume.profile = New<VolumeProfile>();
        volume.profile->components = {glow};
        return {volume, *glow};
    }
};

TEST_F(VolumeTest, VolumesLieOverEachOther) {
    Glow& stack = VolumeManager::GetStack().Get<Glow>();
    auto [high, top] = Make(2, 0.5f);
    auto [low, bottom] = Make(1, 5);
    top.strength.SetValue(9), bottom.strength.SetValue(2);
    EXPECT_EQ(top.strength.GetValue(), 4) << "kept within its bounds";
    top.strength.overrideState = bottom.strength.overrideState = true;
    top.steps.SetValue(9), top.steps.overrideState = true;
    top.tone.SetValue(Tone::Warm), top.tone.overrideState = true;
    bottom.tint.SetValue(Color::red); // not overridden
    VolumeManager::Update(nullptr, -1);
    // The weight of 5 counts as 1, so low moves strength from 1 to 2. Then high goes half the way
    // to 4, which gives 3.
    EXPECT_EQ(stack.strength.GetValue(), 3);
    // Half the way from 4 to 9 is 6.5, and whole numbers are cut off to 6.
    EXPECT_EQ(stack.steps.GetValue(), 6);
    EXPECT_EQ(stack.tone.GetValue(), Tone::Warm) << "switched by any weight";
    EXPECT_EQ(stack.tint.GetValue(), Color::white);

    low.priority = 3;
    VolumeManager::Update(nullptr, -1);
    // Now high comes first with 1 + 0.5 * 3 = 2.5, and low covers it fully with 2.
    EXPECT_EQ(stack.strength.GetValue(), 2);
    low.weight = std::numeric_limits<float>::quiet_NaN();
    VolumeManager::Update(nullptr, -1);
    EXPECT_EQ(stack.strength.GetValue(), 2.5f) << "the other one alone";
    // One volume drops out through its inactive component, the other through its layer, which the
    // mask leaves out.
    bottom.active = false;
    high.sceneObject->layer = 4;
    VolumeManager::Update(nullptr, ~(1 << 4));
    EXPECT_EQ(stack.strength.GetValue(), 1) << "the constructor's value";
    EXPECT_EQ(&VolumeManager::GetStack().Get<Glow>(), &stack);
}

TEST_F(VolumeTest, LocalVolumesCountForWhoStandsInTheirColliders) {
    const Glow& stack = VolumeManager::GetStack().Get<Glow>();
    auto [volume, glow] = Make(0, 0.5f);
    glow.strength.SetValue(3), glow.strength.overrideState = true;
    objects.push_back(SceneObject::Make("Camera"));
    Transform& camera = *objects.back()->transform;
    const auto strengthAt = [&](float x) {
        camera.SetPosition({x, 0.3f, 0});
        VolumeManager::Update(&camera, -1);
        return stack.strength.GetValue();
    };
    volume.isGlobal = false;
    EXPECT_EQ(strengthAt(0), 1) << "it has no collider";
    auto& box = *volume.sceneObject->AddComponent<BoxCollider>();
    volume.transform->SetPosition({10, 0, 0});
    // The box is one unit wide around x = 10 and so begins at 9.5. Inside, half the weight moves
    // strength from 1 to 2; just outside, nothing changes.
    EXPECT_EQ(strengthAt(9.6f), 2);
    EXPECT_EQ(strengthAt(9.4f), 1);
    volume.blendDistance = 4;
    // One unit from the box with a blend distance of 4 leaves 3/4 of the weight: 1 + 2 * 0.5 *
    // 0.75 = 1.75.
    EXPECT_FLOAT_EQ(strengthAt(8.5f), 1.75f);
    // The centre is relative to the object at x = 10, so the sphere lies around x = 8, right where
    // the camera is put next.
    volume.sceneObject->AddComponent<SphereCollider>()->SetCenter({-2, 0.3f, 0});
    EXPECT_EQ(strengthAt(8), 2) << "the nearest collider counts";
    box.SetEnabled(false);
    // Only the sphere is left. The camera is 2.5 from its centre, so 2 from its surface, and half
    // the weight remains: 1 + 2 * 0.5 * 0.5 = 1.5.
    EXPECT_FLOAT_EQ(strengthAt(10.5f), 1.5f);
    // Without a viewer a local volume does not count at all.
    VolumeManager::Update(nullptr, -1);
    EXPECT_EQ(stack.strength.GetValue(), 1);
}

} // namespace Engine::Rendering
