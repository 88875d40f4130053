#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeArray.h"
#include "engine/object/maths/Bounds.h"

#include <span>

namespace SrpEngine::Modules {

// How large boxes look to the camera that is drawn, for levels of detail and for props.
// A job measures while the game goes on, so each answer is a frame or two late.
class BoxSizes {
public:
    static constexpr float outOfView = -1;

    struct Rule {
        float nearDistance, nearSize; // nearer boxes have this size, in view or not
        bool isEstimate = true;       // the longest side against the height of the view; else the share of the screen's width or height
        int framesBetween = 0;        // between two jobs
        bool waits = false;           // for the job, so that the answer is for this frame
    };

    BoxSizes() = default;
    ~BoxSizes() { job.Complete(); }
    BoxSizes(const BoxSizes&) = delete;

    void SetBoxes(std::span<const Bounds> boxes, float atFirst); // each box has the size `atFirst` until the first job has ended
    void Step(const Rule& rule);                                 // once a frame
    float operator[](size_t box) const { return sizes[box]; }

private:
    NativeArray<Bounds> boxes;
    NativeArray<float> sizes, next; // the job writes the second
    JobHandle job;
    bool isMeasuring = false;
    int frame = 0; // since the last job began

    void Start(const Rule& rule);
};

} // namespace SrpEngine::Modules
