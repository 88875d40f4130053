/*
 * Checks that scripts can change how things look and undo it: cloned materials, the minimap
 * camera, the sky dome, fog and effects. The fixture puts a Thing in the scene with a white
 * material and a KestromRenderer, and the scripts reach it by name with Find. MaterialMgr and the
 * scene are shared by the whole process, so the destructor stops the one, unloads the other and
 * then sweeps the objects left over.
 */
#include "binding/LuaBinder.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/SceneManager.h"
#include "render/features/fog/HeightFog.h"
#include "render/looks/KestromRenderer.h"
#include "render/looks/MaterialMgr.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/scene/SceneOptimizeMgr.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

struct LookScriptTest : ScriptTest {
    const Ref<Material> paint = New<Material>();

    LookScriptTest() {
        // White is the colour to come back to; the tests compare against it after a script has
        // painted a copy red.
        paint->SetColor(Color::white);
        const Ref<SceneObject> thing = SceneObject::Make("Thing");
        thing->AddComponent<MeshRenderer>()->SetSharedMaterial(paint.Get());
        thing->AddComponent<Kestrom::KestromRenderer>();
        Client::LuaBinder::Bind(*state);
        state->Start();
    }
    ~LookScriptTest() override {
        Client::MaterialMgr::Instance().OnGameStop();
        SceneManager::UnloadAll();
        Objects::Sweep();
    }
};

TEST_F(LookScriptTest, ScriptsChangeOneThingAndPutItBack) {
    Run(R"(
        thing = Engine.SceneObject.Find("Thing")
        renderer = thing:GetComponent(typeof(KestromRenderer)).EngineRenderer
        looks = Kestrom.Singleton_MaterialMgr.Instance
        copies = looks:GetClonedMaterials(renderer)
        copies[0].color = Color.New(1, 0, 0, 1)
        EffectOrderGroup.RefreshRenderOrder(thing))");
    // The renderer already wears the copy, so a script's change shows without assigning it.
    // MaterialMgr.New gives the one instance, not a second manager.
    EXPECT_TRUE(Get<bool>("copies.Length == 1 and renderer.sharedMaterial == copies[0] and MaterialMgr.New() == looks"));
    EXPECT_EQ(paint->GetColor(), Color::white);
    Run("looks:ResumeSharedMaterials(renderer, false)");
    EXPECT_EQ(Get<Color>("renderer.sharedMaterial.color"), Color::white);
    Run("looks:ResumeSharedMaterials(renderer) looks:Update()");
    // The check before this one looked at the colour alone. After the call without false and an
    // Update, the renderer must have let go of the copy itself.
    EXPECT_TRUE(Get<bool>("renderer.sharedMaterial ~= copies[0]"));
}

TEST_F(LookScriptTest, ScriptsFindPlacesOnTheMap) {
    Run(R"(
        local object = Engine.SceneObject.New("Map")
        local camera = object:AddComponent(typeof(Engine.Camera))
        camera.orthographic = true
        map = object:AddComponent(typeof(MinimapCamera)))");
    EXPECT_TRUE(Get<bool>("MinimapCamera.Instance == map and map.MapTexture == nil"));
    // Ten world units make one UV unit here, with world x on the first axis and world z on the
    // second: 2.5 / 10 = 0.25, and the line below goes back with 0.5 * 10 = 5.
    EXPECT_EQ(Get<Vector2>("map:TransformWorldToUV(Vector3.New(2.5, 0, 0))"), Vector2(0.25f, 0));
    EXPECT_EQ(Get<Vector3>("map:TransformUVToWorld(Vector2.New(0, 0.5))"), Vector3(0, 0, 5));
}

TEST_F(LookScriptTest, ScriptsHearOfSkies) {
    Run(R"(
        changes = ""
        BackgroundDome.OnSkyBoxChangeEvent = function(change) changes = changes .. "?" end
        BackgroundDome.OnSkyBoxChangeEvent = function(change) changes = changes .. change end -- in its place
        dome = Engine.SceneObject.Find("Thing"):AddComponent(typeof(BackgroundDome))
        dome:SetSkyBoxBlendRatio(0.5) -- has no pictures
        dome.enabled = false
        BackgroundDome.OnSkyBoxChangeEvent = nil
        dome.enabled = true)");
    // 1 is heard when the dome is added and 0 when it is disabled. No question mark shows up,
    // since the second assignment replaced the first handler, and enabling the dome again goes
    // unheard because the handler is nil by then.
    EXPECT_EQ(Get<std::string>("changes"), "10");
    // dome is a Lua global, so it carries over from the script above. Red is set while there is no
    // fog to take it; green comes after the fog component and is what must arrive.
    Run(R"(
        dome:SetHighFogColor(Color.New(1, 0, 0, 1)) -- there is no fog yet
        dome.sceneObject:AddComponent(typeof(SrpEngine.SrpMatHeightFog))
        dome:SetHighFogColor(Color.New(0, 1, 0, 1))
        dome:SetTerrainRainEnable(true, false)
        dome:SetTerrainMaterial(nil)
        dome:SetRadialLightEnabled(true)
        dome:SetSunLightColor(Color.New(1, 0, 0, 1), Color.New(0, 0, 1, 1)))");
    EXPECT_EQ(FindObjectOfType<SrpEngine::SrpMatHeightFog>()->heightColor, Color::green);

    // The pipeline context is built on this asset, so the asset is declared first and outlives it.
    const auto setting = New<SrpEngine::VukRenderPipelineAsset>();
    SrpEngine::PipelineContext picture(*setting);
    // std::ref lets the script draw into this very context instead of a copy. The context is a
    // local, so the global is good for this test alone.
    state->SetGlobal("picture", std::ref(picture));
    Run("dome:Draw(picture)"); // nothing without a mesh
    // The argument number leaves out the object before the colon: nil is number 1.
    EXPECT_NE(ErrorOf("dome:Draw(nil)").find("bad argument #1 to 'Draw'"), std::string::npos);
}

TEST_F(LookScriptTest, ScriptsSwitchFogAndEffects) {
    // Starts as true, so a false further down can only have come through the listener.
    bool isOn = true;
    const auto listener = Client::SceneOptimizeMgr::AddMainCameraListener([&](bool isEnable) { isOn = isEnable; });
    Run(R"(
        SceneOptimizeMgr.SetHeightFogEnable(false)
        SceneOptimizeMgr.SetCullEnable(true)
        SceneOptimizeMgr.TrySetVolumeProfile()
        thing = Engine.SceneObject.Find("Thing")
        paint = thing:GetComponent(typeof(KestromRenderer)).EngineRenderer.sharedMaterial
        blur = thing:AddComponent(typeof(Old.SRP.QxRadialBlur))
        blur.material, blur.intensity = paint, 2
        wave = thing:AddComponent(typeof(QxWaveEffect))
        wave.waveStrength = 3
        thing:AddComponent(typeof(QxGrass)))");
    EXPECT_FALSE(isOn);
    EXPECT_TRUE(Get<bool>("blur.material == paint and wave.waveStrength == 3 and SceneOptimizeMgr.New() ~= nil"));
    // The listener writes to a local of this test, so it has to go before the test returns.
    listener.Remove();
    Client::SceneOptimizeMgr::Forget();
}

} // namespace
