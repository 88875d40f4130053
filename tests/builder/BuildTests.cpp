/*
 * Runs the asset builder on small projects written into a temporary folder, and checks what it
 * puts out and what it says. A test writes its sources, sets the shared options where needed and
 * calls Build(), then compares Outputs(), mistakes or warnings with what it expects. Outputs stay
 * on disk between the builds of one test, so a second build shows what happens on top of earlier
 * results, while removing options.out first gives a clean one to compare with. Messages are
 * compared word for word and in order, so a new wording or sorting in the builder has to be
 * followed here.
 */
#include "builder/ProjectFolder.h"
#include "core/scene/GameLayers.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/content/ContentScenes.h"
#include "engine/content/Resources.h"
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/data/ZipReader.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <regex>

using namespace Engine;

namespace {

// An object whose one reference points to a material. It lets a plain .asset file refer to
// something in another bundle.
struct Painting : Object {
    ENGINE_TYPE(Painting, Object)
public:
    Ref<Material> look;
};
// The name given here is the key that the JSON of the tests uses, and it comes back in the
// expected message as "Painting.look".
ENGINE_DESCRIBE(Painting) { type.Field("look", &Painting::look); }

struct BuildTest : ProjectFolder {
    // The project that several tests start from. Its bundle ui needs props in two ways:
    // login.prefab takes in the template lamp.prefab, which is copied, and red.material refers to
    // wood.png, which stays where it is. Tests below rely on both.
    void WriteGame() {
        Write(
            "project.json",
            R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["content", "assets"], "scenes": ["scenes/Start.scene"] })");
        // With seven string keys, an output that followed the hash order of a Lua table could
        // differ from one build to the next, and the comparisons of whole builds would show it.
        Write("content/lua/list.lua", "List = { one = 1, two = 2, three = 3, four = 4, five = 5, six = 6, seven = 7 }");
        Write("assets/Game/Lua/lib/startup.lua", "return { a = 'x', b = 'y', c = 'z', d = 1.5, e = false }");
        Write("assets/scenes/Start.scene", R"({ "objects": [ { "name": "Main" } ] })");
        Write("assets/ui/login.prefab", R"({ "children": [ { "prefab": "props/lamp.prefab", "name": "Lamp" } ] })");
        Write("assets/ui/red.material", R"({ "Material": { "values": { "_MainTex": "props/wood.png" } } })");
        Write("assets/props/lamp.prefab", R"({ "tag": "Prop" })");
        Write("assets/text/hello.txt", "hello");
        WritePicture("assets/props/wood.png", 2, {{1, 2, 3, 4}, {5, 6, 7, 8}});
    }
    // Names of the outputs in which two builds differ.
    static std::vector<std::string> Differences(const std::map<std::string, std::string>& a, const std::map<std::string, std::string>& b) {
        std::vector<std::string> names;
        // Goes through both maps and looks up each name in the other one, so that an output which
        // exists on one side alone counts as a difference, too.
        for (const auto* one : {&a, &b})
            for (const auto& [name, content] : *one) {
                const auto other = (one == &a ? b : a).find(name);
                // Cuts the hash off, so that "package/AssetBundle/props-<hash>" is told as
                // "package/AssetBundle/props". Without a hyphen rfind gives npos, and substr keeps
                // the whole name. A hyphen within a name that has no hash would be cut there as
                // well.
                if (other == (one == &a ? b : a).end() || other->second != content) names.push_back(name.substr(0, name.rfind('-')));
            }
        // A changed output is found once from each side, and a bundle with a new hash is missing
        // on both. The sorting brings these equal names together, for std::unique drops neighbours
        // only.
        std::ranges::sort(names);
        names.erase(std::unique(names.begin(), names.end()), names.end());
        return names;
    }
};

