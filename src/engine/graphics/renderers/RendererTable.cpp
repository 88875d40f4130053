/*
 * Keeps the world boxes of enabled renderers in parallel arrays and finds those that planes leave
 * out or that throw shadows. `Current` refreshes first: slots marked by their renderer, by a
 * resized mesh or by a newer pose get their box computed again. `FindOutside` tests the boxes as
 * they are, and `FindCasters` builds on it, keeping one list for each set of planes until a
 * refresh or a removal discards them.
 */
#include "engine/graphics/renderers/RendererTable.h"

#include "engine/graphics/geometry/Mesh.h"
#include "engine/scene/Poses.h"

#include <algorithm>

namespace Engine {

RendererTable RendererTable::table;

const RendererTable& RendererTable::Current() {
    table.Refresh();
    return table;
}

int32_t RendererTable::Add(Renderer& renderer) {
    if (unused.empty()) {
        // A new slot takes the same way through the free list as a returned one; a single element
        // is already a valid heap.
        unused.push_back(static_cast<int32_t>(owner.size()));
        const size_t count = owner.size() + 1;
        for (auto* list : {&center, &extents})
            for (auto& axis : *list) axis.resize(count);
        owner.resize(count);
        pose.resize(count);
        version.resize(count);
        mesh.resize(count);
        flags.resize(count);
        drawnFrame.resize(count);
    }
    // Moves the lowest free slot to the back: of 5, 2 and 9 it is 2.
    std::ranges::pop_heap(unused, std::greater());
    const int32_t slot = unused.back();
    const auto index = static_cast<size_t>(slot);
    unused.pop_back();
    owner[index] = &renderer;
    pose[index] = renderer.transform ? renderer.transform->Slot() : Poses::None;
    flags[index] = Changed | (renderer.isBuilt ? Moving : 0);
    drawnFrame[index] = Time::GetFrameCount(); // counts as drawn until the cameras had time to see it
    poseChanges = Poses::changes - 1;          // makes `Refresh` look at all poses
    return slot;
}

void RendererTable::Remove(int32_t slot) {
    const auto index = static_cast<size_t>(slot);
    // The caster lists hold plain pointers, which must not outlive this renderer's entry.
    casterCount = 0;
    owner[index] = nullptr;
    mesh[index] = 0;
    // Extents this far below zero make `reach` in `FindOutside` so negative that the free slot
    // falls behind the planes.
    Put(index, {{}, {-1e30f, -1e30f, -1e30f}});
    unused.push_back(slot);
    std::ranges::push_heap(unused, std::greater());
}

void RendererTable::Put(size_t slot, const Bounds& box) {
    // Relies on x, y and z lying one after the other in memory.
    for (size_t axis = 0; axis < 3; ++axis) {
        center[axis][slot] = (&box.center.x)[axis];
        extents[axis][slot] = (&box.extents.x)[axis];
    }
}

void RendererTable::Refresh() {
    casterCount = 0;
    for (int changed : Mesh::resized)
        for (size_t slot = 0; slot < mesh.size(); ++slot)
            if (mesh[slot] == changed) flags[slot] |= Changed;
    Mesh::resized.clear();
    // If no pose has changed since the last refresh, the loop skips the look at each version.
    const bool haveMoved = std::exchange(poseChanges, Poses::changes) != Poses::changes;
    for (size_t slot = 0; slot < owner.size(); ++slot) {
        if (!owner[slot]) continue;
        if (haveMoved && pose[slot] != Poses::None) {
            Poses::World(pose[slot]); // a pose that is not up to date would not note the next change
            const uint32_t now = Poses::StateOf(pose[slot]).version;
            if (std::exchange(version[slot], now) != now) flags[slot] |= Changed;
        }
        if (!flags[slot]) continue;
        // Clears only the mark that counts once. `Moving` stays, so renderers that build their
        // geometry get a new box at each refresh.
        flags[slot] &= static_cast<uint8_t>(~Changed);
        Put(slot, owner[slot]->GetBounds());
    }
}

bool RendererTable::IsDrawn(const Renderer& renderer) {
    // What was drawn in frame 100 counts as drawn up to and including frame 110.
    constexpr int patience = 10;
    return renderer.slot >= 0 && Time::GetFrameCount() - table.drawnFrame[static_cast<size_t>(renderer.slot)] <= patience;
}

std::span<Renderer* const> RendererTable::FindCasters(const FrustumPlanes& planes) {
    const auto end = table.casters.begin() + static_cast<ptrdiff_t>(table.casterCount);
    if (const auto known = std::find_if(table.casters.begin(), end, [&](const Casters& one) { return one.planes == planes; }); known != end)
        return known->renderers;
    // Entries past `casterCount` are reused with their memory, so the list grows only when all are
    // taken.
    if (table.casterCount == table.casters.size()) table.casters.emplace_back();
    auto& [ownPlanes, found] = table.casters[table.casterCount++];
    ownPlanes = planes;
    found.clear();
    const std::vector<uint8_t>& isOutside = table.FindOutside(planes);
    for (size_t slot = 0; slot < isOutside.size(); ++slot)
        if (!isOutside[slot] && table.owner[slot] && table.owner[slot]->CastsShadows()) {
            found.push_back(table.owner[slot]);
            NoteDrawn(*table.owner[slot]);
        }
    return found;
}

const std::vector<uint8_t>& RendererTable::FindOutside(const FrustumPlanes& planes) const {
    static std::vector<uint8_t> isOutside;
    isOutside.resize(GetCount());
    const float *x = center[0].data(), *y = center[1].data(), *z = center[2].data();
    const float *width = extents[0].data(), *height = extents[1].data(), *length = extents[2].data();
    for (size_t i = 0; i < isOutside.size(); ++i) {
        uint8_t outside = 0;
        for (const auto& [n, distance] : planes) {
            // How far the box extends along the normal. For normal (1, 0, 0), distance 0 and half
            // width 2, a center at x = -3 gives -3 + 2 = -1, which is outside; x = -1 gives 1,
            // which is not. A box beyond a corner of the view may lie behind no single plane and
            // then counts as inside.
            const float reach = std::abs(n.x) * width[i] + std::abs(n.y) * height[i] + std::abs(n.z) * length[i];
            outside |= n.x * x[i] + n.y * y[i] + n.z * z[i] + distance + reach < 0;
        }
        isOutside[i] = outside;
    }
    return isOutside;
}

} // namespace Engine
