/*
 * Notes what each renderer had before a window took it, and restores that when the window lets go.
 * Take writes the note once and afterwards changes only the owner, while SetHidden and GiveBack
 * act just for the present owner. A copy of a taken renderer gets the former looks at once and
 * waits in newCopies until GiveCopiesToWindows, run before drawing, hands it to the RendererHost
 * above it. OrderedRenderer does the arithmetic for lists sorted by former order.
 */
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

struct NewCopy {
    WeakRef<Renderer> renderer;
    WeakRef<const Renderer> source;
    int layer, order; // at first
};
std::vector<NewCopy> newCopies;

void Unhide(Renderer& renderer, FormerLooks& looks) {
    if (std::exchange(looks.isHidden, false)) renderer.SetEnabled(true);
}

void Restore(Renderer& renderer, const FormerLooks& looks) {
    renderer.sortingOrder = looks.order;
    renderer.sceneObject->layer = looks.layer;
    if (looks.isHidden) renderer.SetEnabled(true);
}

// Beside its source a copy stands on the same layer and has its order and queues, but for what scripts have changed since it was made.
// Nothing else in the window changes.
void PutBeside(const NewCopy& one, RendererHost& window) {
    Renderer& copy = *one.renderer;
    const Renderer& source = *one.source;
    FormerLooks& looks = FormerLooks::Take(copy, window);
    // The caller has checked with IsWith that the source is noted, so Find gives no null here.
    looks.hasMaterialsOfWindow = taken.Find(source)->looks.hasMaterialsOfWindow;
    window.AddCopy(copy, source);
    copy.sceneObject->layer = source.GetLayer();
    // Copied with order 3 and still at 3, it takes the source's order; if a script has set 7
    // meanwhile, 7 stays.
    if (looks.order == one.order) copy.sortingOrder = source.sortingOrder;
    const auto shared = MaterialMgr::Instance().GetSharedMaterials(&copy);
    const std::vector<Ref<Material>>&own = copy.GetMaterials(), &others = source.GetSharedMaterials();
    for (size_t slot = 0; slot < std::min({own.size(), shared.size(), others.size()}); ++slot)
        if (own[slot] && shared[slot] && others[slot] && own[slot]->GetRenderQueue() == shared[slot]->GetRenderQueue())
            own[slot]->SetRenderQueue(others[slot]->GetRenderQueue());
}

void GiveCopiesToWindows() {
    // The list is emptied first, because GiveToCopy schedules this function only when it finds the
    // list empty.
    std::vector<NewCopy> copies = std::exchange(newCopies, {});
    std::erase_if(copies, [](const NewCopy& one) { return !one.renderer || taken.Find(*one.renderer); }); // that scripts have told of
    std::unordered_map<RendererHost*, std::vector<Renderer*>> windows;
    for (const NewCopy& one : copies) {
        auto* window = one.renderer->GetComponentInParent<RendererHost>(true);
        if (window && one.source && FormerLooks::IsWith(*one.source, *window))
            PutBeside(one, *window);
        else if (window)
            windows[window].push_back(one.renderer.Get());
    }
    for (const auto& [window, all] : windows) window->TakeCopies(all);
    // Made on layer 0 and moved to 5 by a script, a copy has 5 in its note and goes back to it
    // after the window has taken it.
    for (const NewCopy& one : copies) // those that scripts have put on another layer stay there
        if (const Taken* known = taken.Find(*one.renderer); known && known->looks.layer != one.layer)
            one.renderer->sceneObject->layer = known->looks.layer;
}

} // namespace

void FormerLooks::GiveToCopy(Renderer& copy, const Renderer& source, const Copies& copies) {
    const Taken* known = taken.Find(source);
    // The source may itself be a copy from this frame, which no window has taken yet; its copies
    // must wait in the list as well.
    if (!known && !std::ranges::count(newCopies, &source, [](const NewCopy& one) { return one.renderer.Get(); })) return;
    if (known) {
        MaterialMgr::KeepLooks(copy, source, copies); // its turn may come later
        Restore(copy, known->looks);
        if (const auto* window = Cast<RendererHost>(known->window.Get())) window->GiveOwnLooks(copy);
    }
    if (newCopies.empty()) BeforeDrawing().Delay(&GiveCopiesToWindows);
    newCopies.push_back({&copy, &source, copy.GetLayer(), copy.sortingOrder});
}

FormerLooks& FormerLooks::Take(Renderer& renderer, Component& window) {
    Taken* known = taken.Find(renderer);
    // A later window finds the note of the first one and keeps it, else the looks given by a
    // window would count as the original ones.
    if (!known) {
        FormerLooks looks{renderer.sortingOrder, renderer.sceneObject->layer};
        for (const Renderer* neighbour : renderer.GetComponents<Renderer>()) // whose window has moved the object already
            if (const Taken* other = taken.Find(*neighbour)) looks.layer = other->looks.layer;
        known = &taken.Get(renderer);
        known->looks = looks;
    }
    // What one window has hidden must not stay off in the next. The same window taking it again
    // changes nothing.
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
    // A renderer that is off already is not marked, so showing it later does not switch on what
    // the window never switched off.
    if (!renderer.GetEnabled()) return;
    looks.isHidden = true;
    renderer.SetEnabled(false);
}

void FormerLooks::GiveBack(Renderer& renderer, const Component& window) {
    if (!IsWith(renderer, window)) return;
    // A copy, since Remove destroys the note before Restore reads it.
    const FormerLooks looks = taken.Find(renderer)->looks;
    taken.Remove(renderer);
    Restore(renderer, looks);
    if (looks.hasMaterialsOfWindow) MaterialMgr::Instance().ResumeMaterialsKeywordsAndRenderQueue(&renderer);
}

// Former orders 2, 2, 5, 9 with `order` 10 and `last` 11 become 10, 10, 11, 11. The offset is
// added after the limit. A renderer that is gone still counts for the steps.
void OrderedRenderer::Spread(std::span<const OrderedRenderer> sorted, int order, int last, int offset) {
    int now = std::min(order, last);
    for (size_t i = 0; i < sorted.size(); ++i) {
        if (i > 0 && sorted[i].order != sorted[i - 1].order) now = std::min(now + 1, last);
        if (sorted[i].renderer) sorted[i].renderer->sortingOrder = now + offset;
    }
}

void OrderedRenderer::AddCopy(std::vector<OrderedRenderer>& sorted, Renderer& copy, const Renderer& source) {
    const auto found = std::ranges::find(sorted, &source, [](const auto& one) { return one.renderer.Get(); });
    // Inserted next to its source with the same former order, the copy leaves the list sorted.
    // Without the source in the list nothing is added.
    if (found != sorted.end()) sorted.insert(found, {&copy, found->order});
}

// Counts the changes between neighbours: 2, 2, 5, 9 gives 2. An empty list or a single entry gives
// 0.
int OrderedRenderer::CountSteps(std::span<const OrderedRenderer> sorted) {
    int steps = 0;
    for (size_t i = 1; i < sorted.size(); ++i) steps += sorted[i].order != sorted[i - 1].order;
    return steps;
}

} // namespace Client
