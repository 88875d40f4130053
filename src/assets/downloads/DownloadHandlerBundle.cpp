/*
 * Connects a web request to a shared buffer, which it holds from the constructor until
 * `OnDestroy`.
 */
#include "assets/downloads/DownloadHandlerBundle.h"

#include "assets/downloads/DownloadBufferMgr.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(DownloadHandlerBundle) {}

DownloadHandlerBundle::DownloadHandlerBundle(const std::string& path, int size, const DownloadBuffer::Callback& callback, int callbackData,
                                             int largestPiece)
    : DownloadHandlerScript(largestPiece), path(path), size(size), buffer(DownloadBufferMgr::GetBuffer(size)) {
    buffer->StartReceiveData(path, size, callback, callbackData);
}

DownloadHandlerBundle::~DownloadHandlerBundle() {
    // Without `OnDestroy` the download counts as failed, and the buffer becomes free again.
    if (buffer) buffer->Cancel();
}

void DownloadHandlerBundle::OnDestroy() {
    // The reference is given up first: once the buffer has ended this download it may serve
    // another, which the destructor must not cancel.
    if (const Ref<DownloadBuffer> ended = std::exchange(buffer, nullptr)) ended->StopReceiveData();
}

void DownloadHandlerBundle::SetPriority(int priority) {
    if (buffer) buffer->SetPriority(priority);
}

void DownloadHandlerBundle::ReceiveContentLength(int64_t length) {
    // A differing length is only logged here; the buffer compares the bytes that really arrive
    // with `size`.
    if (length != size)
        Debug::Log(Format("[DownloadHandlerBundle] ReceiveContentLength Not Same Expect:{0} Got:{1} Path:{2}", size, length, path));
}

bool DownloadHandlerBundle::ReceiveData(std::string_view bytes) {
    if (bytes.empty() || !buffer) return false;
    buffer->ReceiveData(bytes);
    // False once the buffer has failed or was destroyed, as further data would be dropped.
    return !buffer->IsStopped();
}

} // namespace Client
