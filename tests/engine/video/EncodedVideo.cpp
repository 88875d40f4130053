/*
 * Encodes a painted picture for each frame and, if there is a sound callback, its sound, and joins
 * both into an Ogg file held in a string. AddPictures and AddSound each fill a Track, which turns
 * packets into finished pages marked with the time they end at. Encode then lays out the first
 * header pages, the other headers and the data pages by time.
 */
#include "EncodedVideo.h"

#include <theora/theoraenc.h>
#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <stdexcept>
#include <vector>

namespace {

// One stream of the file: its finished pages, each with the time at which it ends.
class Track {
public:
    struct Page {
        double end;
        std::string bytes;
    };
    std::vector<Page> headers, pages;

    explicit Track(int serial) { ogg_stream_init(&stream, serial); }
    ~Track() { ogg_stream_clear(&stream); }
    Track(const Track&) = delete;

    // The flush after each packet gives it pages of its own, so that one end time holds for a
    // whole page. Left to itself, Ogg would gather several packets in a page.
    void Add(ogg_packet packet, double end) {
        ogg_stream_packetin(&stream, &packet);
        Flush(pages, end);
    }
    void AddHeader(ogg_packet packet) {
        ogg_stream_packetin(&stream, &packet);
        Flush(headers, 0);
    }

private:
    ogg_stream_state stream;

    void Flush(std::vector<Page>& to, double end) {
        for (ogg_page page; ogg_stream_flush(&stream, &page);) {
            std::string& bytes = to.emplace_back(Page{end, {}}).bytes;
            // The page points into buffers that the stream uses again, so its bytes are copied at
            // once.
            bytes.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
            bytes.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
        }
    }
};

// Adding a half makes the cast round. The clamp comes first, as casting a float far outside of the
// range is undefined.
unsigned char ToByte(float value) { return static_cast<unsigned char>(std::clamp(value + 0.5f, 0.0f, 255.0f)); }

void AddPictures(Track& track, const EncodedVideo& video) {
    // Theora codes blocks of 16 by 16, so sizes are rounded up: 90 becomes 96, 48 stays. The pic_
    // sizes tell players how much of that to show.
    const auto whole = [](int size) { return static_cast<ogg_uint32_t>((size + 15) / 16 * 16); };
    th_info info;
    th_info_init(&info);
    info.frame_width = whole(video.width), info.frame_height = whole(video.height);
    info.pic_width = static_cast<ogg_uint32_t>(video.width), info.pic_height = static_cast<ogg_uint32_t>(video.height);
    info.fps_numerator = static_cast<ogg_uint32_t>(video.frameRate), info.fps_denominator = 1;
    info.pixel_fmt = TH_PF_420;
    info.quality = 55;
    // Allows for 2^6 = 64 pictures from one key picture to the next, so keyFrames must not be
    // larger.
    info.keyframe_granule_shift = 6;
    th_enc_ctx* encoder = th_encode_alloc(&info);
    if (!encoder) throw std::runtime_error("no such video");
    auto keys = static_cast<ogg_uint32_t>(video.keyFrames);
    th_encode_ctl(encoder, TH_ENCCTL_SET_KEYFRAME_FREQUENCY_FORCE, &keys, sizeof(keys));
    th_comment comment;
    th_comment_init(&comment);
    ogg_packet packet;
    while (th_encode_flushheader(encoder, &comment, &packet) > 0) track.AddHeader(packet);

    const int width = static_cast<int>(info.frame_width), height = static_cast<int>(info.frame_height);
    std::vector<unsigned char> light(static_cast<size_t>(width * height)), blue(light.size() / 4), red(light.size() / 4);
    for (int frame = 0; frame < video.frameCount; ++frame) {
        for (int row = 0; row < height; ++row)
            for (int x = 0; x < width; ++x) {
                const int y = std::max(video.height - 1 - row, 0); // rows run from the top down
                // Beyond the picture its last column and bottom row are repeated, so that the
                // padding brings no hard edge into the blocks.
                const Engine::Color32 color = video.paint(frame, std::min(x, video.width - 1), y);
                const float r = color.r, g = color.g, b = color.b;
                // Four pixels share one sample in blue and red, and the last one written wins: of
                // rows 0 and 1 and columns 0 and 1 it is row 1, column 1.
                const auto at = static_cast<size_t>(row * width + x), half = static_cast<size_t>(row / 2 * (width / 2) + x / 2);
                // White gives 16 + 0.859 * 255, about 235. Grays leave blue and red at 128, as
                // their factors add up to 0.
                light[at] = ToByte(16 + 0.257f * r + 0.504f * g + 0.098f * b);
                blue[half] = ToByte(128 - 0.148f * r - 0.291f * g + 0.439f * b);
                red[half] = ToByte(128 + 0.439f * r - 0.368f * g - 0.071f * b);
            }
        th_ycbcr_buffer planes = {{width, height, width, light.data()},
                                  {width / 2, height / 2, width / 2, blue.data()},
                                  {width / 2, height / 2, width / 2, red.data()}};
        th_encode_ycbcr_in(encoder, planes);
        // The flag marks the last packet as the end of the stream.
        while (th_encode_packetout(encoder, frame == video.frameCount - 1, &packet) > 0)
            track.Add(packet, static_cast<double>(frame + 1) / video.frameRate);
    }
    th_encode_free(encoder);
    th_comment_clear(&comment);
    th_info_clear(&info);
}

void AddSound(Track& track, const EncodedVideo& video) {
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, 1, video.frequency, 0.4f);
    vorbis_comment_init(&comment);
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    ogg_packet headers[3], packet;
    vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
    for (const ogg_packet& header : headers) track.AddHeader(header);
    const int samples = static_cast<int>(video.soundSeconds * static_cast<float>(video.frequency));
    float* values = vorbis_analysis_buffer(&encoder, samples)[0];
    for (int i = 0; i < samples; ++i) values[i] = video.hear(static_cast<float>(i) / static_cast<float>(video.frequency));
    vorbis_analysis_wrote(&encoder, samples);
    // Writing 0 samples ends the sound; without it the last blocks would not come out.
    vorbis_analysis_wrote(&encoder, 0);
    while (vorbis_analysis_blockout(&encoder, &block) == 1) {
        vorbis_analysis(&block, nullptr);
        // The granulepos of a packet counts the samples up to its end: 24000 at 48000 a second is
        // 0.5 s.
        vorbis_bitrate_addblock(&block);
        while (vorbis_bitrate_flushpacket(&encoder, &packet)) track.Add(packet, static_cast<double>(packet.granulepos) / video.frequency);
    }
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
}

} // namespace

std::string EncodedVideo::Encode() const {
    // The serial numbers must differ, for they tell a reader which stream a page belongs to.
    Track pictures(1), sound(2);
    AddPictures(pictures, *this);
    if (hear) AddSound(sound, *this);
    std::string file;
    // The first pages of all streams come before any other.
    for (const Track* track : {&pictures, &sound})
        if (!track->headers.empty()) file += track->headers[0].bytes;
    for (const Track* track : {&pictures, &sound})
        for (size_t i = 1; i < track->headers.size(); ++i) file += track->headers[i].bytes;
    std::vector<Track::Page> pages = pictures.pages;
    pages.insert(pages.end(), sound.pages.begin(), sound.pages.end());
    // Stable, because the pages of one large packet have the same end and must stay in order.
    std::ranges::stable_sort(pages, {}, &Track::Page::end);
    for (const Track::Page& page : pages) file += page.bytes;
    return file;
}
