/*
 * Carries the bytes of a download through a ring in memory to a file. `StartReceiveData` opens the
 * file, `ReceiveData` fills the ring, `Update` drains it a little each time, and `StopReceiveData`
 * marks that no more will come. `CompleteIfDone` ends the download once the ring is empty or
 * something has failed. A failure doesn't call back by itself: it marks the download, and the
 * callback follows when receiving has stopped, so the owner must always call `StopReceiveData` or
 * `Cancel`.
 */
#include "assets/downloads/DownloadBuffer.h"

#include "assets/downloads/DownloadBufferMgr.h"
#include "core/files/DataFolder.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(DownloadBuffer) {}

DownloadFigures& DownloadFigures::operator+=(const DownloadFigures& other) {
    writes += other.writes, received += other.received, copied += other.copied, written += other.written;
    finished += other.finished, failed += other.failed;
    return *this;
}

// Each rate is cut back to the type of its field, so 3 writes in 2 seconds give 1. The counts of
// ended downloads aren't rates and stay as they are.
DownloadFigures DownloadFigures::operator/(float seconds) const {
    const auto part = [&](auto value) { return static_cast<decltype(value)>(static_cast<double>(value) / seconds); };
    return {part(writes), part(received), part(copied), part(written), finished, failed};
}

DownloadFigures DownloadBuffer::TakeFigures() {
    const DownloadFigures taken = figures;
    figures = {.finished = taken.finished, .failed = taken.failed};
    return taken;
}

void DownloadBuffer::StartReceiveData(const std::string& target, int size, Callback whenDone, int data) {
    isInUse = true;
    isFinished = hasFailed = false;
    path = target, totalSize = size, receivedSize = 0;
    callback = std::move(whenDone), callbackData = data;
    try {
        // An error while the file is being made leaves the buffer in use but failed, so the caller
        // still hears of it through the callback.
        const std::filesystem::path full = FilePlace(InDataFolder(target));
        if (std::filesystem::exists(full)) Debug::LogError(Format("[DownloadBuffer] BigBug, exists {0}", path));
        file.emplace(full);
        file->NeedRoom(size);
    } catch (const std::exception& error) {
        Fail(Format("[DownloadBuffer] CreateFile Faild {0} {1}", path, error.what()));
    }
}

void DownloadBuffer::ReceiveData(std::string_view bytes) {
    if (!isInUse) return;
    receivedSize += static_cast<int64_t>(bytes.size());
    if (DownloadBufferMgr::IsDebug) figures.received += static_cast<int64_t>(bytes.size());
    if (receivedSize > totalSize) return Fail(); // or a server could fill the disk
    // With a length of 100, 30 used and 250 bytes arriving, the old 30 go out first, then 150
    // straight to the file, and the last 100 fill the ring. With 70 used and 50 arriving, only the
    // oldest 20 are written. The file thus gets its bytes in order.
    if (const size_t kept = priority > 0 ? length : 0; bytes.size() > kept) {
        WriteOut(used);
        WriteFile(bytes.substr(0, bytes.size() - kept));
        bytes.remove_prefix(bytes.size() - kept);
    } else if (const size_t free = length - used; bytes.size() > free)
        WriteOut(bytes.size() - free);
    Append(bytes);
}

// The caller has made room: `used` plus the new bytes never exceeds `length`. In a ring of 8 with
// `first` 5 and `used` 2, three bytes go to places 7, 0 and 1.
void DownloadBuffer::Append(std::string_view bytes) {
    if (hasFailed || bytes.empty()) return;
    GrowTo(used + bytes.size());
    const size_t end = (first + used) % ring.size(), straight = std::min(bytes.size(), ring.size() - end);
    std::ranges::copy(bytes.substr(0, straight), ring.begin() + static_cast<ptrdiff_t>(end));
    std::ranges::copy(bytes.substr(straight), ring.begin());
    used += bytes.size();
    if (DownloadBufferMgr::IsDebug) figures.copied += static_cast<int64_t>(bytes.size());
}

void DownloadBuffer::GrowTo(size_t size) {
    if (size <= ring.size()) return;
    // The oldest byte moves to the front before the ring grows. Otherwise the new space would open
    // in the middle of data that wrap around.
    std::ranges::rotate(ring, ring.begin() + static_cast<ptrdiff_t>(first));
    first = 0;
    ring.resize(std::min(std::max(size, 2 * ring.size()), length));
}

