#pragma once

#include "ui/effects/StreamEffect.h"

namespace EmojiTextSpace {

using namespace Engine;

// A shadow under the letters of a text, but not under its emoji.
class EmojiTextShadow : public Kestrom::StreamEffect {
    ENGINE_TYPE(EmojiTextShadow, Kestrom::StreamEffect)

public:
    const Color& GetEffectColor() const { return m_EffectColor; }
    void SetEffectColor(const Color& value);
    const Vector2& GetEffectDistance() const { return m_EffectDistance; }
    void SetEffectDistance(const Vector2& value);
    bool GetUseGraphicAlpha() const { return m_UseGraphicAlpha; } // as well as the colour's own
    void SetUseGraphicAlpha(bool does);

private:
    Color m_EffectColor = {0, 0, 0, 0.5f};
    Vector2 m_EffectDistance = {1, -1};
    bool m_UseGraphicAlpha = true;

    bool Modify(Stream& stream) override;
};

} // namespace EmojiTextSpace