TEST_F(BuildTest, CleanBuildsAreEqualAndOneChangedPictureChangesOnlyItsBundle) {
    WriteGame();
    ASSERT_TRUE(Build()) << mistakes;
    const auto first = Outputs();
    // Makes sure that there is something to compare: two empty sets of outputs would be equal as
    // well.
    EXPECT_TRUE(first.contains("server/props") && first.contains("package/resources") &&
                first.contains("server/LuaAssetBundle/luajit64/base"));
    std::filesystem::remove_all(options.out);
    ASSERT_TRUE(Build()) << mistakes;
    EXPECT_EQ(Differences(first, Outputs()), std::vector<std::string>());

    // One channel of the second pixel goes from 8 to 9. The next build runs on top of the outputs
    // of the last one.
    WritePicture("assets/props/wood.png", 2, {{1, 2, 3, 4}, {5, 6, 7, 9}});
    ASSERT_TRUE(Build()) << mistakes;
    // Beside props itself, the files that change are the manifests, lists and versions that follow
    // from its content. The bundle ui is not among them, although its red.material refers to the
    // picture: a reference must not depend on the content of its target, or one picture would
    // change every bundle that uses it.
    EXPECT_EQ(Differences(first, Outputs()),
              (std::vector<std::string>{"package/AssetBundle/AssetBundle", "package/AssetBundle/AssetBundle.lua",
                                        "package/AssetBundle/LuaAssetBundle/LuaAssetBundle.lua", "package/AssetBundle/props",
                                        "package/AssetBundle/version.txt", "package/file_list.txt", "server/AssetBundle",
                                        "server/AssetBundle.lua", "server/LuaAssetBundle/LuaAssetBundle.lua", "server/md5_list.txt",
                                        "server/props", "server/version.txt"}));
}

// Follows each source to its bundle, by its folder, its import file or its place in project.json,
// and then tries the arrangements that cannot work.
TEST_F(BuildTest, EverySourceHasItsBundle) {
    Write("project.json", R"({ "roots": ["assets"], "scenes": ["maps/Start.scene"] })");
    Write("assets/loose.txt", "");
    Write("assets/ui/login/a.txt", "");
    // Holds for files at any depth below the folder, with {name} as the file's name in lower case:
    // deep/Hero.prefab goes to actors/hero_prefab.
    Write("assets/actors/folder.import", R"({ "bundle": "actors/{name}_prefab" })");
    Write("assets/actors/deep/Hero.prefab", "{}");
    Write("assets/actors/deep/Sword.prefab", "{}");
    // The import file of a single source wins over that of its folder, so Sword.prefab leaves the
    // actors for weapons.
    Write("assets/actors/deep/Sword.prefab.import", R"({ "bundle": "weapons" })");
    Write("assets/maps/Start.scene", "{}");
    Write("assets/maps/Field.scene", "{}");
    // Puts a scene into the resources that project.json does not list. Arena thus gets no bundle
    // below scenes/map, unlike Field.
    Write("assets/caves/folder.import", R"({ "bundle": "resources" })");
    Write("assets/caves/Arena.scene", "{}");
    Write("assets/Resources/pictures/red.asset", R"({ "Material": {} })");
    // May refer to the material without a dependency between bundles, since what lies below
    // Resources is always there. The file itself lies directly in a root and goes to main.
    Write("assets/user.asset", R"({ "Painting": { "look": "Resources/pictures/red.asset" } })");
    Write("assets/Game/Lua/start.lua", "");
    Write("assets/Game/Lua/World/Map.lua", "");
    Write("assets/notes/a.lua", "no script: it lies elsewhere");
    ASSERT_TRUE(Build()) << mistakes;
    std::vector<std::string> names;
    // Bundles are known by their first four bytes. Those in package/AssetBundle/ are left out, as
    // their names end in a hash that would have to be spelled out here.
    for (const auto& [path, content] : Outputs())
        if (content.starts_with("KBDL") && !path.starts_with("package/AssetBundle/")) names.push_back(path);
    // In byte order, where capitals come first: server/LuaAssetBundle stands before server/actors.
    EXPECT_EQ(names, (std::vector<std::string>{"package/resources", "server/AssetBundle", "server/LuaAssetBundle/luajit64/main",
                                               "server/LuaAssetBundle/luajit64/world", "server/actors/hero_prefab", "server/main",
                                               "server/scenes/map/field", "server/ui_login", "server/weapons"}));
    const auto manifest = Load<AssetBundleManifest>("AssetBundle", "AssetBundleManifest");
    EXPECT_TRUE(manifest->GetAllDependencies("main").empty()) << "resources are always there";
    ASSERT_TRUE(Resources::Open(options.out / "package/resources"));
    // The scenes listed in project.json come first. By path alone, assets/caves/Arena.scene would
    // have been number 0.
    EXPECT_EQ(ContentScenes().NameOf(0), "assets/maps/Start.scene") << "not the one that only lies beside it";
    // The opened resources are shared by the whole process, so they are closed before the project
    // is built again.
    Resources::Bundle().Unload(true);

    Write("assets/actors/folder.import", R"({ "bundle": "actors" })"); // a file where a folder was
    EXPECT_TRUE(Build()) << mistakes;
    // Now one build would need server/actors both as a file and as the folder of actors/loose.
    // That cannot be, whereas the step before only had to replace what an earlier build had left.
    Write("assets/loose.txt.import", R"({ "bundle": "actors/loose" })");
    EXPECT_FALSE(Build());
    EXPECT_EQ(mistakes, "assets/actors/deep/Hero.prefab: its bundle actors has the name of a folder, that of actors/loose\n");
    Write("assets/loose.txt.import", R"({ "bundle": "loose" })");
    // The opposite direction of user.asset: here something that is always there refers to
    // something in main, which may not be open.
    Write("assets/Resources/view.asset", R"({ "Painting": { "look": "blue.asset" } })");
    Write("assets/blue.asset", R"({ "Material": {} })");
    EXPECT_FALSE(Build());
    EXPECT_EQ(
        mistakes,
        "assets/Resources/view.asset:1: Painting.look: assets/resources/view.asset is always there, but assets/blue.asset only while its "
        "bundle \"main\" is open: move that below Resources/, or say { \"bundle\": \"resources\" } in its import file\n");

    std::filesystem::remove(folder / "assets/Resources/view.asset");
    // Frame.prefab and blue.asset both lie in main, so the prefab alone is fine. The scene is
    // listed in project.json and copies the prefab, which carries the reference into the
    // resources. The mistake is told where the reference is written, and names the scene that
    // takes it along.
    Write("assets/Frame.prefab", R"({ "components": [{ "MeshRenderer": { "sharedMaterials": ["blue.asset"] } }] })");
    Write("assets/maps/Start.scene", R"({ "objects": [{ "prefab": "Frame.prefab" }] })");
    // The second round has unchanged sources, and must find the same mistake although it comes
    // from a template and not from the scene's own text.
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(Build());
        EXPECT_TRUE(mistakes.starts_with("assets/Frame.prefab:1: components[0].MeshRenderer.sharedMaterials[0]: assets/maps/start.scene "))
            << "what a template brings along, at each build: " << mistakes;
    }
}

