/*
 * Uses the chat's text classes and the loaders of pictures and parts from Lua, and reads back what
 * they keep. Each test binds and starts the script state itself, then builds its objects in one
 * script.
 */
#include "binding/LuaBinder.h"
#include "engine/graphics/Texture2D.h"
#include "engine/ui/events/EventData.h"
#include "engine/ui/graphics/Image.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

TEST_F(ScriptTest, ScriptsWriteTheChat) {
    Client::LuaBinder::Bind(*state);
    state->Start();
    // The first row of the table is a heading, and those below hold 8 fields parted by tabs. The
    // negative IconScale is expected to read back as 0.
    Run(R"(
        function Make(class) return Engine.SceneObject.New(""):AddComponent(typeof(class)) end
        EmojiText = EmojiTextSpace.EmojiText
        EmojiText.BuildEmojiLookUp("header\n1\tsmile\t1\t0\t0\t1\t1\t1")
        line = Make(EmojiText)
        line.text = "[smile]"
        line.Padding = Vector2.New(6, 0)
        line.IconScale = -1
        line:AddClickListener(function(x, y) end, 1)
        local paragraph = Make(RichTextGroup)
        paragraph:AddText("nowhere to go")
        paragraph:Clear())");
    EXPECT_EQ(Get("line.text .. line:GetRectSize().x .. ' ' .. line.IconScale"), "[smile]26 0");
    EXPECT_EQ(Get("tostring(Make(FlowLayoutGroup).Spacing == Vector2.zero)"), "true");
    EXPECT_NE(ErrorOf("EmojiText.BuildEmojiLookUp('\\n1\\tsmile')").find("line 2: expected 8 fields"), std::string::npos);
}

TEST_F(ScriptTest, ScriptsLoadPicturesAndParts) {
    Client::LuaBinder::Bind(*state);
    state->Start();
    state->SetGlobal("picture", New<Texture2D>(2, 2));
    // The image is hidden while its loader has a name but no texture, and SetTexture shows it. The
    // part is switched off before it gets its loader, so the prefab is named and waited for while
    // inactive. The list holds one element with a prefab and one without, to see both survive
    // copying.
    Run(R"(
        local image = Engine.SceneObject.New("face"):AddComponent(typeof(Engine.UI.RawImage))
        loader = image.sceneObject:AddComponent(typeof(Game.LoadRawImage))
        loader.AssetName = "Face.png"
        wasShown = image.enabled
        loader:SetTexture(picture)
        isShown = image.enabled and image.texture == picture
        address = image.sceneObject:AddComponent(typeof(Kestrom.LoadRawImageURL))
        address.url = "nothing"
        address.URL = "nothing"

        list = Engine.SceneObject.New("list"):AddComponent(typeof(NodePrefabList))
        list.nodeList:Add(NodePrefabElement.New(loader.sceneObject))
        list.nodeList:Add(NodePrefabElement.New())
        copy = Engine.Object.Instantiate(list).nodeList
        local part = Engine.SceneObject.New("part")
        part:SetActive(false)
        part = part:AddComponent(typeof(UIPrefabLoaderAsync))
        part.Prefab = AssetID.New("parts", "bag.prefab")
        part:Wait(function() end)
        asset = part.Prefab.AssetName)");
    EXPECT_EQ(Get("tostring(wasShown) .. tostring(isShown) .. loader.AssetName .. address.URL .. asset"),
              "falsetrueFace.pngnothingbag.prefab");
    // Lists count from 0 here, unlike Lua's own tables: the copy's element 0 still names "face",
    // and element 1 has nil.
    EXPECT_EQ(Get("list.nodeList.Count .. copy.Count .. copy[0].prefab.name .. tostring(copy[1].prefab)"), "22facenil");
}

} // namespace
