/*
 * Builds the sample game and measures its frames once the field is there, each case in a process
 * of its own. The program runs itself again through a shell, with the case named in an environment
 * variable; the child plays, measures and prints one line, which the parent reads back. Three
 * rounds are played for each side and the middle values reported. The children enter through
 * render/village, whichever benchmark here asked for them.
 */
#include "Benchmark.h"
#include "builder/Build.h"
#include "client/Game.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Crowd.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "render/atmosphere/weather/WeatherSetting.h"
#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"
#include "world/navigation/Ground.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace Engine;

namespace {

constexpr const char* inOtherProcess = "BENCH_VILLAGE"; // what to measure there

void BuildSample() {
    Client::GameLayers::Name();
    Builder::Build build({.project = "sample", .out = "build/sample", .signingKey = "build/sample.key"});
    if (!build.Run()) throw std::runtime_error(build.mistakes.Errors().front());
}

// Plays the sample as soon as its field is there.
struct Village {
    // Members are destroyed after the destructor's body, so the server and the data folder outlast
    // the end of the game.
    ContentServer server{"build/sample/server"};
    const TemporaryFolder data;
    double longest = 0; // milliseconds of a frame, from the one on in which the field came

    explicit Village(bool hasWarmup = true) {
        if (!hasWarmup) server.Fail("warmup", 404, 100);
        StartOptions options;
        options.package = "build/sample/package";
        options.data = data.path;
        options.settings = {"display=none", "audio=none", "contentUrl=" + server.Url(),
                            R"(sdk={"com.kestrom.channel.ChannelAgent":{"getInitUrl":")" + server.Url() + R"(/init-query.php"}})"};
        Time::captureFramerate = 30;
        Client::Game::Start(options);
        // The maximum is cleared before each frame of the wait, so in the end it holds just the
        // frame in which the field came; later frames can only raise it. With no field after
        // 20,000 frames the run fails rather than waits for good.
        for (int frame = 0; !SceneObject::Find("Main/Geese"); ++frame) {
            if (frame == 20000) throw std::runtime_error("the field does not come");
            longest = 0;
            Play();
        }
    }
    ~Village() { Client::Game::End(); }

