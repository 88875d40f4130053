/*
 * Builds the project that a benchmark writes, starts the application on the package and hooks
 * content, web, scene and asset steps into the frame. A server then offers the built bundles, and
 * its address must be set before the manifest is loaded. The destructor takes the client down
 * while server and folder still exist, as members go after its body.
 */
#include "assets/Player.h"

#include "assets/AssetManager.h"
#include "builder/Build.h"
#include "core/Scheduler.h"
#include "engine/data/FileWriter.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Frame.h"

using namespace Kestrom;

Player::Player(const std::function<void(const std::filesystem::path&)>& writeAssets, const std::string& settings) {
    FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"], )" + settings + " }");
    writeAssets(folder / "assets");
    Builder::Build build({.project = folder.path, .out = folder / "out"});
    if (!build.Run()) throw std::runtime_error(build.mistakes.Errors().front());
    // Comes after the build: if that throws, no destructor runs to turn logging on again.
    Debug::logEnabled = false;
    Application::Start({.package = folder / "out/package", .data = folder / "data"});
    ContentLoader::Start();
    Frame::At(Phase::Begin, "content", &ContentLoader::Step);
    Frame::At(Phase::Begin, "web", &Web::Step);
    Frame::AddSceneSteps();
    Frame::At(Phase::Frame, "assets", &AssetManager::Step);
    Scheduler::CheckInstance();
    server = std::make_unique<ContentServer>(folder / "out/server");
    AssetManager::settings.downloadingURL = server->Url();
    AssetManager::LoadLocalManifest("AssetBundle");
}

Player::~Player() {
    AssetManager::Clear();
    SceneManager::UnloadAll();
    ContentLoader::Stop();
    Frame::Clear();
    Objects::Sweep();
    Debug::logEnabled = true;
}
