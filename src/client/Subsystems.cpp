/*
 * Keeps one table of the client's parts and runs their steps at four moments: open when the
 * program starts a game, begin before scripts run, forget when a game ends or restarts, and close
 * at the end. Open and begin go down the table, forget and close go up it, so a part is set up
 * after those it uses and reset before them. The functions above the table are steps too long to
 * write inside it. The last entries carry only a module function, which Game.cpp calls once in a
 * process.
 */
#include "client/Subsystems.h"

#include "assets/AssetManager.h"
#include "assets/downloads/DownloadBufferMgr.h"
#include "assets/loaders/AssetRecycleBin.h"
#include "assets/loaders/Loaders.h"
#include "assets/pools/Pools.h"
#include "core/NotesOn.h"
#include "core/SRPScheduler.h"
#include "core/host/scripts/GameVersion.h"
#include "device/AudioVoice.h"
#include "device/ChannelAgent.h"
#include "device/NativeAudio.h"
#include "device/NetWorkState.h"
#include "device/SdkScheduler.h"
#include "device/audio/AudioManager.h"
#include "engine/android/SdkLayer.h"
#include "engine/audio/AudioOutput.h"
#include "engine/content/AssetBundle.h"
#include "engine/gestures/GestureInput.h"
#include "engine/graphics/SharedMaterial.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/CameraShake.h"
#include "engine/gui/Gui.h"
#include "engine/input/WindowEvents.h"
#include "engine/navigation/NavMesh.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "engine/tween/TweenSystem.h"
#include "engine/web/Socket.h"
#include "render/atmosphere/sky/BackgroundDome.h"
#include "render/looks/GPUInstancingOrderGroup.h"
#include "render/looks/MaterialMgr.h"
#include "render/modules/Actors.h"
#include "render/modules/BoundsCullings.h"
#include "render/modules/DynamicSortingOrders.h"
#include "render/modules/Effects.h"
#include "render/modules/ExtraShaderTag.h"
#include "render/modules/SceneObjBoundsCullings.h"
#include "render/modules/StaticSortingOrders.h"
#include "render/modules/clusters/Clusters.h"
#include "render/modules/instances/GPUInstances.h"
#include "render/modules/lod/LODs.h"
#include "render/pipeline/AdaptivePerformances.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/cameras/RendererVisibles.h"
#include "render/quality/QualityConfig.h"
#include "render/scene/SceneOptimize.h"
#include "render/terrain/Terrains.h"
#include "tools/gui/RuntimeGUIMgr.h"
#include "tools/log/LogRecording.h"
#include "ui/chat/RichTextGroup.h"
#include "ui/motion/FloatTween.h"
#include "ui/text/FontTextureReBuild.h"
#include "ui/text/I18N.h"
#include "ui/windows/OverrideOrderGroupMgr.h"
#include "world/acting/ActorController.h"
#include "world/actors/MoveableObject.h"
#include "world/cameras/CameraFollow.h"
#include "world/effects/Projectile.h"
#include "world/looks/ActorRender.h"
#include "world/navigation/NavMeshFindWay.h"

#include <ranges>
#include <tuple>

