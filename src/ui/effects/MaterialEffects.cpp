/*
 * The components here share one UIMaterialEffect on their object: each changes its own entries of
 * the material key and leaves the others alone. Looks that begin add that component if it is
 * missing, and those that end reset their entries only if it is there. The overlay and the inner
 * bevel also write to the vertices, where both use `uv1`, so the bevel has to see whether an
 * overlay was there first.
 */
#include "ui/effects/MaterialEffects.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(UIBlur) { type.Field("blur", &UIBlur::blur); }
ENGINE_DESCRIBE(UIGrayscale) { type.Field("grayscale", &UIGrayscale::grayscale); }
ENGINE_DESCRIBE(UIOverlayTexture) {
    type.Field("overlayTexture", &UIOverlayTexture::overlayTexture)
        .Field("colorMode", &UIOverlayTexture::colorMode)
        .Field("textureMode", &UIOverlayTexture::textureMode)
        .Field("speed", &UIOverlayTexture::speed);
}
ENGINE_DESCRIBE(UIInnerBevel) {
    type.Field("highlightColor", &UIInnerBevel::highlightColor)
        .Field("highlightColorMode", &UIInnerBevel::highlightColorMode)
        .Field("shadowColor", &UIInnerBevel::shadowColor)
        .Field("shadowColorMode", &UIInnerBevel::shadowColorMode)
        .Field("bevelDirectionAndDepth", &UIInnerBevel::bevelDirectionAndDepth);
}

// The key is read, changed and written back as a whole, so entries of other effects survive. A
// null effect is allowed, for looks that end after the component has gone or was never added.
template <class F> static void Change(UIMaterialEffect* effect, F change) {
    if (!effect) return;
    UIEffectMaterialKey key = effect->GetMaterialKey();
    change(key);
    effect->SetMaterialKey(key);
    effect->MarkDirty();
}
// Adds the component if needed. Only looks that begin use this; those that end just change an existing one.
static UIMaterialEffect* EffectOf(const Component& component) { return component.sceneObject->GetOrAddComponent<UIMaterialEffect>(); }

// Blurred and grey.

static void Blur(UIMaterialEffect* effect, float distance) {
    // Only the low eight bits count: 255 stays 255, but 256 becomes 0.
    Change(effect, [&](UIEffectMaterialKey& key) { key.BlurDistance = static_cast<float>(Maths::ToInt(distance) & 255); });
}
// The new value is stored either way, but the material is only touched if it differs.
void UIBlur::SetBlur(float value) {
    if (std::exchange(blur, value) != value) Blur(EffectOf(*this), value);
}
void UIBlur::OnCreate() { Blur(EffectOf(*this), blur); }
void UIBlur::OnDestroy() { Blur(GetComponent<UIMaterialEffect>(), 0); }

static void Grey(UIMaterialEffect* effect, int value) {
    Change(effect, [&](UIEffectMaterialKey& key) { key.GrayScale = static_cast<uint8_t>(value); });
}
void UIGrayscale::SetGrayScale(int value) {
    if (std::exchange(grayscale, value) != value) Grey(EffectOf(*this), value);
}
void UIGrayscale::OnCreate() { Grey(EffectOf(*this), grayscale); }
void UIGrayscale::OnDestroy() { Grey(GetComponent<UIMaterialEffect>(), 0); }

// A second picture.

void UIOverlayTexture::SetTextureMode(TextureModeEnum value) {
    // The mode only decides the coordinates in `uv1`, so the vertices are made anew and the key
    // stays as it is.
    if (std::exchange(textureMode, value) != value) MarkVertices();
}

void UIOverlayTexture::Refresh() {
    Change(EffectOf(*this), [this](UIEffectMaterialKey& key) {
        key.OverlayTexture = overlayTexture;
        key.OverlayColorMode = colorMode;
        key.OverlaySpeed = speed;
    });
}
void UIOverlayTexture::OnEnable() {
    StreamEffect::OnEnable();
    Refresh();
}
void UIOverlayTexture::OnDisable() {
    StreamEffect::OnDisable();
    // Mode and speed may stay in the key, since OnEnable writes all three again.
    Change(GetComponent<UIMaterialEffect>(), [](UIEffectMaterialKey& key) { key.OverlayTexture = nullptr; });
}

bool UIOverlayTexture::Modify(Stream& stream) {
    if (textureMode == TextureModeEnum::Local) {
        // A quad is two triangles of three vertices each. The third corner comes again as the
        // fourth vertex, and the first as the sixth, so those entries are equal.
        constexpr Vector4 corners[] = {{0, 1, 0, 0}, {1, 1, 0, 0}, {1, 0, 0, 0}, {1, 0, 0, 0}, {0, 0, 0, 0}, {0, 1, 0, 0}};
        for (size_t i = 0; i < stream.size(); ++i) stream[i].uv1 = corners[i % 6];
        return true;
    }
    const Rect box = textureMode == TextureModeEnum::GlobalTextArea ? BoxAround(stream) : OwnBox();
    for (UIVertex& vertex : stream)
        vertex.uv1 = {PartOf(vertex.position.x - box.x, box.width), 1 - PartOf(box.GetYMax() - vertex.position.y, box.height), 0, 0};
    return true;
}

// Carved edges.

void UIInnerBevel::Refresh(bool isOn) {
    // Switching off must not add a component just to reset it. The colours are written in both
    // cases, but the flag tells whether the bevel is on.
    Change(isOn ? EffectOf(*this) : GetComponent<UIMaterialEffect>(), [&](UIEffectMaterialKey& key) {
        key.EnableInnerBevel = isOn;
        key.HighlightColor = highlightColor;
        key.HighlightColorMode = highlightColorMode;
        key.ShadowColor = shadowColor;
        key.ShadowColorMode = shadowColorMode;
        // A depth of 1 becomes 0.002.
        key.HighlightOffset = bevelDirectionAndDepth / 500;
    });
}
void UIInnerBevel::OnEnable() {
    StreamEffect::OnEnable();
    Refresh(true);
}
void UIInnerBevel::OnDisable() {
    StreamEffect::OnDisable();
    Refresh(false);
}

// The shader reads the directions of the picture's axes from the tangents. `uv1` is only set where no overlay uses it.
bool UIInnerBevel::Modify(Stream& stream) {
    const auto way = [](const UIVertex& from, const UIVertex& to) { return (to.uv0 - from.uv0).Normalized(); };
    // Vertices left over after the last full quad stay as they are.
    for (size_t first = 0; first + 6 <= stream.size(); first += 6) {
        const std::span<UIVertex> quad(&stream[first], 6);
        // Two neighbouring sides of the quad, measured in the texture. A picture that lies turned
        // there gets turned axes; a side from (0.2, 0.8) to (0.4, 0.8) gives (1, 0).
        const Vector4 along = way(quad[0], quad[1]), across = way(quad[1], quad[2]);
        // All six are tested, because an overlay also leaves zeros at one corner of a quad it has
        // filled.
        const bool isBare = std::ranges::all_of(quad, [](const UIVertex& vertex) { return vertex.uv1.SqrMagnitude() < 1e-10f; });
        for (UIVertex& vertex : quad) {
            vertex.tangent = {along.x, along.y, across.x, across.y};
            if (isBare) vertex.uv1 = {1, 1, 0, 0};
        }
    }
    return true;
}

} // namespace Kestrom
