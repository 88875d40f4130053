#include "ui/windows/FormerLooks.h"

#include "core/NotesOn.h"
#include "render/looks/MaterialMgr.h"
#include "ui/windows/RendererHost.h"

namespace Client {

namespace {

struct Taken {
    FormerLooks looks;
    WeakRef<Component> window;

    static void Describe(TypeBuilder<Taken>& type) { type.Field("looks", &Taken::looks).Field("window", &Taken::window); }
    void AfterCopy(Renderer& copy, const Copies& copies) const;
};
NotesOn<Renderer, Taken> taken;

void Unhide(Renderer& renderer, FormerLooks& looks) {
    if (std::exchange(looks.isHidden, false)) renderer.SetEnabled(true);
}

void Restore(Renderer& renderer) {
    FormerLooks looks = taken.Find(renderer)->looks;
    taken.Remove(renderer);
    renderer.sortingOrder = looks.order;
    renderer.sceneObject->layer = looks.layer;
    Unhide(renderer, looks);
    if (looks.hasMaterialsOfWindow) MaterialMgr::Instance().ResumeMaterialsKeywordsAndRenderQueue(&renderer);
}

void Taken::AfterCopy(Renderer& copy, const Copies& copies) const {
    Taken& own = taken.Get(copy);
    Unhide(copy, own.looks);              // it may lie where one sees it
    if (!own.window) own.window = window; // for copies of the copy
    GiveBackOutside<Renderer>(copy, window.Get(), copies, [](Renderer& renderer) {
        const bool isInWindow = renderer.GetComponentInParent<RendererHost>(true); // that scripts have not told of it
        if (taken.Find(renderer) && !isInWindow) Restore(renderer);
    });
}

} // namespace

void FormerLooks::Describe(TypeBuilder<FormerLooks>& type) {
    type.Field("order", &FormerLooks::order)
        .Field("layer", &FormerLooks::layer)
        .Field("isHidden", &FormerLooks::isHidden)
        .Field("hasMaterialsOfWindow", &FormerLooks::hasMaterialsOfWindow);
}

FormerLooks& FormerLooks::Take(Renderer& renderer, Component& window) {
    Taken* known = taken.Find(renderer);
    if (!known) {
        FormerLooks looks{renderer.sortingOrder, renderer.sceneObject->layer};
        for (const Renderer* neighbour : renderer.GetComponents<Renderer>()) // whose window has moved the object already
            if (const Taken* other = taken.Find(*neighbour)) looks.layer = other->looks.layer;
        known = &taken.Get(renderer);
        known->looks = looks;
    }
    if (known->window != &window) Unhide(renderer, known->looks);
    known->window = &window;
    return known->looks;
}

bool FormerLooks::IsWith(const Renderer& renderer, const Component& window) {
    const Taken* known = taken.Find(renderer);
    return known && known->window == &window;
}

void FormerLooks::SetHidden(Renderer& renderer, bool isHidden, const Component& window) {
    if (!IsWith(renderer, window)) return;
    FormerLooks& looks = taken.Find(renderer)->looks;
    if (!isHidden) return Unhide(renderer, looks);
    if (!renderer.GetEnabled()) return;
    looks.isHidden = true;
    renderer.SetEnabled(false);
}

void FormerLooks::GiveBack(Renderer& renderer, const Component& window) {
    if (IsWith(renderer, window)) Restore(renderer);
}

void OrderedRenderer::Spread(std::span<const OrderedRenderer> sorted, int order, int last, int offset) {
    int now = std::min(order, last);
    for (size_t i = 0; i < sorted.size(); ++i) {
        if (i > 0 && sorted[i].order != sorted[i - 1].order) now = std::min(now + 1, last);
        if (sorted[i].renderer) sorted[i].renderer->sortingOrder = now + offset;
    }
}

int OrderedRenderer::CountSteps(std::span<const OrderedRenderer> sorted) {
    int steps = 0;
    for (size_t i = 1; i < sorted.size(); ++i) steps += sorted[i].order != sorted[i - 1].order;
    return steps;
}

} // namespace Client
