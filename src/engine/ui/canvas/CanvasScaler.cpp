#include "engine/ui/canvas/CanvasScaler.h"

#include "engine/ui/canvas/Canvas.h"

namespace Engine::UI {

ENGINE_DESCRIBE(CanvasScaler) {
    type.Field("referenceResolution", &CanvasScaler::referenceResolution)
        .Field("matchWidthOrHeight", &CanvasScaler::matchWidthOrHeight)
        .Requires<Canvas>();
}

float CanvasScaler::GetFactor(const Vector2& screen) const {
    if (referenceResolution.x <= 0 || referenceResolution.y <= 0) return 1;
    // Mixes the logarithms, so that half the width and twice the height cancel out.
    const float width = std::log2(screen.x / referenceResolution.x), height = std::log2(screen.y / referenceResolution.y);
    return std::exp2(Maths::Lerp(width, height, matchWidthOrHeight));
}

} // namespace Engine::UI
