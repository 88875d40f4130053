/*
 * Uses the subsystems of a running game, ends or restarts the game, and checks that nothing of
 * that use survives. A table pairs a subsystem's name with a function that leaves a trace in it
 * and returns a probe, which answers later whether the trace is still there. The fixture walks the
 * subsystem list, runs the matching entries and expects their probes to say yes; after the
 * teardown it expects the same probes to say no. Where a probe can only ask whether the engine
 * runs, a leftover has to show up in the number of live objects, which the test compares between
 * rounds.
 */
#include "assets/downloads/DownloadBufferMgr.h"
#include "assets/loaders/AssetABDelegateLoader.h"
#include "assets/loaders/AssetRecycleBin.h"
#include "assets/loaders/Loaders.h"
#include "assets/pools/TexturePool.h"
#include "client/Subsystems.h"
#include "core/SRPScheduler.h"
#include "core/host/GameTest.h"
#include "device/AudioVoice.h"
#include "device/ChannelAgent.h"
#include "device/NativeAudio.h"
#include "device/NetWorkState.h"
#include "device/audio/AudioManager.h"
#include "engine/content/Resources.h"
#include "engine/gestures/GestureInput.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/CameraShake.h"
#include "engine/gui/Gui.h"
#include "engine/navigation/NavMesh.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Time.h"
#include "engine/tween/TweenSystem.h"
#include "render/atmosphere/sky/BackgroundDome.h"
#include "render/looks/GPUInstancingOrderGroup.h"
#include "render/looks/MaterialMgr.h"
#include "render/modules/Actors.h"
#include "render/modules/BoundsCullings.h"
#include "render/modules/DynamicSortingOrders.h"
#include "render/modules/Effects.h"
#include "render/modules/ExtraShaderTag.h"
#include "render/modules/SRPScene.h"
#include "render/modules/clusters/SRPCluster.h"
#include "render/modules/lod/SRPSceneLOD.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/cameras/RendererVisibles.h"
#include "render/quality/QualityConfig.h"
#include "render/scene/SceneOptimizeMgr.h"
#include "render/terrain/SRPTerrain.h"
#include "ui/chat/RichTextGroup.h"
#include "ui/text/FontTextureReBuild.h"
#include "ui/text/I18N.h"
#include "ui/windows/OverrideOrderGroupMgr.h"
#include "world/actors/MoveableObject.h"
#include "world/cameras/CameraFollow.h"
#include "world/effects/EffectControl.h"
#include "world/navigation/NavMeshFindWay.h"

using namespace Engine;
using namespace SrpEngine;
using namespace SrpEngine::Modules;
using Client::GameRoot;
using Client::Subsystem;
using Client::Subsystems;

