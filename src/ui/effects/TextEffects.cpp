/*
 * Moves, bends or layers the quads of a text. All effects but the cylinder receive the mesh
 * through `StreamEffect`, six vertices a quad; the cylinder changes the mesh vertices in place.
 * The spacing effects find a quad by the index of its UTF-16 unit in the text, so tags and line
 * feeds must be counted even where they are not moved. The depth effect puts its layers at the
 * front of the stream, to be drawn under the picture.
 */
#include "ui/effects/TextEffects.h"

#include "engine/object/text/Text16.h"
#include "engine/platform/Debug.h"
#include "engine/ui/text/Text.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(UIDepthEffect) {
    type.Field("effectColor", &UIDepthEffect::effectColor)
        .Field("directionAndDepth", &UIDepthEffect::directionAndDepth)
        .Field("depthPerspectiveStrength", &UIDepthEffect::depthPerspectiveStrength)
        .Field("onlyInitialCharactersGenerateDepth", &UIDepthEffect::onlyInitialCharactersGenerateDepth)
        .Field("useGraphicAlpha", &UIDepthEffect::useGraphicAlpha);
}

ENGINE_DESCRIBE(UICurvedText) {
    type.Field("curveMode", &UICurvedText::curveMode)
        .Field("curve", &UICurvedText::curve)
        .Field("strength", &UICurvedText::strength)
        .Field("frequency", &UICurvedText::frequency)
        .Field("phase", &UICurvedText::phase);
}

ENGINE_DESCRIBE(UICylinderText) { type.Field("radius", &UICylinderText::radius); }
ENGINE_DESCRIBE(UITextExpand) { type.Field("fitWidth", &UITextExpand::fitWidth).Field("skips", &UITextExpand::skips); }
ENGINE_DESCRIBE(UILetterSpacing) { type.Field("spacing", &UILetterSpacing::spacing); }

static constexpr size_t quad = 6; // vertices in a stream

// Depth.

bool UIDepthEffect::Modify(Stream& stream) {
    auto* text = onlyInitialCharactersGenerateDepth ? GetComponent<UI::Text>() : nullptr;
    const size_t letters = text ? static_cast<size_t>(text->Generator().characterCountVisible) * quad : stream.size();
    const size_t count = std::min(letters, stream.size());
    if (!count) return false;
    // Taken from the end, because `AddLayer` leaves the untouched picture there, behind the layers
    // of earlier effects.
    Stream layers(stream.end() - static_cast<ptrdiff_t>(count), stream.end());
    const Rect box = BoxAround(layers);
    // The depths are 0.25, 0.5, 0.75 and 1. Each round turns the last `count` vertices into a
    // layer and appends them again untouched: two letters grow from 12 vertices to 60, of which
    // the 48 of the layers are kept.
    for (size_t i = 0; i < 4; ++i) {
        const float depth = 0.25f * static_cast<float>(i + 1);
        const Vector2 way = directionAndDepth * depth, pull = depthPerspectiveStrength * depth;
        AddLayer(layers, i * count, effectColor, useGraphicAlpha, [&](Vector3& position) {
            position += {way.x, way.y, 0};
            // The middle of the box stays and the edges close in: with a pull of 10, a position on
            // the left edge moves 5 to the right, one on the right edge 5 to the left.
            if (pull.x != 0) position.x -= pull.x * (PartOf(position.x - box.x, box.width) - 0.5f);
            if (pull.y != 0) position.y += pull.y * (PartOf(box.GetYMax() - position.y, box.height) - 0.5f);
        });
    }
    layers.resize(4 * count); // the picture comes from the whole stream
    stream.insert(stream.begin(), layers.begin(), layers.end());
    return true;
}

// Curves.

bool UICurvedText::Modify(Stream& stream) {
    const Rect box = curveMode == CurveModeEnum::TextArea ? BoxAround(stream) : OwnBox();
    // The phase is added before the frequency multiplies: a quarter of the way across, with phase
    // 0.25 and frequency 2, the curve is read at 1. Each vertex is lifted by itself, so letters
    // slant along the curve.
    for (UIVertex& vertex : stream)
        vertex.position.y += curve.Evaluate(frequency * (PartOf(vertex.position.x - box.x, box.width) + phase)) * strength;
    return true;
}

void UICylinderText::ModifyMesh(UI::MeshBuilder& mesh) {
    if (!IsActive()) return;
    if (radius == 0) return mesh.Clear();
    const float middle = GetRectTransform()->GetRect().GetCenter().x;
    for (UIVertex& vertex : mesh.Vertices()) {
        // The distance from the middle is taken as a length along the arc. With radius 220, a
        // vertex 110 to the right turns by 0.5 radians and lands about 105.5 to the right, at a
        // depth of about -193.
        const float angle = (vertex.position.x - middle) / radius;
        vertex.position.x = middle + radius * std::sin(angle);
        vertex.position.z = -radius * std::cos(angle);
    }
}

// Spacing.