// Changes a template, moves a picture to another bundle, adds a file and removes one, and builds
// over the old outputs. A clean build of the same sources must then give the same bytes, so
// nothing stale may be kept.
TEST_F(BuildTest, WhatChangedIsBuiltAsIfAllWereNew) {
    WriteGame();
    ASSERT_TRUE(Build()) << mistakes;
    Write("assets/props/lamp.prefab", R"({ "tag": "Light" })");                   // a template that another bundle copies
    Write("assets/props/wood.png.import", R"({ "bundle": "woods/{name}_png" })"); // a picture that another bundle refers to
    Write("assets/text/more.txt", "more");
    std::filesystem::remove(folder / "assets/text/hello.txt");
    ASSERT_TRUE(Build()) << mistakes;
    const auto outputs = Outputs();
    std::filesystem::remove_all(options.out);
    ASSERT_TRUE(Build()) << mistakes;
    EXPECT_EQ(Differences(outputs, Outputs()), std::vector<std::string>());

    // login.prefab itself was not touched; its copy of the lamp must be renewed all the same.
    EXPECT_EQ(Load<SceneObject>("ui", "login")->Children()[0]->tag, "Light");
    const auto manifest = Load<AssetBundleManifest>("AssetBundle", "AssetBundleManifest");
    EXPECT_EQ(manifest->GetAllAssetBundles(), (std::vector<std::string>{"props", "text", "ui", "woods/wood_png"}));
    // props is no longer among them: the picture has moved away, and the lamp is copied into ui,
    // which makes no dependency.
    EXPECT_EQ(manifest->GetAllDependencies("ui"), std::vector<std::string>{"woods/wood_png"});
    EXPECT_TRUE(outputs.contains("package/AssetBundle/woods/wood_png-" + manifest->GetAssetBundleHash("woods/wood_png").ToString()));
    // Brings in the picture's bundle before the material that refers to it is asked for its
    // texture.
    Load<Texture>("woods/wood_png", "wood");
    EXPECT_EQ(Load<Material>("ui", "red")->GetMainTexture()->name, "wood");
}

