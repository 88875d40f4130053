/*
 * Gives letters a shadow by shifting and recolouring their vertices where they stand in the stream
 * and adding unchanged copies at its end, so that the letters are drawn over the shadows. The
 * setters ask for a new mesh, as Modify works on finished vertices.
 */
#include "ui/chat/EmojiTextShadow.h"

#include "engine/ui/UiNumbers.h"

#include <algorithm>

namespace EmojiTextSpace {

ENGINE_DESCRIBE(EmojiTextShadow) {
    type.Field("m_EffectColor", &EmojiTextShadow::m_EffectColor)
        .Field("m_EffectDistance", &EmojiTextShadow::m_EffectDistance)
        .Field("m_UseGraphicAlpha", &EmojiTextShadow::m_UseGraphicAlpha);
}

void EmojiTextShadow::SetEffectColor(const Color& value) {
    m_EffectColor = value;
    MarkVertices();
}

void EmojiTextShadow::SetEffectDistance(const Vector2& value) {
    constexpr float most = UiNumbers::furthestEffect;
    m_EffectDistance = {std::clamp(value.x, -most, most), std::clamp(value.y, -most, most)};
    MarkVertices();
}

void EmojiTextShadow::SetUseGraphicAlpha(bool does) {
    m_UseGraphicAlpha = does;
    MarkVertices();
}

bool EmojiTextShadow::Modify(Stream& stream) {
    // Flashing letters have -1 in both coordinates. Emoji match neither value, thanks to their
    // atlas margin, and get no shadow.
    const auto isLetter = [](const UIVertex& vertex) { return vertex.uv1.x == vertex.uv1.y && (vertex.uv1.x == 0 || vertex.uv1.x == -1); };
    // The count is taken beforehand, or the added copies would get shadows in turn.
    for (size_t i = 0, count = stream.size(); i < count; ++i) {
        if (!isLetter(stream[i])) continue;
        stream.push_back(UIVertex(stream[i]));
        stream[i].position += {m_EffectDistance.x, m_EffectDistance.y, 0};
        stream[i].color = WithAlpha(m_EffectColor, stream[i].color, m_UseGraphicAlpha);
    }
    return true;
}

} // namespace EmojiTextSpace
