#include "builder/importers/Importer.h"
#include "engine/video/VideoPlayer.h"

namespace Builder {

void ImportVideo(Import& import) {
    std::string file = import.Read();
    Video::VideoDecoder check(file); // raises errors that otherwise only players would find, in the log
    import.Add<Video::VideoClip>(import.name, json::object(), std::move(file));
}

} // namespace Builder
