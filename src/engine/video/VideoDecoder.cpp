/*
 * Takes an Ogg file apart and decodes its Theora pictures. The constructor goes through all pages
 * once, collects the packets of the pictures in memory and copies the pages of the first Vorbis
 * stream into `sound`. `Read` then feeds packets to the decoder in their order, since most
 * pictures build on earlier ones, and converts the last result to RGBA. `Stream` holds the state
 * of the libraries between calls.
 */
#include "engine/video/VideoDecoder.h"

#include <theora/theoradec.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <span>
#include <stdexcept>

namespace Engine::Video {

namespace {

constexpr uint32_t mostPixels = 4096 * 2304; // a small file could claim to need all memory

// The pages of a file, one after the other.
class Pages {
public:
    // Keeps only a view, so the file must outlast this object.
    explicit Pages(std::string_view file) : file(file) { ogg_sync_init(&sync); }
    ~Pages() { ogg_sync_clear(&sync); }
    Pages(const Pages&) = delete;

    // The page points into the memory of `sync` and holds only until the next call.
    bool Next(ogg_page& page) {
        while (true) {
            const int found = ogg_sync_pageout(&sync, &page);
            if (found > 0) return true;
            // A negative result means that bytes had to be skipped. Bytes left over at the end of
            // the file are a page that was cut off.
            if (found < 0 || (file.empty() && sync.fill > sync.returned)) throw std::runtime_error("damaged, or no Ogg file");
            if (file.empty()) return false;
            // Hands over at most 65536 bytes at a time, and only when no whole page is left in the
            // buffer.
            const size_t size = std::min(file.size(), size_t{1} << 16);
            std::memcpy(ogg_sync_buffer(&sync, static_cast<long>(size)), file.data(), size);
            ogg_sync_wrote(&sync, static_cast<long>(size));
            file.remove_prefix(size);
        }
    }

private:
    std::string_view file;
    ogg_sync_state sync;
};

bool Begins(const ogg_page& page, std::string_view with) {
    const std::string_view body(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
    return ogg_page_bos(&page) && body.starts_with(with);
}

// The values are 256 times as large as the colours. Sums may lie outside of a byte, hence the
// clamp.
int ToByte(int value) { return std::clamp(value >> 8, 0, 255); }

// Converts one row.
void ToPixels(const uint8_t* light, const uint8_t* blue, const uint8_t* red, std::span<uint32_t> pixels) {
    for (size_t i = 0; i < pixels.size(); ++i) {
        // Stretches light from 16 to 235 to the full range, and 128 rounds. Light 235 without
        // colour gives 298 * 219 + 128 = 65390, and 65390 >> 8 = 255.
        const int y = 298 * (light[i] - 16) + 128, b = blue[i] - 128, r = red[i] - 128;
        // Red lies in the lowest byte, alpha in the highest.
        const int color = ToByte(y + 409 * r) | ToByte(y - 100 * b - 208 * r) << 8 | ToByte(y + 516 * b) << 16;
        pixels[i] = 0xFF000000 | static_cast<uint32_t>(color);
    }
}

// Doubles the colours, which two pixels share. Without such pairs `ToPixels` is three times as fast.
void Double(const uint8_t* from, std::vector<uint8_t>& to) {
    // Frame widths in Theora are multiples of 16, so no odd column is left over.
    for (size_t i = 0; i < to.size() / 2; ++i) to[2 * i] = to[2 * i + 1] = from[i];
}

} // namespace

struct VideoDecoder::Stream {
    ogg_stream_state packets{};
    bool hasBegun = false;
    th_info info;
    th_comment comment;
    th_setup_info* setup = nullptr;
    th_dec_ctx* decoder = nullptr;

    std::string bytes; // of all pictures
    // Where each picture ends in `bytes`. It starts where the one before ends.
    std::vector<size_t> ends;
    int64_t next = 0; // the picture that would be decoded next
    std::array<std::vector<uint8_t>, 2> doubled;

    Stream() {
        th_info_init(&info);
        th_comment_init(&comment);
    }
    ~Stream() {
        // Only `Take` sets the packets up, so without a page there is nothing to clear.
        if (hasBegun) ogg_stream_clear(&packets);
        th_decode_free(decoder);
        th_setup_free(setup);
        th_comment_clear(&comment);
        th_info_clear(&info);
    }

