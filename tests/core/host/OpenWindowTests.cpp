/*
 * Opens a window full of UI parts that show models, particles, masks and effects, ends it in four
 * different ways and checks that nothing stays behind. The constructor writes the scenes and a
 * script whose open() puts the hero into the window. The test loads the Field scene anew for each
 * way, opens the window and lets it run. Then it ends it and looks for living objects, errors and
 * a growing number of objects. Object counts are compared only between restarts, as only those end
 * in the same scene.
 */
#include "core/host/GameTest.h"
#include "core/scene/GameLayers.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/scene/SceneManager.h"

using namespace Engine;

namespace {

// A hero in his window, which also holds all else that windows may show.
struct OpenWindowTest : GameTest {
    OpenWindowTest() {
        // The scenes refer to layers by name, and the test compares the hero's layer with one of
        // these.
        Client::GameLayers::Name();
        // The project lies in a folder of its own, so the shared content needs an absolute path to
        // be found from there. The soft material takes its shader from it.
        const std::string content = std::filesystem::absolute("content");
        Write("project.json", R"({ "version": "1.0", "roots": [")" + content + R"(", "assets"], "settings": { "screen": [64, 64] },
            "scenes": ["Start.scene", "Field.scene", "Next.scene"] })");
        Write("assets/folder.import", R"({ "bundle": "resources" })");
        Write("assets/Start.scene", R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot", "components": [{ "GameRoot": {} }],
            "children": [{ "name": "Screens", "tag": "UICamera", "components": [{ "Camera": { "orthographic": true, "depth": 9, "clearFlags": "Depth" } }] }] }] })");
        Write("assets/Next.scene", R"({ "objects": [{ "name": "Next" }] })");
        Write("assets/Soft.material", R"({ "Material": { "shader": "shaders/ui/Default.shader" } })");
        Write("assets/Spark.prefab", R"({ "components": [{ "ParticleSystem": {} }] })");
        // The hero begins outside the window with sorting order 3, which the window has to
        // replace. The parts are nested on purpose: the figure sits below a clipping rectangle and
        // a mask, and the icon and sparks below a soft mask, so each also has to let go of what it
        // got from its parents.
        Write("assets/Field.scene", R"({ "objects": [
            { "name": "Hero", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": { "sortingOrder": 3 } }],
              "children": [{ "prefab": "Spark.prefab", "name": "Lantern" }] },
            { "name": "Window", "layer": "UI", "components": [{ "Canvas": { "renderMode": "ScreenSpaceCamera" } }, { "CanvasScaler": {} }, { "UIGrey": {} }],
              "children": [
                { "name": "List", "components": [{ "RectMask2D": {} }, { "Image": {} }, { "Mask": {} }], "children": [
                    { "name": "Figure", "components": [{ "UI3DModel": { "isSupportClip": true, "isSupportMask": true } }] }] },
                { "name": "Soft", "components": [{ "RectTransform": {} }, { "SoftMask": { "sourceMaterial": "Soft.material" } }, { "SoftMaskable": {} }],
                  "children": [
                    { "name": "Icon", "components": [{ "Image": {} }, { "UIGrayscale": { "grayscale": 255 } }, { "UIBlur": { "blur": 2 } }, { "UIInnerBevel": {} }] },
                    { "name": "Sparks", "components": [{ "UIEffect": { "IsIgnoreTimeScale": true, "isOffZTest": true } }],
                      "children": [{ "prefab": "Spark.prefab", "name": "Spark" }] }] },
                { "name": "Banner", "components": [{ "Image": {} }, { "Canvas": {} }, { "UIOverrideOrder": { "isSupportClip": true } }] },
                { "name": "UIClearZDepth", "active": false, "components": [{ "Canvas": {} }] },
                { "name": "Preview", "components": [{ "RawImage": {} }, { "UI3DDisplay": { "displayLayer": 30, "displayCamera": "@Window/Preview/Eye" } }],
                  "children": [{ "name": "Eye", "components": [{ "Camera": {} }] }] }] }] })");
        // Run() only sets open_now, and GameLateUpdate does the opening. It thus happens late in a
        // frame, and the parts have only the rest of that frame to get ready for the first
        // picture. The flag is cleared afterwards, so the window opens once per request.
        WriteStartUp(R"(
            function GameUpdate() end
            function GameLateUpdate()
                if open_now then open() end
                open_now = false
            end
            require "Engine.MeshRenderer"
            local function find(name) return Engine.SceneObject.Find(name) end
            function open()
                local eye = find("GameRoot/Screens"):GetComponent(typeof(Engine.Camera))
                find("Window"):GetComponent(typeof(Engine.Canvas)).worldCamera = eye
                local figure, hero = find("Window/List/Figure"):GetComponent(typeof(UI3DModel)), find("Hero")
                hero.transform:SetParent(figure.transform, false)
                figure:OnAddSceneobject(hero)
                figure:SetIsGrey(true)
                local other = Engine.SceneObject.New("Other")
                other:AddComponent(typeof(Engine.MeshRenderer))
                find("Window/Preview"):GetComponent(typeof(UI3DDisplay)):Display(other, eye)
                find("Window/Soft/Icon"):GetComponent(typeof(UIGrayscale)).GrayScale = 100
                note(find("Window/Soft/Sparks"):GetComponent(typeof(UIEffect)):GetTarget().name)
            end)");
    }
};