// Builds two projects one after the other into the same options.out. Their sources have the same
// relative paths and differ in hello.txt alone, so anything kept from the first project and taken
// for the second would show in the comparison with a clean build.
TEST_F(BuildTest, AnotherProjectMayTakeOverTheFolder) {
    WriteGame();
    const TemporaryFolder other;
    // Copied before the first build, so that the other folder starts with sources and nothing that
    // was built.
    std::filesystem::copy(folder.path, other.path, std::filesystem::copy_options::recursive);
    ASSERT_TRUE(Build()) << mistakes;
    FileWriter::Write(other / "assets/text/hello.txt", "good evening");
    options.project = other.path;
    ASSERT_TRUE(Build());
    const auto outputs = Outputs();
    std::filesystem::remove_all(options.out);
    ASSERT_TRUE(Build());
    EXPECT_EQ(Differences(outputs, Outputs()), std::vector<std::string>());
}

// One build has to gather the mistakes of many files instead of stopping at the first, and the
// next build must tell them again although no file has changed.
TEST_F(BuildTest, MistakesAreToldAgainUntilTheyAreMended) {
    Write("assets/a.material", R"({ "Material": { "renderQueue": "high" } })");
    Write("assets/b.png", "no picture");
    WritePicture("assets/e.png", 1, {{1, 2, 3, 4}});
    // The picture is sound, but its import file has three mistakes, and each gets its own line.
    Write("assets/e.png.import", R"({ "Texture2D": { "wrapMode": "Fold" }, "Textur": {}, "bundle": "../e" })");
    Write("assets/c.po", "msgid \"a\"\nmsgtr \"b\"\n");
    Write("assets/game/lua/lib/d.lua", "x = 1\ny = = 2");
    Write("assets/f.prefab", R"({ "components": [{ "ParticleSystem": { "main": { "maxParticles": -1 } } }] })");
    Write("assets/good.txt", "good");
    // Paths are compared without regard to case. This needs a file system that keeps both files
    // apart; elsewhere the second would replace the first and the mistake could not arise.
    Write("assets/Good.txt", "the same name");
    Write("project.json", R"({ "roots": ["assets"], "settings": [] })");
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(Build());
        EXPECT_EQ(mistakes, R"(assets/a.material:1: Material.renderQueue: expected a number
assets/b.png: neither a whole PNG nor a whole JPEG file, or too large for a texture: save it again, with at most 8192 pixels a side
assets/c.po:1: missing 'msgstr' section
assets/c.po:2: keyword "msgtr" unknown
assets/c.po:2: syntax error
assets/e.png.import:1: Textur: is neither a type nor a setting
assets/e.png.import:1: Texture2D.wrapMode: there is no TextureWrapMode "Fold": expected Repeat, Clamp or Mirror
assets/e.png.import:1: bundle: "../e" is no name for a bundle
assets/f.prefab: ParticleSystem: maxParticles is -1, not within 0 and 100000
assets/game/lua/lib/d.lua:2: unexpected symbol near '='
assets/good.txt: has the same path as assets/Good.txt
project.json:1: settings: type must be object, but is array
)");
    }
    // A build with mistakes leaves no outputs, not even for good.txt or e.png.
    EXPECT_TRUE(Outputs().empty());
    for (const std::string file : {"a.material", "b.png", "c.po", "e.png.import", "f.prefab", "game/lua/lib/d.lua", "Good.txt"})
        std::filesystem::remove(folder / "assets" / file);
    Write("project.json", R"({ "roots": ["assets"], "settings": {} })");
    EXPECT_TRUE(Build()) << mistakes;
}

