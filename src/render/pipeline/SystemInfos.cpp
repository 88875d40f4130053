/*
 * Asks GraphicsInfo what the device can do and keeps the result in a static inside each function.
 * The first call therefore settles an answer for the rest of the run, and a later change of
 * `isSimulator` no longer reaches it.
 */
#include "render/pipeline/SystemInfos.h"

#include "engine/graphics/GraphicsInfo.h"

namespace SrpEngine {

bool SystemInfos::IsSupportComputeShader() {
    static const bool answer = !isSimulator && GraphicsInfo::GetComputeBuffers() > 3;
    return answer;
}
bool SystemInfos::IsSupportBufferInputsVertex() {
    static const bool answer = !isSimulator && GraphicsInfo::GetVertexBuffers() >= 4;
    return answer;
}
bool SystemInfos::IsSupportsAsyncCompute() {
    static const bool answer = !isSimulator && GraphicsInfo::Supports(GraphicsInfo::Feature::AsyncCompute);
    return answer;
}
bool SystemInfos::IsUseLoadSoreActions() {
    static const bool answer = !isSimulator && GraphicsInfo::Supports(GraphicsInfo::Feature::LoadStoreActions);
    return answer;
}
bool SystemInfos::IsSupportsAsyncGPUReadback() {
    static const bool answer = !isSimulator && GraphicsInfo::Supports(GraphicsInfo::Feature::Readback);
    return answer;
}
bool SystemInfos::IsSupportsInstancing() {
    // Simulators are asked like any other device here.
    static const bool answer = GraphicsInfo::Supports(GraphicsInfo::Feature::Instancing);
    return answer;
}

bool SystemInfos::IsSupportComputeGroupSize(int groupX, int groupY, int groupZ) {
    static const GraphicsInfo::GroupSize most = GraphicsInfo::GetMaxComputeGroupSize();
    // Each side may fit while the product does not: with limits of 1024 for each side and 1024 in
    // total, 64 x 32 x 1 makes 2048 and is refused.
    return groupX <= most.x && groupY <= most.y && groupZ <= most.z && groupX * groupY * groupZ <= most.total;
}

} // namespace SrpEngine
