#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeList.h"
#include "render/modules/SlotList.h"

namespace SrpEngine::Modules {

// Boxes that a job tests while the game goes on. A walk over them tells their owners what it has found; then the next one starts.
template <class Box, class Owner> class BoxCulling {
public:
    ~BoxCulling() { job.Complete(); }

    // Gives the box' index. Its owner hears of each change; if he does not know how it begins, of that, too.
    int Add(const Box& box, Owner owner, bool isActive, bool isKnown) {
        const int index = slots.Add({std::move(owner), isActive, isKnown, false});
        if (static_cast<size_t>(index) == boxes.size()) boxes.Extend(1);
        boxes[static_cast<size_t>(index)] = box;
        return index;
    }
    void Remove(int index) { slots.Remove(index); }
    void Update(int index, const Box& box) {
        if (slots.Has(index)) boxes[static_cast<size_t>(index)] = box;
    }
    bool IsJobsCompleted() const { return job.IsCompleted(); }

    // Once a frame. `tell(owner, isActive)` gives its cost; a box costs 1 besides. `makeTest()` gives what a job asks of each box.
    template <class Tell, class MakeTest> void Step(int budget, Tell tell, MakeTest makeTest) {
        if (!job.IsCompleted() || !slots.Walk(budget, [&](int index) { return Visit(index, tell); })) return;
        tested.Clear(), results.Clear();
        std::ranges::copy(boxes, tested.Extend(boxes.size()));
        results.Extend(boxes.size());
        job = Jobs::ParallelFor(slots.GetCount(), 256, [test = makeTest(), boxes = tested.data(), results = results.data()](int i) {
            results[i] = test(boxes[i]);
        });
    }

    // Waits for the job and forgets what it found. The boxes stay.
    void Stop() {
        job.Complete();
        slots.ForAll([this](int index) { slots[index].isTested = false; });
        slots.BeginAnew();
    }

private:
    struct Slot {
        Owner owner;
        bool isActive; // as far as the owner knows
        bool isKnown;  // he does
        bool isTested; // by the last job; else what that has found here belongs to a box that is gone
    };
    SlotList<Slot> slots;
    NativeList<Box> boxes, tested; // by index, as the results
    NativeList<bool> results;
    JobHandle job;

    template <class Tell> int Visit(int index, Tell& tell) {
        Slot& slot = slots[index];
        const bool isActive = slot.isTested ? results[static_cast<size_t>(index)] : slot.isActive;
        slot.isTested = true;
        if (slot.isKnown && slot.isActive == isActive) return 1;
        slot.isKnown = true, slot.isActive = isActive;
        const Owner owner = slot.owner;
        return 1 + tell(owner, isActive);
    }
};

} // namespace SrpEngine::Modules