// Breaks a sound project in one place at a time and expects a single line for it, without the
// mistakes that merely follow from the first.
TEST_F(BuildTest, OneSlipGivesOneLine) {
    // Everything goes to the resources. When a slip spoils this setting, Wood.material would fall
    // to a bundle that is not always there, while House.prefab brings it along: a consequence that
    // must not be told.
    Write("assets/folder.import", R"({ "bundle": "resources" })");
    // The bind "@House/Door" needs the child that House.prefab takes in. If that template is not
    // found, the bind fails too, and must keep silent.
    Write("assets/Town.scene", R"({ "objects": [{ "prefab": "Resources/House.prefab" },
        { "components": [{ "UINameTable": { "binds": [{ "Name": "door", "Widget": "@House/Door" }] } }] }] })");
    Write("assets/Resources/House.prefab", R"({ "children": [{ "prefab": "Door.prefab" }] })");
    Write("assets/Door.prefab", R"({ "components": [{ "MeshFilter": { "sharedMesh": "builtin/Cube" } },
        { "MeshRenderer": { "sharedMaterials": ["./Wood.material"] } }] })");
    Write("assets/Wood.material", R"({ "Material": {} })");
    ASSERT_TRUE(Build()) << mistakes;
    // Static, so that the lambda below can reach it without a capture.
    static std::string log; // of the engine, which the builder's user sees, too
    Debug::messageReceived = [](const std::string& text, const std::string&, LogType) { log += text + "\n"; };
    // Each row has the file, the right text, the wrong text that replaces it, and the message
    // expected after the file's name.
    const std::array<const char*, 4> slips[] = {
        {"assets/folder.import", "bundle", "bundel", "bundel: is neither a type nor a setting"},
        {"assets/Resources/House.prefab", "Door", "Dor", "children[0].prefab: there is no \"Dor.prefab\""},
        {"assets/Door.prefab", "MeshFilter", "MeshFiltr", "components[0]: there is no type MeshFiltr. Did you mean \"MeshFilter\"?"},
        {"assets/Door.prefab", "MeshRenderer", "Renderer", "components[1]: Renderer is only a base of others"},
        {"assets/Wood.material", "Material", "Materal", "there is no type Materal. Did you mean \"Material\"?"},
        {"assets/Door.prefab", "}] }", "}} }", "syntax error while parsing array - unexpected '}'; expected ']'"},
        {"project.json", "\"roots\"", "\"scenes\": [\"Twon.scene\"], \"roots\"", "scenes[0]: there is no scene Twon.scene"}};
    for (const auto& [file, right, wrong, what] : slips) {
        // This test writes no project.json, so for the last row the fixture's own one is read,
        // which has to contain "roots".
        const std::string text = Files::Read(folder / file);
        Write(file, Replace(text, right, wrong));
        log.clear();
        EXPECT_FALSE(Build());
        // Joins all three channels, so that a slip told both in the log and as a mistake fails.
        // The line numbers are taken out, so ":2: components[1]" becomes ": components[1]" and the
        // table need not give them.
        EXPECT_EQ(log + std::regex_replace(warnings + mistakes, std::regex(":\\d+: "), ": "), std::string(file) + ": " + what + "\n");
        // Puts the right text back, so that the next slip stands alone and the last build
        // succeeds.
        Write(file, text);
    }
    // Otherwise the messages of later tests would still be added to this log.
    Debug::messageReceived = nullptr;
    EXPECT_TRUE(Build()) << mistakes;
}

