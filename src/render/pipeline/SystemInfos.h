#pragma once

namespace SrpEngine {

// What the engine's modules may use on this device. Each answer is worked out once.
struct SystemInfos {
    static inline bool isSimulator = false; // simulators claim more than they can; set this before the first question

    static bool IsSupportComputeShader();
    static bool IsSupportBufferInputsVertex(); // buffers that a vertex stage reads
    static bool IsSupportsAsyncCompute();
    static bool IsSupportComputeGroupSize(int groupX, int groupY, int groupZ);
    static bool IsUseLoadSoreActions(); // targets that are not loaded or stored save time
    static bool IsSupportsAsyncGPUReadback();
    static bool IsSupportsInstancing();
    static bool IsSupportsDynamicScale() { return false; }
};

} // namespace SrpEngine
