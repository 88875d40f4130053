#pragma once

#include "engine/object/Listeners.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

class KestromRenderer;
class RenderEffectManager;

// Something in the scene that changes how others look, as its manager says. It counts while it is enabled.
class RenderEffect : public ScriptBehaviour {
    ENGINE_TYPE(RenderEffect, ScriptBehaviour)

public:
    virtual bool IsStatic() const = 0; // static renderers look once which of these apply to them
    virtual RenderEffectManager& EffectManager() const = 0;
    virtual bool IsTakeEffect(const KestromRenderer& renderer) const = 0;

    bool IsRegistered() const { return static_cast<bool>(node); }

protected:
    void OnEnable() override;
    void OnDisable() override { node.Remove(); }
    void OnDestroy() override;

private:
    Listeners<RenderEffect*>::Handle node;
};

} // namespace Kestrom
