#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "engine/scene/AfterCopy.h"

namespace Client {

using namespace Engine;

// What a renderer had before a window took it. Things move from one window to another, and must look in the scene as they did at first.
struct FormerLooks {
    int order = 0, layer = 0;
    bool isHidden = false;             // by the window
    bool hasMaterialsOfWindow = false; // whose keywords and queues are the window's

    // Gives the renderer to this window, whichever had it before.
    static FormerLooks& Take(Renderer& renderer, Component& window);
    static bool IsWith(const Renderer& renderer, const Component& window);
    // Switches the renderer off while it is outside of the window, and on again only if it was on.
    static void SetHidden(Renderer& renderer, bool isHidden, const Component& window);
    // Restores the renderer. Nothing happens if another window has taken it meanwhile.
    static void GiveBack(Renderer& renderer, const Component& window);
    // A copy begins as its source was before. The window in which scripts put it takes it before the frame is drawn.
    static void GiveToCopy(Renderer& copy, const Renderer& source, const Copies& copies);
};

// A renderer with its former order, by which it is sorted.
struct OrderedRenderer {
    WeakRef<Renderer> renderer;
    int order;

    // Those that had the same order share one again, the others follow in steps of one, up to `last`.
    static void Spread(std::span<const OrderedRenderer> sorted, int order, int last, int offset = 0);
    static void AddCopy(std::vector<OrderedRenderer>& sorted, Renderer& copy, const Renderer& source);
    static int CountSteps(std::span<const OrderedRenderer> sorted);
};

} // namespace Client
