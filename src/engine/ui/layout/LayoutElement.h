/*
 * Holds six sizes set by hand and reports them through ILayoutElement, where LayoutUtility reads
 * them next to what other components on the object say. A changed size, enabling and disabling all
 * mark the layout for rebuilding; nothing is resized here.
 */
#pragma once

#include "engine/ui/graphics/UIBehaviour.h"
#include "engine/ui/layout/ILayout.h"

namespace Engine::UI {

// Says how large its object would like to be, and overrides the graphic beside it. -1 leaves a size to the graphic.
class LayoutElement : public EventSystems::UIBehaviour, public ILayoutElement {
    ENGINE_TYPE(LayoutElement, EventSystems::UIBehaviour)

public:
    bool GetIgnoreLayout() const { return ignoreLayout; } // layout groups leave it alone
    void SetMinWidth(float value) { Set(minWidth, value); }
    void SetMinHeight(float value) { Set(minHeight, value); }
    void SetPreferredWidth(float value) { Set(preferredWidth, value); }
    void SetPreferredHeight(float value) { Set(preferredHeight, value); }
    void SetFlexibleWidth(float value) { Set(flexibleWidth, value); }
    void SetFlexibleHeight(float value) { Set(flexibleHeight, value); }

    float GetMinWidth() override { return minWidth; }
    float GetPreferredWidth() override { return preferredWidth; }
    float GetFlexibleWidth() override { return flexibleWidth; }
    float GetMinHeight() override { return minHeight; }
    float GetPreferredHeight() override { return preferredHeight; }
    float GetFlexibleHeight() override { return flexibleHeight; }
    // One above the default of 0, so LayoutUtility prefers a size from here and falls back to
    // lower priorities only where this one is negative.
    int GetLayoutPriority() override { return 1; }

private:
    bool ignoreLayout = false;
    float minWidth = -1, preferredWidth = -1, flexibleWidth = -1, minHeight = -1, preferredHeight = -1, flexibleHeight = -1;

    // Marks only on a real change: std::exchange hands back the old value for the comparison.
    template <class T> void Set(T& field, T value) {
        if (std::exchange(field, value) != value) MarkLayout();
    }
    void MarkLayout();
    void OnEnable() override { MarkLayout(); }
    void OnDisable() override { MarkLayout(); }
};

} // namespace Engine::UI
