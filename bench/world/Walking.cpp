/*
 * Lets 200 actors walk over rough ground and times a frame of their callbacks against one ray down
 * for each. An actor gets a new random goal through its move callback, so the crowd keeps going.
 * The rays work on a copy of the positions and don't disturb the actors.
 */
#include "Benchmark.h"
#include "core/scene/GameLayers.h"
#include "engine/physics/RoughGround.h"
#include "engine/platform/Time.h"
#include "engine/scene/Callbacks.h"
#include "world/actors/MoveableObject.h"
#include "world/navigation/Ground.h"

using namespace Client;

// Called once by hand to send an actor off, then as its move callback. The casts are unchecked, so
// it may only be set on a MoveableObject.
static void GoSomewhere(Sys::Object& actor, int = 0) {
    const Vector3 goal = RoughGround::Anywhere(0);
    static_cast<MoveableObject&>(actor).MoveTo(goal, 4);
    static_cast<MoveableObject&>(actor).RotateTo(goal, 10);
}

BENCHMARK("world/walking", "us") { // a frame of 200 actors, against the rays that find the ground below them
    const RoughGround ground;
    ground.object->layer = GameLayers::Walkable;
    std::vector<MoveableObject*> actors;
    while (actors.size() < 200) {
        MoveableObject* actor = SceneObject::Make("actor")->AddComponent<MoveableObject>();
        actor->SetPosition(RoughGround::Anywhere(0));
        actor->SetEnableCulling(true);
        actor->SetMoveCallback({Ref<Sys::Object>(actor), &GoSomewhere});
        GoSomewhere(*actor);
        actors.push_back(actor);
    }
    Time::captureFramerate = 60;
    Time::NextFrame();
    Callbacks::Start();
    std::vector<Vector3> feet;
    for (const MoveableObject* actor : actors) feet.push_back(actor->transform->GetPosition());
    const int mask = Ground::GetMaskByWalkableLevel(0);
    benchmark.Compare([] { Callbacks::Frame(); },
                      [&] {
                          for (Vector3& foot : feet) {
                              RaycastHit hit;
                              // From a height of 10,000 and 20,000 long, the ray reaches down to
                              // -10,000. A miss leaves the foot at its last height.
                              if (Physics::Raycast({{foot.x, 10000, foot.z}, Vector3::down}, hit, {20000, mask})) foot.y = hit.point.y;
                          }
                      });
    Time::captureFramerate = 0;
    for (const MoveableObject* actor : actors) DestroyNow(actor->sceneObject);
}
