#pragma once

#include "engine/data/FileWriter.h"
#include "engine/jobs/Jobs.h"
#include "engine/web/DownloadHandler.h"

#include <array>
#include <memory>

namespace Client {

// Writes the body into a file of the data folder, which only appears there when it is complete. If its MD5 is known, a file that isn't the
// right one fails, and what has come of a broken download stays, so that the next one goes on there.
class DownloadHandlerFile : public Networking::DownloadHandler {
    ENGINE_TYPE(DownloadHandlerFile, Networking::DownloadHandler)

public:
    bool isNamedLater = false; // by whoever calls `GiveName`, after the request

    explicit DownloadHandlerFile(std::string path, std::string md5 = "", int64_t mostBytes = INT64_MAX)
        : path(std::move(path)), md5(std::move(md5)) {
        longest = mostBytes;
    }
    void GiveName();
    void Dispose() override; // nothing stays

private:
    const std::string path, md5;
    std::unique_ptr<FileWriter> writer, earlier; // the second has a piece that others may still need
    std::shared_ptr<std::array<std::byte, 16>> digest;
    JobHandle digesting;

    int64_t Resume() override;
    void BeginAnew() override;
    void ReceiveContentLength(int64_t length) override;
    bool ReceiveData(std::string_view bytes) override;
    void CompleteContent() override;
    bool IsReady() override { return digesting.IsCompleted(); }
    bool Fits() override;
    void Finish() override;
    void GiveUp() override;
};

} // namespace Client
