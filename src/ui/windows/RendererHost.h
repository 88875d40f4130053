#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"
#include "ui/windows/FormerLooks.h"
#include "ui/windows/OverrideOrderGroupMgr.h"

namespace Client {

// An element of a window that shows renderers below it in place of a picture of its own. It has its turn in the window, and masks cut it.
class RendererHost : public UI::MaskableGraphic, public IOverrideOrder {
    ENGINE_TYPE(RendererHost, UI::MaskableGraphic)

public:
    SceneObject* GetTarget() override { return sceneObject; }
    bool HasPicture() const override { return false; }
    void SetClipRect(const Rect& rect, bool isValid) override;
    // For copies of what it shows. They begin with looks of their own, and scripts may put them below it again without a word.
    virtual void GiveOwnLooks(Renderer&) const {}
    virtual void AddCopy(Renderer& copy, const Renderer& source) = 0; // beside its source
    virtual void TakeCopies(std::span<Renderer* const> copies) = 0;

protected:
    WeakRef<Canvas> groupCanvas; // of its window

    virtual void OnClipChanged() = 0;
    // Left, bottom, right and top in the world. Empty outside of masks, and where no camera draws the window.
    std::optional<Vector4> GetClipArea() const;

    void OnEnable() override;
    void OnDestroy() override { OverrideOrderGroupMgr::Instance().RemoveFromGroup(*this); }
    void OnParentChanged() override;
};

} // namespace Client