    void Play() {
        const auto start = std::chrono::steady_clock::now();
        Frame::Run();
        longest = std::max(longest, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
};

// Who stands on the road gets his feet on the ground in each frame.
struct Busy {
    const Crowd::Walkers walkers{Crowd::MakeSkin(30)};
    std::vector<Ref<SceneObject>> effects;

    Busy() {
        const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
        for (size_t i = 0; i < walkers.all.size(); ++i) {
            const Crowd::Figure& figure = walkers.all[i];
            figure.skin->SetSharedMaterial(material.Get());
            figure.skin->localBounds = {{0, 1, 0}, {2, 2, 2}};
            // Rows of ten, one unit apart: figure 37 gets x = 7 - 4.5 = 2.5 and z = 37 / 10 = 3,
            // as whole numbers divide.
            figure.object->transform->SetPosition({static_cast<float>(i % 10) - 4.5f, 1, static_cast<float>(i / 10)});
        }
        const std::vector<ParticleSystem*> particles = FindObjectsOfType<ParticleSystem>();
        // A looping system is picked, since copies of one that ends would thin out while frames
        // are measured.
        const Ref<SceneObject> smoke = (*std::ranges::find_if(particles, [](auto* system) { return system->main.loop; }))->sceneObject;
        while (effects.size() < 200) {
            const size_t i = effects.size();
            effects.push_back(Instantiate(smoke));
            effects.back()->transform->SetPosition({static_cast<float>(i % 10) - 4.5f, 0, static_cast<float>(i / 10)});
        }
    }
    ~Busy() {
        for (const Ref<SceneObject>& effect : effects) DestroyNow(effect.Get());
    }
    void FindGround() const {
        for (const Crowd::Figure& figure : walkers.all) {
            const Vector3 place = figure.object->transform->GetPosition();
            RaycastHit hit;
            // From a height of 100 the ray reaches down to -100. A figure with no walkable ground
            // below keeps its place.
            if (Physics::Raycast({{place.x, 100, place.z}, Vector3::down}, hit, {200, Client::Ground::GetMaskByWalkableLevel(0)}))
                figure.object->transform->SetPosition(hit.point);
        }
    }
};

// Of the main thread, in milliseconds, when all has come to rest.
template <class F> double MedianFrame(F frame) {
    std::array<double, 300> times;
    for (int i = 0; i < 300; ++i) frame();
    for (double& time : times) {
        const double before = Benchmark::MicrosecondsSpent();
        frame();
        time = (Benchmark::MicrosecondsSpent() - before) / 1000;
    }
    std::ranges::nth_element(times, times.begin() + times.size() / 2);
    return times[times.size() / 2];
}

// Lightning and rain all over the picture.
void AddStorm() {
    using namespace SRPWeatherSystem;
    SceneObject &object = *SceneObject::Make("Storm"), &rain = *SceneObject::CreatePrimitive(PrimitiveType::Cube);
    // Off while its fields are filled, so that it becomes active only as a complete setting.
    object.SetActive(false);
    auto& storm = *object.AddComponent<WeatherSetting>();
    storm.sun = RenderSettings::Active().sun;
    storm.blitMaterial = New<Material>(*Shader::Find("atmosphere/Weather"));
    storm.rainMeshRenderer = rain.GetComponent<MeshRenderer>();
    storm.rainMeshRenderer->SetSharedMaterial(New<Material>(*Shader::Find("atmosphere/Rain")).Get());
    storm.weatherConfig = ScriptableObject::CreateInstance<WeatherConfig>();
    WeatherInfo info;
    info.weatherType = WeatherType::rainStorm;
    info.cloudThickness = info.cloudSpeed = AnimationCurve::Constant(0, 1, 3);
    info.rainIntensity = {1, 1, 1, 1}, info.stormIntensity = 1, info.timeLength = 10000;
    storm.weatherConfig->weatherInfos = {info};
    storm.weatherConfig->weatherQueues = {{{0, 0}}};
    object.SetActive(true);
}

// With all that the card does.
double MedianPicture(Village& village) {
    Screen::SetResolution(1280, 720);
    std::array<double, 60> times;
    for (double& time : times) {
        const auto start = std::chrono::steady_clock::now();
        village.Play();
        // Waits until the card has done all its commands; otherwise the clock could stop once they
        // are handed over.
        glFinish();
        time = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    // The first 30 of the 60 frames are dropped as a run-in. Of the others, at indices 30 to 59,
    // the one at 45 is taken as the median, so only that half needs ordering.
    const auto second = times.begin() + times.size() / 2, median = second + times.size() / 4;
    std::nth_element(second, median, times.end());
    return *median;
}

// Warm and cold give the longest single frame, storm and fair a median with the card's work, calm
// a median of the main thread alone. Words not tested for here are measured as busy.
double Measure(std::string_view what) {
    Village village(what != "cold");
    if (what == "warm" || what == "cold") {
        // Starts at 1, as the constructor has counted the field's first frame: 99 more make 100.
        for (int frame = 1; frame < 100; ++frame) village.Play();
        return village.longest;
    }
    if (what == "storm") AddStorm();
    if (what == "storm" || what == "fair") return MedianPicture(village);
    Screen::SetResolution(64, 64);
    if (what == "calm") return MedianFrame([&] { village.Play(); });
    // Declared after the village, so its effects are destroyed before the game ends.
    const Busy busy;
    return MedianFrame([&] {
        busy.FindGround();
        village.Play();
    });
}

// The game wants a process of its own, and drivers keep what they have compiled as long as one lives.
double MeasureInOtherProcess(const std::string& what) {
    // The assignments in front hold for the child only. The link in /proc leads to the running
    // program itself. Mesa's cache on disk is turned off, so that shaders compiled by one child do
    // not speed up the next.
    const std::string command = std::string("MESA_SHADER_CACHE_DISABLE=true ") + inOtherProcess + "=" + what + " " +
                                std::filesystem::read_symlink("/proc/self/exe").string() + " render/village 2>/dev/null";
    FILE* output = popen(command.c_str(), "r");
    double milliseconds = 0;
    // Lines that do not begin with the word leave the value as it is, so other output is passed
    // over.
    for (char line[4096]; std::fgets(line, sizeof(line), output);) std::sscanf(line, "measured %lf", &milliseconds);
    // A child that fails gives a status other than 0, and one that printed no measurement leaves
    // 0; both end the benchmark.
    if (pclose(output) || !milliseconds) throw std::runtime_error("the sample cannot be played");
    return milliseconds;
}

void Compare(Benchmark& benchmark, const std::string& ours, const std::string& plain) {
    BuildSample();
    std::array<double, 3> ourValues, plainValues;
    for (size_t round = 0; round < ourValues.size(); ++round)
        ourValues[round] = MeasureInOtherProcess(ours), plainValues[round] = MeasureInOtherProcess(plain);
    std::ranges::sort(ourValues), std::ranges::sort(plainValues);
    benchmark.Report(ourValues[1], plainValues[1]);
}

} // namespace

// The longest of the field's first frames: behind a warm-up, against without.
BENCHMARK("render/warmup", "ms") { Compare(benchmark, "warm", "cold"); }

// A frame of the field with 300 figures, a ground ray for each, and 200 effects; against the field without them.
BENCHMARK("render/village", "ms") {
    // A child has to stop here: if it went on to Compare, it would start children of its own
    // without end.
    if (const char* what = std::getenv(inOtherProcess))
        std::printf("measured %f\n", Measure(what));
    else
        Compare(benchmark, "busy", "calm");
}

// A frame of the field in the storm, against fair weather.
BENCHMARK("render/storm", "ms") { Compare(benchmark, "storm", "fair"); }
