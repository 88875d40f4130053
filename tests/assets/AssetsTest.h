#pragma once

#include "assets/AssetManager.h"
#include "assets/pools/Pools.h"
#include "builder/ProjectFolder.h"
#include "core/Scheduler.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/web/Transfer.h"
#include "support/ContentServer.h"
#include "support/StepUntil.h"

namespace Kestrom {

// What templates refer to: assets, and one by name.
struct Shelf : Component {
    ENGINE_TYPE(Shelf, Component)
public:
    std::vector<Ref<Sprite>> sprites;
    AssetID next;
};

// A template that refers to another.
struct Gate : Component {
    ENGINE_TYPE(Gate, Component)
public:
    Ref<SceneObject> other;
};

// A project whose bundles lie on a server only, and a client that loads from there. Every clock moves by 50 ms a frame.
struct AssetsTest : ProjectFolder {
    std::unique_ptr<ContentServer> server;

    AssetsTest() {
        Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1", "roots": ["assets"], "packaged": [] })");
        ContentLoader::Stop(); // closes what pictures of other tests need
        Time::captureFramerate = 20;
        ContentLoader::Start(false);
        Frame::At(Phase::Begin, "content", &ContentLoader::Step);
        Frame::At(Phase::Begin, "web", &Web::Step);
        Frame::AddSceneSteps();
        Frame::At(Phase::Frame, "assets", &AssetManager::Step);
        Frame::At(Phase::Frame, "pools", &Pools::Step);
        Scheduler::CheckInstance();
        Debug::messageReceived += &Note;
        log.clear();
    }
    ~AssetsTest() override {
        Debug::messageReceived -= &Note;
        AssetManager::Clear();
        AssetManager::settings = {};
        SceneManager::UnloadAll();
        ContentLoader::Stop();
        Frame::Clear();
        Time::captureFramerate = 0;
    }

    void StartClient() {
        ASSERT_TRUE(Build()) << mistakes;
        Application::Start({.package = options.out / "package", .data = folder / "data"});
        server = std::make_unique<ContentServer>(options.out / "server");
        Enter();
    }
    // The server gets what has changed, the client's package stays.
    void UpdateServer() {
        options.out = folder / "newer";
        ASSERT_TRUE(Build()) << mistakes;
        std::filesystem::copy(options.out / "server", folder / "out/server",
                              std::filesystem::copy_options::overwrite_existing | std::filesystem::copy_options::recursive);
    }
    // As at the beginning of a game, and after a client restart.
    static void Enter(const std::string& url) {
        AssetManager::settings.downloadingURL = url;
        EXPECT_TRUE(AssetManager::LoadLocalManifest("AssetBundle"));
    }
    void Enter() const { Enter(server ? server->Url() : "http://127.0.0.1:1"); }

    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    // Frames are long for the client and short for the test: they leave servers a moment for what they are asked for.
    static void Until(const std::function<bool()>& isOver) {
        const auto step = [] {
            Frame::Run();
            Engine::Networking::Transfer::WaitForData(0.02f);
        };
        ASSERT_TRUE(StepUntil(isOver, step));
    }
    template <class W> static Ref<W> Wait(Ref<W> wait) {
        Until([&] { return !wait->KeepWaiting(); });
        return wait;
    }

    std::filesystem::path CachedFile(const std::string& bundle) const {
        return AssetManager::Loader().files.GetCachePath(bundle, AssetManager::GetManifest()->GetAssetBundleHash(bundle));
    }
    size_t RequestsFor(const std::string& start) const {
        size_t count = 0;
        for (const std::string& request : server->Requests()) count += request.starts_with(start);
        return count;
    }
    static size_t OpenBundles() { return AssetBundle::AllOpen().size(); }

    static inline std::string log; // of errors and warnings

private:
    static void Note(const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) log += text + "\n";
    }
};

} // namespace Kestrom
