/*
 * Lends a figure to a cut-scene and undoes the changes afterwards. The constructor notes the
 * figure's state and enters the shared list `borrowers`, then `Replace` and `ShowFinest` change
 * the figure. The destructor restores it, or passes its notes to a later borrower of the same
 * figure. `LeaveOut` uses those notes too, to reset copies of a figure that is on loan.
 */
#include "world/cutscenes/BorrowedActor.h"

#include "engine/scene/AfterCopy.h"
#include "world/attachments/ActorAttachment.h"
#include "world/cutscenes/Borrowers.h"

namespace Client {

// Puts a figure on its mark before all that hangs on it follows. Only that of the latest scene is enabled.
class ActorMark final : public AttachTransform {
    ENGINE_TYPE(ActorMark, AttachTransform)

public:
    static constexpr int lateTurn = LateTurn::Riders;
};
ENGINE_DESCRIBE(ActorMark) {
    // A copied mark would pull the copy to the place in the cut-scene, so it goes at once.
    AfterCopy<ActorMark, [](ActorMark& copy, const ActorMark&, const Copies&) { DestroyNow(&copy); }>();
    AfterCopy<Animator, &BorrowedActor::LeaveOut>();
}

static Borrowers<BorrowedActor> borrowers;

static bool IsRiding(const SceneObject& actor) {
    const auto* rider = actor.GetComponent<ActorAttachment>();
    return rider && rider->IsRiding();
}

BorrowedActor::BorrowedActor(SceneObject& actor)
    : actor(&actor), before{.isActive = actor.IsActiveSelf(),
                            .isRiding = IsRiding(actor),
                            .position = actor.transform->GetLocalPosition(),
                            .scale = actor.transform->GetLocalScale(),
                            .rotation = actor.transform->GetLocalRotation(),
                            .mark = {}} {
    // An earlier scene's mark would compete with the one that `Replace` adds. It is only disabled,
    // so that it can take over again if this scene ends first.
    for (ActorMark* earlier : actor.GetComponents<ActorMark>())
        if (earlier->GetEnabled()) before.mark = earlier, earlier->SetEnabled(false);
    borrowers.Add(*this);
}

void BorrowedActor::Replace(const SceneObject& placeholder) {
    const auto* model = placeholder.GetComponent<AttachTransform>();
    const auto isOwn = [](AttachTransform* held) { return !Cast<ActorMark>(held); };
    // A figure that already hangs on something by an attachment of its own keeps that and gets no
    // mark.
    if (!model || std::ranges::any_of(actor->GetComponents<AttachTransform>(), isOwn)) return;
    mark = actor->AddComponent<ActorMark>();
    mark->target = model->target, mark->offset = model->offset, mark->rotation = model->rotation;
}

void BorrowedActor::ShowFinest() {
    auto* group = actor->GetComponent<LODGroup>();
    if (!group || !group->GetEnabled()) return;
    levels = group;
    group->SetEnabled(false);
    for (SkinnedMeshRenderer* renderer : actor->GetComponentsInChildren<SkinnedMeshRenderer>()) {
        // Only what is switched off here is noted, so a renderer that was off before stays off
        // afterwards.
        if (!renderer->GetEnabled() || renderer->GetName().find("LOD") == std::string::npos) continue;
        renderer->SetEnabled(false);
        reduced.push_back(renderer);
    }
}

void BorrowedActor::LeaveOut(Animator& copy, const Animator& source, const Copies& copies) {
    // The first borrower's note is the one to use, as a later one describes the figure as an
    // earlier scene had arranged it.
    const BorrowedActor* first = borrowers.First([&](const BorrowedActor& one) { return one.actor == source.sceneObject; });
    if (!first) return;
    first->PutBack(*copy.sceneObject);
    if (LODGroup* own = copies.Of(first->levels)) own->SetEnabled(true);
    for (const auto& renderer : first->reduced)
        if (SkinnedMeshRenderer* own = copies.Of(renderer)) own->SetEnabled(true);
}

void BorrowedActor::PutBack(const SceneObject& figure) const {
    const bool isDown = before.isRiding && !IsRiding(figure); // he has left the saddle, so he stands at his parent's place
    figure.transform->SetLocalPosition(isDown ? Vector3() : before.position);
    figure.transform->SetLocalRotation(isDown ? Quaternion() : before.rotation);
    figure.transform->SetLocalScale(before.scale);
}

BorrowedActor::~BorrowedActor() {
    // This comes before the check of `actor`, because the list holds plain pointers and must lose
    // this one even if the figure is gone.
    BorrowedActor* heir = borrowers.Remove(*this, [&](const BorrowedActor& other) { return other.actor == actor; });
    if (!actor) return;
    if (mark) DestroyNow(mark.Get()); // otherwise it would still move the actor in this frame
    if (heir) {
        // If scenes A, B and C borrow in this order and A ends, B gets A's note in place of its
        // own. If C ends first, it has no heir and puts back what B had arranged, B's mark
        // included.
        heir->before = before;
        // An heir that found the group already off has noted none, so it learns here what to
        // switch on.
        if (levels) heir->levels = levels;
        heir->reduced.insert(heir->reduced.end(), reduced.begin(), reduced.end());
        return;
    }
    if (levels) levels->SetEnabled(true);
    for (const auto& renderer : reduced)
        if (renderer) renderer->SetEnabled(true);
    if (before.mark) before.mark->SetEnabled(true);
    PutBack(*actor);
    actor->SetActive(before.isActive);
}

} // namespace Client
