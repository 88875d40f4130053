/*
 * Lends a figure of the game to a cut-scene and puts it back afterwards. The constructor records
 * the actor's switch and local pose, so it has to run before anything moves the figure. Replace
 * and ShowFinest note what they add or switch off, and Revert undoes just that.
 */
#include "world/cutscenes/Understudy.h"

namespace Client {

// Puts a figure on its mark before all that hangs on it follows.
class ActorMark final : public AttachTransform {
    ENGINE_TYPE(ActorMark, AttachTransform)

public:
    static constexpr int lateTurn = LateTurn::Riders;
};
ENGINE_DESCRIBE(ActorMark) {}

Understudy::Understudy(SceneObject& actor)
    : actor(&actor), activeSelf(actor.IsActiveSelf()), localPosition(actor.transform->GetLocalPosition()),
      localScale(actor.transform->GetLocalScale()), localRotation(actor.transform->GetLocalRotation()) {}

void Understudy::Replace(const SceneObject& placeholder) {
    const auto* model = placeholder.GetComponent<AttachTransform>();
    // An actor that already hangs on something keeps its own attachment; ours stays null, so
    // Revert destroys nothing.
    if (!model || actor->GetComponent<AttachTransform>()) return;
    attachment = actor->AddComponent<ActorMark>();
    attachment->target = model->target, attachment->offset = model->offset, attachment->rotation = model->rotation;
}

void Understudy::ShowFinest() {
    auto* group = actor->GetComponent<LODGroup>();
    if (!group || !group->GetEnabled()) return;
    levels = group;
    group->SetEnabled(false);
    for (SkinnedMeshRenderer* renderer : actor->GetComponentsInChildren<SkinnedMeshRenderer>()) {
        // Renderers that were off already are not noted, or Revert would switch on what was hidden
        // before.
        if (!renderer->GetEnabled() || renderer->GetName().find("LOD") == std::string::npos) continue;
        renderer->SetEnabled(false);
        reduced.push_back(renderer);
    }
}

void Understudy::Revert() const {
    if (attachment) DestroyNow(attachment.Get()); // otherwise it would still move the actor in this frame
    if (levels) levels->SetEnabled(true);
    for (const auto& renderer : reduced)
        if (renderer) renderer->SetEnabled(true);
    // The actor may have been destroyed during the scene.
    if (!actor) return;
    actor->transform->SetLocalPosition(localPosition);
    actor->transform->SetLocalRotation(localRotation);
    actor->transform->SetLocalScale(localScale);
    actor->SetActive(activeSelf);
}

} // namespace Client
