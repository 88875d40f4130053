/*
 * Builds, runs down and can rebuild the whole client within one process. Start prepares what lasts
 * for the process, opens the subsystems, registers the steps of a frame and loads the first scene;
 * the steps then run whenever the caller runs a frame. End takes this apart, with scenes going
 * first and the subsystems they rely on closing later. Code in lower folders reaches the client
 * through the function pointers in HostHooks, so these must be filled before any scene object
 * wakes.
 */
#include "client/Game.h"

#include "assets/AssetManager.h"
#include "assets/downloads/DownloadBufferMgr.h"
#include "assets/pools/Pools.h"
#include "assets/pools/SceneObjectPool.h"
#include "binding/LuaBinder.h"
#include "binding/ScriptRoutines.h"
#include "client/Subsystems.h"
#include "core/SRPScheduler.h"
#include "core/Scheduler.h"
#include "core/host/GameRoot.h"
#include "core/host/HostHooks.h"
#include "core/host/SettingNames.h"
#include "core/scene/GameLayers.h"
#include "device/ChannelAgent.h"
#include "device/DeviceTool.h"
#include "device/SdkScheduler.h"
#include "engine/animation/AnimationSystem.h"
#include "engine/audio/AudioOutput.h"
#include "engine/content/Resources.h"
#include "engine/gestures/GestureInput.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/CameraShake.h"
#include "engine/gui/Gui.h"
#include "engine/input/WindowEvents.h"
#include "engine/navigation/NavMesh.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/platform/FrameLimiter.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/profiling/Profiler.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/video/VideoPlayer.h"
#include "engine/web/Socket.h"
#include "engine/web/WebRequest.h"
#include "net/NetClient.h"
#include "render/looks/MaterialMgr.h"
#include "tools/scripts/LuaMemProflier.h"
#include "ui/text/FontTextureReBuild.h"
#include "ui/windows/OverrideOrderGroupMgr.h"

