#include "ui/windows/FormerLooks.h"

#include "core/NotesOn.h"
#include "engine/scene/FrameTasks.h"
#include "render/looks/MaterialMgr.h"
#include "ui/windows/RendererHost.h"

namespace Client {

namespace {

struct Taken {
    FormerLooks looks;
    WeakRef<Component> window;
};
NotesOn<Renderer, Taken> taken;
std::vector<WeakRef<Renderer>> newCopies;

void Unhide(Renderer& renderer, FormerLooks& looks) {
    if (std::exchange(looks.isHidden, false)) renderer.SetEnabled(true);
}

void Restore(Renderer& renderer, const FormerLooks& looks) {
    renderer.sortingOrder = looks.order;
    renderer.sceneObject->layer = looks.layer;
    if (looks.isHidden) renderer.SetEnabled(true);
}

void GiveCopiesToWindows() {
    std::unordered_map<RendererHost*, std::vector<Renderer*>> copies;
    for (const WeakRef<Renderer>& copy : std::exchange(newCopies, {}))
        if (auto* window = copy && !taken.Find(*copy) ? copy->GetComponentInParent<RendererHost>(true) : nullptr)
            copies[window].push_back(copy.Get());
    for (const auto& [window, all] : copies) window->TakeCopies(all);
}

} // namespace

void FormerLooks::GiveToCopy(Renderer& copy, const Renderer& source, const Copies& copies) {
    const Taken* known = taken.Find(source);
    if (!known && !std::ranges::count(newCopies, &source, &WeakRef<Renderer>::Get)) return;
    if (known) {
        MaterialMgr::KeepLooks(copy, source, copies); // its turn may come later
        Restore(copy, known->looks);
        if (const auto* window = Cast<RendererHost>(known->window.Get())) window->GiveOwnLooks(copy);
    }
    if (newCopies.empty()) BeforeDrawing().Delay(&GiveCopiesToWindows);
    newCopies.emplace_back(&copy);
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
    if (!IsWith(renderer, window)) return;
    const FormerLooks looks = taken.Find(renderer)->looks;
    taken.Remove(renderer);
    Restore(renderer, looks);
    if (looks.hasMaterialsOfWindow) MaterialMgr::Instance().ResumeMaterialsKeywordsAndRenderQueue(&renderer);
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
