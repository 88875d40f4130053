#include "engine/ui/canvas/Canvas.h"

#include "engine/platform/Screen.h"
#include "engine/scene/LoadedScene.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Canvas) {
    type.Field("renderMode", &Canvas::renderMode)
        .Field("worldCamera", &Canvas::worldCamera)
        .Field("planeDistance", &Canvas::planeDistance)
        .Field("overrideSorting", &Canvas::overrideSorting)
        .Field("sortingOrder", &Canvas::sortingOrder)
        .Field("additionalShaderChannels", &Canvas::additionalShaderChannels)
        .Requires<RectTransform>()
        .OnePerObject();
}

static std::vector<Canvas*> switchedOn; // all of them, in no order
static bool areRootsOld = false;

Canvas::Canvas() : content(std::make_unique<CanvasContent>(*this)) {}
Canvas::~Canvas() = default;

Canvas* Canvas::GetCanvasAbove() const {
    const Transform* parent = transform->GetParent();
    return parent ? parent->GetComponentInParent<Canvas>(true) : nullptr;
}

Canvas* Canvas::GetRootCanvas() const {
    const Canvas* root = this;
    while (const Canvas* above = root->GetCanvasAbove()) root = above;
    return const_cast<Canvas*>(root);
}

bool Canvas::IsOverlay() const {
    const Canvas* root = GetRootCanvas();
    return root->renderMode == RenderMode::ScreenSpaceOverlay || (root->renderMode == RenderMode::ScreenSpaceCamera && !root->worldCamera);
}

Camera* Canvas::GetCamera() const { return IsOverlay() ? nullptr : GetRootCanvas()->worldCamera.Get(); }

Vector2 Canvas::GetScreenSize() const {
    if (const Camera* camera = GetCamera()) return camera->PixelRect().GetSize();
    return {static_cast<float>(Screen::GetWidth()), static_cast<float>(Screen::GetHeight())};
}

int Canvas::GetOrder() const {
    const Canvas* canvas = this;
    while (!canvas->overrideSorting) {
        const Canvas* above = canvas->GetCanvasAbove();
        if (!above) break;
        canvas = above;
    }
    return canvas->sortingOrder;
}

// The place among all objects: that of the scene, then those among siblings from the top down.
static std::vector<ptrdiff_t> PlaceOf(const SceneObject& object) {
    std::vector<ptrdiff_t> path;
    for (const Transform* transform = object.transform; transform; transform = transform->GetParent())
        path.push_back(transform->GetSiblingIndex());
    const auto scenes = LoadedScene::All();
    path.push_back(std::ranges::find(scenes, object.GetScene(), [](const auto& scene) { return scene->handle; }) - scenes.begin());
    std::ranges::reverse(path);
    return path;
}

std::span<Canvas* const> Canvas::Roots() {
    static std::vector<Canvas*> roots;
    static uint32_t version = 0;
    if (!std::exchange(areRootsOld, false) && version == SceneObject::GetOrderVersion()) return roots;
    version = SceneObject::GetOrderVersion();
    roots.clear();
    std::ranges::copy_if(switchedOn, std::back_inserter(roots), [](const Canvas* canvas) { return canvas->IsRootCanvas(); });
    std::ranges::sort(roots, {}, [](const Canvas* canvas) { return PlaceOf(*canvas->sceneObject); });
    return roots;
}

void Canvas::MarkHierarchy(RectTransform* changed) {
    content->MarkHierarchy();
    if (changed) UI::LayoutRebuilder::Mark(*changed);
}

void Canvas::MarkAll() const {
    areRootsOld = true;
    if (Canvas* above = GetCanvasAbove()) above->content->MarkHierarchy();
    content->MarkHierarchy();
    for (UI::Graphic* graphic : GetComponentsInChildren<UI::Graphic>()) graphic->MarkAll();
}

void Canvas::SetScaleFactor(float factor) {
    if (std::exchange(scaleFactor, factor) != factor) MarkAll();
}

void Canvas::OnEnable() {
    switchedOn.push_back(this);
    MarkAll();
}

void Canvas::OnDisable() {
    std::erase(switchedOn, this);
    MarkAll();
}

void Canvas::OnParentChanged() { MarkAll(); }

// Height in the world of what the camera sees at that distance.
static float HeightAt(const Camera& camera, float distance) {
    if (camera.orthographic) return 2 * camera.orthographicSize;
    return 2 * distance * std::tan(camera.fieldOfView * Maths::degreesToRadians / 2);
}

// Writes only what differs, since each write marks everything below.
static void Place(Transform& transform, const Vector3& position, const Quaternion& rotation, float scale) {
    if (transform.GetLocalScale() != Vector3{scale, scale, scale}) transform.SetLocalScale({scale, scale, scale});
    if (transform.GetRotation() != rotation) transform.SetRotation(rotation);
    if (transform.GetPosition() != position) transform.SetPosition(position);
}

void Canvas::FollowScreen() {
    const auto* scaler = GetComponent<UI::CanvasScaler>();
    if (renderMode == RenderMode::WorldSpace) {
        SetScaleFactor(1);
        return;
    }
    const Vector2 screen = GetScreenSize();
    if (screen.x < 1 || screen.y < 1) return;
    if (scaler && scaler->IsActive()) SetScaleFactor(scaler->GetFactor(screen));
    auto& rectangle = static_cast<RectTransform&>(*transform);
    rectangle.SetSize(screen / scaleFactor);
    const Vector2 pivot = Maths::Scale(rectangle.GetPivot(), screen);
    if (const Camera* camera = GetCamera()) {
        const float unit = HeightAt(*camera, planeDistance) / screen.y; // of a pixel
        const Transform& eye = *camera->transform;
        const Vector2 way = (pivot - screen / 2) * unit;
        const Vector3 place = eye.GetPosition() + eye.GetForward() * planeDistance + eye.GetRight() * way.x + eye.GetUp() * way.y;
        Place(rectangle, place, eye.GetRotation(), scaleFactor * unit);
    } else
        Place(rectangle, {pivot.x, pivot.y, 0}, Quaternion(), scaleFactor);
}

} // namespace Engine