TEST_F(OpenWindowTest, WhateverEndsItLeavesNothing) {
    Start();
    Frames(2);
    size_t objects = 0;
    // A scene change, a plain restart, and restarts after the hero or the window has been
    // destroyed on its own. In the last two, the remaining parts must cope with a partner that is
    // already gone.
    for (const char* finish : {"Engine.SceneManagement.SceneManager.LoadScene('Next')", "GameRoot.Instance:Restart()",
                               "Engine.Object.DestroyNow(Engine.SceneObject.Find('Hero')) GameRoot.Instance:Restart()",
                               "Engine.Object.DestroyNow(Engine.SceneObject.Find('Window')) GameRoot.Instance:Restart()"}) {
        SCOPED_TRACE(finish);
        SceneManager::LoadScene("Field");
        Frames(2);
        Run("open_now = true");
        Frames(1);
        // The order was 3 in the scene file. It must be 1 in the very frame that opens the window,
        // not one frame later.
        EXPECT_EQ(SceneObject::Find("Hero")->GetComponent<Renderer>()->sortingOrder, 1) << "in its first picture";
        // More frames show that the order and layer hold, and give effects time to run before they
        // are cut off.
        Frames(10);
        // The effect returns its own object as its target. A single note also proves that open()
        // ran only once.
        EXPECT_EQ(Notes(), "Sparks");
        const Ref<SceneObject> hero = SceneObject::Find("Hero");
        EXPECT_EQ(hero->layer, Client::GameLayers::UI3D);
        EXPECT_EQ(hero->GetComponent<Renderer>()->sortingOrder, 1);
        EXPECT_TRUE(SceneObject::Find("Window/UIClearZDepth"));
        const WeakRef<SceneObject> window = SceneObject::Find("Window");
        Run(finish);
        Frames(20);
        // Both references turn false when their object is destroyed, so holding them does not keep
        // hero or window alive.
        EXPECT_FALSE(hero);
        EXPECT_FALSE(window);
        EXPECT_EQ(Errors(), std::vector<std::string>());
        // After the scene change the game stands in Next, whose objects can't be compared with
        // those after a restart.
        if (std::string_view(finish).ends_with("'Next')")) continue;
        // 0 means that no count has been taken yet. The first restart sets the number, and the two
        // after it must reach exactly the same one; a higher count would mean that something was
        // left over.
        EXPECT_TRUE(objects == 0 || Objects::Count() == objects) << Objects::Count() << " objects, " << objects << " before";
        objects = Objects::Count();
    }
}

} // namespace
