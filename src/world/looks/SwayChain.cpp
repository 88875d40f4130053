/*
 * Steers the `Strands` that let hair and ribbons swing. `InitSwayChain` restores the bones, finds
 * the roots, puts colliders on the thighs and hands over a list of beads. From then on `OnFrame`
 * takes the last swing off the bones, and `OnLateFrame` reads the animated pose, turns frame time
 * into steps, swings and writes the bones. Weight, visibility and distance can each halt this, and
 * whatever starts it again goes through `Restart`, so that beads begin at rest.
 */
#include "world/looks/SwayChain.h"

#include "engine/graphics/renderers/RendererTable.h"
#include "engine/platform/Time.h"
#include "render/pipeline/cameras/Cameras.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(SwayChain) {
    type.Field("CurRole", &SwayChain::role)
        .Field("manBoneRoots", &SwayChain::manBoneRoots)
        .Field("womanBoneRoots", &SwayChain::womanBoneRoots)
        .Field("manCJBoneRoots", &SwayChain::manCJBoneRoots)
        .Field("womanCJBoneRoots", &SwayChain::womanCJBoneRoots)
        .Field("m_UpdateRate", &SwayChain::updateRate)
        .Field("m_Damping", &SwayChain::Damping)
        .Field("m_Elasticity", &SwayChain::Elasticity)
        .Field("m_Stiffness", &SwayChain::Stiffness)
        .Field("m_Inert", &SwayChain::Inert)
        .Field("m_Radius", &SwayChain::Radius)
        .Field("m_DampingDistrib", &SwayChain::DampingDistrib)
        .Field("m_ElasticityDistrib", &SwayChain::ElasticityDistrib)
        .Field("m_StiffnessDistrib", &SwayChain::StiffnessDistrib)
        .Field("m_InertDistrib", &SwayChain::InertDistrib)
        .Field("m_RadiusDistrib", &SwayChain::RadiusDistrib)
        .Field("Gravity", &SwayChain::gravity)
        .Field("Force", &SwayChain::force)
        .Field("m_EndLength", &SwayChain::endLength)
        .Field("m_EndOffset", &SwayChain::endOffset)
        .Field("Colliders", &SwayChain::colliders)
        .Field("Exclusions", &SwayChain::exclusions)
        .Field("m_FreezeAxis", &SwayChain::freezeAxis)
        .Field("isChuangJue", &SwayChain::isChuangJue)
        .Field("m_DistantDisable", &SwayChain::stopsAtDistance)
        .Field("m_ReferenceObject", &SwayChain::distanceReference)
        .Field("m_DistanceToObject", &SwayChain::distanceLimit);
    AfterCopy<SwayChain, &SwayChain::TakeOver>();
}

// A copy hangs still until its own start, which would take a swing for its rest.
void SwayChain::TakeOver(const SwayChain& source, const Copies& copies) {
    if (source.IsAwake() && source.IsSwinging()) source.strands.RestoreIn(copies);
}

// Setting up.

void SwayChain::InitSwayChain(RoleType newRole, float newUpdateRate, float damping, float elasticity, float stiffness, float inert,
                              float radius, float gravityX, float gravityY, float gravityZ, float forceX, float forceY, float forceZ) {
    role = newRole;
    updateRate = newUpdateRate;
    Damping = damping;
    Elasticity = elasticity;
    Stiffness = stiffness;
    Inert = inert;
    Radius = radius;
    gravity = {gravityX, gravityY, gravityZ};
    force = {forceX, forceY, forceZ};
    strands.Restore(); // or the chains would take a swing for their rest
    if (role == RoleType::Man)
        FindRoots(isChuangJue ? manCJBoneRoots : manBoneRoots);
    else
        FindRoots(isChuangJue ? womanCJBoneRoots : womanBoneRoots);
    FitThighs();
    // Lengths, end pieces and `firstGravity` are measured in the pose that `Restore` has left, so
    // this has to come after it.
    SetUp();
}

// Roots come in the order of the rig, not of the names, and `GetForce` goes by the first one.
// Without "Bip001" the list stays empty.
void SwayChain::FindRoots(const std::vector<std::string>& names) {
    m_BoneRoots.clear();
    const Transform* rig = transform->Find("Bip001");
    if (!rig) return;
    for (Transform* bone : rig->GetComponentsInChildren<Transform>()) {
        if (m_BoneRoots.size() == names.size()) return;
        if (std::ranges::count(names, bone->GetName())) m_BoneRoots.push_back(bone);
    }
}

