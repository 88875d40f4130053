/*
 * Enters the effect in its manager's static or dynamic list when enabled and keeps the handle,
 * through which disabling removes it.
 */
#include "render/looks/RenderEffect.h"

#include "render/looks/RenderEffectManager.h"

namespace Kestrom {

ENGINE_DESCRIBE(RenderEffect) {}

void RenderEffect::OnEnable() { node = IsStatic() ? EffectManager().AddStaticEffect(*this) : EffectManager().AddDynamicEffect(*this); }
void RenderEffect::OnDestroy() { EffectManager().Forget(*this); }

} // namespace Kestrom