namespace {

using IsLeft = std::function<bool()>;

// The probe holds the object weakly, so asking doesn't keep it alive. Callers let their own
// reference go on return, and from then on the object lives only as long as the subsystem holds
// it.
template <class T> IsLeft IsAlive(const Ref<T>& object) {
    return [object = WeakRef<T>(object)] { return static_cast<bool>(object); };
}

// Takes part in the render engine's frame.
struct Guest : Sys::Object, IFeature, IBoundsCullingObserver {
    ENGINE_TYPE(Guest, Sys::Object)
public:
    // The callbacks do nothing and ask for nothing, so a registered guest doesn't change the
    // frame; only its being registered or held matters here.
    void Execute(ProcessStep, PipelineContext&) override {}
    void Execute(PassEvent, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    int OnCullingInvoke(bool, int) override { return 0; }
};
ENGINE_DESCRIBE(Guest) {}

// What a subsystem may call, and by which the test sees whether that is still held.
template <class... A> Sys::Action<A...> Listen(const Ref<Guest>& guest) {
    // The guest is bound as the action's target and nothing else refers to it once the caller
    // returns, so its lifetime shows whether the action is still stored. The plus turns the
    // lambda, which captures nothing, into a plain function pointer.
    return Sys::Action<A...>(
        guest, +[](Sys::Object&, A...) {});
}

// Makes a thing under a name not used before, "1", then "2" and so on, has it given a sorting
// order and returns that. The counter outlives a restart, so a name never repeats and can't be
// given an order remembered from an earlier thing.
int OrderOfNewThing() {
    static int number = 0;
    const Ref<SceneObject> thing = New<SceneObject>();
    const Ref<MeshRenderer> renderer = New<MeshRenderer>();
    thing->name = std::to_string(++number);
    Client::GPUInstancingOrderGroup::RefreshRenderOrder(*thing, std::array{renderer.Get()});
    return renderer->sortingOrder;
}

// How a game uses a subsystem. The answer tells whether anything of that is left.
struct Use {
    // Must equal the name in the subsystem list exactly, since the entry is looked up by it.
    std::string_view subsystem;
    // Leaves the trace and returns the probe for it. It is a plain function pointer, so an entry
    // can't capture anything, and it runs once per round in the same process, so it has to work
    // again after a restart.
    IsLeft (*begin)();
};
// The order of entries doesn't matter: the subsystem list decides which is used when. A new
// subsystem that has something to forget or a module needs an entry here, or the test fails.
const Use uses[] = {
    {"variables",
     [] {
         Time::timeScale = 0;
         Application::targetFrameRate = 20;
         // Either value remaining counts as left, so both have to be reset before the probe says
         // no.
         return IsLeft([] { return Time::timeScale == 0 || Application::targetFrameRate == 20; });
     }},
    {"graphics",
     [] {
         const Ref<Texture2D> picture = New<Texture2D>(1, 1);
         Shader::Globals().SetTexture("_Rain", picture.Get());
         return IsAlive(picture);
     }},
    {"preferences",
     [] {
         // A new number each round gives a text that the file can't hold yet from the round
         // before: "note 1", then "note 2".
         static int number = 0;
         const std::string text = "note " + std::to_string(++number);
         PlayerPrefs::SetString("note", text);
         // Works the other way round from most probes: the note is left while it is still missing
         // from the file, that is, only in memory. Ending or restarting must write it out, after
         // which the text is found and the answer is no.
         return IsLeft([text] { return Files::Read(Application::GetPersistentDataPath() + "/preferences.json").find(text) == text.npos; });
     }},
    {"content",
     [] {
         // Needs at least one matching bundle, as the first is taken unchecked. The picture of
         // wine that the fixture writes provides it.
         const auto files = Files::List(Application::GetStreamingAssetsPath() + "/AssetBundle", "pictures-*");
         return IsAlive(AssetBundle::LoadFromFile(files.front()));
     }},
    {"camera shakes",
     [] {
         const Ref<Guest> guest = New<Guest>();
         SceneObject::Make("Shake")->AddComponent<Client::CameraShake>();
         Client::CameraShake::Shake(Listen<>(guest));
         return IsAlive(guest);
     }},
    {"developer GUI",
     [] {
         Gui::SetFocusedControl(1);
         return IsLeft([] { return Gui::FocusedControl() != 0; });
     }},
    {"gestures",
     [] {
         Touch::GestureInput::On_SimpleTap = +[](Touch::Gesture*) {};
         return IsLeft([] { return static_cast<bool>(Touch::GestureInput::On_SimpleTap); });
     }},
    {"navigation",
     [] {
         const Ref<AI::NavMeshData> data = New<AI::NavMeshData>();
         AI::NavMesh::AddNavMeshData(*data);
         return IsAlive(data);
     }},
    {"physics",
     [] {
         Physics::gravity = Vector3::up;
         return IsLeft([] { return Physics::gravity == Vector3::up; });
     }},
    {"tweens",
     [] {
         // The last argument is large so that the tween is still active after the single frame
         // that follows. The probe keeps the tween itself and asks whether it is active, not
         // whether it exists.
         const auto tween = Tweening::TweenSystem::To(
             +[](float) {}, 0, 1, 1000);
         return IsLeft([tween] { return tween->IsActive(); });
     }},
    {"assets",
     [] {
         Kestrom::TexturePool::Instance().Load({"icons", "Bread"}, true);
         return IsLeft([] { return AssetBundle::FindOpen("icons") != nullptr; });
     }},
    {"downloads",
     [] {
         Client::DownloadBufferMgr::CreateBuffer(1000);
         return IsAlive(Client::DownloadBufferMgr::GetBuffer(1000));
     }},
    {"audio manager", [] { return IsAlive(Ref<Kestrom::AudioManager>(&Kestrom::AudioManager::Instance())); }},
    {"channel",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::ChannelAgent::LogoutEvent = Listen<>(guest);
         return IsAlive(guest);
     }},
    {"native player",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::AudioPlayer::Play("hello", Listen<>(guest));
         return IsAlive(guest);
     }},
    {"native recorder",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::AudioRecorder::Start(Listen<bool, int, std::string>(guest));
         return IsAlive(guest);
     }},
    {"network state",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::NetWorkState::SetNetWorkStateListener(Listen<int, std::string>(guest));
         return IsAlive(guest);
     }},
    {"voice",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::AudioVoice::StartPlay("hello", Listen<bool, std::string, std::string>(guest));
         return IsAlive(guest);
     }},
    {"main camera's switch",
     [] {
         Client::SceneOptimizeMgr::SetHeightFogEnable(false);
         // The state is read through a listener that is told the present value while it is being
         // added: after the switch above it hears false, so the probe says yes. It is removed in
         // the same statement because it refers to a local variable. If it hears true or nothing,
         // the probe says no.
         return IsLeft([] {
             bool isOn = true;
             Client::SceneOptimizeMgr::AddMainCameraListener([&](bool isEnable) { isOn = isEnable; }).Remove();
             return !isOn;
         });
     }},
    {"material copies",
     [] {
         const Ref<MeshRenderer> renderer = New<MeshRenderer>();
         const Ref<Material> material = New<Material>();
         renderer->SetSharedMaterials({material});
         Client::MaterialMgr::Instance().GetClonedMaterials(renderer.Get());
         // The renderer is kept alive on purpose while the material is only watched. The material
         // can therefore go only when neither the manager nor the living renderer holds it any
         // more.
         return IsLeft([renderer, material = WeakRef<Material>(material)] { return static_cast<bool>(material); });
     }},
    {"quality",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::QualityConfig::ListenQualityChanged(Listen<>(guest));
         const auto config = ScriptableObject::CreateInstance<Kestrom::QualityConfig>();
         // Two traces in one probe: the listener and the configuration both have to be gone before
         // it says no.
         return IsLeft([isHeard = IsAlive(guest), isInForce = IsAlive(config)] { return isHeard() || isInForce(); });
     }},
    {"renderers",
     [] {
         const Ref<MeshRenderer> renderer = New<MeshRenderer>();
         RendererVisibles::SetForceRenderingOff(renderer.Get(), true, RendererVisibles::RenderingReason::Culling);
         // The probe holds the renderer because the question is asked about that very renderer, so
         // it must still exist after the teardown.
         return IsLeft(
             [renderer] { return RendererVisibles::IsSetForceReneringOff(renderer.Get(), RendererVisibles::RenderingReason::Culling); });
     }},
    {"sky domes",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Client::BackgroundDome::OnSkyBoxChangeEvent = Listen<int>(guest);
         return IsAlive(guest);
     }},
    {"sorting orders",
     [] {
         // Takes the first order, so that the probe's own new thing gets a later one, not 0. Once
         // the orders are forgotten, counting begins again and the probe's thing gets 0, which
         // means nothing is left.
         OrderOfNewThing();
         return IsLeft([] { return OrderOfNewThing() != 0; });
     }},
    {"acting", [] { return IsAlive(Ref<Kestrom::EffectControl>(SceneObject::Make("Slash")->AddComponent<Kestrom::EffectControl>())); }},
    {"actors",
     [] {
         Client::MoveableObject::logicMap.width = 100;
         return IsLeft([] { return Client::MoveableObject::logicMap.width != 0; });
     }},
    {"following cameras",
     [] {
         Client::CameraFollow::SetCameraCullingPosition(7, 7, 7, true);
         return IsLeft([] { return Cameras::GetCameraCullingPosition() == Vector3{7, 7, 7}; });
     }},
    {"ways",
     [] {
         const auto link = Client::NavMeshFindWay::AddNavMeshLink({});
         return IsLeft([link] { return link.IsValid(); });
     }},
    {"fonts",
     [] {
         const Ref<Font> font = New<Font>();
         // Opened before the event is raised, so that the rebuilt font is noticed and held.
         Client::FontTextureReBuild::Instance().SetIsOpen(true);
         Raise(Font::textureRebuilt, font.Get());
         return IsAlive(font);
     }},
    {"languages",
     [] {
         Kestrom::I18N::Catalog = New<Kestrom::I18NCatalog>();
         return IsAlive(Kestrom::I18N::Catalog);
     }},
    {"rich texts",
     [] {
         const Ref<Guest> guest = New<Guest>();
         Kestrom::RichTextGroup::pool.Set(SceneObject::Make("Pool")->transform, Listen<SceneObject*>(guest));
         return IsAlive(guest);
     }},
    {"windows",
     [] {
         Client::OverrideOrderGroupMgr::Instance().SetGroupCanvasOrderInterval(9);
         return IsLeft([] { return Client::OverrideOrderGroupMgr::Instance().GetGroupCanvasOrderInterval() == 9; });
     }},
    {"executers",
     [] {
         // Static, so each round registers the same object. A registration left from the round
         // before then shows as an error, and the test looks through the errors at its end.
         static Guest guest;
         Executers::Instance().AddExecuter(guest); // an error if it is there already
         // Passes the function itself, not its present answer, so the engine is asked when the
         // probe runs.
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"features",
     [] {
         static Guest guest;
         Features::Instance().AddFeature(guest, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques); // likewise
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"loaders",
     [] {
         const Ref<AssetABDelegateLoader> loader = New<AssetABDelegateLoader>();
         Loaders::Instance().SetABLoader(loader.Get());
         return IsAlive(loader);
     }},
    {"effects",
     [] {
         SceneObject::Make("Dust")->AddComponent<SRPEffect>();
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"boxes by size",
     [] {
         static Guest guest;
         BoundsCullings::Instance().AddCullingBounds({}, guest, 0, true);
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"boxes of actors",
     [] {
         SceneObject::Make("Actor")->AddComponent<Client::MoveableObject>()->SetEnableCulling(true);
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"instances",
     [] {
         SceneObject::Make("Field")->AddComponent<SRPScene>()->SetInstances({{.mesh = New<Mesh>(), .matrices = {{}}}});
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"static sorting orders", [] { return IsLeft(&SRPEngine::IsEngineRunning); }},
    {"dynamic sorting orders",
     [] {
         const Ref<MeshRenderer> renderer = New<MeshRenderer>();
         renderer->SetSharedMaterial(New<Material>().Get());
         DynamicSortingOrders::Instance().AddRenderer(renderer.Get(), DynamicSortingOrders::SortingAssetType::Scene);
         return IsLeft(&SRPEngine::IsEngineRunning); // memory that it still watches counts as an object
     }},
    {"engine scheduler",
     [] {
         const Ref<Guest> guest = New<Guest>();
         // The delayed call owns the guest through its capture, and the delay is long enough that
         // it is still waiting when the probes run. Dropping the waiting call frees the guest.
         SRPScheduler::Instance().Delay([guest] {}, 1000);
         return IsAlive(guest);
     }},
    {"recycle bin",
     [] {
         const Ref<Texture2D> picture = New<Texture2D>(1, 1);
         AssetRecycleBin::Instance().RegisterAssetBundle("icons");
         AssetRecycleBin::Instance().Recycle("icons", "picture", picture.Get());
         return IsAlive(picture);
     }},
    {"levels of detail",
     [] {
         const WeakRef<LOD::SRPSceneLOD> levels = SceneObject::Make("Field")->AddComponent<LOD::SRPSceneLOD>();
         levels->lodData = New<LOD::SceneLODsData>();
         levels->srpSceneData = New<SRPSceneData>();
         // The component may be destroyed by the time of the question, so the weak reference is
         // tested before it is used. While it lives, the culling has to be there after the frame
         // that follows the use.
         return IsLeft([levels] { return levels && levels->GetCulling(); });
     }},
    {"reduced figures",
     [] {
         const Ref<AssetABDelegateLoader> loader = New<AssetABDelegateLoader>();
         Actors::Instance().SetAssetLoader(loader.Get());
         return IsAlive(loader);
     }},
    {"terrains",
     [] {
         const Ref<Terrain::SRPTerrainData> land = ScriptableObject::CreateInstance<Terrain::SRPTerrainData>();
         SceneObject::Make("Hill")->AddComponent<Terrain::SRPTerrain>()->terrainData = land;
         return IsAlive(land);
     }},
    {"clusters",
     [] {
         SceneObject::Make("Town")->AddComponent<Cluster::SRPCluster>()->clusterData = New<Cluster::ClusterData>();
         return IsLeft(&SRPEngine::IsEngineRunning);
     }},
    {"adaptive performance", [] { return IsLeft(&SRPEngine::IsEngineRunning); }},
    {"extra shader passes",
     [] {
         ExtraShaderTag::Instance().AddShaderTag("Glow");
         return IsLeft([] { return !ExtraShaderTag::Instance().GetExtraShaderTags().empty(); });
     }},
};

struct SubsystemTest : GameTest {
    // The probes of the current round. Some hold objects strongly, so the list must be emptied
    // before objects are counted.
    std::vector<std::pair<std::string_view, IsLeft>> used;

    SubsystemTest() {
        // These two pictures supply the "icons" and "pictures" bundles that entries in the table
        // open. They are a single pixel each, as their content is never looked at.
        WritePicture("assets/icons/Bread.png", 1, {{255, 0, 0, 255}});
        WritePicture("assets/pictures/Wine.png", 1, {{0, 0, 255, 255}});
    }

    void UseAll() {
        for (const Subsystem& subsystem : Subsystems::All()) {
            // A subsystem with neither of these has nothing to give back, so it needs no entry.
            if (!subsystem.forget && !subsystem.module) continue;
            const auto use = std::ranges::find(uses, subsystem.name, &Use::subsystem);
            // A missing entry stops this function before the end of the table is dereferenced, but
            // not the test that called it, which goes on with the probes gathered so far.
            ASSERT_NE(use, std::end(uses)) << "say above how a game uses the subsystem " << subsystem.name;
            used.emplace_back(subsystem.name, use->begin());
        }
        // One frame lets the modules take in what was just added. Then the probes must say yes, as
        // a no after the teardown would prove nothing if the trace had never been there.
        Frames(1);
        for (const auto& [name, isLeft] : used) EXPECT_TRUE(isLeft()) << name;
    }
    void ExpectNothing() {
        // Frees what is no longer held before the weak references are asked, so that objects
        // merely waiting to be freed don't count as left.
        Objects::Sweep();
        for (const auto& [name, isLeft] : used) EXPECT_FALSE(isLeft()) << name;
        // Lets go of the renderers and the tween that probes hold; the second sweep then frees
        // them, so they don't distort the object counts taken afterwards.
        used.clear();
        Objects::Sweep();
    }
};

// The first round only settles what stays in memory for good. The second compares a restarted game
// with a freshly started one, and the third compares the ended game with the first end.
TEST_F(SubsystemTest, ARestartAndTheEndLeaveTheSameNothing) {
    Start();
    Frames(1);
    // Saves before the first use, because the probe for preferences reads the file while its own
    // note is still unsaved.
    PlayerPrefs::Save();
    UseAll(); // who is used for the first time keeps a place in memory for good
    End();
    ExpectNothing();
    const size_t unused = Objects::Count();

    Start();
    Frames(1);
    // Taken after one frame and before any use, as the measure for the restarted game.
    const size_t fresh = Objects::Count();
    UseAll();
    GameRoot::Instance()->Restart();
    // Asked without a frame in between: the old game has to be gone, and the engine stopped, by
    // the time the restart call returns.
    ExpectNothing();
    // Gives the game time to come up again before its objects are counted. The count must match
    // exactly, so an object too few fails as well as one too many.
    Frames(3);
    EXPECT_EQ(Objects::Count(), fresh);

    UseAll();
    End();
    ExpectNothing();
    EXPECT_LE(Objects::Count(), unused); // what earlier tests have left may go, too
    // Only the complaint about a missing renderPipeline is accepted, as the test sets none. Any
    // other error fails, including one about a guest that was registered twice.
    for (const std::string& error : Errors()) EXPECT_TRUE(error.ends_with("as it has no renderPipeline")) << error;
}

} // namespace
