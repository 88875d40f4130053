/*
 * Keeps a host in the order group of its window, which it joins when enabled and again when moved
 * while active, and tells the derived class when its clip changes.
 */
#include "ui/windows/RendererHost.h"

namespace Client {

ENGINE_DESCRIBE(RendererHost) { AfterCopy<Renderer, &FormerLooks::GiveToCopy>(); }

void RendererHost::SetClipRect(const Rect& rect, bool isValid) {
    MaskableGraphic::SetClipRect(rect, isValid);
    OnClipChanged();
}

std::optional<Vector4> RendererHost::GetClipArea() const {
    const Rect* clip = GetClipRect();
    const Canvas* canvas = clip ? GetCanvas() : nullptr;
    if (!canvas || !canvas->GetCamera()) return {};
    const Transform& root = *canvas->GetRootCanvas()->transform;
    // The clip rectangle is measured in the root canvas, whose transform brings two opposite
    // corners into the world.
    const Vector3 min = root.TransformPoint({clip->x, clip->y, 0}), max = root.TransformPoint({clip->GetXMax(), clip->GetYMax(), 0});
    return Vector4{min.x, min.y, max.x, max.y};
}

void RendererHost::OnEnable() {
    MaskableGraphic::OnEnable();
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
}

void RendererHost::OnParentChanged() {
    MaskableGraphic::OnParentChanged();
    if (IsActive()) groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
}

} // namespace Client
