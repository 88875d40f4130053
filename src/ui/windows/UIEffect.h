#pragma once

#include "engine/particles/ParticleSystem.h"
#include "ui/windows/RendererHost.h"

namespace Client {

class SoftMask;

// Shows sparks and glowing meshes in a window: they end where its masks do, and fade with it.
class UIEffect : public RendererHost {
    ENGINE_TYPE(UIEffect, RendererHost)

public:
    bool IsIgnoreTimeScale = false; // flies on while the game is paused
    int orderOffset = 0;            // on top of the orders that the window gives

    bool GetIsOffZTest() const { return isOffZTest; } // shines through what lies before it, from then on
    void SetIsOffZTest(bool is);

    // Called by the soft mask above. Without a texture nothing is cut any more.
    void SetSoftMaskData(Texture* texture, const Vector4& softMaskSt, const Vector4& rect);
    void SetSoftMaskRect(const Vector4& rect);

    int SetOverrideOrder(int order, int maxOrder) override;
    bool SharesOrder() const override { return true; }
    void AddCopy(Renderer& copy, const Renderer& source) override { OrderedRenderer::AddCopy(renderers, copy, source); }
    void TakeCopies(std::span<Renderer* const> copies) override;
    void Cull(const Rect& rect, bool isValid) override;

private:
    bool isOffZTest = false, isClipped = false, isSoftlyClipped = false, hasCopies = false;
    float shownAlpha = 1;
    std::vector<OrderedRenderer> renderers; // those that were there at first, by the orders that they had
    WeakRef<SoftMask> softMask;

    template <class F> void EachMaterial(F change);
    void Take();
    void GiveBack();
    void JoinSoftMask(SoftMask* mask);
    void UpdateAlpha();
    void OnClipChanged() override;

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnLateFrame() override { UpdateAlpha(); }
    void OnDisable() override;
    void OnDestroy() override;
    void OnParentChanged() override;
};

} // namespace Client
