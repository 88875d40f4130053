#include "engine/scene/Routine.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <limits>

namespace Engine {

ENGINE_DESCRIBE(WaitObject) {}
ENGINE_DESCRIBE(AsyncOperation) {}

namespace {

// Frames of coroutines by size, kept for the next ones.
#ifdef __SANITIZE_ADDRESS__
constexpr size_t largestKept = 0; // so that the sanitizer sees each frame go
#else
constexpr size_t largestKept = 1024;
#endif
constexpr size_t sizeStep = 64;
std::vector<void*> unusedFrames[largestKept / sizeStep + 1];

struct Slot {
    Routine routine;
    Routine::Handle innermost; // of the routines that called each other: the one to go on with
    std::vector<uint32_t>* group = nullptr;
    uint32_t indexInGroup = 0;
    uint32_t indexInOrder = 0;
    uint32_t generation = 1; // a new one once the routine has ended, if only by being stopped
    bool isRunning = false;  // its code is on the stack now
    const Object* context = nullptr;
};
std::vector<Slot> slots;
std::vector<uint32_t> freeSlots;

// What a pass reads of each routine, in the order of starting.
struct Entry {
    double due;
    uint32_t slot;
    Wait::Clock clock;
};
std::vector<Entry> order;
bool hasEnded = false;           // the order holds entries of ended routines
bool waitsForEndOfFrame = false; // at least one does

void SetWait(uint32_t number, const Wait& wait) {
    Entry& entry = order[slots[number].indexInOrder];
    entry.due = wait.due;
    entry.clock = wait.clock;
    waitsForEndOfFrame |= wait.clock == Wait::DrawnFrames;
}

void End(uint32_t number) {
    Slot& slot = slots[number];
    ++slot.generation;
    auto& group = *slot.group;
    group[slot.indexInGroup] = group.back();
    slots[group.back()].indexInGroup = slot.indexInGroup;
    group.pop_back();
    SetWait(number, {0, Wait::Ended});
    hasEnded = true;
}

// Destroys the locals, whose destructors may start and stop routines.
void Release(uint32_t number) {
    const Routine ended = std::move(slots[number].routine);
    freeSlots.push_back(number);
}

void LogError(const std::exception_ptr& raised, const Object* context) {
    try {
        std::rethrow_exception(raised);
    } catch (const ListenerGone&) { // no fault, as with events
    } catch (const std::exception& error) {
        const std::string host(context ? context->GetType().name : "Routine");
        Debug::LogError("[" + host + "]routine, " + error.what(), context);
    }
}

// Runs a routine until it waits or ends. What it calls may move the slots.
void Resume(uint32_t number) {
    const uint32_t generation = slots[number].generation;
    const Object* context = slots[number].context;
    Routine::Handle routine = slots[number].innermost;
    slots[number].isRunning = true;
    bool isStopped = false;
    if (Condition* condition = routine.promise().wait.condition) {
        if (!condition->IsOver() && slots[number].generation == generation) {
            slots[number].isRunning = false;
            return;
        }
        isStopped = slots[number].generation != generation;
    }
    // A loop, as routines that resume each other would need more and more stack in unoptimised builds.
    while (!isStopped) {
        routine.promise().wait = {};
        routine.resume();
        auto& promise = routine.promise();
        isStopped = slots[number].generation != generation;
        if (routine.done() && (isStopped || !promise.caller)) {
            if (promise.error) LogError(promise.error, context);
            break;
        }
        if (routine.done())
            routine = promise.caller;
        else if (promise.callee)
            routine = std::exchange(promise.callee, {});
        else if (!isStopped) {
            slots[number].innermost = routine;
            slots[number].isRunning = false;
            SetWait(number, promise.wait);
            return;
        }
    }
    slots[number].isRunning = false;
    if (slots[number].generation == generation) End(number);
    Release(number);
}

// Resumes all routines that are due by these clocks.
void Pass(const double (&now)[Wait::ClockCount]) {
    const size_t count = order.size();
    for (size_t i = 0; i < count; ++i)
        if (!(order[i].due > now[order[i].clock])) Resume(order[i].slot);

    if (!std::exchange(hasEnded, false)) return;
    std::erase_if(order, [](const Entry& entry) { return entry.clock == Wait::Ended; });
    for (size_t i = 0; i < order.size(); ++i) slots[order[i].slot].indexInOrder = static_cast<uint32_t>(i);
}

constexpr double never = -std::numeric_limits<double>::infinity();

} // namespace

void Routines::Step() {
    constexpr double rounding = 1e-6; // of clocks that add up many steps: it must not cost a frame
    Pass({never, static_cast<double>(Time::GetFrameCount()), Time::Game() + rounding, Time::Real() + rounding, 0, never});
}

void Routines::StepEndOfFrame() {
    if (std::exchange(waitsForEndOfFrame, false)) Pass({never, never, never, never, never, 0});
}

RoutineHandle RoutineGroup::Start(Routine routine) {
    if (!routine) return {};
    if (freeSlots.empty()) {
        freeSlots.push_back(static_cast<uint32_t>(slots.size()));
        slots.emplace_back();
    }
    const uint32_t number = freeSlots.back();
    freeSlots.pop_back();
    Slot& slot = slots[number];
    slot.innermost = routine.handle;
    slot.routine = std::move(routine);
    slot.group = &running;
    slot.indexInGroup = static_cast<uint32_t>(running.size());
    slot.indexInOrder = static_cast<uint32_t>(order.size());
    slot.context = context;
    running.push_back(number);
    order.push_back({0, number, Wait::Ended});
    const RoutineHandle handle{number, slot.generation};
    Resume(number);
    return handle;
}

void RoutineGroup::StopAll() {
    while (!running.empty()) RoutineHandle{running.back(), slots[running.back()].generation}.Stop();
}

bool RoutineHandle::IsRunning() const { return slot < slots.size() && slots[slot].generation == generation; }

void RoutineHandle::Stop() const {
    if (!IsRunning()) return;
    End(slot);
    if (!slots[slot].isRunning) Release(slot);
}

Wait NextFrame() { return {static_cast<double>(Time::GetFrameCount()) + 1, Wait::Frames}; }
Wait Seconds(double seconds) { return {Time::Game() + seconds, Wait::GameTime}; }
Wait RealSeconds(double seconds) { return {Time::Real() + seconds, Wait::RealTime}; }
Wait EndOfFrame() { return {0, Wait::DrawnFrames}; }

bool Condition::IsOver() noexcept {
    try {
        return IsMet();
    } catch (...) {
        routine.promise().error = std::current_exception();
        return true;
    }
}

void Condition::await_suspend(Routine::Handle waiting) {
    routine = waiting;
    routine.promise().wait = {0, Wait::Asked, this};
}

void Condition::await_resume() const {
    if (routine.promise().error) std::rethrow_exception(std::exchange(routine.promise().error, {}));
}

void UntilDone::await_suspend(Routine::Handle waiting) {
    Condition::await_suspend(waiting);
    if (!object) waiting.promise().wait = NextFrame();
}

void* Routine::promise_type::operator new(size_t size) {
    if (size > largestKept) return ::operator new(size);
    auto& unused = unusedFrames[size / sizeStep];
    if (unused.empty()) return ::operator new((size / sizeStep + 1) * sizeStep);
    void* frame = unused.back();
    unused.pop_back();
    return frame;
}

void Routine::promise_type::operator delete(void* frame, size_t size) {
    if (size > largestKept)
        ::operator delete(frame);
    else
        unusedFrames[size / sizeStep].push_back(frame);
}

} // namespace Engine
