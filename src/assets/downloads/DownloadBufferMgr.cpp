/*
 * Holds the list of shared buffers, picks a free one for each download and updates them all.
 * Ending a download can call back into scripts, which may change this list at that moment, so no
 * loop that can cause callbacks walks the list itself by iterator.
 */
#include "assets/downloads/DownloadBufferMgr.h"

#include "assets/downloads/DownloadOverlay.h"
#include "core/host/RootOverlay.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Client {

static std::vector<Ref<DownloadBuffer>> buffers;

void DownloadBufferMgr::CreateBuffer(int size) { buffers.push_back(New<DownloadBuffer>(size)); }

Ref<DownloadBuffer> DownloadBufferMgr::GetBuffer(int size) {
    DownloadBuffer* best = nullptr;
    for (const Ref<DownloadBuffer>& buffer : buffers) {
        if (buffer->IsInUse()) continue;
        const int length = buffer->GetLength();
        // While the best so far is too small, any larger one beats it; after that, only a smaller
        // one that still fits. Of 10, 50 and 100, a size of 40 gets 50, and 200 gets 100.
        const bool isBetter =
            !best || (best->GetLength() < size ? length > best->GetLength() : length >= size && length < best->GetLength());
        if (isBetter) best = buffer.Get();
    }
    if (best) return best;
    Debug::Log("自动创建一个大小为0的buffer");
    CreateBuffer(0);
    return buffers.back();
}

void DownloadBufferMgr::DestoryBuffer(int size, int count) {
    std::vector<Ref<DownloadBuffer>> chosen;
    for (const bool isInUse : {false, true})
        for (const Ref<DownloadBuffer>& buffer : buffers)
            if (buffer->GetLength() == size && buffer->IsInUse() == isInUse && (count < 1 || static_cast<int>(chosen.size()) < count))
                chosen.push_back(buffer);
    // The chosen leave the list before they are destroyed, so a callback that asks for a buffer
    // can't be given one of them.
    std::erase_if(buffers, [&](const Ref<DownloadBuffer>& buffer) { return std::ranges::count(chosen, buffer) > 0; });
    for (const Ref<DownloadBuffer>& buffer : chosen) buffer->Destroy(false);
}

void DownloadBufferMgr::DestoryAllBuffer(bool isGameStop) {
    for (const Ref<DownloadBuffer>& buffer : std::exchange(buffers, {})) buffer->Destroy(isGameStop);
}

std::span<const Ref<DownloadBuffer>> DownloadBufferMgr::All() { return buffers; }

void DownloadBufferMgr::Update() {
    static RootOverlay<DownloadOverlay> overlay;
    overlay.Follow(IsDebug);
    const float now = Time::GetRealtimeSinceStartup();
    for (size_t i = 0; i < buffers.size(); ++i) { // callbacks may destroy some
        // The copied reference keeps the buffer there during its own update, even if a callback
        // takes it off the list.
        const Ref<DownloadBuffer> buffer = buffers[i];
        buffer->Update(now);
    }
}

} // namespace Client
