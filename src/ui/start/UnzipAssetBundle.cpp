/*
 * Unpacks the archives named in a packaged list into the persistent data folder. `Start` skips
 * this if a marker file shows that it was done; else a routine takes one archive after another,
 * each in a job, and updates the progress between them. The marker is written after the last one,
 * so a failure leads to a new try at the next start. The callback follows an unpacking that
 * failed, too.
 */
#include "ui/start/UnzipAssetBundle.h"

#include "core/Scheduler.h"
#include "core/files/DataFolder.h"
#include "core/files/StreamingAssets.h"
#include "engine/data/FileWriter.h"
#include "engine/data/ZipReader.h"
#include "engine/jobs/Jobs.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "ui/start/UnzipAssetBundleView.h"

#include <algorithm>
#include <atomic>

namespace Client {

namespace fs = std::filesystem;

namespace {

fs::path Folder() { return fs::path(Application::GetPersistentDataPath()) / "AssetCache"; }
fs::path Marker() { return Folder() / "unziped.txt"; }

// A marker of an older package doesn't count. The stored version changes when the game starts, which is later.
bool IsDone() {
    const std::string version = PlayerPrefs::GetString("GameRootPackageVersion");
    // With 1.2 stored and 1.3 running, the marker is ignored and everything is unpacked again. If
    // no version is stored yet, the marker alone decides.
    return fs::is_regular_file(Marker()) && (version.empty() || version == Application::GetVersion());
}

// Returns each archive once, in the order of the list.
std::vector<std::string> ReadZipList() {
    std::vector<std::string> archives;
    const std::string list = Kestrom::StreamingAssets::ReadAllText("zip_list.txt");
    for (const std::string_view line : Split(list, '\n')) {
        const std::vector<std::string_view> fields = Split(line, ' ');
        // The line "a.zip 120" yields a.zip; the second field isn't used. Empty lines and others
        // without exactly two fields are skipped.
        if (fields.size() == 2 && std::ranges::find(archives, fields[0]) == archives.end()) archives.emplace_back(fields[0]);
    }
    return archives;
}

// An archive that a job unpacks. The job stops early when this object is destroyed.
class Unpacking {
public:
    // The job gets copies and a share in `state`, and no reference to this object. `state` must be
    // declared before `job`, as it is captured while `job` is initialized.
    Unpacking(const std::string& archive, const fs::path& folder)
        : job(Jobs::ParallelFor(1, 1, [archive, folder, state = state](int) { state->Unpack(archive, folder); })) {}
    ~Unpacking() {
        // The job reads the flag before each entry, so the wait lasts at most for the one in
        // progress.
        state->isStopped = true;
        job.Complete();
    }
    bool IsCompleted() const { return job.IsCompleted(); }
    // The job writes this string without a lock, hence the wait for its completion.
    const std::string& GetError() const { return state->error; } // once completed; empty: all is there

private:
    struct State {
        std::atomic<bool> isStopped = false;
        std::string error;

        void Unpack(const std::string& file, const fs::path& folder) {
            try {
                const ZipReader archive(file);
                for (const ZipReader::Entry& entry : archive.Entries()) {
                    if (isStopped) return;
                    ZipReader::Entry placed = entry;
                    // "AssetBundle/ui/a.ab" becomes "ui/a.ab". The check follows the removal,
                    // which can itself form a way up: ".AssetBundle/./x" becomes "../x".
                    placed.name = Replace(entry.name, "AssetBundle/", "");
                    if (!placed.IsSafe()) throw std::runtime_error("leads out of the folder: " + entry.name);
                    // Entries for folders are skipped; "AssetBundle/" itself has become empty by
                    // now.
                    if (placed.name.empty() || placed.name.ends_with('/')) continue;
                    placed.ExtractTo(FilePlace(folder / placed.name));
                }
            } catch (const std::exception& failure) {
                error = failure.what();
            }
        }
    };
    const std::shared_ptr<State> state = std::make_shared<State>();
    JobHandle job;
};

// The list is taken by value, so it lives in the coroutine's frame. A reference could dangle once
// the caller has returned.
Routine UnpackAll(std::vector<std::string> archives) {
    Debug::Log("[UnzipAssetBundle] start unzip all file");
    const UnzipAssetBundleView view;
    view.SetProgress(0, 100);
    for (size_t i = 0; i < archives.size(); ++i) {
        // Lives for one turn of the loop, so an archive's job has ended before the next one
        // starts.
        const Unpacking unpacking(archives[i], Folder());
        co_await Until([&] { return unpacking.IsCompleted(); });
        view.SetProgress(i + 1, archives.size());
        if (unpacking.GetError().empty()) continue;
        Debug::LogError(unpacking.GetError());
        // Ends the loop, so neither the remaining archives nor the marker are written.
        throw std::runtime_error("[UnZipAllFile] unzip fail " + archives[i]);
    }
    Debug::Log("[UnZipAllFile] unzip succ");
    FileWriter::Write(FilePlace(Marker()), std::to_string(archives.size()));
}

Routine Run(std::vector<std::string> archives, std::function<void()> finishCallback) {
    try {
        co_await UnpackAll(std::move(archives));
    } catch (const std::exception& error) {
        Debug::LogError(error.what());
    }
    // Stands outside the try block, so it runs after a failure as well, and an exception of its
    // own isn't logged as one of the unpacking.
    finishCallback();
}

} // namespace

void UnzipAssetBundle::Start(std::function<void()> finishCallback) {
    std::vector<std::string> archives;
    if (!IsDone()) archives = ReadZipList();
    // With nothing to unpack, the callback runs before `Start` returns; otherwise the routine
    // calls it at its end.
    if (archives.empty()) return finishCallback();
    unpacking = Kestrom::Scheduler::RunRoutine(Run(std::move(archives), std::move(finishCallback)));
}

} // namespace Client
