#pragma once

#include "assets/downloads/DownloadBuffer.h"
#include "engine/web/DownloadHandler.h"

namespace Client {

// Lets a web request write to a file of the data folder as data arrive. The file gets its name when complete, and the callback reports it.
class DownloadHandlerBundle : public Networking::DownloadHandlerScript {
    ENGINE_TYPE(DownloadHandlerBundle, Networking::DownloadHandlerScript)

public:
    DownloadHandlerBundle(const std::string& path, int size, const DownloadBuffer::Callback& callback, int callbackData,
                          int largestPiece = 0);
    ~DownloadHandlerBundle() override;

    void OnDestroy(); // the request has ended, in whatever way
    void SetPriority(int priority);

private:
    const std::string path;
    const int size;
    Ref<DownloadBuffer> buffer; // until `OnDestroy`

    void ReceiveContentLength(int64_t length) override;
    bool ReceiveData(std::string_view bytes) override;
};

} // namespace Client
