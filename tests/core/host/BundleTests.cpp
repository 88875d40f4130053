#include "core/host/GameTest.h"

#include "core/host/scripts/LuaBundleLoader.h"
#include "engine/scene/Transform.h"
#include "ui/start/FixButtonComponent.h"

using namespace Engine;
using Client::GameRoot;

namespace {

// Its start-up script tells which version of it runs.
struct BundleTest : GameTest {
    BundleTest() { WriteVersion("packaged"); }
    void WriteVersion(const std::string& name) {
        WriteScript("lib/startup.lua", "print_log('> " + name + "')  function GameUpdate() end  function GameLateUpdate() end");
    }
    // The packaged scripts, over them a newer download.
    void StartWithDownload(const std::function<void()>& change = [] {}) {
        Start(); // so that the version is known
        Frames(1);
        End();
        EXPECT_EQ(Notes(), "packaged");
        WriteVersion("downloaded");
        Download();
        change();
        WriteVersion("packaged");
        Start();
        Frames(1);
    }
    std::filesystem::path List() const { return data / "BundleCache/LuaAssetBundle/LuaAssetBundle.lua"; }
    static void Damage(const std::filesystem::path& file) {
        std::string bytes = Files::Read(file);
        bytes[bytes.size() / 2] ^= 1;
        FileWriter::Write(file, bytes);
    }
};

TEST_F(BundleTest, ASignedDownloadGoesBeforeThePackage) {
    StartWithDownload();
    EXPECT_EQ(Notes(), "downloaded");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(BundleTest, ADownloadedListThatDoesNotCountIsDeleted) {
    const auto unsign = [this] { FileWriter::Write(List(), Files::Read(List()).substr(0, Files::Read(List()).find("-- sig"))); };
    const auto add = [this] { FileWriter::Write(List(), Files::Read(List()) + "os.exit()"); };
    const auto empty = [this] { FileWriter::Write(List(), ""); };
    for (const std::function<void()>& change : {std::function<void()>([this] { Damage(List()); }), {unsign}, {add}, {empty}}) {
        StartWithDownload(change);
        EXPECT_EQ(Notes(), "packaged");
        EXPECT_EQ(Errors().size(), 1u);
        EXPECT_FALSE(std::filesystem::exists(List()));
        End();
    }
}

TEST_F(BundleTest, WithoutAKeyListsRunInAnEmptyEnvironment) {
    settings = {"scriptKey="};
    StartWithDownload([this] { FileWriter::Write(List(), "print('x') " + Files::Read(List())); });
    EXPECT_EQ(Notes(), "packaged");
    const std::vector<std::string> errors = Errors();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("attempt to call global 'print' (a nil value)"), std::string::npos) << errors[0];
}

TEST_F(BundleTest, AnAlteredBundleIsRefusedAndFetchedAgain) {
    StartWithDownload([this] {
        const std::filesystem::path signedBundle = Downloaded("luajit64/lib");
        const std::string list = Files::Read(List());
        std::filesystem::remove(signedBundle);
        WriteVersion("evil");
        Download();
        std::filesystem::rename(Downloaded("luajit64/lib"), signedBundle); // whole, but not what was signed
        FileWriter::Write(List(), list);
    });
    EXPECT_EQ(Notes(), "");
    const std::vector<std::string> errors = Errors();
    ASSERT_GE(errors.size(), 4u) << testing::PrintToString(errors);
    EXPECT_TRUE(errors[0].ends_with("is not signed"));
    EXPECT_TRUE(errors[1].starts_with("[LuaBundleLoader] AssetBundle.LoadFromFile is failed! "));
    EXPECT_TRUE(errors[2].starts_with("[LuaBundleLoader] Delete Lua "));
    EXPECT_EQ(errors[3], "[ScriptHost]start-up, there is no script 'lib/startup.lua'");
    EXPECT_EQ(Downloaded("luajit64/lib"), "");

    GameRoot::Instance()->Restart();
    Frames(3);
    EXPECT_EQ(Notes(), "packaged") << "the list is of no use without it";
}

TEST_F(BundleTest, ANewerListLeavesTheBundlesInUseSigned) {
    WriteScript("game/shop.lua", "return 'old'");
    StartWithDownload();
    WriteScript("game/shop.lua", "return 'new'");
    WriteScript("tool/map.lua", "return 'map'");
    Download();
    Run("GameRoot.Instance:OverrideLuaBundle('tool/map', '" + Downloaded("luajit64/tool").string() + R"(')
        print_log('> ' .. require 'tool/map' .. require 'game/shop'))");
    EXPECT_EQ(Notes(), "downloaded mapold");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(BundleTest, EncipheredPackagesStart) {
    Write("key", "7,255,1");
    options.cipherKey = folder / "key";
    settings = {R"(sdk={ "com.kestrom.channel.ChannelAgent": { "resEncryptKey": "7,255,1" } })"};
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged");
    EXPECT_FALSE(std::filesystem::exists(data / "DecryptLuaCache")) << "names are scrambled, too";
    End();

    int copies = 0;
    for (const auto& copy : Files::List(data, "*luajit64*", true)) {
        FileWriter::Write(copy, Files::Read(copy).substr(0, 100)); // half of it, as after a crash
        ++copies;
    }
    for (const auto& copy : Files::List(data, "*lib-*", true)) FileWriter::Write(copy, Files::Read(copy).substr(0, 100)), ++copies;
    EXPECT_GT(copies, 0);
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged");
}

TEST_F(BundleTest, ScriptsRedirectFilesAndCloseBundles) {
    WriteScript("game/shop.lua", "return 'old'");
    WriteScript("game/bank.lua", "return 'bank'");
    Start();
    Frames(1);
    const size_t open = AssetBundle::AllOpen().size();
    Run("print_log('> ' .. require 'game/shop' .. tostring(GameRoot.IsLuaFileExist('Game/Shop')) .. "
        "tostring(GameRoot.IsLuaFileExist('no')))");
    EXPECT_EQ(AssetBundle::AllOpen().size(), open + 1);

    WriteScript("game/shop.lua", "return 'new'");
    Download(); // with a list that is newer than the one that the game has read
    Run("GameRoot.Instance:OverrideLuaBundle('game/shop', '" + Downloaded("luajit64/game").string() + R"(')
        package.loaded['game/shop'] = nil
        print_log('> ' .. require 'game/shop' .. require 'game/bank'))");
    EXPECT_EQ(Notes(), "packaged oldtruefalse newbank");
    EXPECT_EQ(AssetBundle::AllOpen().size(), open) << "both are closed after each file";
    Run("GameRoot.Instance:PruneLuaBundles()");
    EXPECT_EQ(AssetBundle::AllOpen().size(), 1u) << "the built-in resources";
    Run("require 'base/class'");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// The button and its question, as content has them.
Ref<SceneObject> MakeFixButton() {
    const auto addButton = [](const char* name, Transform& parent) {
        const Ref<SceneObject> button = SceneObject::Make(name);
        button->transform->SetParent(&parent, false);
        button->AddComponent<UI::Button>();
    };
    const Ref<SceneObject> question = SceneObject::Make("Question"), content = SceneObject::Make("Content");
    content->transform->SetParent(question->transform, false);
    for (const char* name : {"ButtonOK", "BtnCancel"}) addButton(name, *content->transform);
    const Ref<SceneObject> screen = SceneObject::Make("Repair");
    screen->SetActive(false);
    addButton("FixButton", *screen->transform);
    screen->AddComponent<Client::FixButtonComponent>()->messageBoxTemplate = question;
    screen->SetActive(true);
    return screen;
}

void Press(SceneObject& object, const char* button) { object.transform->Find(button)->GetComponent<UI::Button>()->onClick.Invoke(); }

TEST_F(BundleTest, AButtonRepairsAClientThatCantStart) {
    const std::pair<const char*, const char*> downloads[] = {
        {"error 'broken'", "packaged"},
        {"function GameClearCacheRestart() error 'broken, too' end", "packaged"},
        {"function GameClearCacheRestart() note 'I do it' end", "I do it"},
    };
    Start(); // so that the version is known
    Frames(1);
    End();
    for (const auto& [script, result] : downloads) {
        WriteStartUp(script);
        Download();
        WriteVersion("packaged");
        Start();
        Frames(2);
        Notes();
        const Ref<SceneObject> screen = MakeFixButton();
        Press(*screen, "FixButton");
        const Ref<SceneObject> question = SceneObject::Find("Question(Clone)");
        Press(*question, "Content/BtnCancel");
        EXPECT_TRUE(std::filesystem::exists(List()));
        EXPECT_FALSE(question->IsActiveInHierarchy());
        Press(*screen, "FixButton");
        Press(*question, "Content/ButtonOK");
        EXPECT_FALSE(std::filesystem::exists(List()));
        Frames(4);
        EXPECT_EQ(Notes(), result) << script;
        End();
    }
}

TEST_F(BundleTest, TheButtonAlsoHelpsWhileThereAreNoScripts) {
    WriteVersion("packaged");
    Start();
    GameRoot::Instance()->SetEnabled(false); // as long as the first start has something to do
    Frames(3);
    EXPECT_EQ(Notes(), "");
    Press(*MakeFixButton(), "FixButton");
    Press(*SceneObject::Find("Question(Clone)"), "Content/ButtonOK");
    Frames(4);
    EXPECT_EQ(Notes(), "packaged");
}

} // namespace
