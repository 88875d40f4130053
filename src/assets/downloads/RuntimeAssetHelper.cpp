/*
 * Saves the data of web requests in the data folder, either in one call or in slices over several
 * frames, and deletes files and folders there. Each path goes through `InDataFolder` before it is
 * used. The variants differ in how they tell of a failure: by an exception, by their result, or by
 * the answer at the end of the routine.
 */
#include "assets/downloads/RuntimeAssetHelper.h"

#include "core/Scheduler.h"
#include "core/files/DataFolder.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/platform/Debug.h"

namespace Client {

using Networking::WebRequest;

ENGINE_DESCRIBE(RuntimeAssetHelper::WriteHandle) {}

// A missing request or handler gives an empty view, the same as a request without data. The view
// doesn't own the bytes, so it must not outlive them.
static std::string_view DataOf(const WebRequest* request) {
    return request && request->downloadHandler ? request->downloadHandler->GetData() : std::string_view();
}

void RuntimeAssetHelper::WriteWebRequestData(const std::string& path, const WebRequest* request) {
    FileWriter::Write(FilePlace(InDataFolder(path)), DataOf(request));
}

bool RuntimeAssetHelper::TryWriteWebRequestData(const std::string& path, const WebRequest* request) {
    // Having no data is a failure here, whereas `WriteWebRequestData` doesn't check for it.
    if (DataOf(request).empty()) return false;
    try {
        WriteWebRequestData(path, request);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

// The file gets its name in the last step.
static Routine WriteSlices(std::string path, Ref<WebRequest> request, Sys::Action<bool> answer, size_t slice) {
    const std::string data(DataOf(request.Get())); // scripts may dispose of the request meanwhile
    std::optional<FileWriter> file;
    bool isGood = !data.empty();
    // Turns an exception of any step into `isGood` = false. The later steps are then skipped, but
    // the routine still reaches its answer.
    const auto attempt = [&](auto step) {
        try {
            step();
        } catch (const std::exception& error) {
            Debug::LogError("[RuntimeAssetHelper]" + path + ", " + error.what());
            isGood = false;
        }
    };
    if (isGood) attempt([&] { file.emplace(FilePlace(InDataFolder(path))); });
    // With 250,000 bytes and slices of 102,400, the writes are 102,400, 102,400 and 45,200. A
    // frame passes after each, the last one too, before the file is finished.
    for (size_t start = 0; isGood && start < data.size(); start += slice) {
        attempt([&] { file->Write(std::string_view(data).substr(start, slice)); });
        if (isGood) co_await NextFrame();
    }
    if (isGood) attempt([&] { file->Finish(); });
    Raise(answer, isGood);
}

Ref<RuntimeAssetHelper::WriteHandle> RuntimeAssetHelper::TryWriteWebRequestDataByStream(const std::string& path,
                                                                                        const Ref<WebRequest>& request,
                                                                                        const Sys::Action<bool>& answer,
                                                                                        int bytesPerFrame) {
    // At least 1, since a slice of 0 would never move `start` on and the loop would not end.
    const auto slice = static_cast<size_t>(std::max(bytesPerFrame, 1));
    // The routine takes its arguments by value, because it goes on after this call has returned.
    return New<WriteHandle>(Kestrom::Scheduler::RunRoutine(WriteSlices(path, request, answer, slice)));
}

void RuntimeAssetHelper::DeleteDirectory(const std::string& path) {
    const std::filesystem::path folder = InDataFolder(path);
    Debug::Guard("RuntimeAssetHelper", "DeleteDirectory " + path, [&] {
        if (std::filesystem::is_directory(folder)) Files::DeleteFolder(folder);
    });
}

void RuntimeAssetHelper::DeleteFile(const std::string& path) {
    const std::filesystem::path file = FilePlace(InDataFolder(path));
    Debug::Guard("RuntimeAssetHelper", "DeleteFile " + path, [&] {
        // `remove` would also delete an empty folder, so folders are left out. A file that doesn't
        // exist is no error.
        if (!std::filesystem::is_directory(file)) std::filesystem::remove(file);
    });
}

} // namespace Client
