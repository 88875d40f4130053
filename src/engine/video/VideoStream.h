#pragma once

#include "engine/video/VideoDecoder.h"

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Engine::Video {

// Opens a video and decodes it some pictures ahead, on a thread of its own. Its errors are raised by the next call.
class VideoStream {
public:
    using Opening = std::function<std::unique_ptr<VideoDecoder>()>; // runs on that thread
    explicit VideoStream(Opening open);

    VideoDecoder* Open(bool waits); // for its properties; null until it is open
    // The latest picture up to the one that is due; false if that was taken before. Late ones are left out.
    bool Take(int64_t due, std::vector<uint32_t>& pixels, bool waits);
    void GoTo(int64_t number);

private:
    struct Picture {
        int64_t number;
        std::vector<uint32_t> pixels;
    };
    static constexpr size_t mostAhead = 4;

    std::mutex lock; // of the rest
    std::condition_variable_any changed;
    std::unique_ptr<VideoDecoder> decoder;
    std::vector<Picture> ahead;
    std::vector<std::vector<uint32_t>> unused; // memory for pictures
    int64_t next = 0;                          // to be decoded
    int64_t taken = -1;
    int jumps = 0; // counts calls of `GoTo`, which make pictures that were begun before useless
    std::string error;
    std::jthread thread; // last, so that it ends first

    void Run(const std::stop_token& stop, Opening open);
    void DecodeNext(const std::stop_token& stop);
};

} // namespace Engine::Video
