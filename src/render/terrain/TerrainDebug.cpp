/*
 * Lets a kernel append floats to a buffer and logs them. Call `AddCSDebug` before the kernel is
 * dispatched and `PrintCSDebugInfo` after it has run; both share one buffer, made on first use.
 */
#include "render/terrain/TerrainDebug.h"

#include "engine/object/ForGood.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace SrpEngine::Terrain {

static constexpr int most = 100;
static auto& debugBuffer = ForGood<Ref<GraphicsBuffer>>();

void TerrainDebug::AddCSDebug(CommandBuffer& buffer, ComputeShader& shader, int kernel) {
    if (!debugBuffer) debugBuffer = New<GraphicsBuffer>(most, static_cast<int>(sizeof(float)), GraphicsBuffer::Kind::Append);
    // Starts the count again, so that values of an earlier run aren't logged.
    debugBuffer->SetCounter(0);
    buffer.SetComputeBuffer(shader, kernel, "terrain_DebugInfo", debugBuffer.Get());
}

int TerrainDebug::GetAppendBufferLength(const GraphicsBuffer& buffer) {
    const Ref<GraphicsBuffer> counter = New<GraphicsBuffer>(1, static_cast<int>(sizeof(int)));
    int length = 0;
    // The count is kept apart from the elements, so it is copied into a buffer of one integer to
    // be read.
    buffer.CopyCounter(*counter, 0);
    counter->GetData(std::as_writable_bytes(std::span(&length, 1)));
    return length;
}

void TerrainDebug::PrintCSDebugInfo() {
    if (!debugBuffer) return;
    std::array<float, most> values;
    debugBuffer->GetData(std::as_writable_bytes(std::span(values)));
    std::string text;
    // Stops at 100, the size of `values`.
    for (int i = 0; i < std::min(GetAppendBufferLength(*debugBuffer), most); ++i)
        text += Format("{0}    ,", values[static_cast<size_t>(i)]);
    Debug::LogError(text);
}

} // namespace SrpEngine::Terrain