void DownloadBuffer::WriteOut(size_t count) {
    while (count && !hasFailed) {
        const std::string_view straight(&ring[first], std::min(count, ring.size() - first));
        // The ring moves on before the write, because `Fail` sets `first` and `used` to 0, and
        // subtracting after that would wrap `used` around. Data that pass the end of the ring take
        // two rounds.
        first = (first + straight.size()) % ring.size();
        used -= straight.size(), count -= straight.size();
        WriteFile(straight);
    }
}

void DownloadBuffer::WriteFile(std::string_view bytes) {
    if (hasFailed || bytes.empty()) return;
    try {
        file->Write(bytes);
        if (DownloadBufferMgr::IsDebug) ++figures.writes, figures.written += static_cast<int64_t>(bytes.size());
    } catch (const std::exception& error) {
        Fail(Format("[DownloadBuffer] WriteData2Disk Faild {0} {1}", path, error.what()));
    }
}

// Only the first failure of a download counts. Later writes and appends see `hasFailed` and do
// nothing, so nobody touches the file that is gone.
void DownloadBuffer::Fail(const std::string& why) {
    if (std::exchange(hasFailed, true)) return;
    if (!why.empty()) Debug::LogError(why);
    if (DownloadBufferMgr::IsDebug)
        Debug::LogError(Format("[DownloadBuffer]下载失败:path:{0} totalSize:{1} receivedSize:{2}", path, totalSize, receivedSize));
    file.reset(); // this deletes the part that was written
    first = used = 0;
}

void DownloadBuffer::Update(float now) {
    if (!isInUse || hasFailed) return;
    if (priority <= 0)
        WriteOut(used);
    else if (used && now >= nextWrite) {
        nextWrite = now + DownloadBufferMgr::WriteCD / static_cast<float>(priority);
        const auto waiting = static_cast<float>(used), fill = waiting / static_cast<float>(length);
        const auto least = static_cast<size_t>(std::max(DownloadBufferMgr::MinWriteSize, 1));
        // Small amounts wait for more, unless the ring is 80% full or the download has ended.
        // Without the last case, a short rest would never be written and the callback would never
        // come.
        if (used >= least || fill >= 0.8f || isFinished) {
            // With a length of 1,000,000, half of it used, priority 1 and a minimum of 1024, this
            // adds 0.5 * 500,000 / 10 = 25,000, so 26,024 bytes are written.
            const auto more = static_cast<size_t>(Maths::RoundToInt(fill * waiting * static_cast<float>(priority) / 10));
            WriteOut(std::min(least + more, used));
        }
    }
    CompleteIfDone();
}

void DownloadBuffer::StopReceiveData() {
    if (!isInUse) return;
    isFinished = true;
    // A download that ends short is a failure, even if each write went well.
    if (receivedSize != totalSize) Fail();
    CompleteIfDone();
}

void DownloadBuffer::CompleteIfDone() {
    if (!isFinished || (!hasFailed && used)) return;
    if (!hasFailed) {
        try {
            file->Finish();
        } catch (const std::exception& error) {
            Fail(Format("[DownloadBuffer] CloseWriter Error {0} {1}", path, error.what()));
        }
    }
    // `hasFailed` is read again, since `Finish` may have failed just now.
    End(!hasFailed, false);
}

// Frees the buffer before the callback, which may start the next download or destroy the buffer.
void DownloadBuffer::End(bool isGood, bool isSilent) {
    file.reset();
    first = used = 0;
    isInUse = isFinished = false;
    priority = 1;
    if (DownloadBufferMgr::IsDebug) {
        ++figures.finished;
        figures.failed += !isGood;
    }
    // The callback is taken out first, so that a download started from within it can store its
    // own.
    const Callback told = std::exchange(callback, {});
    if (!isSilent) Raise(told, isGood, callbackData);
}

void DownloadBuffer::Cancel(bool isSilent) {
    if (isInUse) End(false, isSilent);
}

void DownloadBuffer::Destroy(bool isSilent) {
    // Set before the callback runs, so that whoever still holds the buffer learns from `IsStopped`
    // that it takes no more.
    isDestroyed = true;
    Cancel(isSilent);
}

} // namespace Client
