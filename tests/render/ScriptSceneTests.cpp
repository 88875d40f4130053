#include "binding/LuaBinder.h"
#include "script/ScriptTest.h"
#include "support/pictures/PictureTest.h"

using namespace Engine;

namespace {

struct ScriptState : ScriptTest {
    ScriptState() {
        Client::LuaBinder::Bind(*state);
        state->Start();
    }
    void TestBody() override {}
};

struct ScriptPictureTest : PictureTest {
    ScriptState scripts;
};

TEST_F(ScriptPictureTest, AScriptBuildsWhatIsSeen) {
    UseScreen(160, 120);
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
    EXPECT_NEAR(scripts.Get<float>("camera:WorldToScreenPoint(Vector3.New(0, 2.5, -4)).x"), 80, 0.01f);
}

} // namespace