void SwayChain::FitThighs() {
    for (const auto& [side, thigh] : {std::pair{"L", &thighs[0]}, std::pair{"R", &thighs[1]}}) {
        const Transform* bone = transform->Find("Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 " + std::string(side) + " Thigh");
        if (!bone) continue;
        auto* collider = bone->sceneObject->GetOrAddComponent<SwayChainCollider>();
        collider->center = {-0.42f, -0.03f, 0.05f};
        collider->height = 0.88f;
        collider->radius = role == RoleType::Man ? 0.18f : 0.15f;
        *thigh = collider;
        // A second `InitSwayChain` gets the same collider back, which must not be listed twice.
        if (!std::ranges::count(colliders, collider)) colliders.push_back(collider);
    }
}

void SwayChain::SetUp() {
    std::vector<Strands::Bead> beads;
    // Distances add up along a chain: bones 0.2 and 0.3 apart below a root put the second at 0.5.
    const auto add = [&](Strands::Bead bead) {
        if (bead.above >= 0) {
            const Strands::Bead& above = beads[static_cast<size_t>(bead.above)];
            const Vector3 from = above.bone->GetPosition(),
                          to = bead.bone ? bead.bone->GetPosition() : above.bone->TransformPoint(bead.place);
            bead.distance = above.distance + Maths::Distance(from, to);
        }
        beads.push_back(bead);
    };
    // A root beneath another would be added again as its descendant, and one bone would hang in
    // two chains.
    for (const Ref<Transform>& root : m_BoneRoots)
        if (std::ranges::none_of(m_BoneRoots, [&](const Ref<Transform>& other) { return other != root && root->IsChildOf(*other); }))
            add({.bone = root.Get()});
    // The list grows while it is walked, hence the index and the fresh size each time. Beads join
    // behind the one they hang on, which gives the smaller number that `Bead::above` asks for.
    for (int i = 0; i < std::ssize(beads); ++i) {
        Transform* bone = beads[static_cast<size_t>(i)].bone;
        if (!bone) continue;
        for (const Ref<SceneObject>& child : bone->Children())
            if (!std::ranges::count(exclusions, child->transform)) add({.bone = child->transform, .above = i});
        // Excluded children still count here, so a bone that has no others gets no end piece.
        if (bone->GetChildCount() == 0 && (endLength > 0 || endOffset != Vector3::zero)) add({.place = FindEnd(*bone), .above = i});
    }
    // All chains share the scale of the longest: if that is 0.6, the last bead of a chain of 0.3
    // takes its factors from the middle of the curves, at 0.5.
    float longest = 0;
    for (const Strands::Bead& bead : beads) longest = std::max(longest, bead.distance);
    for (Strands::Bead& bead : beads) {
        const auto at = [&](float value, const AnimationCurve& along) {
            return longest > 0 && !along.keys.empty() ? value * along.Evaluate(bead.distance / longest) : value;
        };
        bead.values = {Maths::Clamp01(at(Damping, DampingDistrib)), Maths::Clamp01(at(Elasticity, ElasticityDistrib)),
                       Maths::Clamp01(at(Stiffness, StiffnessDistrib)), Maths::Clamp01(at(Inert, InertDistrib)),
                       std::max(at(Radius, RadiusDistrib), 0.0f)};
    }
    strands.Hang(beads);
    if (!m_BoneRoots.empty()) firstGravity = m_BoneRoots.front()->InverseTransformDirection(gravity);
    Restart();
}

// Returns the end of a chain, in the space of its last bone.
Vector3 SwayChain::FindEnd(const Transform& bone) const {
    const Vector3 position = bone.GetPosition();
    // The parent is mirrored at the bone, then the piece is scaled: for a bone 0.2 from its parent
    // and a length of 0.5, the end lies 0.1 beyond the bone.
    if (endLength > 0) return bone.InverseTransformPoint(position * 2 - bone.GetParent()->GetPosition()) * endLength;
    return bone.InverseTransformPoint(position + transform->TransformDirection(endOffset));
}

void SwayChain::OnDestroy() {
    for (const Ref<SwayChainCollider>& thigh : thighs)
        if (thigh) Destroy(thigh.Get());
}

// Swinging.

