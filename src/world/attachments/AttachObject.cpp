/*
 * Keeps an object at an offset from a point of an actor. `OnCreate` or `SetTransform` stores the
 * offset in local terms, `SetAttached` names the point, and `OnLateFrame` works out the world pose
 * from both. Without a point, or once the weak reference to it has gone empty, the object is left
 * as it is.
 */
#include "world/attachments/AttachObject.h"

#include "world/attachments/ActorAttachEffect.h"
#include "world/attachments/TrailRendererController.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(ActorAttachEffect) {
    type.Field("effectAsset", &ActorAttachEffect::effectAsset)
        .Field("attachTransform", &ActorAttachEffect::attachTransform)
        .Field("scale", &ActorAttachEffect::scale)
        .Field("playOnAwake", &ActorAttachEffect::playOnAwake)
        .Field("position", &ActorAttachEffect::position);
}

void AttachObject::PhysiqueConfig::Describe(TypeBuilder<PhysiqueConfig>& type) {
    type.Field("Prof", &PhysiqueConfig::prof)
        .Field("Position", &PhysiqueConfig::position)
        .Field("Rotation", &PhysiqueConfig::rotation)
        .Field("Scale", &PhysiqueConfig::scale);
}
ENGINE_DESCRIBE(AttachObject) {
    type.Field("physiqueConfig", &AttachObject::physiqueConfig)
        .Field("isFixedRotation", &AttachObject::isFixedRotation)
        .Field("worldRotation", &AttachObject::worldRotation);
    AfterCopy<AttachObject, &AttachObject::TakeOver>();
}

// Lies where it lay before it followed anything, so that `OnCreate` finds the same offset. It follows on if the point was copied along.
void AttachObject::TakeOver(const AttachObject& source, const Copies& copies) {
    if (!source.attached) return;
    attached = copies.Of(source.attached);
    transform->SetLocalPosition(source.localPosition);
    transform->SetLocalRotation(source.localRotation);
}

void AttachObject::OnCreate() {
    // Must be read before `OnLateFrame` first moves the object, since this is the offset it works
    // from.
    localPosition = transform->GetLocalPosition();
    localRotation = transform->GetLocalRotation();
    if (GetComponentInChildren<TrailRenderer>()) sceneObject->GetOrAddComponent<TrailRendererController>();
}

void AttachObject::SetTransform(int prof) {
    const auto config = std::ranges::find(physiqueConfig, prof, &PhysiqueConfig::prof);
    if (config == physiqueConfig.end()) return;
    localPosition = config->position;
    localRotation = Quaternion::Euler(config->rotation);
    transform->SetLocalPosition(localPosition);
    transform->SetLocalRotation(localRotation);
    // Needs no stored copy: `OnLateFrame` sets position and rotation but leaves the scale alone.
    transform->SetLocalScale(config->scale);
}

void AttachObject::OnLateFrame() {
    if (!attached) return;
    // Scaled first, then turned: an offset of (1, 0, 0) at a scale of 2 becomes (2, 0, 0), and
    // then (-2, 0, 0) if the point is turned by 180 degrees about y.
    const Vector3 offset = Maths::Scale(localPosition, attached->GetLossyScale());
    // A fixed rotation turns the offset as well, so the object does not swing round with the
    // point.
    const Quaternion turn = isFixedRotation ? worldRotation : attached->GetRotation();
    transform->SetPositionAndRotation(attached->GetPosition() + turn * offset, isFixedRotation ? turn : turn * localRotation);
}

} // namespace Client