// Components that do nothing useful without another one give warnings, which do not fail the
// build. Sound cases stand among the faulty ones and must stay silent.
TEST_F(BuildTest, MissingCompanionsAreTold) {
    Client::GameLayers::Name();
    Write("project.json", R"({ "roots": ["assets"] })");
    Write("assets/Button.prefab", R"({ "components": [{ "Image": {} }, { "Button": {} }] })");
    // The first Button is reached through the window's own GraphicRaycaster. The second lies below
    // a Canvas without one and is told. The third Canvas has nothing to tap, so just its Text
    // without a RectTransform is told. The Image in Button.prefab is told once in its own file,
    // not wherever the template is used.
    Write("assets/Window.prefab", R"({ "components": [{ "Canvas": {} }, { "GraphicRaycaster": {} }], "children": [
        { "prefab": "Button.prefab" },
        { "components": [{ "Canvas": {} }], "children": [{ "prefab": "Button.prefab" }] },
        { "components": [{ "Canvas": {} }], "children": [{ "components": [{ "Transform": {} }, { "Text": {} }] }] }] })");
    Write("assets/Bell.prefab", R"({ "components": [{ "SphereCollider": {} }, { "Clickable": {} }] })");
    // The camera tagged UICamera is passed over, and the question goes to the other one,
    // objects[1].
    Write("assets/Field.scene", R"({ "objects": [
        { "name": "Screens", "tag": "UICamera", "components": [{ "Camera": {} }] },
        { "name": "Eye", "components": [{ "Camera": {} }] }] })");
    Write("assets/Wall.prefab", R"({ "layer": "UI",
        "components": [{ "MeshRenderer": {} }],
        "layer": "Default" })");
    // Has a main camera, so its second, untagged camera gives no warning.
    Write("assets/Town.scene",
          R"({ "objects": [{ "tag": "MainCamera", "components": [{ "Camera": {} }] }, { "components": [{ "Camera": {} }] }] })");
    EXPECT_TRUE(Build()) << mistakes;
    EXPECT_EQ(warnings,
              R"(assets/Bell.prefab:1: components[1]: taps reach this only by a collider beside it, on the layer "Clickable"
assets/Button.prefab:1: components[0]: without a RectTransform beside it, this lies in the middle of its parent, 100 units wide and high
assets/Field.scene:3: objects[1].components[0]: the scene has no main camera: is it this one? Then its object has the "tag": "MainCamera"
assets/Wall.prefab:2: components[0]: this draws nothing without a MeshFilter beside it, which has the mesh
assets/Wall.prefab:3: "layer" stands there twice: only this one holds
assets/Window.prefab:3: children[1].components[0]: no finger reaches the Button of "Button" without a GraphicRaycaster beside this Canvas
assets/Window.prefab:4: children[2].children[0].components[1]: without a RectTransform beside it, this lies in the middle of its parent, 100 units wide and high
)");
}

// Tells of components that cannot both be seen on one object. Window.prefab has the clashes,
// Together.prefab the neighbours that get along.
TEST_F(BuildTest, WhatHidesSomethingElseIsTold) {
    Write("project.json", R"({ "roots": ["assets"] })");
    Write("assets/Frame.prefab", R"({ "components": [{ "RectTransform": {} }, { "Image": {} }] })");
    // The Image comes from Frame.prefab and the Text from here, so the first clashes exist only
    // once the template and its additions are put together.
    Write("assets/Window.prefab", R"({ "children": [
        { "prefab": "Frame.prefab", "components": [{ "Text": {} }] },
        { "prefab": "Frame.prefab", "components": [{ "TextI18N": {} }, { "Text": { "text": "which that has brought" } }] },
        { "prefab": "Frame.prefab", "components": [{ "UIBlock": {} }] },
        { "components": [{ "ParticleSystem": {} }, { "ParticleSystem": {} }] },
        { "components": [{ "MeshFilter": {} }, { "MeshFilter": {} }, { "MeshRenderer": {} }] }] })");
    // An Image named again beside the template's is no second one, and a disabled Image leaves the
    // Text to be seen. Neither gives a warning.
    Write("assets/Together.prefab", R"({ "children": [
        { "prefab": "Frame.prefab", "components": [{ "Image": { "color": "#FF0000" } }, { "Button": {} }, { "Mask": {} }, { "Outline": {} }] },
        { "prefab": "Frame.prefab", "components": [{ "Text": {} }, { "Image": { "enabled": false } }] },
        { "components": [{ "RectTransform": {} }, { "UIBlock": {} }, { "Text": {} }, { "TextI18N": {} }] },
        { "components": [{ "MeshFilter": {} }, { "MeshRenderer": {} }, { "SpriteRenderer": {} }, { "ParticleSystem": {} }] }] })");
    EXPECT_TRUE(Build()) << mistakes;
    EXPECT_EQ(warnings,
              R"(assets/Window.prefab:2: children[0].components: Image is not seen beside Text: one of them needs an object of its own
assets/Window.prefab:3: children[1].components: Image is not seen beside Text: one of them needs an object of its own
assets/Window.prefab:4: children[2].components: Image is not seen beside UIBlock: one of them needs an object of its own
assets/Window.prefab:5: children[3].components: ParticleSystem is not seen beside ParticleSystem: one of them needs an object of its own
assets/Window.prefab:6: children[4].components: MeshFilter is not seen beside MeshFilter: one of them needs an object of its own
)");
}

