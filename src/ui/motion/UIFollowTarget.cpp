#include "ui/motion/UIFollowTarget.h"

#include "engine/ui/canvas/RectTransformUtility.h"
#include "render/pipeline/cameras/Cameras.h"

namespace Client {

ENGINE_DESCRIBE(ScreenFollower) {
    type.Field("target", &ScreenFollower::target)
        .Field("gameCamera", &ScreenFollower::gameCamera)
        .Field("canvas", &ScreenFollower::canvas)
        .Requires<RectTransform>();
}
ENGINE_DESCRIBE(UIFollowTarget) { type.Field("Offset", &UIFollowTarget::Offset); }
ENGINE_DESCRIBE(UIAttachName) { type.Field("target", &UIAttachName::target).Field("parent", &UIAttachName::parent); }

static constexpr Vector2 offScreen = {10000, 10000}; // pixels

Vector3 ScreenFollower::CalculateScreenPosition(const Vector3& position, const Camera& camera, const Canvas& canvas,
                                                const RectTransform& rectangle) {
    const Vector3 point = camera.WorldToScreenPoint(position);
    Vector3 place;
    RectTransformUtility::ScreenPointToWorldPointInRectangle(rectangle, point.z > 0 ? Vector2{point.x, point.y} : offScreen,
                                                             canvas.GetCamera(), place);
    return place;
}

// The canvas would come only later to where its screen or camera is in this frame.
void ScreenFollower::Follow(const Camera* camera, const Vector3& offset) {
    if (!target || !canvas || !camera) return;
    canvas->GetRootCanvas()->FollowScreen();
    const auto& rectangle = static_cast<const RectTransform&>(*transform);
    transform->SetPosition(CalculateScreenPosition(target->GetPosition() + offset, *camera, *canvas, rectangle));
}

void UIFollowTarget::OnLateFrame() { Follow(useGameCamera ? gameCamera.Get() : SrpEngine::Cameras::GetMainCamera(), Offset); }

void UIAttachName::OnLateFrame() {
    if (target && !target->sceneObject->IsActiveInHierarchy()) return transform->SetLocalScale({});
    if (target) transform->SetPosition(target->GetPosition());
    if (parent) transform->SetLocalScale(parent->GetLocalScale());
}

} // namespace Client

namespace Kestrom {

ENGINE_DESCRIBE(UIFollowTarget) {}

void UIFollowTarget::OnLateFrame() {
    if (!gameCamera) gameCamera = Camera::Main();
    Follow(gameCamera.Get());
}

} // namespace Kestrom
