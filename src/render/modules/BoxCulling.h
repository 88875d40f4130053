#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeList.h"
#include "render/modules/SlotList.h"

namespace SrpEngine::Modules {

// Boxes that a job tests while the game goes on. A walk over the boxes reports the results to their owners, then the next job starts.
template <class Box, class Owner> class BoxCulling {
public:
    ~BoxCulling() { job.Complete(); }

    // Returns the box's index. The owner is notified of each change and, unless `isKnown`, of the first state.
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

    // Called once a frame. `tell(owner, isActive)` returns its cost; each box adds 1. `makeTest()` returns the job's test of a box.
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
        bool isActive; // as last reported to the owner
        bool isKnown;  // the owner has been notified at least once, or knew it from the start
        bool isTested; // by the last job; else its result here belongs to a removed box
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
