/*
 * Cuts graphics by handing them a rectangle in the space of the root canvas. Each graphic is an
 * entry of the nearest enabled mask above it, and `clipper` in the graphic points back to that
 * mask; `Join` and `Leave` change both sides together. `UpdateAll` lets each enabled mask
 * intersect its box with those of the masks further up, then tells its entries only what has
 * changed. Switching a mask or giving it another parent makes the graphics below look for their
 * mask again.
 */
#include "engine/ui/graphics/RectMask2D.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/graphics/MaskableGraphic.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(RectMask2D) { type.Field("padding", &RectMask2D::padding).Requires<RectTransform>().OnePerObject(); }

static std::vector<RectMask2D*> switchedOn;

// Calls the function with the enabled masks above, the nearest first, until it returns false. A canvas that sorts on its own ends the
// search.
static void WalkUp(const Transform& from, auto function) {
    for (const Transform* ancestor = &from; ancestor; ancestor = ancestor->GetParent()) {
        // The start is skipped, so a mask does not cut a graphic on its own object, and `Update`
        // does not meet itself.
        auto* mask = ancestor == &from ? nullptr : ancestor->GetComponent<RectMask2D>();
        if (mask && mask->IsActive() && !function(*mask)) return;
        // Tested after the mask, so a mask on the same object as the canvas still counts.
        const auto* canvas = ancestor->GetComponent<Canvas>();
        if (canvas && canvas->LeavesRectMasks()) return;
    }
}

// Graphics.

void RectMask2D::Leave(MaskableGraphic& graphic) {
    const WeakRef<RectMask2D> former = std::exchange(graphic.clipper, nullptr);
    if (former) std::erase_if(former->entries, [&](const Entry& entry) { return entry.graphic.Address() == &graphic; });
}

void RectMask2D::Join(MaskableGraphic& graphic) {
    RectMask2D* nearest = nullptr;
    WalkUp(*graphic.transform, [&](RectMask2D& mask) {
        nearest = &mask;
        return false;
    });
    // The entry is kept if the mask is the same. Without a mask the code goes on, to lift a cut
    // that may remain.
    if (graphic.clipper == nearest && nearest) return;
    Leave(graphic);
    graphic.clipper = nearest;
    if (nearest)
        nearest->entries.push_back({&graphic});
    else {
        graphic.SetClipRect({}, false);
        graphic.Cull({}, false);
    }
}

void RectMask2D::MoveBelow() {
    for (MaskableGraphic* graphic : GetComponentsInChildren<MaskableGraphic>()) Join(*graphic);
}

void RectMask2D::OnEnable() {
    switchedOn.push_back(this);
    isValid = false;
    MoveBelow();
}

void RectMask2D::OnDisable() {
    std::erase(switchedOn, this);
    // The list is taken out first, since the calls below can reach listeners that change
    // `entries`. Clearing `clipper` keeps a later `Join` from taking the graphic as already filed.
    for (const Entry& entry : std::exchange(entries, {})) {
        if (!entry.graphic) continue;
        entry.graphic->clipper = nullptr;
        entry.graphic->SetClipRect({}, false);
        entry.graphic->Cull({}, false);
    }
    MoveBelow();
}

void RectMask2D::OnParentChanged() { MoveBelow(); }

bool RectMask2D::IsRaycastLocationValid(const Vector2& screen, Camera* camera) {
    return !IsActive() || RectTransformUtility::RectangleContainsScreenPoint(*GetRectTransform(), screen, camera);
}

// Rectangles.

static Rect BoxAround(const RectTransform& rectangle, const Rect& part) {
    const Canvas* canvas = Canvas::Of(rectangle);
    if (!canvas) return {};
    const Matrix4x4 toRoot = canvas->GetRootCanvas()->transform->WorldToLocal() * rectangle.LocalToWorld();
    Vector2 min = {INFINITY, INFINITY}, max = -min;
    // All four corners are needed, as a rotated rectangle can have its extremes at any of them: a
    // square of side 2 turned by 45 degrees has a box about 2.83 wide.
    for (const Vector2& corner : {part.GetMin(), part.GetMax(), Vector2{part.x, part.GetYMax()}, Vector2{part.GetXMax(), part.y}}) {
        const Vector3 point = toRoot.MultiplyPoint3x4({corner.x, corner.y, 0});
        min = Maths::Min(min, {point.x, point.y}), max = Maths::Max(max, {point.x, point.y});
    }
    return Rect::FromMinMax(min, max);
}

Rect RectMask2D::BoxOnRoot(const RectTransform& rectangle) { return BoxAround(rectangle, rectangle.GetRect()); }

Rect RectMask2D::OwnBox() const {
    const Rect whole = GetRectTransform()->GetRect();
    const Vector2 min = whole.GetMin() + Vector2{padding.x, padding.y}, max = whole.GetMax() - Vector2{padding.z, padding.w};
    // Padding wider than the rectangle gives an empty box at `min`, not one of negative size.
    return BoxAround(*GetRectTransform(), Rect::FromMinMax(min, Maths::Max(min, max)));
}

void RectMask2D::Update() {
    std::erase_if(entries, [](const Entry& entry) { return !entry.graphic; });
    if (entries.empty()) return;
    Rect box = OwnBox();
    WalkUp(*transform, [&](const RectMask2D& mask) {
        const Rect other = mask.OwnBox();
        const Vector2 min = Maths::Max(box.GetMin(), other.GetMin()), max = Maths::Min(box.GetMax(), other.GetMax());
        // Boxes that do not meet give an empty one: 0 to 10 and 20 to 30 become 20 to 20.
        box = Rect::FromMinMax(min, Maths::Max(min, max));
        return true;
    });
    const Canvas* canvas = Canvas::Of(*this);
    const uint32_t place = canvas ? canvas->GetRootCanvas()->transform->WorldVersion() : 0;
    // The exchange stands first so that `isValid` is set in any case, and the first update after
    // switching on reports even an equal rectangle.
    const bool isNewRect = !std::exchange(isValid, true) || box != rect || place != rootVersion;
    rect = box;
    rootVersion = place;
    for (size_t i = 0; i < entries.size(); ++i) { // listeners may add some
        Entry& entry = entries[i];
        if (!entry.graphic) continue; // or destroy them
        MaskableGraphic& graphic = *entry.graphic;
        const uint32_t version = graphic.transform->WorldVersion();
        // Everything in the entry is read and written before the calls below, because a listener
        // that adds a graphic may move the vector's storage.
        const bool isNew = std::exchange(entry.isNew, false) || isNewRect;
        const bool hasMoved = std::exchange(entry.version, version) != version;
        if (isNew) graphic.SetClipRect(box, true);
        // A graphic that has only moved keeps its rectangle, but may now lie inside or outside of
        // it.
        if (isNew || hasMoved) graphic.Cull(box, true);
    }
}

void RectMask2D::UpdateAll() {
    for (size_t i = 0; i < switchedOn.size(); ++i) switchedOn[i]->Update();
}

} // namespace Engine::UI