namespace Client {

using SrpEngine::SRPEngine;

namespace {

// Variables of the client that scripts can set. A restart gives them the values that they had before the first scene.
template <auto*... variables> struct Variables {
    // The tuple's type is deduced from the variables, so it holds copies and not references. Its
    // first content hardly matters, as Note overwrites it before a scene exists. A further
    // variable needs only its address in the list of ScriptVariables.
    static inline std::tuple first{*variables...};

    // Belongs to the first entry of the table and so runs before any other subsystem opens.
    // Whatever the start options have put into the variables by then counts as their first value.
    static void Note() { first = {*variables...}; }
    // The tie is a tuple of references, so the assignment writes each noted value back to its
    // variable. If timeScale was 1 when noted and a script made it 0.5, it is 1 again. As the
    // first entry, this is the last step of Forget, and no other forget step can change the
    // variables afterwards.
    static void Restore() { std::tie(*variables...) = first; }
};
using ScriptVariables =
    Variables<&Time::timeScale, &Time::maximumDeltaTime, &Time::fixedDeltaTime, &Time::captureFramerate, &Application::targetFrameRate,
              &DeviceState::brightness, &DeviceState::sleepTimeout, &ContentLoader::backgroundLoadingPriority, &Shader::globalMaximumLOD,
              &Tweening::TweenSystem::timeScale, &DownloadBufferMgr::MinWriteSize, &DownloadBufferMgr::WriteCD, &DownloadBufferMgr::IsDebug,
              &FloatTween::speed>;

// Runs late in Forget, after materials, quality and windows have been reset by entries further
// down. The active target is cleared so that it does not go on pointing to a texture of the game
// that ended.
void ForgetGraphics() {
    Shader::Globals().Clear();
    SharedMaterial::Reset();
    QualitySettings::Reset();
    RenderTexture::active = nullptr;
    Screen::Reset();
}

void ForgetContent() {
    // Loads are cancelled first, since one still under way could need a bundle that the next line
    // unloads.
    SceneManager::CancelLoads();
    AssetBundle::UnloadAllAssetBundles(true);
}

// The manifest must be ready, as scripts load assets as soon as they start. Only developers may have one that is newer than their scripts.
void BeginAssets() {
    using Kestrom::AssetManager;
    AssetManager::settings.downloadingURL = Settings::Get("contentUrl", "");
    // Keeps the rule above for everyone else: a cached manifest, which might be newer than the
    // scripts, is removed before the local one is loaded.
    if (!GameVersion::IsForDevelopers()) AssetManager::Loader().files.DeleteCache("AssetBundle");
    AssetManager::LoadLocalManifest(GameVersion::GetManifest());
    // Needs both a developer version and a content address; in all other cases the local manifest
    // loaded above stays in use.
    if (GameVersion::IsForDevelopers() && !AssetManager::settings.downloadingURL.empty()) AssetManager::LoadRemoteManifest("AssetBundle");
}

// The pools go first, while the asset manager still knows the assets that pooled objects were made
// from.
void ForgetAssets() {
    Kestrom::Pools::Forget();
    Kestrom::AssetManager::Clear();
}

// The level is set last, so that neither clearing the instance nor stopping the game can undo it.
void ForgetQuality() {
    Kestrom::QualityConfig::ClearInstance();
    Kestrom::QualityConfig::OnGameStop();
    Kestrom::QualityConfig::SetQualityLevel(0); // that of the first start
}

// The old scenes exist until the next one begins. Components that act in them would ask for effects, materials and scripts that are gone.
template <class T> void EndAll() {
    // Destroys at once and does not wait for the next sweep, because the forget steps that follow
    // take away what these components use.
    for (T* one : FindObjectsOfType<T>(true)) DestroyNow(one);
}
// Goes from the components that direct others to those they set off, with effects at the end. The
// world's entries stand below those of rendering and assets, so in reverse order this runs while
// materials, quality and loaded assets still exist.
void ForgetActing() {
    EndAll<ActorTriggers>();
    EndAll<ActorController>();
    EndAll<ActorRender>();
    EndAll<Projectile>();
    EndAll<EffectControl>();
}

// The first forget step to run, as no entry further down has one. Notes are tidied after the
// manager has let go of its windows, so that anything it released is covered too.
void ForgetWindows() {
    OverrideOrderGroupMgr::Instance().OnGameStop();
    Notes::ForgetGone();
}

// The layer is stopped before the scheduler is cleared, or a report that arrives in between would
// be left for the next game.
void CloseSdkLayer() {
    SdkLayer::Stop();
    Kestrom::SdkScheduler::Clear(); // drops its last reports
}

// The order is that of the folders of `src/`, and by name in each folder. A subsystem that uses another stands behind it.
constexpr Subsystem subsystems[] = {
    // All others may use these.
    {.name = "variables", .open = &ScriptVariables::Note, .forget = &ScriptVariables::Restore},
    {.name = "graphics", .open = &Device::Open, .forget = &ForgetGraphics},
    {.name = "window events", .open = &WindowEvents::Start, .close = &WindowEvents::Stop},
    {.name = "scheduler", .close = &Kestrom::Scheduler::Clear}, // drops tasks that were left by objects as they ended
    {.name = "preferences", .forget = &PlayerPrefs::Save},
    {.name = "content", .open = [] { ContentLoader::Start(); }, .forget = &ForgetContent, .close = &ContentLoader::Stop},

    // engine/
    {.name = "camera shakes", .forget = &CameraShake::Forget},
    {.name = "developer GUI", .forget = &Gui::Forget},
    {.name = "gestures", .forget = &Touch::GestureInput::ForgetHandlers},
    {.name = "navigation", .forget = &AI::NavMesh::Forget},
    {.name = "physics", .open = &Physics::ReadSettings, .forget = &Physics::ReadSettings}, // which scripts may change
    {.name = "sockets", .close = [] { Sockets::Finish(1); }},
    {.name = "sound", .open = &AudioOutput::Open, .close = &AudioOutput::Close},
    {.name = "tweens", .forget = &Tweening::TweenSystem::Clear, .close = &Tweening::TweenSystem::Sweep},

    // assets/
    {.name = "assets", .begin = &BeginAssets, .forget = &ForgetAssets},
    {.name = "downloads", .forget = &DownloadBufferMgr::OnGameStop},

    // device/
    {.name = "audio manager", .forget = &Kestrom::AudioManager::OnGameStop},
    {.name = "channel", .forget = &Kestrom::ChannelAgent::ForgetHandlers},
    {.name = "native player", .forget = &Kestrom::AudioPlayer::ForgetCaller},
    {.name = "native recorder", .forget = &Kestrom::AudioRecorder::ForgetCaller},
    {.name = "network state", .forget = &Kestrom::NetWorkState::ForgetListener},
    {.name = "SDK layer", .close = &CloseSdkLayer},
    {.name = "voice", .forget = &Kestrom::AudioVoice::ForgetCallers},

    // render/
    {.name = "main camera's switch", .forget = &SceneOptimizeMgr::Forget},
    {.name = "material copies", .forget = [] { MaterialMgr::Instance().OnGameStop(); }},
    {.name = "quality", .forget = &ForgetQuality},
    {.name = "renderers", .forget = &SrpEngine::RendererVisibles::OnGameStop},
    {.name = "sky domes", .forget = [] { BackgroundDome::OnSkyBoxChangeEvent = {}; }},
    {.name = "sorting orders", .forget = &GPUInstancingOrderGroup::OnGameStop},

    // world/
    {.name = "acting", .forget = &ForgetActing},
    {.name = "actors", .forget = [] { MoveableObject::logicMap = {}; }},
    {.name = "following cameras",
     .open = [] { SceneOptimize::findFollowCamera = &CameraFollow::FindCamera; },
     .forget = [] { CameraFollow::SetCameraCullingPosition(0, 0, 0, false); }},
    {.name = "ways", .forget = &NavMeshFindWay::ClearAll},

    // ui/
    {.name = "fonts", .forget = [] { FontTextureReBuild::Instance().OnGameStop(); }},
    {.name = "languages", .begin = &Kestrom::I18N::Begin, .forget = &Kestrom::I18N::Forget},
    {.name = "rich texts", .forget = &Kestrom::RichTextPool::ClearAll},
    {.name = "windows", .forget = &ForgetWindows},

    // tools/
    {.name = "developer windows", .open = &RuntimeGUIMgr::Install},
    {.name = "recorded log", .close = &LogRecording::Flush},

    // The render engine's modules, in the order in which they start and then take part in its frame.
    {.name = "executers", .module = &SRPEngine::AddModule<SrpEngine::Executers>},
    {.name = "features", .module = &SRPEngine::AddModule<SrpEngine::Features>},
    {.name = "loaders", .module = &SRPEngine::AddModule<SrpEngine::Modules::Loaders>},
    {.name = "effects", .module = &SRPEngine::AddModule<SrpEngine::Modules::Effects>},
    {.name = "boxes by size", .module = &SRPEngine::AddModule<SrpEngine::Modules::BoundsCullings>},
    {.name = "boxes of actors", .module = &SRPEngine::AddModule<SrpEngine::Modules::SceneObjBoundsCullings>},
    {.name = "instances", .module = &SRPEngine::AddModule<SrpEngine::Modules::GPUInstances>},
    {.name = "static sorting orders", .module = &SRPEngine::AddModule<SrpEngine::Modules::StaticSortingOrders>},
    {.name = "dynamic sorting orders", .module = &SRPEngine::AddModule<SrpEngine::Modules::DynamicSortingOrders>},
    {.name = "engine scheduler", .module = &SRPEngine::AddModule<SrpEngine::Modules::SRPScheduler>},
    {.name = "recycle bin", .module = &SRPEngine::AddModule<SrpEngine::Modules::AssetRecycleBin>},
    {.name = "levels of detail", .module = &SRPEngine::AddModule<SrpEngine::LOD::LODs>},
    {.name = "reduced figures", .module = &SRPEngine::AddModule<SrpEngine::Modules::Actors>},
    {.name = "terrains", .module = &SRPEngine::AddModule<SrpEngine::Terrain::Terrains>},
    {.name = "clusters", .module = &SRPEngine::AddModule<SrpEngine::Cluster::Clusters>},
    {.name = "adaptive performance", .module = &SRPEngine::AddModule<SrpEngine::AdaptivePerformances>},
    {.name = "extra shader passes", .module = &SRPEngine::AddModule<SrpEngine::Modules::ExtraShaderTag>},
};

// The member pointer selects which step to run, and an entry without that step is passed over:
// "scheduler" has only a close step, so calling it with forget does nothing. The subsystem's name
// goes to the guard, so its messages can tell whose step it was.
void Call(const Subsystem& subsystem, void (*Subsystem::*step)()) {
    if (subsystem.*step) Debug::Guard("Subsystems", subsystem.name, subsystem.*step);
}

} // namespace

// The table is constant and lasts as long as the program, so the span may be kept. Its order
// matters to callers as well: modules are added in it.
std::span<const Subsystem> Subsystems::All() { return subsystems; }

// Calls the steps directly and not through the guard, so an exception leaves the loop and reaches
// the caller of Game::Start. Entries further down then stay unopened, as they could not work
// without the one that failed.
void Subsystems::Open() {
    for (const Subsystem& subsystem : subsystems)
        if (subsystem.open) subsystem.open();
}

// Only assets and languages have such a step, in this order, so the manifest is loaded before the
// languages begin. It is reached through HostHooks and not from Game::Start.
void Subsystems::Begin() {
    for (const Subsystem& subsystem : subsystems) Call(subsystem, &Subsystem::begin);
}

// Runs from Game::End and through HostHooks, so a step must bear being called several times in a
// process and must leave its subsystem open and usable. Reverse order resets windows and world
// first, then rendering, devices and assets, and at last graphics and the script variables. Some
// steps load values again instead of clearing them: physics uses the same function to open and to
// forget.
void Subsystems::Forget() {
    for (const Subsystem& subsystem : std::views::reverse(subsystems)) Call(subsystem, &Subsystem::forget);
}

// Expects Forget to have run and the scene objects to be gone. In reverse order the SDK layer,
// tweens, sound, sockets and content close before the scheduler is cleared, so tasks that they
// leave behind are dropped too. Window events stop last.
void Subsystems::Close() {
    for (const Subsystem& subsystem : std::views::reverse(subsystems)) Call(subsystem, &Subsystem::close);
}

} // namespace Client
