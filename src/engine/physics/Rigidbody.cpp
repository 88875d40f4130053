/*
 * Moves bodies with Bullet and writes the results to their transforms. A step first takes over
 * transforms that others moved, then prepares each body, rebuilding it if its shape or settings
 * changed, simulates once, checks the results and writes them. Between steps, interpolating bodies
 * show a blend of the last two poses, while the simulation keeps its own. The version of the
 * transform tells a body's own writes from moves by others, which put the body elsewhere.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

ENGINE_DESCRIBE(Rigidbody) {
    type.Field("mass", &Rigidbody::mass)
        .Field("drag", &Rigidbody::drag)
        .Field("useGravity", &Rigidbody::useGravity)
        .Field("isKinematic", &Rigidbody::isKinematic)
        .Field("freezeRotation", &Rigidbody::freezeRotation)
        .Field("interpolate", &Rigidbody::interpolate)
        .OnePerObject();
}

// Each body in this list has its `solid`: enabling makes it before the entry, and the entry goes
// when the body is disabled. The steps rely on that and do not check.
static std::vector<Rigidbody*> bodies; // in the order of enabling
static double lastStep = 0;            // its time

// Poses are those of the object, while Bullet uses those of the centre of mass.
struct Rigidbody::Solid {
    struct Part {
        Collider* collider;
        btTransform pose; // as the object sees it
        std::unique_ptr<btCollisionShape> shape;
    };
    // Owns the shapes, to which `joined` and `body` hold plain pointers. Both are declared later
    // and are therefore destroyed earlier.
    std::vector<Part> parts;
    std::unique_ptr<btCompoundShape> joined; // unless there is exactly one
    // The centre of mass as the object sees it. The pose of the object times this is Bullet's
    // pose, and its inverse leads back.
    btTransform middle = btTransform::getIdentity();
    btRigidBody body{1, nullptr, nullptr};

    // As it was built.
    bool isBuilt = false, isKinematic = false, freezeRotation = false;
    float mass = 0;

    btTransform before = btTransform::getIdentity(), now = before; // the last two steps
    btTransform shown = now;                                       // what the transform is given
    bool isShown = true;
    uint32_t shownVersion = 0; // of the transform

    // Setting both poses keeps Bullet from reading a jump as movement and taking a speed from it.
    void PutTo(const btTransform& pose) {
        body.setWorldTransform(pose * middle);
        body.setInterpolationWorldTransform(body.getWorldTransform());
    }
    void Show(const btTransform& pose) {
        // A pose that still waits to be written keeps this false, even if the same pose is given
        // again.
        isShown = isShown && pose == shown;
        shown = pose;
    }
};

Rigidbody::Rigidbody() = default;
Rigidbody::~Rigidbody() = default;

static btTransform PoseOf(const Transform& transform) { return ToBullet(transform.GetPosition(), transform.GetRotation()); }
static bool IsPose(const btTransform& pose) {
    // The sum is finite only if each coordinate is. The origin is checked as floats, since a
    // transform cannot hold a greater number.
    return std::isfinite(FromBullet(pose.getOrigin()).Sum()) && std::isfinite(pose.getBasis().determinant());
}

// Whatever is faster got its speed from nonsense, and would throw all that it meets out of the world.
static bool IsSpeed(const btVector3& speed) {
    constexpr double fastest = 1e5;
    // A comparison with NaN is false, so such a speed is refused as well.
    return speed.length2() <= fastest * fastest;
}

void Rigidbody::OnEnable() {
    transform->Watch(true);
    solid = std::make_unique<Solid>();
    // A version that differs from the current one makes `Follow` take the pose, although nothing
    // has moved.
    solid->shownVersion = transform->WorldVersion() - 1;
    Follow();
    bodies.push_back(this);
    for (Collider* collider : GetComponentsInChildren<Collider>()) collider->FindBody();
}

void Rigidbody::OnDisable() {
    // The world holds a pointer to the body, so it must let go before the body is destroyed.
    PhysicsWorld::Remove(solid->body);
    solid.reset();
    std::erase(bodies, this);
    for (Collider* collider : GetComponentsInChildren<Collider>()) collider->FindBody();
}

void Rigidbody::ShapeChanged() {
    // The next step rebuilds it, so several changes in between cost one build.
    if (solid) solid->isBuilt = false;
}

void Rigidbody::Follow() {
    // `Write` notes the version it caused, so a body does not follow its own result.
    if (!solid || transform->WorldVersion() == solid->shownVersion) return;
    const btTransform pose = PoseOf(*transform);
    if (!IsPose(pose)) {
        Complain("its transform");
        // Puts the last shown pose back in place of the broken one.
        return Write();
    }
    // With both steps at the new place there is nothing to blend, so the body does not glide
    // there.
    solid->before = solid->now = solid->shown = pose;
    solid->shownVersion = transform->WorldVersion();
    solid->PutTo(pose);
    solid->body.activate(true);
    // The body has no proxy until its first build, which puts it in the world at this pose.
    if (solid->body.getBroadphaseHandle()) PhysicsWorld::Move(solid->body);
}

// Shape and mass.

// With others a body sinks into the ground.
static float WeightOf(float mass) { return mass > 0 ? std::clamp(mass, 1e-6f, 1e9f) : 1; }

static btVector3 SizeOf(const btCollisionShape& shape) {
    btVector3 min, max;
    shape.getAabb(btTransform::getIdentity(), min, max);
    return max - min;
}

void Rigidbody::GatherParts() {
    // Leads from the world into the object's space. `IsBuilt` later undoes it to see whether a
    // part still stands where it stood.
    const btTransform toOwn = PoseOf(*transform).inverse();
    solid->parts.clear();
    for (Collider* collider : GetComponentsInChildren<Collider>()) {
        // A collider below may belong to another body. Triggers give no shape, as nothing comes to
        // rest on them.
        if (collider->GetAttachedRigidbody() != this || collider->GetIsTrigger()) continue;
        std::unique_ptr<btCollisionShape> shape = collider->CopyShape();
        // Bullet's concave shapes are made for things that stand still. Kinematic bodies go
        // without them too, but get no warning.
        if (shape && !shape->isConcave())
            solid->parts.push_back({collider, toOwn * collider->GetObject()->getWorldTransform(), std::move(shape)});
        else if (shape && !isKinematic)
            Debug::LogWarning("[Rigidbody]Build, " + GetName() + " leaves out the triangles of " + collider->GetName(), this);
    }
}

// Joins the parts to one shape, around their centre of mass. A part's weight follows from its size.
btCollisionShape& Rigidbody::Join(btVector3& inertia) {
    Solid& s = *solid;
    // A single shape is used as it is, with its own origin as the centre of mass.
    if (s.parts.size() == 1) {
        s.middle = s.parts[0].pose;
        s.parts[0].shape->calculateLocalInertia(s.mass, inertia);
        return *s.parts[0].shape;
    }
    s.joined = std::make_unique<btCompoundShape>();
    s.middle.setIdentity();
    // Stays only for a body without parts, which needs some inertia to be able to turn; otherwise
    // it is overwritten below.
    inertia = {s.mass, s.mass, s.mass};
    if (s.parts.empty()) return *s.joined;
    std::vector<double> weights;
    double sum = 0;
    for (const Solid::Part& part : s.parts) {
        const btVector3 size = SizeOf(*part.shape);
        // The small addition keeps a flat part from weighing nothing and the sum from being 0.
        sum += weights.emplace_back(size.x() * size.y() * size.z() + 1e-9);
        s.joined->addChildShape(part.pose, part.shape.get());
    }
    // With a mass of 6, parts of size 1 and 2 get 6 / 3 times their size, so 2 and 4.
    for (double& weight : weights) weight *= s.mass / sum;
    s.joined->calculatePrincipalAxisTransform(weights.data(), s.middle, inertia);
    // Bullet turns a body around the origin of its shape, so the parts are placed anew as seen
    // from the centre of mass.
    for (int i = 0; i < s.joined->getNumChildShapes(); ++i)
        s.joined->updateChildTransform(i, s.middle.inverse() * s.joined->getChildTransform(i));
    return *s.joined;
}

void Rigidbody::Build() {
    btRigidBody& body = solid->body;
    // Must come before the parts are gathered, which destroys the shapes that the body still uses.
    PhysicsWorld::Get().removeRigidBody(&body);
    GatherParts();
    solid->isBuilt = true, solid->mass = WeightOf(mass), solid->isKinematic = isKinematic, solid->freezeRotation = freezeRotation;
    btVector3 inertia;
    body.setCollisionShape(&Join(inertia));
    body.setUserPointer(this);
    // For Bullet a mass of 0 means that no force or impact moves the body.
    body.setMassProps(isKinematic ? 0 : solid->mass, inertia);
    // Must follow the mass, as a mass of 0 marks the body as static; this replaces the mark.
    // Static bodies are missing from the list that `MeetBodies` goes through.
    body.setCollisionFlags(isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0);
    body.setAngularFactor(freezeRotation ? 0 : 1);
    // Otherwise a fast body could pass through thin ground between two steps.
    double smallest = std::numeric_limits<double>::infinity();
    for (const Solid::Part& part : solid->parts) {
        const btVector3 halfSize = SizeOf(*part.shape) / 2;
        smallest = std::min(smallest, halfSize[halfSize.minAxis()]);
    }
    // A cube with sides of 1 has a half size of 0.5: from a movement of 0.25 per step, a sphere
    // with a radius of 0.4 is swept along the way. Without parts both are infinite, and no
    // movement reaches the threshold.
    body.setCcdMotionThreshold(smallest * 0.5);
    body.setCcdSweptSphereRadius(smallest * 0.8);
    // The centre of mass may have changed, so Bullet's pose is worked out again for the same place
    // of the object.
    solid->PutTo(solid->now);
    body.updateInertiaTensor();
    PhysicsWorld::Get().addRigidBody(&body, PhysicsWorld::Body, PhysicsWorld::Solid | PhysicsWorld::Body);
    body.activate(true);
}

const PhysicsMaterial* Rigidbody::GetMaterial() const {
    // Bullet asks once for each pair of objects, so the first part speaks for the whole body.
    return solid->parts.empty() ? nullptr : solid->parts[0].collider->GetSharedMaterial();
}

// Also false if somebody has moved a part. There is some slack, because each rotation changes the last digits of a pose.
bool Rigidbody::IsBuilt() const {
    if (!solid->isBuilt || solid->mass != WeightOf(mass) || solid->isKinematic != isKinematic || solid->freezeRotation != freezeRotation)
        return false;
    const btTransform own = PoseOf(*transform);
    // Floats get coarser far out: at a distance of 1000 the slack is 0.002 instead of 0.001.
    const double slack = 1e-3 + 1e-6 * own.getOrigin().length();
    return std::ranges::all_of(solid->parts, [&](const Solid::Part& part) {
        const btTransform expected = own * part.pose, &actual = part.collider->GetObject()->getWorldTransform();
        return expected.getOrigin().distance2(actual.getOrigin()) < slack * slack &&
               expected.getRotation().angleShortestPath(actual.getRotation()) < 1e-3;
    });
}

// Steps.

void Rigidbody::Prepare(double seconds) {
    if (!IsBuilt()) Build();
    btRigidBody& body = solid->body;
    constexpr double angularDamping = 0.05; // so that what rolls comes to rest
    // Bullet multiplies the speed by (1 - damping) to the power of the seconds, and this undoes
    // the power. With a drag of 1 and steps of 0.02, 0.98 should remain: 0.98 to the power of 50
    // is about 0.364, so the damping is 0.636. A drag of 50 or more then stops the body at once.
    body.setDamping(1 - std::pow(std::clamp(1 - drag * seconds, 0.0, 1.0), 1 / seconds), angularDamping);
    const btVector3 gravity = useGravity && !isKinematic ? ToBullet(Physics::gravity) : btVector3(0, 0, 0);
    // Set only on a change, as waking the body each time would keep it from ever sleeping. This
    // comes after the build, because adding a body to the world gives it the world's own gravity.
    if (gravity != body.getGravity()) {
        body.setGravity(gravity);
        body.activate(true);
    }
    if (nextPosition || nextRotation) {
        // Whichever of the two is not asked for stays as it is.
        btTransform next = solid->now;
        if (nextPosition) next.setOrigin(ToBullet(*nextPosition));
        if (nextRotation) next.setBasis(ToBullet({}, *nextRotation).getBasis());
        // Cleared before the check, so a broken goal is reported and dropped, not tried again.
        nextPosition.reset(), nextRotation.reset();
        if (!IsPose(next)) return Complain("its next place");
        body.setWorldTransform(next * solid->middle);
        if (!isKinematic) body.setInterpolationWorldTransform(body.getWorldTransform()); // others get their speed from the two
        body.activate(true);
    }
}

void Rigidbody::Finish() {
    btRigidBody& body = solid->body;
    solid->before = solid->now;
    const btTransform now = body.getWorldTransform() * solid->middle.inverse();
    const btVector3 speed = (now.getOrigin() - solid->before.getOrigin()) / Time::fixedDeltaTime; // more than its own if others push it out
    const bool isSound = IsSpeed(speed) && IsSpeed(body.getLinearVelocity()) && IsSpeed(body.getAngularVelocity());
    // Kinematic bodies may go at any speed, as they are told where to go, but their pose must
    // still be finite.
    if (IsPose(now) && (isSound || isKinematic)) {
        solid->now = now;
    } else {
        Complain("what moves it");
        body.setLinearVelocity({0, 0, 0}), body.setAngularVelocity({0, 0, 0});
        body.forceActivationState(ACTIVE_TAG);
        // `now` keeps the last sound pose, and the rebuild puts the body back there.
        solid->isBuilt = false; // its contacts remember it
    }
    solid->Show(solid->now);
}

void Rigidbody::Step() {
    PhysicsWorld::Sync();
    lastStep = Time::Game();
    bool isAnyAwake = false;
    for (Rigidbody* body : bodies) {
        body->Prepare(Time::fixedDeltaTime);
        isAnyAwake = isAnyAwake || body->solid->body.isActive();
    }
    // With 0 substeps Bullet makes one step of just this length and does not save up time. If all
    // bodies sleep, the step is left out.
    if (isAnyAwake) PhysicsWorld::Get().stepSimulation(Time::fixedDeltaTime, 0);
    // Needed even without a simulated step, so that `before` catches up with `now` and the
    // blending ends.
    for (Rigidbody* body : bodies) body->Finish();
    WriteTransforms();
}

void Rigidbody::ShowBetweenSteps() {
    PhysicsWorld::Sync();
    // The share of the step that has passed: 0.005 after a step of 0.02 gives 0.25. It ends at 1,
    // so bodies wait at the last pose and do not run ahead.
    const double part = std::min((Time::Game() - lastStep) / std::max(Time::fixedDeltaTime, 1e-9), 1.0);
    for (Rigidbody* body : bodies) {
        Solid& solid = *body->solid;
        // Others already show `now` since the step.
        if (!body->interpolate || solid.before == solid.now) continue;
        const btVector3 position = solid.before.getOrigin().lerp(solid.now.getOrigin(), part);
        solid.Show(btTransform(solid.before.getRotation().slerp(solid.now.getRotation(), part), position));
    }
    WriteTransforms();
}

// Repeats this for bodies that were moved along with a body above them.
void Rigidbody::WriteTransforms() {
    for (bool again = true; again;) {
        again = false;
        for (Rigidbody* body : bodies) {
            // If a child is written before its parent, the parent's write moves it along and
            // changes its version. The second round puts it back to its own pose, and the third
            // finds nothing to do.
            if (body->solid->isShown && body->solid->shownVersion == body->transform->WorldVersion()) continue;
            body->Write();
            again = true;
        }
    }
}

void Rigidbody::Write() {
    transform->SetPositionAndRotation(FromBullet(solid->shown.getOrigin()), FromBullet(solid->shown.getRotation()));
    solid->isShown = true;
    // Read after the write, so that `Follow` takes this version for the body's own.
    solid->shownVersion = transform->WorldVersion();
}

void Rigidbody::Complain(const char* reason) {
    // Only the first complaint is logged, or a broken body would fill the log at each step.
    if (std::exchange(hasComplained, true)) return;
    Debug::LogError("[Rigidbody]Step, " + GetName() + " stays where it is: " + reason + " leads nowhere", this);
}

// What scripts see of it.

Vector3 Rigidbody::GetPosition() const {
    // Takes in a transform that was just moved. The result is the pose of the last step, not the
    // blended one on show.
    PhysicsWorld::Sync();
    return solid ? FromBullet(solid->now.getOrigin()) : transform->GetPosition();
}

Quaternion Rigidbody::GetRotation() const {
    PhysicsWorld::Sync();
    return solid ? FromBullet(solid->now.getRotation()) : transform->GetRotation();
}

// Goes by way of the transform, so the next sync puts the body there and the speed stays as it
// was. The rotation is that of the last step, as a blended one would otherwise become real.
void Rigidbody::SetPosition(const Vector3& position) { transform->SetPositionAndRotation(position, GetRotation()); }
void Rigidbody::SetRotation(const Quaternion& rotation) { transform->SetPositionAndRotation(GetPosition(), rotation); }

Vector3 Rigidbody::GetVelocity() const { return solid ? FromBullet(solid->body.getLinearVelocity()) : Vector3(); }

void Rigidbody::SetVelocity(const Vector3& speed) {
    if (!solid) return;
    if (!IsSpeed(ToBullet(speed))) return Complain("its new speed");
    solid->body.setLinearVelocity(ToBullet(speed));
    solid->body.activate();
}

void Rigidbody::AddForce(const Vector3& force) {
    if (!solid) return;
    // Checks the speed that the force adds in one step: 1000 on a mass of 2 for 0.02 seconds adds
    // 10.
    if (!IsSpeed(ToBullet(force) * (Time::fixedDeltaTime / WeightOf(mass)))) return Complain("a force");
    // Forces add up until the next simulated step, after which Bullet clears them.
    solid->body.applyCentralForce(ToBullet(force));
    solid->body.activate();
}

void Rigidbody::Sleep() {
    if (!solid) return;
    // A sleeping body keeps its speeds, and would go on with them once something wakes it.
    solid->body.setLinearVelocity({0, 0, 0});
    solid->body.setAngularVelocity({0, 0, 0});
    solid->body.forceActivationState(ISLAND_SLEEPING);
}

} // namespace Engine
