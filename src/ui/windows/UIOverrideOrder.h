#pragma once

#include "engine/ui/graphics/Interfaces.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "ui/windows/OverrideOrderGroupMgr.h"

namespace Client {

// Gives the canvas beside it its turn in the window.
class UIOverrideOrder : public ScriptBehaviour, public UI::IClippable, public IOverrideOrder {
    ENGINE_TYPE(UIOverrideOrder, ScriptBehaviour)

public:
    bool isSupportClip = false; // the mask above also cuts what is on the canvas

    SceneObject* GetTarget() override { return sceneObject; }
    int SetOverrideOrder(int order, int maxOrder) override;
    void ResetRootCanvas() { OverrideOrderGroupMgr::Instance().AddToGroup(*this); } // looks for its window anew

    void SetClipRect(const Rect& rect, bool isValid) override;
    void Cull(const Rect&, bool) override {}

private:
    int baseSortingOrder = 0;
    WeakRef<UI::RectMask2D> lastMask;

    void JoinMask(UI::RectMask2D* mask);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { OverrideOrderGroupMgr::Instance().RemoveFromGroup(*this); }
    void OnParentChanged() override;
};

} // namespace Client
