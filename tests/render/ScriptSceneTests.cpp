/*
 * Lua scripts build whole scenes through the engine's bindings, and the tests judge both the drawn
 * frame and values read back from Lua. Each test sets the screen size, runs its script, draws one
 * frame and only then compares and asks. What a later query needs is a Lua global in the script,
 * since locals end with the chunk.
 */
#include "render/ScriptPictureTest.h"

using namespace Engine;

namespace {

TEST_F(ScriptPictureTest, AScriptBuildsWhatIsSeen) {
    UseScreen(160, 120);
    // make returns the object, so that the cube's rotation can be chained to the call.
    scripts.Run(R"(
        local function make(kind, x, y, z, color)
            local thing = Engine.SceneObject.CreatePrimitive(kind)
            thing.transform.position = Vector3.New(x, y, z)
            thing:GetComponent(typeof(Engine.Renderer)).material.color = color
            return thing
        end
        make(Engine.PrimitiveType.Plane, 0, 0, 0, Color.New(0.4, 0.6, 0.3, 1))
        make(Engine.PrimitiveType.Cube, -1, 0.5, 0, Color.New(0.8, 0.3, 0.2, 1)).transform.eulerAngles = Vector3.New(0, 30, 0)
        capsule = make(Engine.PrimitiveType.Capsule, 1, 1, 0, Color.New(0.9, 0.8, 0.3, 1))
        light = Engine.SceneObject.New("Sun"):AddComponent(typeof(Engine.Light))
        light.transform.eulerAngles = Vector3.New(50, -30, 0)
        camera = Engine.SceneObject.New("Eye"):AddComponent(typeof(Engine.Camera))
        camera.transform.position = Vector3.New(0, 2.5, -5)
        camera.transform.eulerAngles = Vector3.New(20, 0, 0)
        camera.backgroundColor = Color.New(0.5, 0.7, 0.9, 1)
        camera.clearFlags = Engine.CameraClearFlags.SolidColor)");
    Frame::Run();
    ExpectPicture("Script");
    EXPECT_TRUE(scripts.Get<bool>("capsule:GetComponent(typeof(Engine.Renderer)).isVisible"));
    EXPECT_FALSE(scripts.Get<bool>("light.type == Engine.LightType.Point"));
    // The point shares the camera's x and lies one unit further along z, so the pitch of 20
    // degrees moves it up or down but not sideways: x is half of the 160 pixels.
    EXPECT_NEAR(scripts.Get<float>("camera:WorldToScreenPoint(Vector3.New(0, 2.5, -4)).x"), 80, 0.01f);
}

TEST_F(ScriptPictureTest, AScriptDrawsIntoATextureAndShowsIt) {
    UseScreen(160, 120);
    // The capsule and the camera that films it stand at x = 100, away from the main view, which
    // shows them by way of the cube's texture. The sprite's 16 colours fill 4 by 4 pixels at 4
    // pixels a unit, so it is one unit wide. Lua counts from 1 and the line's points from 0, hence
    // i - 1; i % 2 puts them at y = -0.8, -1.2 and -0.8.
    scripts.Run(R"(
        local function add(name, kind, x, y, z)
            local object = Engine.SceneObject.New(name)
            object.transform.position = Vector3.New(x, y, z)
            return object:AddComponent(typeof(kind))
        end
        picture = require("Engine.RenderTexture").New(64, 64, 24)
        picture.width = 96
        local aside = add("Aside", Engine.Camera, 100, 0, -2.5)
        aside.targetTexture = picture
        aside.clearFlags = Engine.CameraClearFlags.SolidColor
        aside.backgroundColor = Color.New(0.2, 0.2, 0.5, 1)
        local capsule = Engine.SceneObject.CreatePrimitive(Engine.PrimitiveType.Capsule)
        capsule.transform.position = Vector3.New(100, 0, 0)

        local camera = add("Eye", Engine.Camera, 0, 0, -3)
        camera.clearFlags = Engine.CameraClearFlags.SolidColor
        camera.backgroundColor = Color.New(0.8, 0.8, 0.7, 1)
        local cube = Engine.SceneObject.CreatePrimitive(Engine.PrimitiveType.Cube)
        cube.transform.position = Vector3.New(-0.8, 0, 0)
        cube.transform.eulerAngles = Vector3.New(0, 20, 0)
        cube:GetComponent(typeof(Engine.Renderer)).material:SetTexture("_MainTex", picture)
        add("Sun", Engine.Light, 0, 0, 0)

        local dots = Engine.Texture2D.New(4, 4, Engine.Texture2D.New(1, 1).format, false, true)
        local colors = {}
        for i = 1, 16 do colors[i] = Color.New(i / 16, 1 - i / 16, 0, 1) end
        dots:SetPixels(colors)
        dots:Apply(false)
        atlas = SpriteAtlas.New()
        local plain = Engine.Material.New(Engine.Shader.Find("effects/Effect"))
        local sprite = add("Sprite", Engine.SpriteRenderer, 0.9, 0.5, 0)
        sprite.sprite = Engine.Sprite.Create(dots, Engine.Rect.New(0, 0, 4, 4), Vector2.New(0.5, 0.5), 4, 0)
        sprite.material = plain
        local line = add("Line", Engine.LineRenderer, 0, 0, 0)
        line.material = plain
        line.positionCount = 3
        for i, x in ipairs {0.2, 0.9, 1.6} do line:SetPosition(i - 1, Vector3.New(x, i % 2 * 0.4 - 1.2, 0)) end
        line.alignment = line.alignment)");
    Frame::Run();
    ExpectPicture("ScriptTexture");
    // The width went from 64 to 96 after creation, so the descriptor has to carry the new one.
    EXPECT_TRUE(scripts.Get<bool>("Engine.RenderTexture.GetTemporary(picture.descriptor).width == 96 and picture.depth == 24"));
    // An atlas without sprites answers with nil and an empty array, not with an error.
    EXPECT_TRUE(scripts.Get<bool>("atlas:GetSprite('none') == nil and atlas:GetSprites().Length == 0"));
}

} // namespace
