/*
 * Culls and draws one kind of detail on the graphics card. Prepare refills the buffers when
 * something has changed, then records the kernels that find what the current camera sees. PreDraw
 * and Draw follow with indirect draws for each level, whose arguments lie in bufferWithArgs.
 * Counters read back later let the main camera skip levels, and CountTriangles runs one more
 * kernel on the last culling result. All of them rely on the buffers and on isPrepared, so Prepare
 * has to come first.
 */
#include "render/terrain/details/TerrainDetailRendererGPU.h"

#include "engine/platform/Debug.h"
#include "render/modules/GPUCullingUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/targets/RenderTextures.h"
#include "render/terrain/TerrainSetting.h"

#include <cstring>

namespace SrpEngine::Terrain {

void TerrainDetailRendererGPU::Prepare(PipelineContext& pipelineContext) {
    const GpuSetting& setting = pipelineContext.terrainSetting->detail.gpuSetting;
    // Moved ground means gathering anew: the places are no longer kept on the CPU after the
    // upload, so they cannot be shifted there. This has to precede IsDraw, which judges by
    // isDirty.
    isDirty |= HasGroundMoved();
    isPrepared = setting.cullingShader && IsDraw(pipelineContext);
    if (!isPrepared) return;
    if (std::exchange(isDirty, false)) UpdateBuffers(setting);
    // Runs even when no buffer has changed, as the result depends on the camera.
    Cull(pipelineContext);
}

void TerrainDetailRendererGPU::UpdateBuffers(const GpuSetting& setting) {
    ClearCpBuffers();
    GatherDetailInfo(setting.densityCulling.tileSize);
    const bool useLod = setting.detailLod.useLod, hasMid{detailObject.meshLod1}, hasLow{detailObject.meshLod2};
    GatherLodInfo(useLod, hasMid && useLod, hasLow && useLod);
    // A low mesh alone still makes three levels. Level 1 then uses the first mesh and the first
    // level's passes, so levels keep their numbers.
    lodCount = !useLod ? 1 : hasLow ? 3 : hasMid ? 2 : 1;

    // Kernels read each thing's tile from its matrix.
    auto matrix = places.matrices.begin();
    // The count of things in a tile is in w, and matrices lie tile after tile. With counts 2 and
    // 3, the first two matrices get 0 and the next three get 1. The number goes into element (3,
    // 3), so whatever uses these matrices for positions must not take it for the usual 1.
    for (size_t tile = 0; tile < places.tiles.size(); ++tile)
        for (float i = 0; i < places.tiles[tile].w; ++i) (*matrix++)(3, 3) = static_cast<float>(tile);

    const auto upload = [](auto&& list, GraphicsBuffer::Kind kind = GraphicsBuffer::Kind::Structured) {
        const auto bytes = std::as_bytes(std::span(list));
        const Ref<GraphicsBuffer> buffer = New<GraphicsBuffer>(static_cast<int>(std::size(list)), static_cast<int>(sizeof(list[0])), kind);
        buffer->SetData(bytes);
        return buffer;
    };
    // A limit below 1 counts as 1. With 5000 places and a limit of 3000, only the first 3000 are
    // uploaded and the rest are not drawn.
    count = std::min(static_cast<int>(places.matrices.size()), std::max(setting.maxCount, 1));
    objToWorldBuffer = upload(std::span(places.matrices).first(static_cast<size_t>(count)));
    ownTilesPositionBuffer = upload(places.tiles);
    // Must follow both uploads. From here on, count is the number of things.
    places = {}; // the card has them
    objToWorldRWTex = RenderTextures::GetRWTexture(count * 16, "TerrainDetail_ObjToWorldMatrixs", RenderTextureFormat::RFloat);
    // Each level has a section of its own with room for all things: 1000 things in 3 levels need
    // 3000 entries.
    objToWorldIndicesRWTex = RenderTextures::GetRWTexture(count * lodCount, "TerrainDetail_ObjToWorldIndices", RenderTextureFormat::RFloat);
    std::array<Arguments, levelCount> arguments;
    // Instances start at 0. All three levels get arguments, even if lodCount is smaller.
    std::ranges::transform(lodMeshs, arguments.begin(), [](const Ref<Mesh>& mesh) -> Arguments {
        return {mesh->GetIndexCount(0), 0, mesh->GetIndexStart(0), mesh->GetBaseVertex(0), 0};
    });
    bufferWithArgs = upload(arguments, GraphicsBuffer::Kind::IndirectArguments);
    // Starts at 0 on the card, while lodVisibleCounters is 1 in each level here, so that all
    // levels are drawn until an answer arrives.
    lodVisibleCounterBuffer = upload(std::array<uint32_t, levelCount>());
    // The new texture is still empty; this makes the next Cull pack the matrices into it.
    isPacked = false;
}

void TerrainDetailRendererGPU::ClearCpBuffers() {
    // Also takes this renderer off the waiting list, so an answer that arrives after its
    // destruction finds no pointer to it.
    ForgetCounters();
    for (Ref<RenderTexture>* texture : {&objToWorldRWTex, &objToWorldIndicesRWTex}) {
        if (*texture) RenderTexture::ReleaseTemporary(texture->Get());
        *texture = nullptr;
    }
    // The members still hold the released buffers afterwards. Nothing may use them until
    // UpdateBuffers has put new ones in their place.
    for (const Ref<GraphicsBuffer>& buffer : {objToWorldBuffer, bufferWithArgs, ownTilesPositionBuffer, lodVisibleCounterBuffer})
        if (buffer) buffer->Release();
}

void TerrainDetailRendererGPU::Cull(PipelineContext& pipelineContext) {
    const GpuSetting& setting = pipelineContext.terrainSetting->detail.gpuSetting;
    const DetailDensityCulling& thinning = setting.densityCulling;
    const MinMaxFloat& distances = setting.detailLod.cameraDistance;
    ComputeShader& shader = *setting.cullingShader;
    const int pack = shader.FindKernel("CSTerrainDetailPacking"), clear = shader.FindKernel("CSTerrainDetailClear"),
              cull = shader.FindKernel("CSTerrainDetailCulling");
    const Vector3 eye = pipelineContext.camera->transform->GetPosition();
    constexpr float longestStep = 2; // so that kernels mark levels in time
    const bool isMain = pipelineContext.IsMainCamera();
    // After a jump, a level that was out of reach may suddenly be near while its counter still
    // says 0. From (0, 0, 0) to (3, 0, 0) is more than 2, so all levels are drawn again until the
    // next answer. Other cameras do not reach the exchange and leave lastEye alone.
    if (isMain && Maths::Distance(eye, std::exchange(lastEye, eye)) > longestStep) ForgetCounters();
    pipelineContext.Record("TerrainDetailCulling(GPUDriven)", [&](CommandBuffer& buffer) {
        buffer.SetComputeInt(shader, TerrainShaderID::ObjectToWorldArraySize, count);
        // Matrices do not depend on the camera, so they are packed just once after each
        // UpdateBuffers.
        if (!std::exchange(isPacked, true)) {
            buffer.SetComputeBuffer(shader, pack, TerrainShaderID::ObjectToWorldArray, objToWorldBuffer.Get());
            buffer.SetComputeTexture(shader, pack, TerrainShaderID::ObjectToWorldRWTex, Target::Of(*objToWorldRWTex));
            // Rounds up, so that the last incomplete group of 64 is not lost: 100 things need 2
            // groups.
            buffer.Dispatch(shader, pack, (count + 63) / 64, 1, 1);
        }
        buffer.SetComputeInt(shader, TerrainShaderID::DetailBatchCount, lodCount);
        buffer.SetComputeBuffer(shader, clear, TerrainShaderID::BufferWithArgs, bufferWithArgs.Get());
        // Has to run before culling: the argument buffer still holds what the last culling left,
        // perhaps for another camera.
        buffer.Dispatch(shader, clear, 1, 1, 1);

        buffer.SetComputeBuffer(shader, cull, TerrainShaderID::ObjectToWorldArray, objToWorldBuffer.Get());
        buffer.SetComputeBuffer(shader, cull, TerrainShaderID::BufferWithArgs, bufferWithArgs.Get());
        buffer.SetComputeBuffer(shader, cull, TerrainShaderID::DetailOwnTilesPositions, ownTilesPositionBuffer.Get());
        buffer.SetComputeBuffer(shader, cull, TerrainShaderID::DetailLodVisibleCounters, lodVisibleCounterBuffer.Get());
        buffer.SetComputeTexture(shader, cull, TerrainShaderID::ObjectToWorldIndicesRWTex, Target::Of(*objToWorldIndicesRWTex));
        buffer.SetComputeVector(shader, TerrainShaderID::CameraPos, {eye.x, eye.y, eye.z, 0});
        // Distances go in as min, max but densities as max, min, which pairs the highest density
        // with the nearest distance. Without thinning the density is 1 at both ends.
        buffer.SetComputeVector(shader, TerrainShaderID::DetailCulling,
                                thinning.useDensityCulling
                                    ? Vector4{thinning.distance.min, thinning.distance.max, thinning.density.max, thinning.density.min}
                                    : Vector4{0, 1000, 1, 1});
        buffer.SetComputeFloat(shader, TerrainShaderID::DetailMulDensity, thinning.mulDensity);
        buffer.SetComputeVector(shader, TerrainShaderID::DetailLodParams,
                                {distances.min, distances.max, setting.detailLod.useLod ? 1.0f : 0.0f, 0});
        buffer.SetComputeVector(shader, TerrainShaderID::DetailBoundsCenter, {box.center.x, box.center.y, box.center.z, 0});
        buffer.SetComputeVector(shader, TerrainShaderID::DetailBoundsExtents, {box.extents.x, box.extents.y, box.extents.z, 0});
        buffer.SetComputeInt(shader, TerrainShaderID::DetailMaxLodCount, lodCount);
        Culling::GPUCullingUtility::UseFrustumCulling(pipelineContext, buffer, shader);
        Culling::GPUCullingUtility::UseHizCulling(pipelineContext, buffer, shader, cull);
        // Switched off explicitly, as the shader comes from the shared setting and could still
        // hold the value of another renderer.
        if (const SizeCulling& size = setting.sizeCulling; size.useSizeCulling)
            Culling::GPUCullingUtility::UseSizeCulling(pipelineContext, buffer, shader, size.screenSizeCulling, size.cullingNear);
        else
            buffer.SetComputeInt(shader, "_IsUseSizeCulling", 0);
        buffer.Dispatch(shader, cull, (count + 63) / 64, 1, 1);
        // Asked after the dispatch, so that the answer includes this culling. Only the main camera
        // uses the counters.
        if (isMain) AskForCounters(buffer);
    });
}

// Reading which levels have anything to draw.

void TerrainDetailRendererGPU::ForgetCounters() {
    // Answers to the old question are ignored from now on, since its number is no longer found.
    // The 1 in each level means that all are drawn, and question 0 allows a new request at once.
    std::erase(waiting, this);
    question = 0;
    lodVisibleCounters.fill(1);
}

void TerrainDetailRendererGPU::AskForCounters(CommandBuffer& buffer) {
    // At most one request per renderer is under way.
    if (question) return;
    // Counted across all renderers, so a number names one request of one renderer. The first is 1,
    // which keeps 0 free.
    question = ++lastQuestion;
    waiting.push_back(this);
    // Captures the number and not this, because the renderer may be gone when the answer comes.
    buffer.RequestReadback(*lodVisibleCounterBuffer,
                           [asked = question](const Readback& request) { OnRequestAsyncReadback(asked, request); });
}

void TerrainDetailRendererGPU::OnRequestAsyncReadback(int question, const Readback& request) {
    const auto found = std::ranges::find(waiting, question, &TerrainDetailRendererGPU::question);
    if (found == waiting.end()) return; // all has changed since
    TerrainDetailRendererGPU& asking = **found;
    waiting.erase(found);
    // Reset before the error check, so that a failed request can be followed by another. The
    // counters then stay as they were.
    asking.question = 0;
    if (!request.done || request.hasError) return Debug::LogError("[TerrainDetailRendererGPU] OnRequestAsyncReadback Error");
    // Copies no more than the three counters, 12 bytes, even if the answer is longer.
    std::memcpy(asking.lodVisibleCounters.data(), request.data.data(), std::min(request.data.size(), sizeof(asking.lodVisibleCounters)));
}

// Drawing.

void TerrainDetailRendererGPU::PreDraw(PipelineContext& pipelineContext) {
    if (isPrepared && HasPreZPass(pipelineContext)) DrawLevels(pipelineContext, "TerrainDetailDraw(GPUDriven+PreZ)", true);
}

void TerrainDetailRendererGPU::Draw(PipelineContext& pipelineContext) {
    if (isPrepared) DrawLevels(pipelineContext, "TerrainDetailDraw(GPUDriven)", false);
}

void TerrainDetailRendererGPU::DrawLevels(PipelineContext& pipelineContext, std::string_view name, bool isDepth) {
    propertyBlock.SetTexture(TerrainShaderID::ObjectToWorldRWTex, objToWorldRWTex.Get());
    propertyBlock.SetTexture(TerrainShaderID::ObjectToWorldIndicesRWTex, objToWorldIndicesRWTex.Get());
    RecordDraws(pipelineContext, name, isDepth, [&](CommandBuffer& buffer) {
        for (size_t level = 0; level < static_cast<size_t>(lodCount); ++level) {
            // Counters are asked for by the main camera only, so other cameras draw all levels.
            if (pipelineContext.IsMainCamera() && !lodVisibleCounters[level]) continue;
            // Start of the level's section in the index texture: with 1000 things, level 2 starts
            // at 2000.
            buffer.SetGlobalInt(TerrainShaderID::ObjectToWorldIndexOffset, count * static_cast<int>(level));
            ForEachPass(level, isDepth, [&](int pass) {
                // The offset is in bytes: five numbers of 4 bytes make 20 a level, so level 2
                // starts at 40.
                buffer.DrawMeshInstancedIndirect(*lodMeshs[level], 0, *material, pass, *bufferWithArgs,
                                                 static_cast<uint32_t>(level * sizeof(Arguments)), &propertyBlock);
            });
        }
    });
}

// Triangles.

bool TerrainDetailRendererGPU::CountTriangles(PipelineContext& pipelineContext, int tileCount) {
    // The list stays empty while the card is still counting. The call that finds no count under
    // way starts one, and later calls with the same tileCount return false until the answer is
    // there.
    screenTriangles.clear();
    if (!isPrepared || tileCount < 1) {
        // Drops the only lasting owner, so a late answer finds its weak pointer expired.
        triangleCount = nullptr;
        return true;
    }
    if (!triangleCount || triangleCount->tileCount != tileCount) {
        triangleCount = std::make_shared<TriangleCount>(TriangleCount{tileCount});
        AskForTriangles(pipelineContext);
    }
    if (!triangleCount->isDone) return false;
    // Taking the result also empties triangleCount, so the next call starts a new count.
    screenTriangles = std::move(std::exchange(triangleCount, nullptr)->triangles);
    return true;
}

void TerrainDetailRendererGPU::AskForTriangles(PipelineContext& pipelineContext) {
    ComputeShader& shader = *pipelineContext.terrainSetting->detail.gpuSetting.cullingShader;
    const int kernel = shader.FindKernel("CSTerrainDetailCounting"), tileCount = triangleCount->tileCount;
    const Ref<GraphicsBuffer> triangles = New<GraphicsBuffer>(tileCount * tileCount, static_cast<int>(sizeof(int)));
    pipelineContext.Record("TerrainDetailTriangles(GPUDriven)", [&](CommandBuffer& buffer) {
        buffer.SetComputeInt(shader, TerrainShaderID::ObjectToWorldArraySize, count);
        buffer.SetComputeInt(shader, TerrainShaderID::DetailBatchCount, lodCount);
        buffer.SetComputeInt(shader, TerrainShaderID::ScreenTileCount, tileCount);
        buffer.SetComputeMatrix(shader, "_CameraVPMatrix", Cameras::GetVpMatrix());
        buffer.SetComputeBuffer(shader, kernel, TerrainShaderID::ObjectToWorldArray, objToWorldBuffer.Get());
        buffer.SetComputeBuffer(shader, kernel, TerrainShaderID::BufferWithArgs, bufferWithArgs.Get());
        buffer.SetComputeBuffer(shader, kernel, TerrainShaderID::ScreenTriangles, triangles.Get());
        buffer.SetComputeTexture(shader, kernel, TerrainShaderID::ObjectToWorldIndicesRWTex, Target::Of(*objToWorldIndicesRWTex));
        // Goes over the sections of all levels: 1000 things in 3 levels are 3000 entries, or 47
        // groups.
        buffer.Dispatch(shader, kernel, (count * lodCount + 63) / 64, 1, 1);
        buffer.SetComputeTexture(shader, kernel, TerrainShaderID::ObjectToWorldIndicesRWTex, Target::None()); // or the shader keeps them
        buffer.SetComputeBuffer(shader, kernel, TerrainShaderID::ScreenTriangles, nullptr);
        // The captured reference keeps the buffer alive until the answer comes, while the weak
        // pointer does not keep the count alive.
        buffer.RequestReadback(*triangles, [triangles, asking = std::weak_ptr(triangleCount)](const Readback& answer) {
            const std::shared_ptr<TriangleCount> result = asking.lock();
            if (!result) return; // nobody needs the answer any more
            result->isDone = true;
            result->triangles.resize(answer.data.size() / sizeof(int));
            std::memcpy(result->triangles.data(), answer.data.data(), answer.data.size());
        });
    });
}

} // namespace SrpEngine::Terrain
