/*
 * Binds moving actors, ground queries, curve and follow movement, and animator events for scripts.
 * Movement calls come in two forms, one taking three separate numbers and one taking the engine's
 * own types; MoveableObjectCalls holds the adapters for the first. Several names are kept only so
 * that scripts can go on calling them, and their bodies do nothing or log an error. Animator
 * callbacks are converted to the dispatcher's callback type before they are passed on.
 */
#include "binding/Defaults.h"
#include "engine/animation/Animator.h"
#include "engine/platform/Debug.h"
#include "world/acting/AnimatorEvents.h"
#include "world/actors/ActorQingGong.h"
#include "world/actors/AnimatorStateListener.h"
#include "world/actors/CurveMove.h"
#include "world/actors/FollowTarget.h"
#include "world/actors/MoveableObjCullingElement.h"
#include "world/navigation/Ground.h"

namespace Client {

// These take points as three numbers.
struct MoveableObjectCalls {
    // Packs the three numbers into the point that the method expects, sparing the script from
    // building one.
    static void MoveTo(MoveableObject& actor, float x, float y, float z, float speed) { actor.MoveTo({x, y, z}, speed); }
    static void RotateTo(MoveableObject& actor, float x, float y, float z, float speed) { actor.RotateTo({x, y, z}, speed); }
    // Here x, y and z are Euler angles, not quaternion components; the other SetRotation entry
    // passes its argument to the method unchanged.
    static void SetRotation(MoveableObject& actor, float x, float y, float z) { actor.SetRotation(Quaternion::Euler(x, y, z)); }
    // Accepts the old arguments and does nothing; the signature stays so that script calls still
    // find a match.
    static void SimpleJump(MoveableObject&, const ActorQingGongObject*, const Vector3& /*target*/, bool /*autoJump*/) {}
    // Never moves the actor: each call only logs an error saying that this function has been
    // retired.
    static void JumpFormAir(MoveableObject&, float /*height*/, const Vector3& /*target*/, const ActorQingGongObject*, float /*progress*/) {
        Debug::LogError("JumpFormAir已经废弃！");
    }
};

static void Bind(ClassTable<MoveableObject>& type) {
    using Calls = MoveableObjectCalls;
    // Ground queries are reached through the actor's type but run on Ground, so they need no state
    // of a particular actor. The short form of Height passes an empty second argument, and the
    // short form of GetWalkableHeight passes -1 as its third, so GetWalkableHeight(3, 4) runs as
    // (3, 4, -1). SetPosition is overloaded, so each entry names its signature. gridType reaches
    // scripts as a plain int.
    type.Function("SetRotateCallback", &MoveableObject::SetRotateCallback)
        .Function("SetMoveCallback", &MoveableObject::SetMoveCallback)
        .Function("SetRotation", &Calls::SetRotation)
        .Function("SetRotation", &MoveableObject::SetRotation)
        .Function("StopRotate", &MoveableObject::StopRotate)
        .Function("StopMove", &MoveableObject::StopMove)
        .Plain()
        .Function("ClearGridType", &MoveableObject::ClearGridType)
        .Function("Reset", &MoveableObject::Reset)
        .Function("SetGroundLevel", &MoveableObject::SetGroundLevel)
        .Function("GetGroundPoint", &Ground::GetGroundPoint)
        .Function("FixToGround", &MoveableObject::FixToGround)
        .Function("GetHeightByLevel", &Ground::GetHeightByLevel)
        .Function("SetOffset", &MoveableObject::SetOffset)
        .Function("GetOffsetY", [](MoveableObject& actor) { return actor.GetOffset().y; })
        .Function("GetOffset", &MoveableObject::GetOffset)
        .Function<void(float, float, float)>("SetPosition", &MoveableObject::SetPosition)
        .Function<void(const Vector3&)>("SetPosition", &MoveableObject::SetPosition)
        .Function("RotateTo", &Calls::RotateTo)
        .Function("RotateTo", &MoveableObject::RotateTo)
        .Function("MoveTo", &Calls::MoveTo)
        .Function("MoveTo", &MoveableObject::MoveTo)
        .Function("SetSpeed", &MoveableObject::SetSpeed)
        .Function("Height", [](MoveableObject& actor, int layer) { return actor.Height(layer, {}); })
        .Function("Height", &MoveableObject::Height)
        .Function("GetWalkableLevel", &Ground::GetWalkableLevel)
        .Function("GetNavHeightByLevel", &Ground::GetNavHeightByLevel)
        .Function("GetWalkableHeight", [](float x, float z) { return Ground::GetWalkableHeight(x, z, -1); })
        .Function("GetWalkableHeight", &Ground::GetWalkableHeight)
        .Function("SetLogicMap",
                  [](int x, int y, int width, int height) {
                      // logicMap is a static member, so this replaces the map area for all actors
                      // at once, not for a single one.
                      MoveableObject::logicMap = {x, y, width, height};
                  })
        .Fields("isWalkFree useScaledTime")
        .ReadOnly("gridType", [](MoveableObject& actor) { return static_cast<int>(actor.GetGridType()); })
        // These belonged to an older way of flying. Scripts still call them.
        .Function("ForceLanding", [](MoveableObject&) {})
        .Function("StopQinggong", [](MoveableObject&) {})
        .Function("AdjustMoveMent", [](MoveableObject&, float, float) {})
        .Function("SetQingGongTarget", [](MoveableObject&, const Vector3&) {})
        .Function("SetGravityMultiplier", [](MoveableObject&, float) {})
        .Function("SetDrag", [](MoveableObject&, float) {})
        .Function("Jump", [](MoveableObject&, const ActorQingGongObject*) {});
    // autoJump may be left out and is then false; the call has no effect either way.
    WithDefaults<&Calls::SimpleJump, false>::Add(type, "SimpleJump");
    // progress may be left out and is then 0, so shorter calls also reach the error message.
    WithDefaults<&Calls::JumpFormAir, 0.0f>::Add(type, "JumpFormAir");
}
EXPOSE(ClassTable, MoveableObject)

static void Bind(ClassTable<ActorQingGongObject>& type) {
    // Instances are made by ScriptableObject::CreateInstance rather than by a plain constructor.
    // Time has only a getter, so scripts can read it but not set it.
    type.Constructor([] { return ScriptableObject::CreateInstance<ActorQingGongObject>(); })
        .ReadOnly("Time", &ActorQingGongObject::GetTime);
}
EXPOSE(ClassTable, ActorQingGongObject)
EXPOSE_ENUM_VALUES("QingGongState", QingGongState, None, Up, Down, OnGround, Stop)

static void Bind(ClassTable<MoveableObjCullingElement>&) {}
// The table is empty, so the type is registered without members.
EXPOSE(ClassTable, MoveableObjCullingElement)

static void Bind(ClassTable<NavColliderType>& type) { type.Fields("cellType"); }
EXPOSE(ClassTable, NavColliderType)
EXPOSE_ENUM("GroundType", GroundType)

static void Bind(ClassTable<CurveMove>& type) {
    type.Plain().Function("MoveTo", &CurveMove::MoveTo).Function("Move", &CurveMove::Move).Function("StopMove", &CurveMove::StopMove);
}
EXPOSE(ClassTable, CurveMove)

static void Bind(ClassTable<FollowTarget>& type) { type.Function("Follow", &FollowTarget::Follow); }
EXPOSE(ClassTable, FollowTarget)

static void Bind(ClassTable<AnimatorStateListener>& type) {
    // Scripts can create a listener themselves and assign onStateEnter directly; the Animator
    // entries below can also fetch one from an animator.
    type.Constructor<>().Variable("onStateEnter", &AnimatorStateListener::onStateEnter);
}
EXPOSE(ClassTable, AnimatorStateListener)

static void Bind(ClassTable<Animator>& type) {
    using namespace Kestrom::AnimatorExtensions;
    using Callback = Sys::Action<std::string, AnimatorStateInfo>;
    using Listener = Kestrom::AnimatorEventDispatcher::Callback;
    // Converting an empty callback directly could give a non-null Listener around nothing, which
    // would look valid until it was called; the test keeps it null. Being static, the converter
    // can be used by the lambdas below without a capture.
    static constexpr auto asListener = [](const Callback& call) { return call ? Listener(call) : nullptr; }; // a nil stays one
    // ListenEvent returns its result to the script. WaitEvent has two forms: with a callback it
    // returns nothing, and without one it returns what the extension gives back for the script to
    // wait on. GetStateListener asks the animator for its behaviour of type AnimatorStateListener,
    // the type registered above.
    type.Function("GetAnimationClip", &GetAnimationClip)
        .Function("ListenEvent", [](Animator& animator, const std::string& event,
                                    const Callback& call) { return ListenEvent(animator, event, asListener(call)); })
        .Function("WaitEvent",
                  [](Animator& animator, const std::string& event, const Callback& call) { WaitEvent(animator, event, asListener(call)); })
        .Function("WaitEvent", [](Animator& animator, const std::string& event) { return WaitEvent(animator, event); })
        .Function("GetStateListener", [](Animator& animator) { return animator.GetBehaviour<AnimatorStateListener>(); });
}
EXPOSE(ClassTable, Animator)

} // namespace Client
