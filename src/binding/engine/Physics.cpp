#include "engine/physics/Physics.h"
#include "binding/Defaults.h"
#include "binding/RaycastHit.h"
#include "core/scene/ListenTrigger.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "engine/physics/colliders/CharacterController.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/physics/colliders/PhysicsMaterial.h"
#include "engine/physics/colliders/SphereCollider.h"

namespace Client {

// Scripts may leave out distance, layers and the treatment of triggers, which is a number for them.
struct PhysicsCalls {
    template <auto F> using Optional = WithDefaults<F, std::numeric_limits<float>::infinity(), LayerMask{-1}, 0>;

    static Query Ask(float distance, const LayerMask& layers, int triggers) {
        return {distance, layers.value, static_cast<QueryTriggerInteraction>(triggers)};
    }
    static bool Meets(const Ray& ray, float distance, const LayerMask& layers, int triggers) {
        RaycastHit hit;
        return Physics::Raycast(ray, hit, Ask(distance, layers, triggers));
    }
    static bool Hits(const Ray& ray, RaycastHit& hit, float distance, const LayerMask& layers, int triggers) {
        return Physics::Raycast(ray, hit, Ask(distance, layers, triggers));
    }
    static std::vector<RaycastHit> All(const Ray& ray, float distance, const LayerMask& layers, int triggers) {
        return Physics::RaycastAll(ray, Ask(distance, layers, triggers));
    }
    static bool MeetsFrom(const Vector3& origin, const Vector3& direction, float distance, const LayerMask& layers, int triggers) {
        return Meets({origin, direction}, distance, layers, triggers);
    }
    static bool HitsFrom(const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance, const LayerMask& layers,
                         int triggers) {
        return Hits({origin, direction}, hit, distance, layers, triggers);
    }
    static std::vector<RaycastHit> AllFrom(const Vector3& origin, const Vector3& direction, float distance, const LayerMask& layers,
                                           int triggers) {
        return All({origin, direction}, distance, layers, triggers);
    }
    static bool CheckBox(const Vector3& center, const Vector3& halfExtents, const Quaternion& rotation, const LayerMask& layers,
                         int triggers) {
        return Physics::CheckBox(center, halfExtents, rotation, Ask(0, layers, triggers));
    }
};

static void Bind(LibraryTable<Physics>& type) {
    using Calls = PhysicsCalls;
    Calls::Optional<&Calls::Meets>::Add(type, "Raycast"); // overloads without a hit come first, as anything may stand in its place
    Calls::Optional<&Calls::MeetsFrom>::Add(type, "Raycast");
    Calls::Optional<&Calls::Hits>::Add(type, "Raycast");
    Calls::Optional<&Calls::HitsFrom>::Add(type, "Raycast");
    Calls::Optional<&Calls::All>::Add(type, "RaycastAll");
    Calls::Optional<&Calls::AllFrom>::Add(type, "RaycastAll");
    WithDefaults<&Calls::CheckBox, Quaternion{}, LayerMask{-1}, 0>::Add(type, "CheckBox");
    type.Function("ClosestPoint", &Physics::ClosestPoint).Static("gravity", &Physics::gravity);
}
EXPOSE(LibraryTable, Physics, "Engine.Physics")

static void Bind(ClassTable<Collider>& type) {
    type.Function<Vector3(const Vector3&)>("ClosestPoint", &Collider::ClosestPoint)
        .Function("Raycast", &Collider::Raycast)
        .NoConstructor()
        .Variable("enabled", &Collider::GetEnabled, &Collider::SetEnabled)
        .ReadOnly("bounds", &Collider::GetBounds)
        .Variable("sharedMaterial", &Collider::GetSharedMaterial, &Collider::SetSharedMaterial)
        .Variable("material", &Collider::GetMaterial, &Collider::SetMaterial);
}
EXPOSE(ClassTable, Collider)

static void Bind(ClassTable<BoxCollider>& type) {
    type.Plain()
        .NoConstructor()
        .Variable("center", &BoxCollider::GetCenter, &BoxCollider::SetCenter)
        .Variable("size", &BoxCollider::GetSize, &BoxCollider::SetSize);
}
EXPOSE(ClassTable, BoxCollider)

static void Bind(ClassTable<SphereCollider>& type) {
    type.Plain()
        .NoConstructor()
        .Variable("center", &SphereCollider::GetCenter, &SphereCollider::SetCenter)
        .Variable("radius", &SphereCollider::GetRadius, &SphereCollider::SetRadius);
}
EXPOSE(ClassTable, SphereCollider)

static void Bind(ClassTable<CapsuleCollider>& type) {
    type.Plain()
        .NoConstructor()
        .Variable("center", &CapsuleCollider::GetCenter, &CapsuleCollider::SetCenter)
        .Variable("radius", &CapsuleCollider::GetRadius, &CapsuleCollider::SetRadius)
        .Variable("height", &CapsuleCollider::GetHeight, &CapsuleCollider::SetHeight)
        .Variable("direction", &CapsuleCollider::GetDirection, &CapsuleCollider::SetDirection);
}
EXPOSE(ClassTable, CapsuleCollider)

static void Bind(ClassTable<MeshCollider>& type) { type.NoConstructor(); }
EXPOSE(ClassTable, MeshCollider)

static void Bind(ClassTable<CharacterController>& type) {
    type.Plain()
        .NoConstructor()
        .Function("Move", &CharacterController::Move)
        .ReadOnly("velocity", &CharacterController::GetVelocity)
        .Variable("center", &CharacterController::GetCenter, &CharacterController::SetCenter)
        .Variable("radius", &CharacterController::GetRadius, &CharacterController::SetRadius)
        .Variable("height", &CharacterController::GetHeight, &CharacterController::SetHeight);
}
EXPOSE(ClassTable, CharacterController)

static void Bind(ClassTable<Rigidbody>& type) {
    type.Plain()
        .NoConstructor()
        .Function("Sleep", &Rigidbody::Sleep)
        .Fields("mass drag")
        .Variable("velocity", &Rigidbody::GetVelocity, &Rigidbody::SetVelocity)
        .Variable("position", &Rigidbody::GetPosition, &Rigidbody::SetPosition)
        .Variable("rotation", &Rigidbody::GetRotation, &Rigidbody::SetRotation);
}
EXPOSE(ClassTable, Rigidbody)

static void Bind(ClassTable<ListenTrigger>&) {}
EXPOSE(ClassTable, ListenTrigger)
EXPOSE_DELEGATE("ListenTrigger.TriggerEnterDelegate", ListenTrigger::TriggerEnterDelegate)

// Exist only as types: nothing raises this yet.
struct PhysicsScene {};
struct ModifiableContactPairs {};
EXPOSE_DELEGATE("Sys.Action_PhysicsScene_NativeArray_ModifiableContactPair", Sys::Action<PhysicsScene, ModifiableContactPairs>)

} // namespace Client