    void Take(ogg_page& page);
    void Open();
    ogg_packet PacketOf(int64_t number) {
        // With ends of 100 and 130, picture 1 has the 30 bytes from 100 on.
        const size_t first = number ? ends[static_cast<size_t>(number) - 1] : 0, end = ends[static_cast<size_t>(number)];
        // The packet points into `bytes` and owns nothing. -1 stands for an unknown position.
        return {reinterpret_cast<unsigned char*>(&bytes[first]), static_cast<long>(end - first), 0, 0, -1, number};
    }
    bool IsKey(int64_t number) {
        ogg_packet packet = PacketOf(number);
        return th_packet_iskeyframe(&packet) > 0;
    }
    void Convert(std::vector<uint32_t>& pixels);
};

void VideoDecoder::Stream::Take(ogg_page& page) {
    if (!hasBegun) ogg_stream_init(&packets, ogg_page_serialno(&page));
    hasBegun = true;
    ogg_stream_pagein(&packets, &page);
    ogg_packet packet;
    // 0 means that the next packet needs another page. It is then completed by a later call.
    for (int found; (found = ogg_stream_packetout(&packets, &packet)) != 0;) {
        if (found < 0) throw std::runtime_error("damaged: a part is missing");
        // Headers give a positive result. The first packet that gives 0 is already a picture and
        // is stored below; from then on `ends` is not empty and no packet is tried as a header.
        const int header = ends.empty() ? th_decode_headerin(&info, &comment, &setup, &packet) : 0;
        if (header < 0) throw std::runtime_error("damaged Theora pictures");
        if (header > 0) continue;
        // Copied, as the library reuses its memory for later pages.
        bytes.append(reinterpret_cast<const char*>(packet.packet), static_cast<size_t>(packet.bytes));
        ends.push_back(bytes.size());
    }
}

void VideoDecoder::Stream::Open() {
    if (ends.empty()) throw std::runtime_error("no Theora pictures: save it as Ogg Theora");
    // Multiplied in 64 bits, as 32 could overflow, and checked before the decoder takes memory for
    // its frames.
    if (uint64_t{info.frame_width} * info.frame_height > mostPixels) throw std::runtime_error("larger than 4096 x 2304 pixels");
    if (!info.fps_numerator || !info.fps_denominator || !(decoder = th_decode_alloc(&info, setup)))
        throw std::runtime_error("damaged Theora pictures");
}

void VideoDecoder::Stream::Convert(std::vector<uint32_t>& pixels) {
    th_ycbcr_buffer planes;
    // The planes belong to the decoder and have the size of the frame, of which the visible
    // picture is a part.
    th_decode_ycbcr_out(decoder, planes);
    const int down = info.pixel_fmt == TH_PF_420; // colours may have half the rows, and half the columns
    const size_t width = info.pic_width, height = info.pic_height;
    pixels.resize(width * height);
    for (size_t row = 0; row < height; ++row) {
        // Theora counts rows from the top, textures from the bottom: with 480 rows and no offset,
        // row 0 reads row 479, and in halved colours row 239.
        const auto from = static_cast<int>(info.pic_y + height - 1 - row);
        const auto in = [&](int plane, int y) { return planes[plane].data + static_cast<ptrdiff_t>(y) * planes[plane].stride; };
        std::array<const uint8_t*, 2> colors = {in(1, from >> down), in(2, from >> down)};
        // Doubled over the whole width of the frame, so that `pic_x` fits all three planes.
        for (size_t i = 0; i < 2 && info.pixel_fmt != TH_PF_444; ++i) {
            doubled[i].resize(info.frame_width);
            Double(colors[i], doubled[i]);
            colors[i] = doubled[i].data();
        }
        ToPixels(in(0, from) + info.pic_x, colors[0] + info.pic_x, colors[1] + info.pic_x, std::span(pixels).subspan(row * width, width));
    }
}

VideoDecoder::VideoDecoder(std::string_view file) : stream(std::make_unique<Stream>()) {
    Pages pages(file);
    int soundSerial = 0;
    for (ogg_page page; pages.Next(page);) {
        const int serial = ogg_page_serialno(&page);
        // The first Theora stream is taken, further ones are passed over.
        if (stream->hasBegun ? serial == stream->packets.serialno : Begins(page, "\x80theora")) stream->Take(page);
        // The page that begins the sound is appended as well. Afterwards only pages with its
        // serial follow, whole with their headers, which makes an Ogg file of its own.
        if (sound.empty() && Begins(page, "\x01vorbis"))
            soundSerial = serial;
        else if (sound.empty() || serial != soundSerial)
            continue;
        sound.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
        sound.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
    }
    // Only now are all headers and pictures known.
    stream->Open();
    width = static_cast<int>(stream->info.pic_width), height = static_cast<int>(stream->info.pic_height);
    frameRate = static_cast<double>(stream->info.fps_numerator) / stream->info.fps_denominator;
    frameCount = static_cast<int64_t>(stream->ends.size());
}

VideoDecoder::~VideoDecoder() = default;

// The number must be from 0 to `frameCount` - 1. Goes back to the nearest key frame, as decoding
// can only start there.
void VideoDecoder::Read(int64_t number, std::vector<uint32_t>& pixels, const std::stop_token& stop) {
    int64_t from = number;
    while (from > 0 && !stream->IsKey(from)) --from;
    // Goes on from the last picture if that is shorter. With key frame 40, `next` 50 and number
    // 52, only 50 to 52 are decoded. If `next` is number + 1, the decoder still holds the picture
    // and nothing is decoded.
    if (stream->next > from && stream->next <= number + 1) from = stream->next;
    for (; from <= number && !stop.stop_requested(); ++from) {
        const ogg_packet packet = stream->PacketOf(from);
        if (th_decode_packetin(stream->decoder, &packet, nullptr) < 0) throw std::runtime_error("damaged Theora pictures");
        // Noted after each picture, so that `next` is also right after a stop or an error.
        stream->next = from + 1;
    }
    stream->Convert(pixels);
}

} // namespace Engine::Video