static void MoveQuad(std::vector<UIVertex>& stream, size_t number, float way) {
    for (size_t i = number * quad; i < (number + 1) * quad; ++i) stream[i].position.x += way;
}

static UI::Text* FindText(const Component& effect) {
    auto* text = effect.GetComponent<UI::Text>();
    if (!text) Debug::LogWarning("LetterSpacing: Missing Text component", &effect);
    return text;
}

bool UITextExpand::IsSkip(int letter, int length) const {
    // In a line of 5 letters the last gap lies behind letter 3, and 3 - 4 gives -1. The last
    // letter gives 0, which no negative entry matches.
    return std::ranges::any_of(skips, [&](int skip) { return skip == (skip < 0 ? letter - (length - 1) : letter); });
}

bool UITextExpand::Modify(Stream& stream) {
    UI::Text* text = FindText(*this);
    if (!text) return false;
    const std::u16string units = Text16::Units(text->GetText());
    const float extra = (fitWidth > 0 ? fitWidth : OwnBox().width) - text->GetPreferredWidth();
    const int gaps = static_cast<int>(units.size()) - 1 - static_cast<int>(skips.size());
    if (extra < 0 || gaps <= 0) return false;
    // One step serves the whole text. Five letters with 40 to spare and no skips get a step of 10;
    // at an alignment of 0.5 they move by -20, -10, 0, 10 and 20.
    const float step = extra / static_cast<float>(gaps), alignment = PartsOf(text->GetAlignment()).x;
    for (size_t start = 0; start < units.size();) {
        const size_t end = std::min(units.find(u'\n', start), units.size());
        const auto length = static_cast<int>(end - start);
        float gapsBefore = 0;
        for (int i = 0; i < length; ++i) {
            const size_t number = start + static_cast<size_t>(i);
            // Returning false here also drops the moves made so far, as the stream is not written
            // back.
            if ((number + 1) * quad > stream.size()) return false;
            MoveQuad(stream, number, step * gapsBefore - alignment * step * static_cast<float>(length - 1));
            if (!IsSkip(i, length)) ++gapsBefore;
        }
        // The line feed has a quad too, so the next line starts one further on.
        start = end + 1;
    }
    return true;
}

void UILetterSpacing::SetSpacing(float value) {
    if (std::exchange(spacing, value) != value) MarkVertices();
}

// How long the tag is that begins there; 0 if there is none.
static size_t TagLength(std::u16string_view units, size_t at) {
    static constexpr std::u16string_view whole[] = {u"<b>", u"</b>", u"<i>", u"</i>", u"</size>", u"</color>", u"</material>"};
    static constexpr std::u16string_view valued[] = {u"<size=", u"<color=", u"<material="};
    const std::u16string_view rest = units.substr(at);
    for (const std::u16string_view tag : whole)
        if (rest.starts_with(tag)) return tag.size();
    // A valued tag without its closing bracket counts as plain text. `<size=20>` gives 9.
    for (const std::u16string_view tag : valued)
        if (rest.starts_with(tag) && rest.find(u'>') != rest.npos) return rest.find(u'>') + 1;
    return 0;
}

bool UILetterSpacing::Modify(Stream& stream) {
    UI::Text* text = FindText(*this);
    if (!text) return false;
    const std::u16string units = Text16::Units(text->GetText());
    const TextGenerator& generator = text->Generator();
    const float step = static_cast<float>(text->GetFontSize()) * spacing, alignment = PartsOf(text->GetAlignment()).x;
    const bool hasTags = text->GetSupportRichText();
    const auto visible = std::min(units.size(), static_cast<size_t>(generator.characterCountVisible)); // the rest has no room
    for (size_t i = 0; i < generator.lines.size(); ++i) {
        const auto start = static_cast<size_t>(generator.lines[i].startCharIdx);
        const size_t end = i + 1 < generator.lines.size() ? static_cast<size_t>(generator.lines[i + 1].startCharIdx) : visible;
        const auto tagAt = [&](size_t at) { return hasTags ? std::min(TagLength(units, at), end - at) : 0; };
        float letters = 0;
        for (size_t at = start; at < end; at += std::max<size_t>(tagAt(at), 1)) letters += tagAt(at) == 0;
        const bool endsBlank = end > start && (units[end - 1] == u' ' || units[end - 1] == u'\n');
        // A blank or feed at the end of the line does not count for the alignment. Three letters
        // and a feed, with a step of 10 and an alignment of 0.5, start at -10, so the letters move
        // by -10, 0 and 10.
        const float shift = alignment * step * ((endsBlank ? 1.0f : 0.0f) - (letters - 1));
        float letter = 0;
        for (size_t at = start; at < end; ++at) {
            if (const size_t length = tagAt(at)) {
                at += length - 1;
                continue;
            }
            // Quads moved up to here are kept, unlike in `UITextExpand`.
            if ((at + 1) * quad > stream.size()) return true;
            MoveQuad(stream, at, shift + step * letter++);
        }
    }
    return true;
}

} // namespace Kestrom
