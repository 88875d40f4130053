#pragma once

#include "engine/data/FileWriter.h"
#include "engine/object/Actions.h"

#include <optional>

namespace Client {

// Counts what buffers did, only while `DownloadBufferMgr::IsDebug`.
struct DownloadFigures {
    int writes = 0;                                // to the disk
    int64_t received = 0, copied = 0, written = 0; // bytes: in all, into the ring, to the disk
    int finished = 0, failed = 0;                  // downloads that ended since the buffer was made, and the bad ones

    DownloadFigures& operator+=(const DownloadFigures& other);
    DownloadFigures operator/(float seconds) const;
};

// Takes a download on its way to the disk: a ring of bytes, which is written out over several frames, faster the fuller it is. It serves
// one download after another. The ring takes memory only as data come, up to its length.
class DownloadBuffer : public Sys::Object {
    ENGINE_TYPE(DownloadBuffer, Sys::Object)

public:
    using Callback = Sys::Action<bool, int>; // whether the file is there; the caller's own number

    explicit DownloadBuffer(int size) : length(static_cast<size_t>(std::max(size, 0))) {}

    int64_t GetUsed() const { return static_cast<int64_t>(used); }
    int64_t GetTotalSize() const { return isInUse ? totalSize : 0; } // of the download under way, as the next
    int64_t GetReceivedSize() const { return isInUse ? receivedSize : 0; }
    DownloadFigures TakeFigures(); // since the last call
    int GetLength() const { return static_cast<int>(length); }
    bool IsInUse() const { return isInUse; }
    bool IsStopped() const { return hasFailed || isDestroyed; } // receiving more is pointless

    void StartReceiveData(const std::string& path, int size, Callback callback, int callbackData);
    void ReceiveData(std::string_view bytes);
    void StopReceiveData();                                        // the callback comes once the last byte is in the file
    void SetPriority(int value) { priority = std::max(value, 0); } // 0: straight to the disk
    void Update(float now);
    void Cancel(bool isSilent = false); // the download under way, if there is one
    void Destroy(bool isSilent);        // it never serves again

private:
    const size_t length;
    std::vector<char> ring;
    size_t first = 0, used = 0; // in the ring

    bool isInUse = false, hasFailed = false, isFinished = false, isDestroyed = false;
    std::optional<FileWriter> file;
    std::string path;
    int64_t totalSize = 0, receivedSize = 0;
    Callback callback;
    int callbackData = 0;
    int priority = 1;
    float nextWrite = 0;
    DownloadFigures figures;

    void Append(std::string_view bytes);
    void GrowTo(size_t size);
    void WriteOut(size_t count);
    void WriteFile(std::string_view bytes);
    void Fail(const std::string& why = "");
    void CompleteIfDone();
    void End(bool isGood, bool isSilent);
};

} // namespace Client
