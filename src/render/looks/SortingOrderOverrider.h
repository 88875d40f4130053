#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

// Gives one sorting order to all renderers that were on its object and below it when it was created.
class SortingOrderOverrider : public ScriptBehaviour {
    ENGINE_TYPE(SortingOrderOverrider, ScriptBehaviour)

public:
    int GetSortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order);
    void UpdateSortingOrder() const; // if others have changed it

private:
    int sortingOrder = 0;
    std::vector<WeakRef<Renderer>> renderers;

    void OnCreate() override;
};

} // namespace Kestrom