namespace Client {

using SrpEngine::Analyze::LuaMemProflier;

namespace {

// Binds the native functions first and then gives the state a routine host that works on the root.
// The state receives the host by reference while the caller gets ownership, so the caller decides
// how long it lives.
std::unique_ptr<Script::RoutineHost> BindScripts(Script::State& state, ScriptBehaviour& root) {
    LuaBinder::Bind(state);
    auto routines = std::make_unique<ScriptRoutines>(root);
    state.SetRoutineHost(*routines);
    return routines;
}

// Stores plain function pointers, so that code which includes only HostHooks.h can call the
// subsystems, the channel and the script binding without depending on the client folder.
void FillHostHooks() {
    HostHooks::begin = &Subsystems::Begin;
    HostHooks::forget = &Subsystems::Forget;
    HostHooks::getChannelID = &Kestrom::ChannelAgent::GetChannelID;
    HostHooks::getEncryptKey = &Kestrom::ChannelAgent::GetEncryptKey;
    HostHooks::getOutlog = &Kestrom::ChannelAgent::GetOutlog;
    HostHooks::getInitUrl = &Kestrom::ChannelAgent::GetInitUrl;
    HostHooks::getInitData = &Kestrom::ChannelAgent::GetInitData;
    HostHooks::getDeviceID = &Kestrom::DeviceTool::GetDeviceID;
    HostHooks::bindScripts = &BindScripts;
}

// Runs once in a process, however often the game starts in it.
void Prepare() {
    static bool isPrepared = false;
    // The exchange returns the old value: the first call gets false and goes on, a second game in
    // the same process gets true and leaves. Without this, the loop below would add each engine
    // module again.
    if (std::exchange(isPrepared, true)) return;
    Type::Seal();
    GameLayers::Name();
    for (const Subsystem& subsystem : Subsystems::All())
        if (subsystem.module) subsystem.module();
    FillHostHooks();
}

// Pauses the step from the end of a game until the next one begins.
template <void (*Step)()> void InGame() {
    // The engine is asked in each frame, so a step resumes by itself after a restart and need not
    // be registered again. Being a template argument, the step yields a plain function without
    // parameters.
    if (SrpEngine::SRPEngine::IsEngineRunning()) Step();
}

// Makes the client's own objects again if scripts have destroyed them while tidying up. Nothing works without them.
void KeepOwnObjects() {
    Kestrom::SdkScheduler::CheckInstance();
    Kestrom::Scheduler::CheckInstance();
    SrpEngine::SRPEngine::CheckRuntimeInstance();
}

// Everything that a frame does, in this order.
void AddFrameSteps() {
    if (Profiler::GetSupported()) Frame::At(Phase::Begin, "script memory", &LuaMemProflier::StartNewFrame);
    // Stands before everything except the memory mark, so that objects which scripts destroyed in
    // the previous frame exist again before a later step uses them.
    Frame::At(Phase::Begin, "own objects", &KeepOwnObjects);
    Frame::At(Phase::Begin, "content", &ContentLoader::Step);
    Frame::At(Phase::Begin, "web requests", &Web::Step);
    Frame::At(Phase::Begin, "sockets", &Sockets::Step);
    Frame::AddSceneSteps(Phase::Begin);
    Graphics::AddFrameSteps(Phase::Begin);

    Frame::At(Phase::Input, "events", &WindowEvents::Read);
    // Canvases take the size of the screen after window events are read and before pointers are
    // processed, so that a pointer is not compared with the layout of an older size.
    Frame::At(Phase::Input, "size of canvases", &UiSystem::FollowScreen);
    Frame::At(Phase::Input, "pointer events", &EventSystems::EventSystem::Process);
    Frame::At(Phase::Input, "gestures", &Touch::GestureInput::Step);
    Frame::At(Phase::Input, "focus", &WindowEvents::TellComponents);

    Frame::AddSceneSteps(Phase::Physics);
    Frame::At(Phase::Physics, "tweens", &Tweening::TweenSystem::StepFixed);
    Frame::At(Phase::Physics, "animations", &AnimationSystem::StepFixed);
    // Comes last in its phase, so the simulation starts from what components, tweens and
    // animations have set in the same step.
    Frame::At(Phase::Physics, "physics", &Physics::Step);

    Frame::At(Phase::Frame, "bodies", &Physics::ShowBetweenSteps);
    Frame::At(Phase::Frame, "server messages", &InGame<&SrpEngine::Modules::NetClient::StepAll>);
    Frame::At(Phase::Frame, "engine events", &InGame<&SrpEngine::Modules::EngineEvents::Step>);
    Frame::AddSceneSteps(Phase::Frame);
    // From here on the managers run after the components' own frame callbacks, and so can handle
    // in the same frame what those have just requested.
    Frame::At(Phase::Frame, "assets", &Kestrom::AssetManager::Step);
    Frame::At(Phase::Frame, "pools", &Kestrom::Pools::Step);
    Frame::At(Phase::Frame, "engine modules", &SrpEngine::SRPEngine::StepModules);
    Frame::At(Phase::Frame, "material copies", [] { MaterialMgr::Instance().Update(); });
    Frame::At(Phase::Frame, "fonts", [] { FontTextureReBuild::Instance().Update(); });
    Frame::At(Phase::Frame, "downloads", &DownloadBufferMgr::Update);

    Frame::AddSceneSteps(Phase::Routines);

    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    Frame::At(Phase::Animation, "animations", &AnimationSystem::Step);

    Frame::At(Phase::Late, "scroll views", &UiSystem::BeforeLate);
    Frame::AddSceneSteps(Phase::Late);

    Frame::At(Phase::AfterLate, "tweens", &Tweening::TweenSystem::StepLate);
    Frame::At(Phase::AfterLate, "particles", &ParticleSystem::StepAll);
    Frame::AddSceneSteps(Phase::AfterLate);
    Frame::At(Phase::AfterLate, "orders in windows", [] { OverrideOrderGroupMgr::Instance().Update(); });
    // Canvases follow the late callbacks and the sorting of windows, as a change made after this
    // step would show only in the next frame.
    Frame::At(Phase::AfterLate, "canvases", &UiSystem::UpdateCanvases);
    Graphics::AddFrameSteps(Phase::AfterLate);
    Frame::At(Phase::AfterLate, "sound", &AudioOutput::Step);
    Frame::At(Phase::AfterLate, "videos", &Video::VideoPlayer::StepAll);
    Frame::At(Phase::AfterLate, "camera shakes", &CameraShake::Step);

    Graphics::AddFrameSteps(Phase::Render);
    Frame::At(Phase::Render, "overlays", &UiSystem::DrawOverlays);
    Frame::At(Phase::Render, "developer GUI", &Gui::Step);

    Frame::AddSceneSteps(Phase::EndOfFrame);
    Graphics::AddFrameSteps(Phase::EndOfFrame);

    Frame::AddSceneSteps(Phase::Sweep);
    Frame::At(Phase::Sweep, "ended tweens", &Tweening::TweenSystem::Sweep);
    Frame::At(Phase::Sweep, "unused assets", &Resources::Sweep);
    Frame::At(Phase::Sweep, "navigation tiles", &AI::NavMesh::Step);
    Frame::At(Phase::Sweep, "preferences", &PlayerPrefs::Step);
    // Uses the same condition as the step that starts the script memory's frame, so both are
    // registered or neither is.
    if (Profiler::GetSupported()) Frame::At(Phase::Sweep, "script memory", &LuaMemProflier::ReportToProflier);
    Frame::At(Phase::Sweep, "profiler", &Profiler::EndFrame);
    // Must remain the last step: the profiler has ended its frame by then, and the pause does not
    // count as work.
    Frame::At(Phase::Sweep, "waiting", &FrameLimiter::Wait);
}

// Checks only the part before the first equals sign: "speed=2" is looked up as "speed", and text
// without the sign is looked up whole, since substr accepts npos as a length. An unknown name is
// logged and does not stop the start.
void CheckSettings(const StartOptions& options) {
    for (const std::string& setting : options.settings)
        if (const std::string mistake = SettingNames::WhyUnknown(setting.substr(0, setting.find('='))); !mistake.empty())
            Debug::LogError("[Game] --set: " + mistake);
}

// Fails if the resources cannot be opened or if no scene is active afterwards. A scene without a
// client root still counts as success and only causes a warning. The quality levels are set before
// the scene, so its objects wake with them in place.
bool LoadFirstScene() {
    if (!Resources::Open(Application::GetStreamingAssetsPath() + "/resources")) return false;
    QualitySettings::Use(Resources::Bundle().LoadAsset<QualityLevels>("Quality"));
    SceneManager::LoadScene(0);
    SrpEngine::SRPEngine::StartUpEngine(); // its modules come before the scene's components, as after a restart
    SceneManager::LoadWaiting();
    const std::string scene = SceneManager::GetActiveScene().GetPath();
    if (!scene.empty() && !GameRoot::Instance())
        Debug::LogWarning("[Game] No scripts run, as " + scene + " has no active object with { \"GameRoot\": {} }");
    return !scene.empty();
}

} // namespace

// Hooks and modules must be in place before the first scene, because loading it starts the engine
// and wakes objects. On false the subsystems are already open and the frame steps registered, and
// End is what undoes both.
bool Game::Start(const StartOptions& options) {
    Prepare();
    Application::Start(options);
    CheckSettings(options);
    Subsystems::Open();
    AddFrameSteps();
    return LoadFirstScene();
}

void Game::End() {
    // Goes first, while the scenes, pools and subsystems that the callbacks may use still exist.
    Callbacks::ApplicationQuit();
    Kestrom::SceneObjectPool::Instance().ClearAllUnused(); // before the scenes, or it would miss objects that are destroyed with them
    SceneManager::UnloadAll();
    SrpEngine::SRPEngine::UnloadAllAssets();
    SrpEngine::SRPEngine::DisposeEngine();
    // Resets the subsystems while they are still open; closing them comes only after the sweep has
    // destroyed the remaining objects.
    Subsystems::Forget();
    Objects::Sweep(); // destroying the client root also closes the scripts' state
    Subsystems::Close();
    // The next Start registers all steps again, so steps left here would run twice in each frame.
    Frame::Clear();
    // A second sweep, for objects whose destruction was requested while the subsystems closed.
    Objects::Sweep();
}

} // namespace Client
