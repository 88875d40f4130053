#include "builder/importers/Importer.h"
#include "engine/video/VideoPlayer.h"

namespace Builder {

void ImportVideo(Import& import) {
    std::string file = import.Read();
    Video::VideoDecoder check(file); // raises what players would only find in the log
    import.Add<Video::VideoClip>(import.name, json::object(), std::move(file));
}

} // namespace Builder
