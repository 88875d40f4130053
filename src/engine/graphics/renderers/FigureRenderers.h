#pragma once

#include "engine/graphics/renderers/Renderer.h"

#include <algorithm>
#include <functional>

namespace Engine {

// The renderers of a figure: those of its object and of all objects below it.
class FigureRenderers {
public:
    // Returns whether the condition holds for at least one of them, and true for a figure without renderers.
    template <class Condition> bool HaveOne(const Component& figure, const Condition& holds) {
        Find(figure);
        return renderers.empty() ||
               std::ranges::any_of(renderers, [&](const WeakRef<Renderer>& renderer) { return renderer && std::invoke(holds, *renderer); });
    }

private:
    std::vector<WeakRef<Renderer>> renderers;

    void Find(const Component& figure);
};

} // namespace Engine
