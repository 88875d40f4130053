#pragma once

#include "world/actors/MoveableObject.h"

namespace Client {

// Base of components that do less while the main camera doesn't see their actor.
class MoveableObjCullingElement : public ScriptBehaviour, public ICulling {
    ENGINE_TYPE(MoveableObjCullingElement, ScriptBehaviour)

public:
    MoveableObject* GetCullingRoot() const { return cullingRoot.Get(); }
    void SetCullingRoot(MoveableObject* root);

    void InVisible() final { OnVisibleChanged(isVisible = true); }
    void OutVisible() final { OnVisibleChanged(isVisible = false); }

protected:
    bool isVisible = true;

    virtual void OnVisibleChanged(bool isVisible) = 0;
    void OnDestroy() override { SetCullingRoot(nullptr); }

private:
    WeakRef<MoveableObject> cullingRoot;
};

} // namespace Client
