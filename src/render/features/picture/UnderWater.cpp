/*
 * Tints the main camera's picture with a material and fills the water with bubbles.
 * UnderWaterStartup registers the picture pass while enabled, hands it the material each frame and
 * spawns bubbles by a timer into a container of their own. A bubble with a template for small ones
 * spawns two of them, one in each of its first two frames. Both kinds climb until they pass the
 * water level and then destroy themselves.
 */
#include "render/features/picture/UnderWater.h"

#include "engine/object/maths/Random.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"

namespace Old::SRP {

ENGINE_DESCRIBE(UnderWater) {}

void UnderWater::AddPasses(EffectPasses& passes, SrpEngine::PipelineContext&) {
    passes.Name("Under Water");
    if (material) passes.Draw({.material = material.Get(), .pass = 0});
}

} // namespace Old::SRP

namespace Client {

// Only x and z are random, to either side; y is used as given.
static Vector3 Scatter(float x, float y, float z) { return {Random::Range(-x, x), y, Random::Range(-z, z)}; }

// The step is scaled by the frame time, so the speed doesn't depend on the frame rate. A bubble
// placed above the level is gone after its first step.
static void Rise(Transform& bubble, float speed, float waterLevel) {
    const Vector3 position = bubble.GetPosition() + Vector3::up * (speed * Time::GetDeltaTime());
    bubble.SetPosition(position);
    if (position.y > waterLevel) Destroy(bubble.sceneObject);
}

ENGINE_DESCRIBE(QxSmallBubbleBehaviour) {
    type.Field("averageUpdrift", &QxSmallBubbleBehaviour::averageUpdrift).Field("waterLevel", &QxSmallBubbleBehaviour::waterLevel);
}

// The speed ends up between 0.25 and 1.75 times the average: 0.5 gives 0.125 to 0.875. It is drawn
// once, so averageUpdrift has to be set before this runs.
void QxSmallBubbleBehaviour::OnStart() { updriftFactor = averageUpdrift * Random::Range(-0.75f, 0.75f); }

void QxSmallBubbleBehaviour::OnFrame() { Rise(*transform, averageUpdrift + updriftFactor, waterLevel); }

ENGINE_DESCRIBE(QxBubbleBehaviour) {
    type.Field("averageUpdrift", &QxBubbleBehaviour::averageUpdrift)
        .Field("waterLevel", &QxBubbleBehaviour::waterLevel)
        .Field("smallBubble", &QxBubbleBehaviour::smallBubble);
}

void QxBubbleBehaviour::OnFrame() {
    if (smallBubble && smallBubbleCount < 2) SpawnSmallBubble();
    Rise(*transform, averageUpdrift, waterLevel);
}

void QxBubbleBehaviour::SpawnSmallBubble() {
    ++smallBubbleCount;
    // It starts up to 1 unit below the big bubble and shares its parent, so it doesn't move along
    // with the big one.
    const Ref<SceneObject> small = Instantiate(smallBubble, transform->GetPosition() + Scatter(0.1f, -Random::Range(0.01f, 1.0f), 0.1f),
                                               Quaternion::identity, transform->GetParent());
    // Two is the limit that OnFrame checks, so these copies count as having spawned theirs
    // already.
    for (auto* bubble : small->GetComponentsInChildren<QxBubbleBehaviour>(true)) bubble->smallBubbleCount = 2; // it would never end
    // This replaces the template's own scale: a big bubble of 0.08 gets small ones of 0.004 to
    // 0.016.
    small->transform->SetLocalScale(transform->GetLocalScale() * Random::Range(0.05f, 0.2f));
    if (auto* behaviour = small->GetComponent<QxSmallBubbleBehaviour>()) {
        behaviour->averageUpdrift = averageUpdrift / 2;
        behaviour->waterLevel = waterLevel;
    }
}

ENGINE_DESCRIBE(UnderWaterStartup) {
    type.Field("material", &UnderWaterStartup::material)
        .Field("maximumBubbleCount", &UnderWaterStartup::maximumBubbleCount)
        .Field("spawnBubbles", &UnderWaterStartup::spawnBubbles)
        .Field("bubble", &UnderWaterStartup::bubble)
        .Field("waterLevel", &UnderWaterStartup::waterLevel);
}

void UnderWaterStartup::OnCreate() { maxBubbleCount = Random::Range(maximumBubbleCount / 2, maximumBubbleCount); }

void UnderWaterStartup::OnEnable() {
    using namespace SrpEngine;
    Features::Instance().AddFeature(*underWater, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents);
}

void UnderWaterStartup::OnFrame() {
    // Copied each frame, so a new material shows without registering again, and an empty one stops
    // the drawing.
    underWater->material = material;
    if (!spawnBubbles || !bubble) return;
    if (!bubbleContainer) {
        bubbleContainer = SceneObject::Make("Bubble Container", transform); // it goes with this scene, whichever is active
        // At the root, the bubbles stay where they are when this object moves.
        bubbleContainer->transform->SetParent(nullptr, false);
    }
    // A long frame is made up for by several bubbles at once. Each call moves the timer on by at
    // least 0.02 seconds, which ends the loop: a first frame of 0.1 seconds spawns about five at
    // most.
    for (time += Time::GetDeltaTime(); time > bubbleSpawnTimer;) SpawnBubble();
}

// The first bubbles come quickly and from all around.
void UnderWaterStartup::SpawnBubble() {
    constexpr float usualSize = 0.06f;
    const bool isEarly = bubbleCount < maxBubbleCount;
    const float reach = isEarly ? 3 : 0.5f;
    // The timer is still 0 for the very first bubble only, which takes the template's scale. The
    // others start from 0.06 and grow by up to as much again, equally on all axes.
    const Vector3 size = bubbleSpawnTimer > 0 ? Vector3::one * usualSize : bubble->transform->GetLocalScale();
    const Ref<SceneObject> made =
        Instantiate(bubble, transform->GetPosition() + Scatter(reach, -0.4f, reach), Quaternion::identity, bubbleContainer->transform);
    made->transform->SetLocalScale(size + Vector3::one * Random::Range(0.0f, usualSize));
    if (auto* behaviour = made->GetComponent<QxBubbleBehaviour>()) {
        behaviour->waterLevel = waterLevel;
        behaviour->averageUpdrift = 1 + Random::Range(-0.3f, 0.3f);
    }
    bubbleSpawnTimer += Random::Range(0.02f, isEarly ? 0.1f : 0.2f);
    // Adds 1 only in the early phase, so the count stops at the maximum and the later bubbles keep
    // to the slower, narrower spawning.
    bubbleCount += isEarly;
}

} // namespace Client
