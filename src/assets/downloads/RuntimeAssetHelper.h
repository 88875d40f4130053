#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/Routine.h"
#include "engine/web/WebRequest.h"

namespace Client {

// Writes and deletes files for scripts, all within the data folder. The data of a request are written completely or not at all.
struct RuntimeAssetHelper {
    // A write that goes on over several frames.
    class WriteHandle : public Sys::Object {
        ENGINE_TYPE(WriteHandle, Sys::Object)

    public:
        explicit WriteHandle(RoutineHandle routine = {}) : routine(routine) {}
        void Stop() { routine.Stop(); } // without an answer and without a file

    private:
        RoutineHandle routine;
    };

    static void WriteWebRequestData(const std::string& path, const Networking::WebRequest* request); // raises when it can't
    static bool TryWriteWebRequestData(const std::string& path, const Networking::WebRequest* request);
    static Ref<WriteHandle> TryWriteWebRequestDataByStream(const std::string& path, const Ref<Networking::WebRequest>& request,
                                                           const Sys::Action<bool>& answer, int bytesPerFrame = 102400);
    static void DeleteDirectory(const std::string& path); // with all in it, read-only files too
    static void DeleteFile(const std::string& path);
};

} // namespace Client
