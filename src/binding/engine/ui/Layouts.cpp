/*
 * Gives scripts access to the layout classes of the UI. Each Bind fills the table of one class
 * with script names and the C++ members behind them, and the EXPOSE line after it names the same
 * class. What the groups have in common is bound once on LayoutGroup, and what rows and columns
 * share is bound on RowOrColumn, so the horizontal and vertical groups add no names of their own.
 */
#include "binding/Table.h"
#include "engine/ui/layout/GridLayoutGroup.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutRebuilder.h"

namespace Client {

using UI::GridLayoutGroup;
using UI::LayoutElement;
using UI::LayoutGroup;
using UI::LayoutRebuilder;
using RowOrColumn = UI::HorizontalOrVerticalLayoutGroup;

// A script's changes to it take effect at the next layout.
static Script::PartOf<RectOffset> PaddingOf(LayoutGroup& group) { return {group, const_cast<RectOffset&>(group.GetPadding())}; }

static void Bind(ClassTable<LayoutGroup>& type) {
    // Reading padding hands out the group's own RectOffset together with the group, so a script
    // can change one side in place, without SetPadding. Assigning a whole RectOffset goes through
    // SetPadding. The four sizes have no setter here, so scripts can read them but not assign
    // them.
    type.Variable("padding", &PaddingOf, &LayoutGroup::SetPadding)
        .Variable("childAlignment", &LayoutGroup::GetChildAlignment, &LayoutGroup::SetChildAlignment)
        .ReadOnly("rectTransform", &LayoutGroup::GetRectTransform)
        .ReadOnly("minWidth", &LayoutGroup::GetMinWidth)
        .ReadOnly("preferredWidth", &LayoutGroup::GetPreferredWidth)
        .ReadOnly("minHeight", &LayoutGroup::GetMinHeight)
        .ReadOnly("preferredHeight", &LayoutGroup::GetPreferredHeight);
}
EXPOSE(ClassTable, LayoutGroup)

static void Bind(ClassTable<RowOrColumn>& type) {
    type.Variable("spacing", &RowOrColumn::GetSpacing, &RowOrColumn::SetSpacing)
        .Variable("childForceExpandWidth", &RowOrColumn::GetChildForceExpandWidth, &RowOrColumn::SetChildForceExpandWidth)
        .Variable("childForceExpandHeight", &RowOrColumn::GetChildForceExpandHeight, &RowOrColumn::SetChildForceExpandHeight)
        .Variable("childControlWidth", &RowOrColumn::GetChildControlWidth, &RowOrColumn::SetChildControlWidth)
        .Variable("childControlHeight", &RowOrColumn::GetChildControlHeight, &RowOrColumn::SetChildControlHeight);
}
EXPOSE(ClassTable, RowOrColumn)

static void Bind(ClassTable<UI::HorizontalLayoutGroup>&) {}
EXPOSE(ClassTable, UI::HorizontalLayoutGroup)

static void Bind(ClassTable<UI::VerticalLayoutGroup>&) {}
EXPOSE(ClassTable, UI::VerticalLayoutGroup)

static void Bind(ClassTable<GridLayoutGroup>& type) {
    // The grid binds its own spacing accessors. It doesn't share those of RowOrColumn, so a change
    // to one leaves the other as it is.
    type.Variable("cellSize", &GridLayoutGroup::GetCellSize, &GridLayoutGroup::SetCellSize)
        .Variable("spacing", &GridLayoutGroup::GetSpacing, &GridLayoutGroup::SetSpacing);
}
EXPOSE(ClassTable, GridLayoutGroup)

static void Bind(ClassTable<LayoutElement>& type) {
    // The same four size names as on LayoutGroup, but here they have setters, so this is where a
    // script can dictate a size.
    type.Variable("minWidth", &LayoutElement::GetMinWidth, &LayoutElement::SetMinWidth)
        .Variable("minHeight", &LayoutElement::GetMinHeight, &LayoutElement::SetMinHeight)
        .Variable("preferredWidth", &LayoutElement::GetPreferredWidth, &LayoutElement::SetPreferredWidth)
        .Variable("preferredHeight", &LayoutElement::GetPreferredHeight, &LayoutElement::SetPreferredHeight)
        .ReadOnly("rectTransform", &LayoutElement::GetRectTransform);
}
EXPOSE(ClassTable, LayoutElement)

static void Bind(ClassTable<LayoutRebuilder>& type) {
    // Rebuild is wrapped so that scripts pass nothing but the rebuilder itself. The other
    // functions are bound directly and keep the parameters of their C++ declarations.
    type.Function("ForceRebuildLayoutImmediate", &LayoutRebuilder::ForceRebuildLayoutImmediate)
        .Function("Rebuild", [](LayoutRebuilder& rebuilder) { rebuilder.Rebuild(); })
        .Function("GetHashCode", &LayoutRebuilder::GetHashCode)
        .Function("Equals", &LayoutRebuilder::Equals)
        .Function("ToString", &LayoutRebuilder::ToString)
        .Constructor<>()
        .Constructor<RectTransform*>()
        .ReadOnly("transform", &LayoutRebuilder::transform);
}
EXPOSE(ClassTable, LayoutRebuilder)

} // namespace Client
