#include "client/Game.h"
#include "core/host/GameRoot.h"
#include "engine/platform/Application.h"
#include "engine/scene/Frame.h"

#include <cstdio>
#include <exception>
#include <malloc.h>

using namespace Client;

namespace {

constexpr const char* usage = "client [FOLDER] [--data DIR] [--set name=value]... [--frames N]\n"
                              "Plays what the builder has packaged in FOLDER, else in the folder `package` beside the program.\n";

// The software graphics driver needs large blocks in every frame. By default they are returned to the system each time. Setting one of the
// two limits ends glibc's own adjustment of both.
void KeepFreedMemory() {
    mallopt(M_TRIM_THRESHOLD, 512 << 20);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
}

void Play(int frames) {
    for (int frame = 1; !Application::IsQuitting(); ++frame) {
        Frame::Run();
        if (frame == frames) Application::Quit();
    }
}

} // namespace

int main(int count, char** arguments) {
    KeepFreedMemory();
    StartOptions options;
    try {
        options = StartOptions::Parse({arguments + 1, arguments + count});
    } catch (const std::exception& error) {
        std::fprintf(stderr, "client: %s\n%s", error.what(), usage);
        return 2;
    }
    try {
        const bool isStarted = Game::Start(options);
        if (isStarted) Play(options.frames);
        const bool isGood = isStarted && !GameRoot::HaveScriptsFailed();
        Game::End();
        return isGood ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "client: %s\n", error.what());
        return 1;
    }
}
