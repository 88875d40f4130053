/*
 * Finds the graphics under a point of the screen. Raycasters stand in a shared list while they are
 * enabled, and EventSystem::RaycastAll asks each in turn and sorts what they add. FindGraphics
 * does the work for one canvas: it makes a ray from the point, then tests each graphic's
 * rectangle, its clipping and its own Raycast. WarnOfMissingOne runs the same search on canvases
 * without a GraphicRaycaster, to tell in the log why a click there has no effect.
 */
#include "engine/ui/events/GraphicRaycaster.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/MaskableGraphic.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace Engine::EventSystems {

ENGINE_DESCRIBE(BaseRaycaster) {}

static std::vector<BaseRaycaster*> switchedOn;

// The span looks into the list itself, so it must not be kept while a raycaster is switched on or
// off.
std::span<BaseRaycaster* const> BaseRaycaster::All() { return switchedOn; }
void BaseRaycaster::OnEnable() { switchedOn.push_back(this); }
void BaseRaycaster::OnDisable() { std::erase(switchedOn, this); }

} // namespace Engine::EventSystems

namespace Engine::UI {

using EventSystems::EventTriggerType;
using EventSystems::PointerEventData;
using EventSystems::RaycastResult;

ENGINE_DESCRIBE(GraphicRaycaster) { type.Requires<Canvas>(); }

// The camera that shows the canvas to the player.
static Camera* CameraOf(const Canvas& canvas) {
    const Canvas* root = canvas.GetRootCanvas();
    return root->worldCamera ? root->worldCamera.Get() : Camera::Main();
}

// Whether it has drawn the canvas there.
static bool HasDrawn(const Camera* camera, const Canvas& canvas, const Vector2& point) {
    // Drawn in this frame or the one before: in frame 100, a lastDrawn of 99 passes and 98
    // doesn't.
    return camera && camera->lastDrawn >= Time::GetFrameCount() - 1 && camera->cullingMask & LayerMask::Bit(canvas.GetLayer()) &&
           camera->PixelRect().Contains(point);
}

// Returns the distance by which cameras sort canvases.
static float DistanceTo(const RectTransform& root, const Camera& camera) {
    const Vector3 away = root.GetPosition() - camera.transform->GetPosition();
    // With away (3, 0, 4) and forward (0, 0, 1), an orthographic camera gets 4, the depth along
    // its view, and a perspective one 5.
    return camera.orthographic ? Maths::Dot(away, camera.transform->GetForward()) : away.Magnitude();
}

static void FindGraphics(const Canvas* canvas, const PointerEventData& data, std::vector<RaycastResult>& list) {
    if (!canvas || !canvas->IsActiveAndEnabled()) return;
    Camera* camera = canvas->IsOverlay() ? nullptr : CameraOf(*canvas);
    if (!canvas->IsOverlay() && !HasDrawn(camera, *canvas, data.position)) return;
    const auto& root = static_cast<const RectTransform&>(*canvas->GetRootCanvas()->transform);
    const Ray ray = RectTransformUtility::ScreenPointToRay(camera, data.position);
    Vector2 onRoot, local;
    if (!RectTransformUtility::RayToLocalPointInRectangle(root, ray, onRoot)) return;

    // On an overlay cameraDepth stays infinite and distance 0, which ranks its hits above those of
    // any camera with a finite depth.
    RaycastResult hit{.camera = camera, .sortingOrder = canvas->GetOrder()};
    if (camera) {
        hit.cameraDepth = camera->depth;
        hit.distance = DistanceTo(root, *camera);
    }
    CanvasContent& content = canvas->GetContent();
    for (Graphic* graphic : content.GetGraphics() | std::views::reverse) {
        if (!graphic->raycastTarget) continue;
        const auto& rectangle = static_cast<const RectTransform&>(*graphic->transform);
        if (!RectTransformUtility::RayToLocalPointInRectangle(rectangle, ray, local) || !rectangle.GetRect().Contains(local)) continue;
        const auto* maskable = Cast<MaskableGraphic>(graphic);
        // The clip rectangle is compared with the point on the root canvas, not with the one local
        // to the graphic.
        if (maskable && maskable->GetClipRect() && !maskable->GetClipRect()->Contains(onRoot)) continue;
        if (!graphic->Raycast(data.position, camera)) continue;
        hit.sceneObject = graphic->sceneObject;
        hit.depth = graphic->GetDepth();
        hit.sequence = content.GetSequence(hit.depth);
        list.push_back(hit);
    }
}

void GraphicRaycaster::Raycast(PointerEventData& data, std::vector<RaycastResult>& list) {
    FindGraphics(GetComponent<Canvas>(), data, list);
}

bool GraphicRaycaster::IsNeededBy(const Component& component) {
    // A graphic that takes clicks itself doesn't count, only other components do.
    return component.HasCallback(EventSystems::EventReceiver::Calls::PointerClick) && !component.GetType().Is(Graphic::StaticType());
}

void GraphicRaycaster::WarnOfMissingOne(const PointerEventData& data) {
    static std::set<std::string> told; // names of canvases
    std::vector<RaycastResult> hits;
    for (const Canvas* canvas : FindObjectsOfType<Canvas>()) {
        if (canvas->GetComponent<GraphicRaycaster>() || told.contains(canvas->GetName())) continue;
        hits.clear();
        FindGraphics(canvas, data, hits);
        for (const RaycastResult& hit : hits) {
            const SceneObject* touched = EventSystems::EventSystem::HandlerOf(hit.sceneObject.Get(), EventTriggerType::PointerClick);
            const auto isNeeded = [](const Ref<Component>& component) { return component && IsNeededBy(*component); };
            // The name is noted last, only when a warning is due, so each canvas name is reported
            // once at most, however many hits or calls follow.
            if (!touched || std::ranges::none_of(touched->Components(), isNeeded) || !told.insert(canvas->GetName()).second) continue;
            Debug::LogWarning("[Canvas]no finger reaches " + touched->GetName() + ": " + canvas->GetName() + " needs a GraphicRaycaster",
                              canvas);
        }
    }
}

} // namespace Engine::UI
