/*
 * Compares the worst early frame of the sample game with and without a warm-up. The parent builds
 * the sample, then starts itself again three times for each side, telling the child by an
 * environment variable which one to play. The child prints its longest frame; the parent picks
 * that line out of the output and reports the middle value of each three.
 */
#include "Benchmark.h"
#include "builder/Build.h"
#include "client/Game.h"
#include "core/scene/GameLayers.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace Engine;

namespace {

constexpr const char* inOtherProcess = "BENCH_WARMUP"; // "0" or "1": whether there is a warm-up

double PlayFrame() { // in milliseconds
    const auto start = std::chrono::steady_clock::now();
    Frame::Run();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// The longest of the first 100 frames in which the sample's field is there.
double PlaySample(bool hasWarmup) {
    ContentServer server("build/sample/server");
    if (!hasWarmup) server.Fail("warmup", 404, 100);
    const TemporaryFolder data;
    StartOptions options;
    options.package = "build/sample/package";
    options.data = data.path;
    options.settings = {"display=none", "audio=none", "contentUrl=" + server.Url(),
                        R"(sdk={"com.kestrom.channel.ChannelAgent":{"getInitUrl":")" + server.Url() + R"(/init-query.php"}})"};
    Time::captureFramerate = 30;
    Client::Game::Start(options);
    double longest = 0;
    // Overwrites the value each time, so only the frame that brought the field is left to begin
    // the maximum; the loading before it does not count.
    do longest = PlayFrame();
    while (!SceneObject::Find("Main/Geese"));
    for (int frame = 1; frame < 100; ++frame) longest = std::max(longest, PlayFrame());
    // Ends the game before the server and the folder go out of scope.
    Client::Game::End();
    return longest;
}

// Drivers keep what they have compiled as long as the process lives.
double PlayInOtherProcess(bool hasWarmup) {
    const std::string command = std::string("MESA_SHADER_CACHE_DISABLE=true ") + inOtherProcess + (hasWarmup ? "=1" : "=0") + " " +
                                std::filesystem::read_symlink("/proc/self/exe").string() + " render/warmup 2>/dev/null";
    FILE* output = popen(command.c_str(), "r");
    double longest = 0;
    // The scan changes the value only on a line that begins with the word longest, so 0 afterwards
    // means that none came.
    for (char line[4096]; std::fgets(line, sizeof(line), output);) std::sscanf(line, "longest %lf", &longest);
    if (pclose(output) || !longest) throw std::runtime_error("the sample cannot be played");
    return longest;
}

} // namespace

BENCHMARK("render/warmup", "ms") { // the longest of the field's first frames: behind a warm-up, against without
    // Returning from this branch keeps a child from building the sample and starting children of
    // its own.
    if (const char* hasWarmup = std::getenv(inOtherProcess)) {
        std::printf("longest %f\n", PlaySample(*hasWarmup == '1'));
        return;
    }
    Client::GameLayers::Name();
    Builder::Build build({.project = "sample", .out = "build/sample", .signingKey = "build/sample.key"});
    if (!build.Run()) throw std::runtime_error(build.mistakes.Errors().front());
    std::array<double, 3> warm, cold;
    // Warm and cold take turns, so a slow spell of the machine is less likely to hit just one
    // side.
    for (size_t round = 0; round < warm.size(); ++round) warm[round] = PlayInOtherProcess(true), cold[round] = PlayInOtherProcess(false);
    std::ranges::sort(warm), std::ranges::sort(cold);
    benchmark.Report(warm[1], cold[1]);
}
