#pragma once

#include "engine/ui/canvas/RectTransform.h"

namespace Engine::UI {

// Sets sizes and places in trees of rectangles. A mark waits for the frame's layout; `ForceRebuildLayoutImmediate` does not. An object of
// this class does so for one tree, as often as it is asked.
class LayoutRebuilder : public Sys::Object {
    ENGINE_TYPE(LayoutRebuilder, Sys::Object)

public:
    const Ref<RectTransform> transform;

    explicit LayoutRebuilder(RectTransform* root = nullptr) : transform(root) {}
    void Rebuild() const {
        if (transform) ForceRebuildLayoutImmediate(*transform);
    }

    // Marks the topmost layout group above the rectangle, or the rectangle itself if it has a controller.
    static void Mark(RectTransform& rectangle);
    static void ForceRebuildLayoutImmediate(RectTransform& root);

    static void UpdateMarked(); // all, and what their new sizes mark
    // For code that cannot wait for the frame's layout, as its window may be new: whether that rectangle may still get another size, and a
    // way to give it that size now.
    static bool IsDue(const RectTransform& rectangle);
    static void Settle(const RectTransform& rectangle);
};

} // namespace Engine::UI
