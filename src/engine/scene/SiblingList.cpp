/*
 * Keeps objects in order and lets a removal leave an empty slot instead of shifting the rest.
 * Slots before `first` are free room at the front, `gaps` counts the empty ones after it, and up
 * to `firstGap` slots and indices still match. Reads that reach beyond that gap close all gaps
 * first. Whenever an object changes its slot, its `siblingSlot` must change too.
 */
#include "engine/scene/SiblingList.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

void ValueDetails<SiblingList>::Add(ValueType& value) {
    ValueDetails<std::vector<Ref<SceneObject>>>::Add(value);
    value.items = [](void* list) {
        const auto all = static_cast<SiblingList*>(list)->All();
        return ValueType::Items{const_cast<Ref<SceneObject>*>(all.data()), all.size()};
    };
    value.resize = [](void* list, size_t count) { static_cast<SiblingList*>(list)->slots.resize(count); };
}

std::span<const Ref<SceneObject>> SiblingList::All() const {
    if (gaps) CloseUp();
    return std::span(slots).subspan(first);
}

SceneObject& SiblingList::At(size_t index) const {
    if (gaps && first + index >= firstGap) CloseUp();
    return *slots[first + index];
}

size_t SiblingList::IndexOf(const SceneObject& object) const {
    if (gaps && object.siblingSlot > firstGap) CloseUp();
    return object.siblingSlot - first;
}

void SiblingList::CloseUp() const {
    // Removals at the front can carry `first` past `firstGap`: with slots 3 and 5 empty, removing
    // slot 2 moves `first` to 4 and leaves `firstGap` at 2.
    size_t end = std::max(first, firstGap);
    for (size_t slot = end; slot < slots.size(); ++slot)
        if (slots[slot]) {
            slots[slot]->siblingSlot = end;
            std::swap(slots[end++], slots[slot]);
        }
    slots.resize(end);
    gaps = 0;
}

void SiblingList::BeginAt(size_t slot) {
    slots.erase(slots.begin(), slots.begin() + static_cast<ptrdiff_t>(first));
    slots.insert(slots.begin(), slot, nullptr);
    // Makes `CloseUp` walk through all objects and renumber them, even if there was no gap.
    first = firstGap = slot;
    CloseUp();
}

void SiblingList::Add(SceneObject& object) {
    if (first + gaps > 2 * Count() + 16) BeginAt(0); // else one that many pass through would grow for ever
    object.siblingSlot = slots.size();
    slots.emplace_back(&object);
}

void SiblingList::Remove(const SceneObject& object) {
    const size_t slot = object.siblingSlot;
    slots[slot] = nullptr;
    firstGap = gaps++ ? std::min(firstGap, slot) : slot;
    // Trims both ends, so that `Move` can rely on finding objects in the first and the last slot.
    for (; gaps && !slots.back(); --gaps) slots.pop_back();
    for (; gaps && !slots[first]; --gaps) ++first;
}

bool SiblingList::Move(SceneObject& object, size_t index) {
    const bool isToEnd = index + 1 >= Count();
    if (isToEnd ? slots.back() == &object : index == 0 ? slots[first] == &object : IndexOf(object) == index) return false;
    // Keeps the object alive while `Remove` empties the slot that owns it.
    const Ref<SceneObject> moved = &object;
    if (isToEnd) {
        Remove(object);
        Add(object);
    } else if (index == 0) {
        Remove(object);
        // Room in proportion to the count, so that repeated moves to the front seldom shift the
        // others.
        if (first == 0) BeginAt(Count() + 1);
        slots[object.siblingSlot = --first] = moved;
    } else {
        if (gaps) CloseUp();
        const size_t from = object.siblingSlot, to = first + index, lower = std::min(from, to), upper = std::max(from, to);
        const auto between = std::span(slots).subspan(lower, upper - lower + 1);
        // From slot 2 to slot 5, the objects in 3 to 5 go down by one and the moved one lands in
        // 5.
        std::ranges::rotate(between, from < to ? between.begin() + 1 : between.end() - 1);
        for (size_t slot = lower; slot <= upper; ++slot) slots[slot]->siblingSlot = slot;
    }
    return true;
}

} // namespace Engine
