/*
 * Moves interface objects to where a point of the scene appears. The shared `Follow` projects the
 * point to the screen, sends a ray from the canvas's camera through it and puts the object where
 * the ray meets the plane of its own local depth. The two `UIFollowTarget` classes differ in how
 * they choose the camera and in the offset. `UIAttachName` projects nothing and copies a world
 * position and a scale.
 */
#include "ui/motion/UIFollowTarget.h"

#include "engine/platform/Time.h"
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

static Vector2 OnScreen(const Vector3& point) {
    static constexpr Vector2 beside = {10000, 10000};
    // z is the depth in front of the camera. A point behind it would be projected mirrored into
    // the picture, so it goes far outside instead.
    return point.z > 0 ? Vector2{point.x, point.y} : beside;
}

Vector3 ScreenFollower::CalculateScreenPosition(const Vector3& position, const Camera& camera, const Canvas& canvas,
                                                const RectTransform& rectangle) {
    // Neither reads nor fills the cache that `Follow` uses, so a call for another camera doesn't
    // disturb it.
    const Vector2 point = OnScreen(camera.WorldToScreenPoint(position));
    Vector3 place;
    RectTransformUtility::ScreenPointToWorldPointInRectangle(rectangle, point, canvas.GetCamera(), place);
    return place;
}

// What all names below one parent need in a frame. The first one computes it.
namespace {
struct Surroundings {
    int frame = 0;
    const Camera* camera = nullptr;
    const Canvas* canvas = nullptr;
    const Transform* parent = nullptr;
    Camera::View view;
    const Camera* canvasCamera = nullptr;
    Matrix4x4 toParent;

    void Follow(const Camera& seenBy, const Canvas& shownOn, const Transform* above) {
        // There is one slot: names below the same parent reuse it, while turns between two parents
        // compute it anew each time. The pointers start as null, so the first call fills it.
        if (frame == Time::GetFrameCount() && camera == &seenBy && canvas == &shownOn && parent == above) return;
        shownOn.GetRootCanvas()->FollowScreen(); // it would come only later to where its screen or camera is now
        *this = {Time::GetFrameCount(),
                 &seenBy,
                 &shownOn,
                 above,
                 seenBy.GetView(),
                 shownOn.GetCamera(),
                 above ? above->WorldToLocal() : Matrix4x4()};
    }
};
} // namespace

void ScreenFollower::Follow(const Camera* camera, const Vector3& offset) {
    if (!target || !canvas || !camera) return;
    static Surroundings all;
    all.Follow(*camera, *canvas, transform->GetParent());
    const Vector2 point = OnScreen(all.view.ToScreen(target->GetPosition() + offset));
    const Ray ray = RectTransformUtility::ScreenPointToRay(all.canvasCamera, point);
    const Vector3 origin = all.toParent.MultiplyPoint3x4(ray.origin), way = all.toParent.MultiplyVector(ray.direction);
    const float depth = transform->GetLocalPosition().z; // stays
    // With origin.z -10, way.z 2 and depth 0 the factor is 5. A ray parallel to the plane never
    // meets it, so the object then stays where it is.
    if (way.z != 0) transform->SetLocalPosition(origin + way * ((depth - origin.z) / way.z));
}

// The choice falls in `OnCreate`: if there was no camera then, one assigned later isn't used.
void UIFollowTarget::OnLateFrame() { Follow(useGameCamera ? gameCamera.Get() : SrpEngine::Cameras::GetMainCamera(), Offset); }

void UIAttachName::OnLateFrame() {
    // Scale zero hides it but leaves it active, so this method still runs and notices when the
    // target is back.
    if (target && !target->sceneObject->IsActiveInHierarchy()) return transform->SetLocalScale({});
    if (target) transform->SetPosition(target->GetPosition());
    if (parent) transform->SetLocalScale(parent->GetLocalScale());
}

} // namespace Client

namespace Kestrom {

ENGINE_DESCRIBE(UIFollowTarget) {}

void UIFollowTarget::OnLateFrame() {
    // Looked up only while there is none, so the main camera found first is kept, even if another
    // becomes the main one.
    if (!gameCamera) gameCamera = Camera::Main();
    Follow(gameCamera.Get());
}

} // namespace Kestrom