void SwayChain::SetWeight(float value) {
    // Bones are restored here at 0, as `OnFrame` no longer does it then. Coming back from 0, the
    // beads would still lie where they were left.
    if (weight == value) return;
    if (value == 0)
        strands.Restore();
    else if (weight == 0)
        Restart();
    weight = value;
}

void SwayChain::Restart() {
    strands.Read(*transform);
    strands.Rest();
    // Otherwise the way made while nothing swung would reach the beads as one jolt.
    lastPosition = transform->GetPosition();
    way = Vector3::zero;
}

// While nobody sees the figure, its hair keeps the animated pose.
void SwayChain::CheckSeen() {
    const bool wasSeen = std::exchange(isSeen, renderers.HaveOne(*this, &RendererTable::IsDrawn));
    if (!wasSeen && isSeen) Restart();
}

void SwayChain::CheckDistance() {
    const Transform* from = distanceReference.Get();
    if (const Camera* camera = from ? nullptr : SrpEngine::Cameras::GetMainCamera()) from = camera->transform;
    // With neither a reference nor a camera, the last answer stands.
    if (!from) return;
    const bool wasTooFar = std::exchange(isTooFar, Maths::Distance(from->GetPosition(), transform->GetPosition()) > distanceLimit);
    if (wasTooFar && !isTooFar) Restart();
}

// Each step gets its share of the figure's way, so that hair lags behind alike at any frame rate. Steps beyond the limit are dropped,
// otherwise a slow frame would make the next one slower still.
int SwayChain::CountSteps() {
    const Vector3 position = transform->GetPosition(), moved = position - std::exchange(lastPosition, position);
    if (Time::GetDeltaTime() > 0) way += moved;
    time += Time::GetDeltaTime();
    constexpr float most = 3, early = 0.1f; // or hair would stutter where a frame takes about as long as a step
    // At 60 steps a second, a frame of 1/40 s makes 1.5 steps due: one is made with two thirds of
    // the way, and a third of time and way waits. With 0.95 due, `early` still allows a step, and
    // `left` becomes about -0.05, a debt that the next frame pays.
    const float due = updateRate > 0 ? time * updateRate : 1, steps = std::min(std::floor(due + early), most);
    if (steps == 0) return 0;
    step.move = way / due;
    // At the limit nothing is left: with 5 due, three steps take a fifth of the way each, and the
    // rest is dropped.
    const float left = steps < most ? 1 - steps / due : 0;
    time *= left;
    way *= left;
    return static_cast<int>(steps);
}

// Gravity pulls only as far as the first root has turned since the start: the pose there already hangs.
Vector3 SwayChain::GetForce() const {
    const Transform* root = m_BoneRoots.front().Get();
    const Vector3 down = gravity.Normalized(), hanging = root ? root->TransformDirection(firstGravity) : Vector3::zero;
    // With a gravity of 10, an unturned root leaves no pull and one tilted by 60 degrees leaves 5.
    // Beyond 90 degrees the product is negative; held at 0, it leaves 10 and not more.
    return (gravity - down * std::max(Maths::Dot(hanging, down), 0.0f) + force) * step.scale;
}

void SwayChain::OnFrame() {
    if (IsSwinging()) strands.Restore(); // so that bones that no clip moves lose the last swing
}

void SwayChain::OnLateFrame() {
    CheckSeen();
    if (stopsAtDistance) CheckDistance();
    // If a check above has just halted the swing, `OnFrame` had still restored the bones in this
    // frame, so leaving without `Write` keeps the animated pose.
    if (!IsSwinging() || m_BoneRoots.empty()) return;
    strands.Read(*transform);
    step.scale = std::abs(transform->GetLossyScale().x);
    step.weight = weight;
    step.force = GetForce();
    step.flatAxis = std::array{Vector3::zero, Vector3::right, Vector3::up, Vector3::forward}[static_cast<size_t>(freezeAxis)];
    step.colliders.clear();
    for (const Ref<SwayChainCollider>& collider : colliders)
        if (collider && collider->GetEnabled()) {
            step.colliders.push_back(collider->GetShape());
            step.colliders.back().from -= transform->GetPosition();
        }
    int steps = CountSteps();
    if (steps == 0) strands.GoAlong(step);
    for (; steps > 0; --steps) strands.Swing(step);
    strands.Write(*transform);
}

} // namespace Client
