/*
 * Swings hair on 50 figures with the engine's SwayChain and with a plain version that has an
 * object for each bone. Both kinds of figure have the same skeleton and walk the same path. The
 * plain one restores its bones, then lets all beads fall, settles them and writes them back to the
 * bones. Before anything is timed, both run 60 frames side by side and must agree on where the
 * bones hang.
 */
#include "Benchmark.h"
#include "engine/platform/Time.h"
#include "engine/scene/Callbacks.h"
#include "world/looks/SwayChain.h"

#include <stdexcept>

using namespace Client;

namespace {

constexpr float damping = 0.1f, elasticity = 0.05f, stiffness = 0.3f, inert = 0.5f, gravity = -0.003f;

// Pushes a point out of a capsule. With a height of 0.88 and a radius of 0.18, half is 0.26, and
// at scale 1 the reach is 0.18 + 0.02 = 0.2.
void KeepOut(const SwayChainCollider& collider, Vector3& position) {
    const float half = collider.height / 2 - collider.radius,
                reach = collider.radius * std::abs(collider.transform->GetLossyScale().x) + 0.02f;
    const Vector3 from = collider.transform->TransformPoint(collider.center - Vector3{half}),
                  way = collider.transform->TransformPoint(collider.center + Vector3{half}) - from;
    // The clamp keeps the nearest point on the line between the two round ends; beyond an end, the
    // push goes out from that end.
    const Vector3 nearest = from + way * Maths::Clamp01(Maths::Dot(position - from, way) / way.SqrMagnitude()), out = position - nearest;
    // A point right on the line has no direction to be pushed in and stays. One at a distance of
    // 0.1 with a reach of 0.2 is moved to twice the distance.
    if (const float distance = out.Magnitude(); distance > 0 && distance < reach) position = nearest + out * (reach / distance);
}

// A bead as an object of its own, which reads and sets its bone value by value.
struct Bead {
    Bead* above;
    Transform* bone;
    // This and the next fields are read from the bone when the bead is made, so the bone must
    // already have its pose and must be declared before them.
    Vector3 firstPlace = bone->GetLocalPosition();
    Quaternion firstTurn = bone->GetLocalRotation();
    Vector3 position = bone->GetPosition(), lastPosition = position;

    void Restore() const {
        bone->SetLocalPosition(firstPlace);
        bone->SetLocalRotation(firstTurn);
    }
    // Keeps the speed as the difference of two positions. The share of the figure's move is added
    // to both, so it carries the bead along without making it faster. A bead with nothing above
    // just follows its bone.
    void Fall(const Vector3& move, const Vector3& force) {
        const Vector3 way = position - lastPosition;
        // Needs the old position, so it has to come before the next line.
        lastPosition = position + move * inert;
        position = above ? position + way * (1 - damping) + force + move * inert : bone->GetPosition();
    }
    // Pulls the bead towards its rest place, limits how far it may stray, keeps it out of the
    // colliders, and last restores its distance to the bead above. That bead must be settled
    // already, which the order of the list ensures.
    void Settle(const std::vector<SwayChainCollider*>& colliders) {
        if (!above) return;
        const float length = Maths::Distance(above->bone->GetPosition(), bone->GetPosition());
        Matrix4x4 world = above->bone->LocalToWorld();
        // Replaces the translation of the matrix, so that rest is where the bone would be if the
        // one above sat at its bead but kept its turn.
        for (int i = 0; i < 3; ++i) world.values[12 + i] = (&above->position.x)[i];
        const Vector3 rest = world.MultiplyPoint3x4(bone->GetLocalPosition());
        position += (rest - position) * elasticity;
        const Vector3 back = rest - position;
        // With a stiffness of 0.3 that is 1.4 lengths: 0.14 for a length of 0.1. A bead 0.2 away
        // is brought back by 0.06, right to the limit.
        const float distance = back.Magnitude(), most = length * (1 - stiffness) * 2;
        if (distance > most) position += back * ((distance - most) / distance);
        for (const SwayChainCollider* collider : colliders) KeepOut(*collider, position);
        const Vector3 up = above->position - position;
        // Comes last, so the strand keeps its length even after a collider has pushed the bead.
        position += up * ((up.Magnitude() - length) / up.Magnitude());
    }
    void Apply() const {
        if (!above) return;
        const Vector3 from = above->bone->TransformDirection(bone->GetLocalPosition());
        // Turns the bone above so that it points from its bead to this one. That moves all the
        // bones below it, so the strand has to be done from the top down.
        above->bone->SetRotation(Quaternion::FromToRotation(from, position - above->position) * above->bone->GetRotation());
        bone->SetPosition(position);
    }
};

struct Figure {
    Ref<SceneObject> object = SceneObject::Make("figure");
    std::vector<std::unique_ptr<Bead>> beads;
    std::vector<SwayChainCollider*> thighs;
    Vector3 lastPosition;
    int frame = 0;

