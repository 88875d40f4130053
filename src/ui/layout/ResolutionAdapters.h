#pragma once

#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/Image.h"

namespace Client {

// Lets the canvas beside it scale by the side on which the screen has less room, so that all of the reference screen fits.
class ResolutionAdapter : public ScriptBehaviour, public UI::ScalerFitter {
    ENGINE_TYPE(ResolutionAdapter, ScriptBehaviour)

private:
    void Fit(UI::CanvasScaler& scaler) override;
};

// Scales something in the middle of its own rectangle, which fills the parent's, so that it covers all of it.
class ResolutionFit : public ScriptBehaviour {
    ENGINE_TYPE(ResolutionFit, ScriptBehaviour)

public:
    bool isMatch = false;         // else the larger of the two scales counts
    float matchWidthOrHeight = 0; // 0: that of the widths, 1: of the heights

protected:
    virtual RectTransform* GetTarget() const = 0;
    virtual bool OnlyEnlarges() const = 0;
    virtual void SizeTarget(RectTransform&) const {}

private:
    Rect lastTarget, lastOwn; // at the last look

    void Fit(RectTransform& target);

    void OnCreate() override;
    void OnLateFrame() override;
};

class ResolutionImageAdapter : public ResolutionFit {
    ENGINE_TYPE(ResolutionImageAdapter, ResolutionFit)

public:
    Ref<UI::RawImage> rawimage;
    Vector2 customSize;          // else that of the picture
    bool is_limit_scale = false; // whether it shrinks, too

private:
    RectTransform* GetTarget() const override;
    bool OnlyEnlarges() const override { return !is_limit_scale; }
    void SizeTarget(RectTransform& target) const override;
};

class ResolutionRectAdapter : public ResolutionFit {
    ENGINE_TYPE(ResolutionRectAdapter, ResolutionFit)

public:
    Ref<RectTransform> targetRectTrans;
    bool isLimitScale = false; // never shrinks

private:
    RectTransform* GetTarget() const override { return targetRectTrans.Get(); }
    bool OnlyEnlarges() const override { return isLimitScale; }
};

} // namespace Client