TEST_F(BuildTest, NamesThatNobodyKnowsAreToldInEachBuild) {
    // Writes the same shader with another name for its colour, so that later the shader can change
    // while the material stays as it is.
    const auto writeShader = [this](const std::string& color) {
        // In the @state line, `back` is told as a value, while `_UIZTest` passes although the
        // shader does not declare it.
        Write("assets/a.shader", "@shader A\n@property _Side texture2D white\n@property " + color +
                                     " color 1 1 1 1\n@pass\n@state cull back ztest _UIZTest\n"
                                     "@vertex\nvoid main() {}\n@fragment\n@keywords LIT\nvoid main() {}\n");
    };
    writeShader("_Color");
    Write("assets/a.material",
          R"({ "Material": { "shader": "a.shader", "keywords": ["LIT", "LITT"], "values": { "_Colour": "#FFFFFF", "_Side": 1 } } })");
    // "MainCamra" is close to a known tag and is told. "Mine" resembles none and passes as a tag
    // of the project's own.
    Write("assets/b.prefab", R"({ "tag": "MainCamra", "children": [{ "tag": "Mine" }] })");
    Write("assets/c.lua", "x = 1");
    WritePicture("assets/d.png", 1, {{1, 2, 3, 4}});
    // The sprite is 2 pixels wide, from a picture of 1 x 1.
    Write("assets/d.png.import", R"({ "sprites": { "sword": [0, 0, 2, 1] } })");
    Write("assets/e.asset", R"({ "bake": "Noise", "size": 8, "cels": 4 })");
    Write("assets/folder.import", R"({ "clips": { "walk": { "wrapMode": "Loop" } } })");
    Write("project.json", R"({ "roots": ["assets"], "settings": { "scren": [8, 6] } })");
    const std::string state = "assets/a.shader: a @state has the value back, which is neither a number nor a property\n";
    const std::string others = R"(assets/b.prefab:1: tag: the client does not know "MainCamra". Did you mean "MainCamera"?
assets/c.lua: only scripts in Game/Lua can be found by `require`
assets/d.png.import:1: sprites.sword: the picture has only 1 x 1 pixels
assets/e.asset:1: cels: the bake has no such parameter. Did you mean "cells"?
assets/folder.import:1: clips.walk: no model there has such a clip
project.json:1: settings.scren: there is no setting "scren". Did you mean "screen"?
)";
    const std::string keyword = R"(assets/a.material:1: Material.keywords[1]: the shader A does not know "LITT". Did you mean "LIT"?
)";
    const std::string kind = "assets/a.material:1: Material.values._Side: the shader A takes a texture2D here\n";
    // Nothing changes between the two rounds: warnings must not get lost when a build finds its
    // sources as they were.
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(Build()) << mistakes;
        EXPECT_EQ(warnings,
                  keyword + R"(assets/a.material:1: Material.values._Colour: the shader A does not know "_Colour". Did you mean "_Color"?
)" + kind + state + others);
    }
    // Now the shader has the name that the material uses, so that one warning goes away. The wrong
    // keyword and the number given for a texture are still told.
    writeShader("_Colour");
    EXPECT_TRUE(Build()) << mistakes;
    EXPECT_EQ(warnings, keyword + kind + state + others) << "the shader has changed, not the material";
}

