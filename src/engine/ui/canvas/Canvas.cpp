/*
 * Keeps canvases in step with the hierarchy and the screen. Enabled canvases wait in `arrived`
 * until `Roots` sorts the topmost ones into `roots`; changes of parents send them through that
 * list again. `FollowScreen` gives a root its scale factor, size and place, and remembers its
 * former placement in `own`, which `LeaveScreen` restores once the canvas is nested or in world
 * space. Questions about order, layer and camera are answered by climbing to the canvas that
 * decides them.
 */
#include "engine/ui/canvas/Canvas.h"

#include "engine/graphics/pipeline/BuiltinPipeline.h"
#include "engine/platform/Screen.h"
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

// Leaves out fog for cameras with the tag `UICamera` and for those below a canvas.
bool BuiltinPipeline::SeesFog(const Camera& camera) {
    return camera.sceneObject->tag != "UICamera" && !camera.GetComponentInParent<Canvas>();
}

static std::vector<Canvas*> roots;   // in the order of the hierarchy
static std::vector<Canvas*> arrived; // newly enabled ones; the next look sorts the roots among them in

Canvas::Canvas() : content(std::make_unique<CanvasContent>(*this)) {}
// Defined here because the header merely declares `CanvasContent`, and `unique_ptr` needs the
// whole type to delete it.
Canvas::~Canvas() = default;

Canvas* Canvas::GetCanvasAbove() const {
    // Starts at the parent, as a search from its own object would find this canvas itself.
    const Transform* parent = transform->GetParent();
    return parent ? parent->GetComponentInParent<Canvas>(true) : nullptr;
}

// The nearest canvas, from this one up, for which that holds; else the root.
static const Canvas& Nearest(const Canvas& from, auto holds) {
    const Canvas* found = &from;
    while (!holds(*found)) {
        const Canvas* above = found->GetCanvasAbove();
        if (!above) break;
        found = above;
    }
    return *found;
}

Canvas* Canvas::GetRootCanvas() const {
    // The condition never holds, so the climb ends at the topmost canvas.
    return const_cast<Canvas*>(&Nearest(*this, [](const Canvas&) { return false; }));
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
    // A nested canvas that does not override takes the order of the nearest one above that does.
    // With 5 at the root and 9 in a nested canvas without the override, the answer is 5.
    return Nearest(*this, [](const Canvas& canvas) { return canvas.overrideSorting; }).sortingOrder;
}

int Canvas::GetLayer() const {
    return Nearest(*this, [](const Canvas& canvas) { return canvas.sceneObject->layer != 0; }).sceneObject->layer;
}

std::span<Canvas* const> Canvas::Roots() {
    static uint32_t version = 0;
    const auto isBefore = [](const Canvas* one, const Canvas* other) { return one->sceneObject->IsBefore(*other->sceneObject); };
    // The version tells cheaply that nothing has moved. Even after a change the list is sorted
    // only if its order has really suffered; the insertions below need it sorted.
    if (version != SceneObject::GetOrderVersion() && !std::ranges::is_sorted(roots, isBefore)) std::ranges::sort(roots, isBefore);
    version = SceneObject::GetOrderVersion();
    // Whether a canvas is a root is decided here and not on enabling, as its parents may still
    // change in between. Nested ones are dropped; `JoinRoots` brings them back when their place
    // changes.
    for (Canvas* canvas : arrived)
        if (canvas->IsRootCanvas()) roots.insert(std::ranges::upper_bound(roots, canvas, isBefore), canvas);
    arrived.clear();
    return roots;
}

void Canvas::JoinRoots() {
    // Taking it out of both lists first keeps a canvas from being listed twice, however often this
    // is called.
    LeaveRoots();
    // `own` has a value only while the canvas follows the screen, so others have nothing to
    // restore.
    if (own && !IsRootCanvas()) LeaveScreen();
    arrived.push_back(this);
}

void Canvas::LeaveRoots() {
    std::erase(roots, this);
    std::erase(arrived, this);
}

// Finds out again which of the canvases below are roots.
void Canvas::MoveRootsBelow() const {
    for (Canvas* canvas : GetComponentsInChildren<Canvas>())
        if (canvas != this && canvas->IsAwake()) canvas->JoinRoots();
}

void Canvas::MarkHierarchy(RectTransform* changed) {
    content->MarkHierarchy();
    if (changed) UI::LayoutRebuilder::Mark(*changed);
}

void Canvas::MarkAll() const {
    // The canvas above is told too, since graphics may pass from one of the two to the other.
    if (Canvas* above = GetCanvasAbove()) above->content->MarkHierarchy();
    content->MarkHierarchy();
    for (UI::Graphic* graphic : GetComponentsInChildren<UI::Graphic>()) graphic->MarkAll();
}

