/*
 * Has a compute kernel judge a scene's things and applies its codes on the processor once they are
 * read back. Culling rebuilds stale buffers, applies the last answer, then asks again unless a
 * question is still open. Records, boxes and codes share one index, the place in `rendererList`,
 * so a rebuild must also drop old answers. Askers are found by number in a shared list, because an
 * answer may arrive after its asker was disposed or destroyed.
 */
#include "render/modules/lod/SceneLODCullingGPU.h"

#include "engine/platform/Debug.h"
#include "render/modules/GPUCullingUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/LodSetting.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

#include <cstring>

namespace SrpEngine::LOD {

using Culling::GPUCullingUtility;

namespace {

// The kernel reads this layout. Limits are whole pixels.
struct CullingObjectDataCS {
    int id = 0;
    float cullingSize = 0; // a share of the screen
    Vector3 center, extent;
    std::array<float, 3> lodScreenSize = {};
    float shaderLodScreenSize = 0, shadowCasterScreenSize = 0;
    uint32_t originalMask = 0;
};
// 4 + 4 + 24 + 12 + 8 + 4 bytes make 56 with no padding, so a field added or moved here must
// change in the kernel too.
static_assert(sizeof(CullingObjectDataCS) == 56);

} // namespace

void SceneLODCullingGPU::Dispose() {
    ClearCpBuffers();
    SceneLodCulling::Dispose();
}

void SceneLODCullingGPU::Culling(PipelineContext& pipelineContext) {
    // The flag falls before the attempt, so data that fail are not tried again each frame but
    // after the next SetDirty.
    if (std::exchange(isDirty, false)) UpdateBuffers(pipelineContext);
    if (rendererList.empty()) return;
    if (Cameras::HasMainCameraJumped()) { // answers for the last view are worthless: all show until the next one
        ForgetAnswers();
        // The base version puts the renderers back to full detail; the override would merely ask
        // for a rebuild.
        SceneLodCulling::SetDirty();
    }
    UpdateRenderers(pipelineContext);
    if (!question) CullingPass(pipelineContext);
}

// Asking the card.

void SceneLODCullingGPU::UpdateBuffers(const PipelineContext& pipelineContext) {
    // Gathering appends to the list, so the old one must go first, and with it any question whose
    // answer would go by the old places.
    Dispose();
    std::vector<Bounds> boundsList;
    if (!GatherRendererInfos(boundsList)) {
        Debug::LogError("[SceneLODCullingGPU] TryUpdateBuffer Fail");
        return Dispose();
    }
    if (rendererList.empty()) return;
    const GpuCullingSetting& setting = pipelineContext.lodSetting->gpuCullingSetting;
    sizeOfPicture = {static_cast<float>(Cameras::GetCameraWidth()), static_cast<float>(Cameras::GetCamerHeight()), 0, 0};
    // On a picture of 1920 by 1080 a share of 0.03 is 57.6 pixels of the longer side, cut to 57.
    const auto toPixels = [side = std::max(sizeOfPicture.x, sizeOfPicture.y)](float share) { return std::trunc(share * side); };
    std::vector<CullingObjectDataCS> objects;
    for (const LODRenderer& renderer : rendererList) {
        const SceneMeshInfo& info = data->GetMeshInfo(renderer.lodIndex);
        const Bounds& box = boundsList[objects.size()];
        // A proxy that casts its shadow follows the same answer.
        const uint32_t mask = renderer.GetLayerMask() | static_cast<uint32_t>(RenderingLayerMask::ShadowCaster);
        CullingObjectDataCS object{.id = static_cast<int>(objects.size()),
                                   .cullingSize = info.cullScreenSize * setting.cullMulFactor,
                                   .center = box.center,
                                   .extent = box.extents,
                                   .shaderLodScreenSize = toPixels(info.cullScreenSize * setting.shaderMidLodScreenSizeMulFactor),
                                   .shadowCasterScreenSize = toPixels(info.cullScreenSize * setting.shadowCasterScreenSizeMulFactor),
                                   .originalMask = mask};
        // Slot 0 takes level 1, as level 0 needs no limit. With two reduced levels, slots 0 and 1
        // are filled and slot 2 stays 0. Gathering has checked that `lods` reaches up to
        // `lodCount`.
        for (size_t i = 0; i < object.lodScreenSize.size() && static_cast<int>(i) < info.lodCount; ++i)
            object.lodScreenSize[i] = toPixels(info.lods[i + 1].screenSize * setting.screenSizeMulFactor);
        objects.push_back(object);
    }
    const int count = static_cast<int>(objects.size());
    cullingObjectDataBuffer = New<GraphicsBuffer>(count, static_cast<int>(sizeof(CullingObjectDataCS)));
    cullingObjectDataBuffer->SetData(std::as_bytes(std::span(objects)));
    visibleObjectDataBuffer = New<GraphicsBuffer>(count, static_cast<int>(sizeof(int)));
}

// Leaving `waiting` makes a late answer find nobody, a cleared question lets Culling ask again,
// and without codes UpdateRenderers does nothing.
void SceneLODCullingGPU::ForgetAnswers() {
    std::erase(waiting, this);
    question = 0;
    visibleCodes.clear();
}

// The destructor comes here as well, or `waiting` would keep a pointer to a dead object.
void SceneLODCullingGPU::ClearCpBuffers() {
    ForgetAnswers();
    for (const Ref<GraphicsBuffer>& buffer : {cullingObjectDataBuffer, visibleObjectDataBuffer})
        if (buffer) buffer->Release();
}

void SceneLODCullingGPU::CullingPass(PipelineContext& pipelineContext) {
    static const PropertyName objects("_CullingObjectDataArray"), codes("_VisibleObjectDataList"), size("_CullingObjectDataArraySize"),
        lodParams("_LodParams"), cameraParams("_CameraParams");
    const GpuCullingSetting& setting = pipelineContext.lodSetting->gpuCullingSetting;
    ComputeShader& shader = *setting.cullingShader;
    const int kernel = shader.FindKernel("CSLodCulling"), count = cullingObjectDataBuffer->GetCount();
    question = ++lastQuestion;
    waiting.push_back(this);
    pipelineContext.Record("LodCulling(GPUDriven)", [&](CommandBuffer& buffer) {
        buffer.SetComputeBuffer(shader, kernel, objects, cullingObjectDataBuffer.Get());
        buffer.SetComputeBuffer(shader, kernel, codes, visibleObjectDataBuffer.Get());
        buffer.SetComputeInt(shader, size, count);
        buffer.SetComputeVector(shader, lodParams, {setting.minDistance, setting.shaderMidLodDistance, 0, 0});
        GPUCullingUtility::UseFrustumCulling(pipelineContext, buffer, shader);
        GPUCullingUtility::UseHizCulling(pipelineContext, buffer, shader, kernel);
        if (!GPUCullingUtility::UseSizeCulling(pipelineContext, buffer, shader))
            GPUCullingUtility::UseLodCulling(pipelineContext, buffer, shader);
        buffer.SetComputeVector(shader, cameraParams, sizeOfPicture);
        // Rounded up to groups of 64: 64 things need one group, 65 need two.
        buffer.Dispatch(shader, kernel, (count + 63) / 64, 1, 1);
        // The callback carries the number and not `this`, which may be gone when it runs.
        buffer.RequestReadback(*visibleObjectDataBuffer,
                               [asked = question](const Readback& request) { OnRequestAsyncReadback(asked, request); });
    });
}

// Reading its answer.

void SceneLODCullingGPU::OnRequestAsyncReadback(int question, const Readback& request) {
    const auto found = std::ranges::find(waiting, question, &SceneLODCullingGPU::question);
    if (found == waiting.end()) return; // all has changed since
    SceneLODCullingGPU& asking = **found;
    // The question is closed before the error check, so after a failed readback the next Culling
    // can ask again while older codes stay in use.
    waiting.erase(found);
    asking.question = 0;
    if (!request.done || request.hasError) return Debug::LogError("[SceneLODCullingGPU] CullingRequestAsyncReadback Error");
    asking.visibleCodes.resize(asking.rendererList.size());
    std::memcpy(asking.visibleCodes.data(), request.data.data(), std::min(request.data.size(), asking.visibleCodes.size() * sizeof(int)));
}

// A code's decimal digits, from the last one on: 1 if seen; the mesh's level; 1 for the shader of far things; 1 if it casts a shadow.
void SceneLODCullingGPU::UpdateRenderers(PipelineContext& pipelineContext) {
    if (visibleCodes.empty()) return;
    UpdateMeshes(pipelineContext.lodSetting->gpuCullingSetting.budgetPerFrame);
    for (size_t i = 0; i < rendererList.size(); ++i) {
        LODRenderer& renderer = rendererList[i];
        if (!renderer.IsAsKnown()) continue;
        const int code = visibleCodes[i];
        // Code 1121 is a thing that is seen, at level 2, with the far shader and a shadow. Code
        // 1000 is unseen but stays active for its shadow.
        const bool isSeen = code % 10 == 1, isShadowCaster = code / 1000 % 10 == 1;
        renderer.SetInView(isSeen);
        renderer.SetActive(isSeen || isShadowCaster);
        renderer.UpdateShadowCaster(isShadowCaster);
        renderer.UseShaderMid(pipelineContext.optimize->useForwardMidLod && code / 100 % 10 == 1);
        renderer.Choose(pipelineContext.choices);
    }
}

// Goes on where the last frame stopped and charges 100 for each mesh that changed. A budget of 250
// lets three changes through, as the cost is compared before each thing: 200 still passes, 300
// does not. A budget of 0 or less runs to the end of the list.
void SceneLODCullingGPU::UpdateMeshes(int budget) {
    constexpr int costOfMesh = 100;
    for (int cost = 0; handleObjectIndex < rendererList.size() && (budget <= 0 || cost <= budget); ++handleObjectIndex) {
        LODRenderer& renderer = rendererList[handleObjectIndex];
        const int code = visibleCodes[handleObjectIndex];
        if (code % 10 == 1 && renderer.IsAsKnown()) cost += costOfMesh * UpdateLodRendererMeshLod(renderer, code / 10 % 10);
    }
    // Starts over after the last thing, and brings back a place left over from a longer list.
    // Culling has already returned if the list is empty, so the divisor is not 0.
    handleObjectIndex %= rendererList.size();
}

} // namespace SrpEngine::LOD
