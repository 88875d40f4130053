/*
 * Lets an object set its own size from its content or from a fixed ratio. LayoutRebuilder runs
 * these controllers before the groups on the same object and lays out again when one below the
 * root has changed its size.
 */
#pragma once

#include "engine/ui/graphics/UIBehaviour.h"
#include "engine/ui/layout/ILayout.h"

namespace Engine::UI {

// Enough to pass an Axis by value, since a scoped enum without a stated type is based on int.
enum class Axis;

// The base of components that set the size of their own object.
class SizeFitter : public EventSystems::UIBehaviour, public ILayoutController {
    ENGINE_TYPE(SizeFitter, EventSystems::UIBehaviour)

public:
    bool SizesItself() const override { return true; }

protected:
    SizeFitter() = default;
    // Changes one side and keeps the other as it is.
    void SetLength(Axis axis, float length);
    void MarkLayout();
    void OnEnable() override { MarkLayout(); }
    void OnDisable() override { MarkLayout(); }
};

// Makes its object as large as the content would like to be.
class ContentSizeFitter : public SizeFitter {
    ENGINE_TYPE(ContentSizeFitter, SizeFitter)

public:
    enum class FitMode { Unconstrained = 0, MinSize = 1, PreferredSize = 2 };

    FitMode GetHorizontalFit() const { return horizontalFit; }
    void SetHorizontalFit(FitMode mode);
    void SetVerticalFit(FitMode mode);

    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;

private:
    // Chosen for each axis, so an object may keep its width and fit only its height.
    FitMode horizontalFit = FitMode::Unconstrained, verticalFit = FitMode::Unconstrained;

    void Fit(Axis axis, FitMode mode);
};

ENGINE_ENUM(ContentSizeFitter::FitMode, Unconstrained, MinSize, PreferredSize)

// Keeps the ratio of width to height.
class AspectRatioFitter : public SizeFitter {
    ENGINE_TYPE(AspectRatioFitter, SizeFitter)

public:
    enum class AspectMode { None = 0, WidthControlsHeight = 1, HeightControlsWidth = 2, FitInParent = 3, EnvelopeParent = 4 };

    float GetAspectRatio() const { return aspectRatio; }
    void SetAspectRatio(float ratio);

    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;

private:
    float aspectRatio = 1;
    AspectMode aspectMode = AspectMode::None;

    // Fits into the parent or envelops it, setting both sides during the horizontal pass.
    void FollowParent();
};

ENGINE_ENUM(AspectRatioFitter::AspectMode, None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent)

} // namespace Engine::UI
