/*
 * Takes pictures of the screen in routines and puts a frame around pictures. Both captures return
 * at once and answer later from their routine: one with a texture, the other with a path once the
 * file has appeared. Saving is immediate: it builds the framed copy in main memory, pixel by
 * pixel, then encodes and writes it.
 */
#include "core/host/services/Screenshots.h"

#include "core/Scheduler.h"
#include "core/files/DataFolder.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Client {

using Kestrom::Scheduler;

static Routine CaptureTexture(std::function<void(Texture2D*)> take, int size, bool convertJPG) {
    // Before the end of the frame the screen wouldn't hold the finished picture.
    co_await EndOfFrame();
    Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture(size);
    if (convertJPG) {
        // The encoded bytes are taken first, as the next line replaces the picture that they come
        // from.
        const std::string file = picture->EncodeToJPG();
        picture = New<Texture2D>(picture->width, picture->height);
        if (!picture->LoadImage(file)) picture = nullptr;
    }
    // The routine's own reference keeps the picture during this call and goes when the routine
    // ends.
    take(picture.Get());
}

void Screenshots::Capture(std::function<void(Texture2D*)> take, int size, bool convertJPG) {
    Scheduler::RunRoutine(CaptureTexture(std::move(take), size, convertJPG));
}

// The path and the answer are values, because the routine outlives the call that started it. An
// exception leaves `isThere` false, so the answer still comes, after the `catch`.
static Routine CaptureFile(std::string path, std::function<void(bool, const std::string&)> answer, int size) {
    bool isThere = false;
    try {
        const std::filesystem::path file = InDataFolder(std::filesystem::path(Application::GetPersistentDataPath()) / path);
        std::filesystem::remove(file); // so that an older picture isn't taken for the new one
        ScreenCapture::CaptureToFile(path, size);
        const double end = Time::Real() + 1; // real time, as the game may be paused
        while (!(isThere = std::filesystem::exists(file)) && Time::Real() <= end) co_await NextFrame();
    } catch (const std::exception& error) {
        Debug::LogError(Format("[Screenshots]Capture, {0}", error.what()));
    }
    if (answer) answer(isThere, isThere ? path : "截屏出错！");
}

void Screenshots::Capture(const std::string& path, std::function<void(bool, const std::string&)> answer, int size) {
    // Accepts a full path as well as a relative one: the persistent folder is cut off, and what
    // remains is also what the answer reports.
    const std::string inside = Replace(path, Application::GetPersistentDataPath() + "/", "");
    Scheduler::RunRoutine(CaptureFile(inside, std::move(answer), size));
}

bool Screenshots::SaveScreenshot(Texture2D& source, const std::string& path, Texture2D* frame) {
    const Ref<Texture2D> framed = PhotoAddFrame(source, frame);
    try {
        FileWriter::Write(InDataFolder(path), framed->EncodeToJPG());
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

namespace {

constexpr int margin = 10, corner = 100;

// A picture in main memory, row after row: with a width of 300, the pixel at x = 5, y = 2 has the
// index 605. One made from a size alone starts transparent.
struct Pixels {
    int width, height;
    std::vector<Color> colors;

    Pixels(int width, int height) : width(width), height(height), colors(static_cast<size_t>(width * height), Color::clear) {}
    explicit Pixels(Texture2D& texture) : width(texture.width), height(texture.height), colors(texture.GetPixels()) {}

    Color& At(int x, int y) { return colors[static_cast<size_t>(y * width + x)]; }

    // Blends a pixel of the frame over one of the picture. Places outside are ignored, as with pictures smaller than the corners.
    void Blend(int x, int y, const Color& over) {
        if (x < 0 || y < 0 || x >= width || y >= height) return;
        Color& under = At(x, y);
        // The frame's alpha is its share: at 0.25 the result is a quarter frame and three quarters
        // picture.
        under = over * over.a + under * (1 - over.a);
    }
};

} // namespace

Ref<Texture2D> Screenshots::PhotoAddFrame(Texture2D& source, Texture2D* frame) {
    // A frame below 200 x 200 pixels would have overlapping corners, so it counts as none. The
    // limit also keeps the row and column `corner + 1`, used for the sides, within the frame. The
    // source itself is returned then, not a copy.
    if (!frame || frame->width < 2 * corner || frame->height < 2 * corner) return &source;
    // A source of 1920 x 1080 gives a picture of 1940 x 1100, in which the source starts at 10,
    // 10.
    Pixels picture(source.width + 2 * margin, source.height + 2 * margin), around(*frame), inner(source);
    for (int y = 0; y < inner.height; ++y)
        for (int x = 0; x < inner.width; ++x) picture.At(x + margin, y + margin) = inner.At(x, y);

    // Where the far corners begin, in the picture and in the frame. For a picture of 1940 x 1100
    // that is 1840 and 1000.
    const int right = picture.width - corner, top = picture.height - corner;
    const int frameRight = around.width - corner, frameTop = around.height - corner;
    struct Corner {
        int x, y, frameX, frameY;
    };
    // Corners are laid on unscaled, so they look the same at every picture size. They reach 90
    // pixels into the source, beyond the margin.
    for (const Corner& one : {Corner{0, 0, 0, 0}, {right, 0, frameRight, 0}, {right, top, frameRight, frameTop}, {0, top, 0, frameTop}})
        for (int y = 0; y < corner; ++y)
            for (int x = 0; x < corner; ++x) picture.Blend(one.x + x, one.y + y, around.At(one.frameX + x, one.frameY + y));
    // The sides repeat the row and the column beside the corners.
    for (const auto& [x, frameX] : {std::pair(0, 0), {right, frameRight}})
        for (int y = corner; y < top; ++y)
            for (int i = 0; i < corner; ++i) picture.Blend(x + i, y, around.At(frameX + i, corner + 1));
    // In a picture 1940 wide, x runs from 100 to 1839 and each step repeats the frame's column
    // 101. At a width of 200 or less the corners leave no gap, and nothing is drawn here.
    for (const auto& [y, frameY] : {std::pair(0, 0), {top, frameTop}})
        for (int x = corner; x < right; ++x)
            for (int i = 0; i < corner; ++i) picture.Blend(x, y + i, around.At(corner + 1, frameY + i));

    const Ref<Texture2D> framed = New<Texture2D>(picture.width, picture.height, TextureFormat::RGBA32, false);
    framed->SetPixels(picture.colors);
    return framed;
}

} // namespace Client
