/*
 * Exposes the layout side of the user interface to scripts: rect transforms, the utility for
 * converting between screen and rectangle, canvases and canvas groups. Each Bind pairs script
 * names with engine functions, and properties with side effects go through their setters. Two
 * delegate types are declared here as well, because scripts refer to them by name.
 */
#include "binding/Table.h"
#include "core/scene/SceneExtensions.h"
#include "engine/object/Actions.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/RectTransformUtility.h"

namespace Client {

// The first type after the name is the result and the rest are the arguments, so this callback
// returns nothing and gets the transform.
ENGINE_DELEGATE_FAMILY(ReapplyDrivenProperties, void, RectTransform*);
EXPOSE_DELEGATE("Engine.RectTransform.ReapplyDrivenProperties", ReapplyDrivenProperties)

static void Bind(ClassTable<RectTransform>& type) {
    // The functions from GetRectMin to Reset live in RectTransformExtensions, but scripts call
    // them on the transform as if they were its own members.
    type.Sealed()
        .Function("SetInsetAndSizeFromParentEdge", &RectTransform::SetInsetAndSizeFromParentEdge)
        .Function("GetRectMin", &RectTransformExtensions::GetRectMin)
        .Function("GetRectSize", &RectTransformExtensions::GetRectSize)
        .Function("GetWidth", &RectTransformExtensions::GetWidth)
        .Function("GetHeight", &RectTransformExtensions::GetHeight)
        .Function("Reset", &RectTransformExtensions::Reset)
        .NoConstructor()
        .ReadOnly("rect", &RectTransform::GetRect)
        .Plain()
        .Variable("anchorMin", &RectTransform::GetAnchorMin, &RectTransform::SetAnchorMin)
        .Variable("anchorMax", &RectTransform::GetAnchorMax, &RectTransform::SetAnchorMax)
        .Variable("anchoredPosition", &RectTransform::GetAnchoredPosition, &RectTransform::SetAnchoredPosition)
        .Variable("sizeDelta", &RectTransform::GetSizeDelta, &RectTransform::SetSizeDelta)
        .Variable("pivot", &RectTransform::GetPivot, &RectTransform::SetPivot)
        .Variable("anchoredPosition3D", &RectTransform::GetAnchoredPosition3D, &RectTransform::SetAnchoredPosition3D)
        .Variable("offsetMin", &RectTransform::GetOffsetMin, &RectTransform::SetOffsetMin)
        .Variable("offsetMax", &RectTransform::GetOffsetMax, &RectTransform::SetOffsetMax);
}
EXPOSE(ClassTable, RectTransform)

EXPOSE_ENUM("Engine.RectTransform.Edge", RectTransform::Edge)

static void Bind(ClassTable<RectTransformUtility>& type) {
    using Utility = RectTransformUtility;
    // A function pointer loses its default arguments, so the short form with two arguments needs a
    // lambda that lets C++ fill in the rest. The full form follows under the same name.
    // CalculateRelativeRectTransformBounds is overloaded, so each entry spells out its signature
    // to pick one.
    type.Function(
            "RectangleContainsScreenPoint",
            [](const RectTransform& rectangle, const Vector2& screen) { return Utility::RectangleContainsScreenPoint(rectangle, screen); })
        .Function("RectangleContainsScreenPoint", &Utility::RectangleContainsScreenPoint)
        .Function("ScreenPointToLocalPointInRectangle", &Utility::ScreenPointToLocalPointInRectangle)
        .Function("ScreenPointToRay", &Utility::ScreenPointToRay)
        .Function("WorldToScreenPoint", &Utility::WorldToScreenPoint)
        .Function<Bounds(const Transform&, const Transform&)>("CalculateRelativeRectTransformBounds",
                                                              &Utility::CalculateRelativeRectTransformBounds)
        .Function<Bounds(const Transform&)>("CalculateRelativeRectTransformBounds", &Utility::CalculateRelativeRectTransformBounds);
}
EXPOSE(ClassTable, RectTransformUtility, "Engine.RectTransformUtility")

ENGINE_DELEGATE_FAMILY(WillRenderCanvases, void);
EXPOSE_DELEGATE("Engine.Canvas.WillRenderCanvases", WillRenderCanvases)

static void Bind(ClassTable<Canvas>& type) {
    // Fields takes several member names in one string, separated by spaces.
    type.NoConstructor()
        .Fields("sortingOrder worldCamera")
        .Variable("overrideSorting", &Canvas::GetOverrideSorting, &Canvas::SetOverrideSorting);
}
EXPOSE(ClassTable, Canvas)

static void Bind(ClassTable<CanvasGroup>& type) {
    // Here alpha is bound as a plain field, while the other two go through setters that run on
    // each write from a script.
    type.NoConstructor()
        .Fields("alpha")
        .Variable("interactable", &CanvasGroup::GetInteractable, &CanvasGroup::SetInteractable)
        .Variable("blocksRaycasts", &CanvasGroup::GetBlocksRaycasts, &CanvasGroup::SetBlocksRaycasts);
}
EXPOSE(ClassTable, CanvasGroup)

} // namespace Client
