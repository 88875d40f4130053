#pragma once

#include <cstdint>
#include <memory>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

namespace Engine::Video {

// The pictures of an Ogg file with Theora. Any thread, one at a time.
class VideoDecoder {
public:
    int width = 0, height = 0;
    double frameRate = 0;
    int64_t frameCount = 0;
    std::string sound; // the Vorbis stream beside the pictures, as a file of its own; empty without one

    explicit VideoDecoder(std::string_view file); // which may go afterwards. Raises if it is damaged or holds no pictures
    ~VideoDecoder();

    // Reads a picture as textures have it, row by row from the bottom. Decodes on from the last picture, or from the key frame before.
    // Raises if the data is damaged.
    void Read(int64_t number, std::vector<uint32_t>& pixels, const std::stop_token& stop = {}); // a stopped call returns any picture

private:
    struct Stream;
    std::unique_ptr<Stream> stream;
};

} // namespace Engine::Video
