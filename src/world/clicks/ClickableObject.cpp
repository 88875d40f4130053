/*
 * Keeps a tappable object and its collider parts in step. A part collects its colliders and joins
 * its owner when created, and the owner passes its switch on to the parts that have joined.
 */
#include "world/clicks/ClickableObject.h"

namespace Client {

ENGINE_DESCRIBE(ClickableObject) {
    type.Method("TriggerClick", &ClickableObject::TriggerClick).Method("SetClickable", &ClickableObject::SetClickable);
}
ENGINE_DESCRIBE(Clickable) { type.Field("owner", &Clickable::owner).Method("SetClickable", &Clickable::SetClickable); }

void ClickableObject::SetClickable(bool enabled) {
    clickable = enabled;
    for (Clickable* part : clickables) part->SetClickable(enabled);
}

void ClickableObject::AddClickable(Clickable& part) {
    // A part that joins while the object is switched off must start switched off too.
    part.SetClickable(clickable);
    clickables.push_back(&part);
}

void Clickable::SetClickable(bool enabled) {
    for (const Ref<Collider>& collider : colliders)
        if (collider) collider->SetEnabled(enabled);
}

void Clickable::OnCreate() {
    for (Collider* collider : GetComponents<Collider>()) colliders.emplace_back(collider);
    // `owner` can change later, so this remembers whose list the part must leave.
    joined = owner.Get();
    if (joined) joined->AddClickable(*this);
}

void Clickable::OnDestroy() {
    if (joined) joined->RemoveClickable(*this);
}

} // namespace Client
