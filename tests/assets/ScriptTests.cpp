/*
 * Loads textures and sprites from Lua, out of bundles built from pictures that each test writes
 * first. The fixture joins two others: the asset test supplies files, client and frames, and a
 * script state held as its member runs the Lua. Loads answer through callbacks that set script
 * globals, so a test starts a load, waits for the globals and then checks them.
 */
#include "AssetsTest.h"
#include "binding/LuaBinder.h"
#include "script/ScriptTest.h"

using namespace Kestrom;

namespace {

// A complete test class, so that a fixture with another base can hold a script state as a member.
// GoogleTest leaves TestBody pure virtual, hence the empty one.
struct ScriptState : ScriptTest {
    ScriptState() { Client::LuaBinder::Bind(*state); }
    void TestBody() override {}
};

struct AssetScriptTest : AssetsTest {
    ScriptState scripts;
};

TEST_F(AssetScriptTest, ATextureComesThroughThePoolAndItsBundleClosesLater) {
    WritePicture("assets/icons/Bread.png", 3, {{255, 0, 0, 255}, {255, 0, 0, 255}, {255, 0, 0, 255}});
    StartClient();
    scripts.Run(R"(
        pool = Kestrom.Singleton_Kestrom_TexturePool.Instance
        pool:Load(AssetID.New("icons", "Bread"), function(texture) bread = texture end)
        pool:Load(AssetID.New("icons", "Wine"), function(texture) isAnswered = texture == nil end, true))");
    // No picture named Wine was written, and isAnswered turns true when its callback gets nil: a
    // load that fails must answer too.
    Until([&] { return scripts.Get<bool>("bread ~= nil and isAnswered"); });
    EXPECT_EQ(scripts.Get<int>("bread.width"), 3);
    scripts.Run("pool:Free(bread) bread = nil collectgarbage()");
    // With its last user gone, the bundle is still open after these 280 frames and closed after
    // 360, with no further call to the pool.
    Frames(14 * 20);
    EXPECT_EQ(OpenBundles(), 1u);
    Frames(4 * 20);
    EXPECT_EQ(OpenBundles(), 0u);

    scripts.Run("pool:Load(AssetID.New('icons', 'Bread'), function(texture) bread = texture end)");
    Until([&] { return scripts.Get<bool>("bread ~= nil"); });
    scripts.Run("pool:Free(bread, true)");
    EXPECT_TRUE(scripts.Get<bool>("IsNil(bread)")) << "at once, though a script still names it";

    EXPECT_TRUE(scripts.Get<bool>("AssetID.Empty.IsEmpty and AssetID.New() == AssetID.Empty"));
    EXPECT_EQ(scripts.Get("AssetID.New('a', 'b'):ToString()"), "a: b");
    EXPECT_FALSE(scripts.Get<bool>("EditorResourceMgr.LoadLevelSync('a', 'b', Engine.SceneManagement.LoadSceneMode.Additive)"));
}

TEST_F(AssetScriptTest, TexturesOnTheirWayOutliveAClearing) {
    WritePicture("assets/icons/Bread.png", 1, {{255, 0, 0, 255}});
    StartClient();
    // Clear follows Load in the same chunk, before another frame runs, so the request is still
    // pending when the pool is cleared.
    scripts.Run(R"(
        pool = Kestrom.Singleton_Kestrom_TexturePool.Instance
        pool:Load(AssetID.New("icons", "Bread"), function(texture) bread = texture isAnswered = true end)
        pool:Clear())");
    Until([&] { return scripts.Get<bool>("isAnswered == true"); });
    EXPECT_TRUE(scripts.Get<bool>("bread ~= nil"));
}

TEST_F(AssetScriptTest, ScriptsSupplyTheBundlesOfEngineModules) {
    WritePicture("assets/trees/oak.png", 1, {{0, 255, 0, 255}});
    ASSERT_TRUE(Build()) << mistakes;
    // Both delegates are set before LoadObject needs them. The first hands the opened bundle back
    // to the loader at once, so one Update is enough and no frames have to run.
    scripts.Run("path = '" + (options.out / "server/trees").string() + R"('
        loader = AssetABDelegateLoader.New()
        loader.loadAssetBundleDel = function(name) loader:OnBundleLoaded(name, Engine.AssetBundle.LoadFromFile(path)) end
        loader.releaseAssetBundleDel = function(name) released = name end
        Loaders.Instance:SetLodLoader(loader)
        loader:LoadObject('trees', 'oak', 'oak', typeof(Engine.Sprite), function(object) oak = object end)
        loader:Update())");
    EXPECT_EQ(scripts.Get("oak.name"), "oak");
    scripts.Run("loader:Dispose() Loaders.Instance:Dispose()");
    EXPECT_EQ(scripts.Get("released"), "trees");
}

} // namespace
