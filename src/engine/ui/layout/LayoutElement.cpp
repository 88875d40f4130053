/*
 * Names the fields for the engine's type description, demands a RectTransform beside the
 * component, and hands changes to LayoutRebuilder, which lays out the tree at a later update and
 * not here.
 */
#include "engine/ui/layout/LayoutElement.h"

#include "engine/ui/layout/LayoutRebuilder.h"

namespace Engine::UI {

ENGINE_DESCRIBE(LayoutElement) {
    type.Field("ignoreLayout", &LayoutElement::ignoreLayout)
        .Field("minWidth", &LayoutElement::minWidth)
        .Field("minHeight", &LayoutElement::minHeight)
        .Field("preferredWidth", &LayoutElement::preferredWidth)
        .Field("preferredHeight", &LayoutElement::preferredHeight)
        .Field("flexibleWidth", &LayoutElement::flexibleWidth)
        .Field("flexibleHeight", &LayoutElement::flexibleHeight)
        .Requires<RectTransform>();
}

void LayoutElement::MarkLayout() {
    if (RectTransform* rectangle = GetRectTransform()) LayoutRebuilder::Mark(*rectangle);
}

} // namespace Engine::UI
