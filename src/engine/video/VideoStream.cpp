/*
 * Passes pictures from a decoding thread to callers, with one lock and one condition variable for
 * both sides. Run opens the decoder and keeps filling ahead, Take empties it from the front, and
 * GoTo discards it and sets where to go on. Pixel memory circulates between ahead, unused and the
 * caller's vector. An exception ends the thread's work and stays as text, which Open and Take
 * raise.
 */
#include "engine/video/VideoStream.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Engine::Video {

VideoStream::VideoStream(Opening open)
    : thread([this, open = std::move(open)](const std::stop_token& stop) mutable { Run(stop, std::move(open)); }) {}

// On the stream's own thread.

void VideoStream::Run(const std::stop_token& stop, Opening open) {
    try {
        auto opened = open();
        open = nullptr; // which may hold the file
        {
            const std::scoped_lock guard(lock);
            decoder = std::move(opened);
            ahead.reserve(mostAhead);
            const std::vector<uint32_t> picture(static_cast<size_t>(decoder->width) * static_cast<size_t>(decoder->height));
            unused.assign(mostAhead + 2, picture); // one is being decoded, one is shown
        }
        changed.notify_all();
        while (!stop.stop_requested()) DecodeNext(stop);
    } catch (const std::exception& failure) {
        const std::scoped_lock guard(lock);
        error = failure.what();
        changed.notify_all();
    }
}

void VideoStream::DecodeNext(const std::stop_token& stop) {
    std::unique_lock guard(lock);
    // Sleeps while enough is ahead or the last picture has been begun; GoTo can wake it from
    // either. False means that a stop was asked for.
    if (!changed.wait(guard, stop, [this] { return ahead.size() < mostAhead && next < decoder->frameCount; })) return;
    Picture picture{next++, {}};
    const int jump = jumps;
    if (!unused.empty()) {
        picture.pixels = std::move(unused.back());
        unused.pop_back();
    }
    // Decoding runs without the lock, so that Take and GoTo need not wait for it.
    guard.unlock();
    decoder->Read(picture.number, picture.pixels, stop);
    guard.lock();
    // A GoTo during the decoding has made this picture stale, so only its memory is kept.
    if (jump == jumps)
        ahead.push_back(std::move(picture));
    else
        unused.push_back(std::move(picture.pixels));
    changed.notify_all();
}

// On other threads.

VideoDecoder* VideoStream::Open(bool waits) {
    std::unique_lock guard(lock);
    if (waits) changed.wait(guard, [this] { return decoder || !error.empty(); });
    if (!error.empty()) throw std::runtime_error(error);
    return decoder.get();
}

bool VideoStream::Take(int64_t due, std::vector<uint32_t>& pixels, bool waits) {
    std::unique_lock guard(lock);
    const int64_t before = taken;
    const auto take = [&] {
        // With 3, 4 and 5 ahead and 4 due, 3 and then 4 are swapped into the caller's vector, and
        // 5 stays.
        for (; !ahead.empty() && ahead.front().number <= due; ahead.erase(ahead.begin())) {
            taken = ahead.front().number;
            std::swap(pixels, ahead.front().pixels);
            unused.push_back(std::move(ahead.front().pixels));
        }
        // Skips what is already late: with 7 next and 10 due, decoding goes on at 10. It never
        // goes back here; that takes GoTo.
        next = std::max(next, due);
        changed.notify_all();
        return taken == due || !error.empty();
    };
    if (!take() && waits) changed.wait(guard, take);
    if (!error.empty()) throw std::runtime_error(error);
    return taken != before;
}

void VideoStream::GoTo(int64_t number) {
    const std::scoped_lock guard(lock);
    for (Picture& picture : ahead) unused.push_back(std::move(picture.pixels));
    ahead.clear();
    next = number;
    taken = -1;
    ++jumps;
    changed.notify_all();
}

} // namespace Engine::Video
