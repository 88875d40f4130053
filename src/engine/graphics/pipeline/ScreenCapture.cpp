/*
 * Reads the screen back into a texture by way of an enlarged temporary copy. Captures to files are
 * only queued when asked for; EndFrame then takes each picture the same way and writes it as PNG.
 */
#include "engine/graphics/pipeline/ScreenCapture.h"

#include "engine/data/FileWriter.h"
#include "engine/graphics/device/Device.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"

namespace Engine {

namespace {

struct Request {
    std::string path;
    int scale;
};
std::vector<Request> requests;

} // namespace

Ref<Texture2D> ScreenCapture::CaptureAsTexture(int scale) {
    RenderTexture& screen = Device::Screen();
    scale = std::clamp(scale, 1, 1000); // scripts may give any
    const int width = screen.width * scale, height = screen.height * scale;
    const Ref<Texture2D> picture = New<Texture2D>(width, height, TextureFormat::RGBA32, false); // first, as it may be too large
    const Ref<RenderTexture> enlarged = RenderTexture::GetTemporary({.width = width, .height = height});
    Device::Copy(screen, *enlarged);
    // ReadPixels reads from the active render texture, so the copy takes that place for the moment
    // and the former one returns afterwards.
    const Ref<RenderTexture> active = std::exchange(RenderTexture::active, enlarged);
    picture->ReadPixels({0, 0, static_cast<float>(width), static_cast<float>(height)}, 0, 0);
    RenderTexture::active = active;
    RenderTexture::ReleaseTemporary(enlarged.Get());

    std::vector<Color> pixels = picture->GetPixels();
    // The alpha left on the screen by drawing would otherwise make parts of the picture
    // transparent.
    for (Color& pixel : pixels) pixel.a = 1;
    picture->SetPixels(pixels);
    picture->Apply();
    return picture;
}

void ScreenCapture::CaptureToFile(std::string path, int scale) { requests.push_back({std::move(path), scale}); }

void ScreenCapture::EndFrame() {
    // The queue is emptied before the loop, so a request that arrives meanwhile waits for the next
    // call and does not disturb the iteration.
    for (const auto& [path, scale] : std::exchange(requests, {})) {
        // Drops the root, as joining an absolute path would replace the persistent folder:
        // "/shots/a.png" becomes "shots/a.png".
        const std::filesystem::path file = std::filesystem::path(path).relative_path();
        Debug::Guard("ScreenCapture", "CaptureToFile, " + path, [&] { //
            FileWriter::Write(Application::GetPersistentDataPath() / file, CaptureAsTexture(scale)->EncodeToPNG());
        });
    }
}

} // namespace Engine