// Packages a part of the bundles, enciphers the script lists and signs them, then undoes each step
// by hand and compares the result with the plain files for the server.
TEST_F(BuildTest, ThePackageIsEncipheredAndItsScriptsAreSigned) {
    WriteGame();
    Write("project.json", R"({ "roots": ["content", "assets"], "scenes": ["scenes/Start.scene"], "packaged": ["luajit64/*", "props", "ui"],
        "archives": { "first.zip": ["ui"] }, "enciphered": ["AssetBundle/LuaAssetBundle/*"], "copies": { "AgentAssets/copy": "text" }, "settings": { "sdk": { "a": 1 } } })");
    Write("package/AgentAssets/loading.txt", "wait");
    // Decimal bytes between commas; the space and the line break do not count. They are the bytes
    // 7, 0xFF and 1 used below.
    Write("key", "7, 255,1\n");
    options.cipherKey = folder / "key";
    // No such file exists yet: the first build makes the key and warns of it.
    options.signingKey = folder / "private";
    options.isForDevelopers = true;
    ASSERT_TRUE(Build()) << mistakes;
    EXPECT_TRUE(warnings.starts_with("private: is a new key")) << "its path may be mistyped: " << warnings;
    // Not const, as it is read by operator[]. A name that is missing reads as empty and is added
    // to the map, which would also upset the count of package files below.
    auto outputs = Outputs();

    std::string list = outputs["package/AssetBundle/LuaAssetBundle/LuaAssetBundle.lua"];
    const std::string key = {7, '\xFF', 1};
    // XOR with the key, repeated every three bytes: byte 0 with 7, byte 1 with 0xFF, byte 2 with
    // 1, byte 3 with 7 again. Applied twice it cancels out, so this gives the plain text, which
    // the server's copy has.
    for (size_t i = 0; i < list.size(); ++i) list[i] = static_cast<char>(list[i] ^ key[i % 3]);
    EXPECT_EQ(list, outputs["server/LuaAssetBundle/LuaAssetBundle.lua"]);
    const size_t signature = list.find("-- signature ");
    ASSERT_NE(signature, std::string::npos);
    const std::string publicKey = Digest::PublicKey(Files::Read(options.signingKey));
    // The signature covers what stands before its own marker. The marker is 13 characters long,
    // and the rest of the file is the signature in Base64.
    EXPECT_TRUE(Digest::Verify(publicKey, list.substr(0, signature), Base64::Decode(list.substr(signature + 13))));
    // The signed list has the hashes of the script bundles, so the signature vouches for their
    // content as well.
    EXPECT_NE(list.find("sha256 = \"" + Hex(Digest::Sha256(outputs["server/LuaAssetBundle/luajit64/lib"]))), std::string::npos);
    EXPECT_NE(outputs["package/settings.json"].find(Hex(std::as_bytes(std::span(publicKey)))), std::string::npos);
    // The list also has the hashes of the two asset manifests. That is why a changed picture
    // changes LuaAssetBundle.lua in the first test.
    for (const char* name : {"AssetBundle", "AssetBundle.lua"})
        EXPECT_NE(list.find(Format("[\"{0}\"] = {{ hash = \"{1}\"", name, Hex(Digest::Md5(outputs[std::string("server/") + name])))),
                  std::string::npos);
    // The key now exists, so the warning is gone. With another key the signature, and so the list,
    // would differ.
    ASSERT_TRUE(Build()) << mistakes;
    EXPECT_EQ(warnings, "");
    EXPECT_EQ(Outputs()["server/LuaAssetBundle/LuaAssetBundle.lua"], outputs["server/LuaAssetBundle/LuaAssetBundle.lua"])
        << "it tells when something has changed";

    const ZipReader archive(options.out / "package/first.zip");
    ASSERT_EQ(archive.Entries().size(), 1u);
    // Each line names an archive and then an entry in it. The entry has the same bytes as the
    // server's ui.
    EXPECT_EQ(outputs["package/zip_list.txt"], "first.zip " + archive.Entries()[0].name + "\n");
    EXPECT_EQ(archive.Entries()[0].Read(), outputs["server/ui"]);

    EXPECT_EQ(outputs["package/AgentAssets/copy"], outputs["server/text"]);
    EXPECT_EQ(outputs["package/AgentAssets/loading.txt"], "wait");
    EXPECT_TRUE(outputs.contains("server/LuaAssetBundle/lua/lib"));
    const std::string files = outputs["package/file_list.txt"];
    // One line for each file of the package, with file_list.txt itself among the files counted.
    EXPECT_EQ(std::ranges::count(files, '\n'),
              std::ranges::count_if(outputs, [](const auto& file) { return file.first.starts_with("package/"); }));
    EXPECT_TRUE(std::ranges::is_sorted(Split(Trim(files), '\n')));
    // props is in "packaged" and text is not, so text reaches the package just as the copy in
    // AgentAssets. The scripts below lua/ stay on the server, since the pattern takes luajit64/
    // alone.
    EXPECT_NE(files.find("\nAssetBundle/props-"), std::string::npos);
    EXPECT_EQ(files.find("AssetBundle/text-"), std::string::npos);
    EXPECT_EQ(files.find("/lua/lib-"), std::string::npos);
}

} // namespace
