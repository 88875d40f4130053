#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeList.h"
#include "render/modules/SlotList.h"

namespace SrpEngine::Modules {

// Boxes that a job tests while the game goes on. A walk over them tells their owners what the last job found, and prepares the next one.
template <class Box, class Owner> class BoxCulling {
public:
    ~BoxCulling() { job.Complete(); }

    // Gives the box' index. Its owner hears of each change; if he does not know how it begins, of that, too.
    int Add(const Box& box, Owner owner, bool isActive, bool isKnown) {
        return slots.Add({box, std::move(owner), isActive, isKnown ? std::optional(isActive) : std::nullopt, false});
    }
    void Remove(int index) { slots.Remove(index); }
    void Update(int index, const Box& box) {
        if (slots.Has(index)) slots[index].box = box;
    }
    bool IsJobsCompleted() const { return job.IsCompleted(); }

    // Once a frame. `tell(owner, isActive)` gives its cost; a box costs 1 besides. `makeTest()` gives what a job asks of each box.
    template <class Tell, class MakeTest> void Step(int budget, Tell tell, MakeTest makeTest) {
        if (!job.IsCompleted()) return;
        if (isTesting) TakeResults();
        if (!slots.Walk(budget, [&](int index) { return Prepare(index, tell); }) || !tested.size()) return;
        results.Clear();
        results.Extend(tested.size());
        isTesting = true;
        job = Jobs::ParallelFor(
            static_cast<int>(tested.size()), 256,
            [test = makeTest(), boxes = tested.data(), results = results.data()](int i) { results[i] = test(boxes[i].box); });
    }

    // Waits for the job and forgets what it found. The boxes stay.
    void Stop() {
        job.Complete();
        isTesting = false;
        for (const Tested& one : tested)
            if (slots.Has(one.index)) slots[one.index].isInJob = false;
        tested.Clear();
        slots.BeginAnew();
    }

private:
    struct Slot {
        Box box;
        Owner owner;
        bool isActive;
        std::optional<bool> told;
        bool isInJob; // else the result is that of a box that is gone
    };
    struct Tested {
        Box box;
        int index;
    };

    SlotList<Slot> slots;
    NativeList<Tested> tested; // of the job, which may be still in the making
    NativeList<bool> results;
    JobHandle job;
    bool isTesting = false;

    void TakeResults() {
        isTesting = false;
        for (size_t i = 0; i < tested.size(); ++i) {
            if (!slots.Has(tested[i].index)) continue;
            Slot& slot = slots[tested[i].index];
            if (std::exchange(slot.isInJob, false)) slot.isActive = results[i];
        }
        tested.Clear();
    }

    template <class Tell> int Prepare(int index, Tell& tell) {
        int cost = 1;
        if (const Slot& slot = slots[index]; slot.told != slot.isActive) {
            slots[index].told = slot.isActive;
            const Owner owner = slot.owner;
            cost += tell(owner, slot.isActive);
            if (!slots.Has(index)) return cost; // it went meanwhile
        }
        slots[index].isInJob = true;
        tested.Add({slots[index].box, index});
        return cost;
    }
};

} // namespace SrpEngine::Modules
