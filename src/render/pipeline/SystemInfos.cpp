#include "render/pipeline/SystemInfos.h"

#include "engine/graphics/device/CardLimits.h"

namespace SrpEngine {

using Engine::CardLimits;

bool SystemInfos::IsSupportComputeShader() {
    static const bool answer = !isSimulator && CardLimits::GetComputeBuffers() > 3;
    return answer;
}
bool SystemInfos::IsSupportBufferInputsVertex() {
    static const bool answer = !isSimulator && CardLimits::GetVertexBuffers() >= 4;
    return answer;
}
bool SystemInfos::IsSupportsAsyncCompute() {
    static const bool answer = !isSimulator && CardLimits::supportsAsyncCompute;
    return answer;
}
bool SystemInfos::IsUseLoadSoreActions() {
    static const bool answer = !isSimulator && CardLimits::usesLoadStoreActions;
    return answer;
}
bool SystemInfos::IsSupportsAsyncGPUReadback() {
    static const bool answer = !isSimulator;
    return answer;
}

bool SystemInfos::IsSupportComputeGroupSize(int groupX, int groupY, int groupZ) {
    static const CardLimits::GroupSize most = CardLimits::GetMaxComputeGroupSize();
    return groupX <= most.x && groupY <= most.y && groupZ <= most.z && groupX * groupY * groupZ <= most.total;
}

} // namespace SrpEngine
