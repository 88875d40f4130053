#pragma once

#include <span>
#include <string>
#include <string_view>

namespace Engine {

// One section of a frame. Names are kept for ever.
struct Sample {
    std::string_view name;
    int depth;            // how many others it lies in
    double start, length; // in milliseconds, from the end of the last frame
};

// Where the time of the main thread goes. Only builds with ENGINE_PROFILER record, and only while it is enabled.
struct Profiler {
    static constexpr bool GetSupported() {
#ifdef ENGINE_PROFILER
        return true;
#else
        return false;
#endif
    }
    static bool GetEnabled() { return isEnabled; }
    static void SetEnabled(bool on); // starts over; the last report stays when it ends

    static void BeginSample(std::string_view label); // for labels that are made at run time; others have a `Sampler`
    static void EndSample();                         // the innermost

    static std::span<const Sample> LastFrame(); // in order of beginning
    static std::string Report();                // a line each: name, calls, milliseconds in all, the longest. The largest sum first
    static void EndFrame();                     // last in every frame. Closes what is still open

private:
    friend class Sampler;
    static inline bool isEnabled = false;
    static void Begin(const std::string& name);
    static void End(const std::string& name);
};

// A section that is measured again and again, also inside of itself.
class Sampler {
public:
    explicit Sampler(std::string_view name);
    void Begin() const {
        if (Profiler::isEnabled) [[unlikely]]
            Profiler::Begin(name);
    }
    void End() const { // closes what is still open inside, too
        if (Profiler::isEnabled) [[unlikely]]
            Profiler::End(name);
    }

private:
    const std::string& name;
};

} // namespace Engine