    Figure() {
        const Ref<SceneObject> hip = SceneObject::Make("Bip001", object->transform), head = SceneObject::Make("Head", hip->transform);
        const Ref<SceneObject> spine = SceneObject::Make("Bip001 Spine", SceneObject::Make("Bip001 Pelvis", hip->transform)->transform);
        for (const char* name : {"Bip001 L Thigh", "Bip001 R Thigh"}) {
            thighs.push_back(SceneObject::Make(name, spine->transform)->AddComponent<SwayChainCollider>());
            thighs.back()->height = 0.88f;
            thighs.back()->radius = 0.18f;
        }
        for (const char* name :
             {"Bone107", "Bone091", "Bone095", "Bone099", "Bone071", "Bone078", "Bone082", "Bone086", "Bone075", "Bone110"}) {
            Transform* above = head->transform;
            for (int i = 0; i < 5; ++i) {
                Transform* bone = SceneObject::Make(i ? "bone" : name, above)->transform;
                bone->SetLocalPosition({0, i ? -0.1f : 1.7f, 0});
                bone->SetLocalEulerAngles({i ? 5.0f : 30.0f, static_cast<float>(i), 0});
                // The first bone of a strand has no bead above and is moved by the head. The beads
                // are held by pointer, so the links stay good when the list grows.
                beads.push_back(std::make_unique<Bead>(i ? beads.back().get() : nullptr, bone));
                above = bone;
            }
        }
    }
    void Swing() {
        // The exchange returns the old position while storing the new one, so move is the step
        // since the last call.
        const Vector3 position = object->transform->GetPosition(), move = position - std::exchange(lastPosition, position);
        for (const auto& bead : beads) bead->Fall(move, {0, 0, 0.001f});
        // Each pass ends for all beads before the next begins, as Settle measures lengths and
        // turns on bones that Apply changes.
        for (const auto& bead : beads) bead->Settle(thighs);
        for (const auto& bead : beads) bead->Apply();
    }
};

} // namespace

BENCHMARK("world/hair", "us") { // a frame of 50 figures with ten strands of five bones, against an object a bone
    std::vector<Figure> ours(50), plain(50);
    // Here SwayChain moves the bones; the beads of these figures only lead to them for the check
    // below.
    for (Figure& figure : ours)
        figure.object->AddComponent<SwayChain>()->InitSwayChain(RoleType::Man, 0, damping, elasticity, stiffness, inert, 0.02f, 0, gravity,
                                                                0, 0, 0, 0.001f);
    Time::captureFramerate = 60;
    Time::NextFrame();
    Callbacks::Start();
    const auto walk = [](std::vector<Figure>& figures) {
        // Each figure counts its own frames, so both sets pass through the same places: frame 10
        // is at z = sin(0.5), about 0.48.
        for (Figure& figure : figures) figure.object->transform->SetPosition({0, 0, std::sin(0.05f * static_cast<float>(figure.frame++))});
    };
    const auto swing = [&] {
        walk(ours);
        Callbacks::Frame();
        Callbacks::LateFrame();
    };
    const auto swingPlainly = [&] {
        walk(plain);
        // Undoes the last Apply, since the rest places and lengths are read from the bones in each
        // frame.
        for (const Figure& figure : plain)
            for (const auto& bead : figure.beads) bead->Restore();
        for (Figure& figure : plain) figure.Swing();
    };
    for (int i = 0; i < 60; ++i) swing(), swingPlainly();
    // Compares all 50 bones of the first figure, so that the times are not those of two different
    // results.
    for (size_t i = 0; i < plain[0].beads.size(); ++i)
        if (Maths::Distance(ours[0].beads[i]->bone->GetPosition(), plain[0].beads[i]->bone->GetPosition()) > 0.001f)
            throw std::logic_error("the strands hang differently");
    benchmark.Compare(swing, swingPlainly);
    Time::captureFramerate = 0;
    for (const auto* figures : {&ours, &plain})
        for (const Figure& figure : *figures) DestroyNow(figure.object.Get());
}
