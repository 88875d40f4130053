#pragma once

#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "ui/windows/OverrideOrderGroupMgr.h"

namespace Client {

// Gives the canvas beside it its turn in the window.
class UIOverrideOrder : public ScriptBehaviour, public IOverrideOrder {
    ENGINE_TYPE(UIOverrideOrder, ScriptBehaviour)

public:
    bool isSupportClip = false; // rectangular masks above also cut what is on the canvas

    SceneObject* GetTarget() override { return sceneObject; }
    int SetOverrideOrder(int order, int maxOrder) override;
    void ResetRootCanvas() { OverrideOrderGroupMgr::Instance().AddToGroup(*this); } // looks for its window again

private:
    Former<int> baseSortingOrder;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { OverrideOrderGroupMgr::Instance().RemoveFromGroup(*this); }
    void OnParentChanged() override;
};

} // namespace Client
