#include "tools/gui/RuntimeGUIBlock.h"

#include "engine/ui/canvas/Canvas.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(RuntimeGUIBlock) {}

void RuntimeGUIBlock::Init(bool isActive) {
    block = nullptr;
    const Ref<SceneObject> object = SceneObject::Find("GameRoot/UILayer/RuntimeGUIBlock");
    if (!object) return;
    object->SetActive(isActive);
    Transform* child = object->transform->Find("Block");
    if (isActive && child) block = Cast<RectTransform>(child);
    if (block) block->sceneObject->SetActive(false);
}

static Rect Scaled(const Rect& rect, float scale) { return {rect.x * scale, rect.y * scale, rect.width * scale, rect.height * scale}; }

void RuntimeGUIBlock::ShowIcon(const Rect& rect, float scale) { icon = Scaled(rect, scale); }

void RuntimeGUIBlock::ShowRect(const Rect& rect, float scale) {
    const Rect pixels = Scaled(rect, scale);
    if (!covered) {
        covered = pixels;
        return;
    }
    const Vector2 min = {std::min(covered->x, pixels.x), std::min(covered->y, pixels.y)};
    const Vector2 max = {std::max(covered->GetXMax(), pixels.GetXMax()), std::max(covered->GetYMax(), pixels.GetYMax())};
    covered = Rect::FromMinMax(min, max);
}

void RuntimeGUIBlock::Place() {
    const std::optional<Rect> wanted = covered ? covered : icon;
    covered.reset(), icon.reset();
    if (!block) return;
    if (block->sceneObject->IsActiveSelf() != wanted.has_value()) block->sceneObject->SetActive(wanted.has_value());
    if (!wanted) return;
    const Canvas* canvas = Canvas::Of(*block);
    const float unit = canvas ? canvas->GetScaleFactor() : 1;
    block->SetSizeDelta(wanted->GetSize() / unit);
    block->SetAnchoredPosition(Vector2{wanted->x, -wanted->y} / unit);
}

} // namespace Client