void Canvas::SetOverrideSorting(bool does) {
    // A disabled canvas needs no marks here, because `OnEnable` marks everything.
    if (std::exchange(overrideSorting, does) != does && IsActiveAndEnabled()) MarkAll();
}

void Canvas::SetStaysInRectMasks(bool does) {
    if (std::exchange(staysInRectMasks, does) != does && IsActiveAndEnabled()) MarkAll();
}

void Canvas::SetScaleFactor(float factor) {
    // `FollowScreen` calls this in every frame, so an unchanged factor must not cause new meshes.
    if (std::exchange(scaleFactor, factor) != factor) MarkAll();
}

void Canvas::GetReady() {
    if (IsRootCanvas()) FollowScreen();
}

void Canvas::OnEnable() {
    JoinRoots();
    MarkAll();
}

void Canvas::OnDisable() {
    LeaveRoots();
    MarkAll();
}

void Canvas::OnParentChanged() {
    if (IsAwake()) JoinRoots();
    MarkAll();
}

// Returns how much of the world the camera sees from top to bottom at that distance.
static float HeightAt(const Camera& camera, float distance) {
    // The orthographic size is half the height. In perspective, 60 degrees at a distance of 100
    // give 2 * 100 * tan(30°), about 115.5 units.
    if (camera.orthographic) return 2 * camera.orthographicSize;
    return 2 * distance * std::tan(camera.fieldOfView * Maths::degreesToRadians / 2);
}

// Writes only what differs, since each write marks everything below.
static void Place(Transform& transform, const Vector3& position, const Quaternion& rotation, float scale) {
    if (transform.GetLocalScale() != Vector3{scale, scale, scale}) transform.SetLocalScale({scale, scale, scale});
    if (transform.GetRotation() != rotation) transform.SetRotation(rotation);
    if (transform.GetPosition() != position) transform.SetPosition(position);
}

Canvas::Placement Canvas::GetPlacement() const {
    const RectTransform& rectangle = GetRectangle();
    return {rectangle.GetSizeDelta(), rectangle.GetAnchoredPosition3D(), rectangle.GetLocalRotation(), rectangle.GetLocalScale()};
}

// Restores the old placement, but keeps what others have changed: a window is often made first, and then put into its layer.
void Canvas::LeaveScreen() {
    // Empties `own` at once, so the next time the canvas follows the screen its placement is saved
    // afresh. Each part goes back only if it still equals what the screen gave.
    const Placement before = *std::exchange(own, {}), now = GetPlacement();
    RectTransform& rectangle = GetRectangle();
    if (now.scale == given.scale) rectangle.SetLocalScale(before.scale);
    if (now.rotation == given.rotation) rectangle.SetLocalRotation(before.rotation);
    if (now.sizeDelta == given.sizeDelta) rectangle.SetSizeDelta(before.sizeDelta);
    if (now.position == given.position) rectangle.SetAnchoredPosition3D(before.position);
}

void Canvas::FollowScreen() {
    if (renderMode == RenderMode::WorldSpace) {
        if (own) LeaveScreen();
        SetScaleFactor(1);
        return;
    }
    const Vector2 screen = GetScreenSize();
    // A screen without area would lead to a division by zero below, so the last placement stays.
    if (screen.x < 1 || screen.y < 1) return;
    // The scaler comes first, as size and scale below are worked out from its factor.
    if (auto* scaler = GetComponent<UI::CanvasScaler>(); scaler && scaler->IsActive()) {
        if (auto* fitter = GetComponent<UI::ScalerFitter>()) fitter->Fit(*scaler);
        SetScaleFactor(scaler->GetFactor(screen));
    }
    // Saved just once, before the first change; a later save would take the screen's values for
    // the canvas's own.
    if (!own) own = GetPlacement();
    RectTransform& rectangle = GetRectangle();
    // A screen of 1920 by 1080 at a factor of 2 gives 960 by 540 units, which the scale then
    // brings back to full size.
    rectangle.SetSize(screen / scaleFactor);
    const Vector2 pivot = Maths::Scale(rectangle.GetPivot(), screen);
    if (const Camera* camera = GetCamera()) {
        const float unit = HeightAt(*camera, planeDistance) / screen.y; // of a pixel
        const Transform& eye = *camera->transform;
        // The way from the middle of the picture to the pivot, in world units; a centred pivot
        // gives zero.
        const Vector2 way = (pivot - screen / 2) * unit;
        const Vector3 position = eye.GetPosition() + eye.GetForward() * planeDistance + eye.GetRight() * way.x + eye.GetUp() * way.y;
        Place(rectangle, position, eye.GetRotation(), scaleFactor * unit);
    } else
        Place(rectangle, {pivot.x, pivot.y, 0}, Quaternion(), scaleFactor);
    // Read back rather than kept from the calculation, so that the exact comparisons in
    // `LeaveScreen` see the values as the transform returns them.
    given = GetPlacement();
}

} // namespace Engine
