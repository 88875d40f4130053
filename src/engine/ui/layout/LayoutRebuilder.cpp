/*
 * Collects the roots of layouts that have to be done again and works them off, parents before
 * children. Mark climbs from a changed rectangle to its root; Update takes the wanted roots out of
 * the shared list, rebuilds each and follows the resized rectangles, which may mark further roots
 * for the next round. A rebuild does widths before heights, so a height may depend on the new
 * width. For each direction inputs are gathered from the leaves up and sizes are set from the top
 * down.
 */
#include "engine/ui/layout/LayoutRebuilder.h"

#include "engine/ui/UiNumbers.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/LayoutGroup.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(LayoutRebuilder) {}

static std::vector<WeakRef<RectTransform>> marked; // roots

template <class T> static bool Has(const RectTransform& rectangle) {
    return std::ranges::any_of(rectangle.sceneObject->Components(), [](const Ref<Component>& component) { //
        return Cast<T>(component.Get()) && component->IsSwitchedOn();
    });
}

// Returns where a layout that includes the rectangle must begin; null if there is nothing to lay it out.
static RectTransform* RootOf(RectTransform& rectangle) {
    RectTransform* root = &rectangle;
    // Stops at the first parent without an enabled group: for a leaf in group B in group A the
    // root is A, but a plain rectangle between A and B makes it B.
    for (RectTransform* above = root->GetParentRect(); above && Has<LayoutGroup>(*above); above = above->GetParentRect()) root = above;
    return root != &rectangle || Has<ILayoutController>(rectangle) ? root : nullptr;
}

static void MarkRoot(RectTransform* root) {
    // Each root is listed once, so several changes below it cost one rebuild.
    if (root && std::ranges::none_of(marked, [&](const auto& one) { return one.Address() == root; })) marked.push_back(root);
}

void LayoutRebuilder::Mark(RectTransform& rectangle) { MarkRoot(RootOf(rectangle)); }

// Marks what depends on changed sizes: meshes and, outside of the root that has just been laid out, layouts.
static void FollowSizes(const RectTransform* done) {
    for (const WeakRef<RectTransform>& resized : RectTransform::TakeResized()) {
        if (!resized || !resized->sceneObject->IsActiveInHierarchy()) continue;
        if (Graphic* graphic = resized->GetComponent<Graphic>()) graphic->MarkVertices();
        // The root just laid out is left out, as its own results would otherwise mark it again for
        // the next round.
        if (RectTransform* root = RootOf(*resized); root != done) MarkRoot(root);
    }
}

static int DepthOf(const WeakRef<RectTransform>& rectangle) {
    int depth = 0;
    for (const Transform* ancestor = rectangle.Get(); ancestor; ancestor = ancestor->GetParent()) ++depth;
    return depth;
}

// Lays out the marked roots for which that holds, and those that their new sizes mark.
static void Update(auto isWanted) {
    FollowSizes(nullptr);
    // Bounded, because layouts could keep resizing each other; marks left after the last round
    // stay for a later call.
    for (int round = 0; round < UiNumbers::mostLayoutRounds; ++round) {
        // The partition moves the unwanted roots to the front and returns the rest. That also
        // takes out roots that no longer exist, which are skipped below.
        const auto wanted = std::ranges::stable_partition(marked, [&](const auto& root) { return root && !isWanted(*root); });
        std::vector<WeakRef<RectTransform>> roots(wanted.begin(), wanted.end());
        if (roots.empty()) return;
        marked.erase(wanted.begin(), wanted.end());
        // A parent's layout may resize a root below it, so the shallower one goes first.
        std::ranges::stable_sort(roots, {}, &DepthOf);
        for (const WeakRef<RectTransform>& root : roots) {
            if (!root || !root->sceneObject->IsActiveInHierarchy()) continue;
            LayoutRebuilder::ForceRebuildLayoutImmediate(*root);
            FollowSizes(root.Get());
        }
    }
}

void LayoutRebuilder::UpdateMarked() {
    Update([](const RectTransform&) { return true; });
}

// What is hidden is laid out when it is shown.
bool LayoutRebuilder::IsDue(const RectTransform& rectangle) {
    // Turns pending size changes into marks first, since the answer for a visible rectangle comes
    // from the marks.
    FollowSizes(nullptr);
    const auto holdsIt = [&](const WeakRef<RectTransform>& root) { return root && rectangle.IsChildOf(*root); };
    return !rectangle.sceneObject->IsActiveInHierarchy() || std::ranges::any_of(marked, holdsIt);
}

void LayoutRebuilder::Settle(const RectTransform& rectangle) {
    const Canvas* canvas = Canvas::Of(rectangle);
    // Comes before Update, which begins by following any sizes this changes.
    if (Canvas* root = canvas ? canvas->GetRootCanvas() : nullptr; root && root->IsActiveAndEnabled()) root->FollowScreen();
    Update([&](const RectTransform& root) { return rectangle.IsChildOf(root); });
}

namespace {

// One direction of a layout.
struct Pass {
    void (ILayoutElement::*calculate)();
    void (ILayoutController::*set)();
    const RectTransform& root;
    bool hasChildSizedItself = false;

    void Run(RectTransform& top) {
        Calculate(top);
        Set(top);
    }

private:
    template <class F> static void ForChildren(const RectTransform& rectangle, F function) {
        const auto children = rectangle.Children();
        for (size_t i = 0; i < children.size(); ++i)
            if (auto* child = Cast<RectTransform>(children[i]->transform); child && child->sceneObject->IsActiveInHierarchy())
                function(*child);
    }

    void Calculate(RectTransform& rectangle) {
        if (!Has<ILayoutElement>(rectangle) && !Has<ILayoutController>(rectangle)) return; // `Set` reaches what is below either of them
        ForChildren(rectangle, [this](RectTransform& child) { Calculate(child); });
        for (const Ref<Component>& component : rectangle.sceneObject->Components())
            if (auto* element = Cast<ILayoutElement>(component.Get()); element && component->IsSwitchedOn()) (element->*calculate)();
    }

    void Set(RectTransform& rectangle) {
        if (!Has<ILayoutController>(rectangle)) return;
        // Controllers that size this object run first, so that a group beside them arranges its
        // children in the new size.
        for (const bool sizesItself : {true, false})
            for (const Ref<Component>& component : rectangle.sceneObject->Components()) {
                auto* controller = Cast<ILayoutController>(component.Get());
                if (!controller || !component->IsSwitchedOn() || controller->SizesItself() != sizesItself) continue;
                const Rect before = rectangle.GetRect();
                (controller->*set)();
                // A group above may have placed this child by its old size, so another pass is
                // needed. The root is left out, as nothing above it belongs to this run.
                if (sizesItself && &rectangle != &root && rectangle.GetRect() != before) hasChildSizedItself = true;
            }
        ForChildren(rectangle, [this](RectTransform& child) { Set(child); });
    }
};

} // namespace

void LayoutRebuilder::ForceRebuildLayoutImmediate(RectTransform& root) {
    // Repeats until no child below the root has changed its own size, up to a fixed number of
    // passes.
    for (int i = 0; i < UiNumbers::mostLayoutPasses; ++i) {
        Pass horizontal{&ILayoutElement::CalculateLayoutInputHorizontal, &ILayoutController::SetLayoutHorizontal, root};
        Pass vertical{&ILayoutElement::CalculateLayoutInputVertical, &ILayoutController::SetLayoutVertical, root};
        horizontal.Run(root);
        vertical.Run(root);
        if (!horizontal.hasChildSizedItself && !vertical.hasChildSizedItself) return;
    }
}

} // namespace Engine::UI
