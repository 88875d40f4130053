#pragma once

#include "engine/graphics/renderers/Renderer.h"

namespace Client {

using namespace Engine;

// What a renderer had before a window took it. Things move from one window to another, and are to look in the scene as they did at first.
struct FormerLooks {
    int order = 0, layer = 0;
    bool isHidden = false; // by the window

    // It belongs to this window from now on, whoever had it before.
    static FormerLooks Take(Renderer& renderer, const Component& window);
    static bool IsWith(const Renderer& renderer, const Component& window);
    // Off while it is outside of the window, and on again only if it was.
    static void SetHidden(Renderer& renderer, bool isHidden, const Component& window);
    // Nothing happens if another one has taken it meanwhile.
    static void GiveBack(Renderer& renderer, const Component& window);
};

// Something to draw with the order that it had, by which it is sorted.
struct OrderedRenderer {
    WeakRef<Renderer> renderer;
    int order;

    // Those that had the same order share one again, the others follow in steps of one, up to the last. Gives the number of steps.
    static int Spread(std::span<const OrderedRenderer> sorted, int order, int last, int offset = 0);
};

} // namespace Client
