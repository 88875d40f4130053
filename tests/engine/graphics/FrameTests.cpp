/*
 * Draws whole frames of small scenes and checks what ends up on the screen, in textures and in the
 * allocation count. Tests set up cameras, lights and things, run a frame and read single pixels or
 * compare the picture with a named one. Small camera behaviours hook into the drawing to add
 * effects, start another camera in the middle of a picture or change the fog. Unless a test
 * chooses another size, the screen is 64 by 64, and the pixel coordinates below rely on that. Many
 * tests change one setting and run a further frame, so the order of their steps matters.
 */
#include "engine/graphics/Shader.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/renderers/LineRenderer.h"
#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"

#include <functional>

namespace Engine {

struct FrameTest : PictureTest {};

// Adds a colour to the picture.
struct AddColor : CameraBehaviour {
    ENGINE_TYPE(AddColor, CameraBehaviour)

public:
    Color color;

private:
    // Leaving the destination untouched counts as doing nothing: the next effect then gets the
    // same picture. ImageEffectsFollowEachOther relies on it with a clear colour between two
    // others.
    void OnImage(RenderTexture& source, RenderTexture& destination) override {
        if (color == Color::clear) return; // passes it on
        const Ref<Material> material = New<Material>(
            *GraphicsTest::FullScreen("uniform sampler2D _MainTex; uniform vec4 _Color;", "color = texture(_MainTex, uv) + _Color;"));
        material->SetColor(color);
        Graphics::Blit(&source, &destination, material.Get());
    }
};
ENGINE_DESCRIBE(AddColor) {}

TEST_F(FrameTest, ALitCubeUnderASky) {
    UseScreen(320, 240);
    UseSky();
    MakeCamera({2, 2, -4}, {0, 0.5f, 0});
    MakeSun({-1, -2, 1.5f});
    MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1});
    MakeThing(PrimitiveType::Cube, {0, 0.5f, 0}, {0.9f, 0.5f, 0.2f, 1});
    MakeThing(PrimitiveType::Capsule, {1.5f, 1, 1}, {0.4f, 0.5f, 0.9f, 1});
    Frame::Run();
    ExpectPicture("cube");
}

// From rough to smooth; where no probe stands, there is nothing to mirror but the sun and the light around.
TEST_F(FrameTest, MetalIsLit) {
    UseScreen(320, 100);
    UseSky();
    MakeSun({-1, -2, 1.5f});
    MakeCamera({0, 0, -4}, {});
    for (int i = 0; i < 4; ++i) {
        Material& metal =
            MaterialOf(MakeThing(PrimitiveType::Capsule, {1.5f * static_cast<float>(i) - 2.25f, 0, 0}, {0.9f, 0.7f, 0.3f, 1}));
        metal.SetFloat("_Metallic", 1);
        metal.SetFloat("_Smoothness", static_cast<float>(i) / 3);
    }
    Frame::Run();
    ExpectPicture("metal");
}

TEST_F(FrameTest, EachTargetKeepsItsPicture) {
    const Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16, .depthBufferBits = 24});
    Camera &screen = MakeCamera({0, 0, -3}, {}), &aside = MakeCamera({0, 0, -3}, {}), &corner = MakeCamera({0, 0, -3}, {});
    for (Camera* camera : {&screen, &aside, &corner}) camera->clearFlags = CameraClearFlags::SolidColor;
    aside.SetTargetTexture(texture.Get());
    aside.backgroundColor = Color::red;
    corner.rect = {0.5f, 0.5f, 0.5f, 0.5f};
    // The higher depth is drawn later, so this camera lies on top of the one that fills the
    // screen.
    corner.depth = 1;
    corner.backgroundColor = Color::green;
    screen.backgroundColor = Color::blue;
    Frame::Run();
    EXPECT_EQ(Pixel(*texture, 8, 8), (Color32{255, 0, 0, 255}));
    // The corner camera begins at half of 64, so column 31 still belongs to the blue one and (32,
    // 32) is the first green pixel.
    EXPECT_EQ(ScreenPixel(31, 40), (Color32{0, 0, 255, 255}));
    EXPECT_EQ(ScreenPixel(32, 32), (Color32{0, 255, 0, 255}));
    EXPECT_EQ(aside.lastDrawn, Time::GetFrameCount());
    // This leaves rows 16 to 47 to the camera. Pixel (5, 5) is now in no camera's part and would
    // keep the blue of the last frame if the screen were not cleared.
    screen.rect = {0, 0.25f, 1, 0.5f};
    screen.backgroundColor = Color::black;
    Frame::Run();
    EXPECT_EQ(ScreenPixel(5, 5), (Color32{0, 0, 0, 255})) << "beside a smaller picture nothing of the last frame stays";
    // Pixel (32, 32) lies within rows 16 to 47, so with the corner gone it shows the black of the
    // other camera.
    corner.rect.width = -0.1f;
    Frame::Run();
    EXPECT_EQ(ScreenPixel(32, 32), (Color32{0, 0, 0, 255})) << "a part without any size is not drawn";
}

// A disabled camera is left out of the frame, but Render and RenderWithShader still draw with it
// at once.
TEST_F(FrameTest, CamerasDrawWhenAsked) {
    const Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16, .depthBufferBits = 24});
    Camera& camera = MakeCamera({0, 0, -3}, {});
    camera.SetEnabled(false);
    camera.SetTargetTexture(texture.Get());
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = Color::red;
    MakeThing(PrimitiveType::Cube, {}, Color::blue);
    Frame::Run();
    // The red background would have left 255 here, so the frame did not touch the texture.
    EXPECT_EQ(Pixel(*texture, 0, 0).r, 0);
    camera.Render();
    EXPECT_EQ(Pixel(*texture, 0, 0), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(Pixel(*texture, 8, 8).r, 0);
    const Ref<Shader> green = New<Shader>(R"(@shader Test/Green
@pass Any
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
out vec4 color;
void main() { color = vec4(0.0, 1.0, 0.0, 1.0); }
)");
    // The name is not looked up in the replacement, whose one pass is called Any. With Forward the
    // cube is drawn in green; with Unknown it is left out and the red background remains.
    camera.RenderWithShader(*green, "Forward");
    EXPECT_EQ(Pixel(*texture, 8, 8), (Color32{0, 255, 0, 255}));
    camera.RenderWithShader(*green, "Unknown");
    EXPECT_EQ(Pixel(*texture, 8, 8), (Color32{255, 0, 0, 255}));
}

// Another camera that draws at once, when this object is seen.
struct DrawsAside : CameraBehaviour {
    ENGINE_TYPE(DrawsAside, CameraBehaviour)

public:
    Ref<Camera> camera;

private:
    void OnWillDraw(Camera& seenBy) override {
        // Without this condition a camera that sees the object would start itself again from
        // within its own picture, without end.
        if (&seenBy != camera.Get()) camera->Render();
    }
};
ENGINE_DESCRIBE(DrawsAside) {}

// The inner camera sets its own target and view while the outer one is still at work. The outer
// one has to take up its own again, or the cube would be missing from its picture.
TEST_F(FrameTest, ACameraMayDrawAmidAnotherOnesPicture) {
    const auto makeTexture = [] { return New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16, .depthBufferBits = 24}); };
    const Ref<RenderTexture> picture = makeTexture(), other = makeTexture();
    // The second camera looks at an empty place 50 higher, so its picture must be plain blue and
    // cannot set off the cube's behaviour.
    Camera &camera = MakeCamera({0, 0, -3}, {}), &aside = MakeCamera({0, 50, -3}, {0, 50, 0});
    camera.SetTargetTexture(picture.Get()), aside.SetTargetTexture(other.Get());
    for (Camera* one : {&camera, &aside}) one->clearFlags = CameraClearFlags::SolidColor, one->backgroundColor = Color::blue;
    aside.SetEnabled(false);
    MakeThing(PrimitiveType::Cube, {}).AddComponent<DrawsAside>()->camera = &aside;
    MakeSun(Vector3::forward);
    Frame::Run();
    EXPECT_EQ(Pixel(*other, 8, 8), (Color32{0, 0, 255, 255}));
    EXPECT_EQ(Pixel(*picture, 0, 0), (Color32{0, 0, 255, 255}));
    EXPECT_GT(Pixel(*picture, 8, 8).r, 100) << "the cube";
}

// Each inverts what it finds, on half of the screen or all of it.
TEST_F(FrameTest, CommandBuffersSeeTheirCamerasPictureAlone) {
    Camera &left = MakeCamera({0, 0, -3}, {}), &right = MakeCamera({0, 0, -3}, {});
    left.rect = {0, 0, 0.5f, 1}, right.rect = {0.5f, 0, 0.5f, 1};
    right.depth = 1;
    for (Camera* camera : {&left, &right}) camera->clearFlags = CameraClearFlags::SolidColor;
    left.backgroundColor = Color::red, right.backgroundColor = Color::blue;
    const Ref<Material> mirror =
        New<Material>(*FullScreen("uniform sampler2D _MainTex;", "color = texture(_MainTex, vec2(1.0 - uv.x, uv.y)) * 0.5;"));
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("mirror");
    // As large as the right camera's half of the screen.
    buffer->GetTemporary("_Copy", {.width = 32, .height = 64});
    buffer->Blit(Engine::Target::Camera(), Engine::Target::Named(ShaderNames::Id("_Copy")));
    // The picture goes through a copy, as it cannot be read and written at the same time. The way
    // back mirrors it and halves its brightness, so 255 becomes 128.
    buffer->Blit(Engine::Target::Named(ShaderNames::Id("_Copy")), Engine::Target::Camera(), mirror.Get());
    right.AddCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
    Frame::Run();
    // Had the buffer worked on the whole screen, the left half would be dimmed and red would have
    // been mirrored into the right one.
    for (const int x : {1, 30}) EXPECT_EQ(ScreenPixel(x, 5), (Color32{255, 0, 0, 255}));
    for (const int x : {33, 62}) EXPECT_EQ(ScreenPixel(x, 5).b, 128);

    // One that keeps what lies there begins with its own part.
    left.rect = {0, 0, 1, 1};
    left.AddCommandBuffer(CameraEvent::BeforeImageEffects, *New<CommandBuffer>());
    right.rect = {0.5f, 0.5f, 0.5f, 0.5f};
    // Clears no colour, so the right camera starts with what the left one drew in the upper right
    // quarter of the screen.
    right.clearFlags = CameraClearFlags::Depth;
    MakeThing(PrimitiveType::Cube, {}).layer = 3;
    // The left camera sees just layer 3 and the right one nothing, so whatever the right one shows
    // comes from the picture below it.
    left.cullingMask = 1 << 3, right.cullingMask = 0;
    left.clearFlags = CameraClearFlags::SolidColor, left.backgroundColor = Color::red;
    Frame::Run();
    // The quarter covers columns 32 to 63 and is mirrored within itself: column 33 shows what was
    // at 62, beside the cube, and column 61 what was at 34, on the cube.
    EXPECT_EQ(ScreenPixel(33, 33).g, 0) << "red there, not the grey cube in its middle";
    EXPECT_GT(ScreenPixel(61, 33).g, 0) << "the cube's corner, mirrored";
    EXPECT_EQ(ScreenPixel(48, 50).r, 128);
}

// The buffer leaves another target set just before the transparent things are drawn. The camera
// must return to its own picture together with its depth, since that depth is what hides the glass
// on the left.
TEST_F(FrameTest, GlassBehindAWallStaysHiddenAfterACommandBuffer) {
    Camera& camera = MakeCamera({0, 0, -5}, {});
    camera.clearFlags = CameraClearFlags::SolidColor;
    MakeThing(PrimitiveType::Cube, {-1, 0, 0});
    const Ref<Material> glass = New<Material>(*Shader::Find("effects/Effect"));
    glass->SetColor(Color::red);
    for (const float x : {-1.0f, 1.0f}) MakeThing(PrimitiveType::Cube, {x, 0, 2}).GetComponent<Renderer>()->SetSharedMaterial(glass.Get());
    const Ref<RenderTexture> other = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16});
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("other");
    // Deliberately the last command, so nothing in the buffer sets the camera's target again.
    buffer->SetTarget(Engine::Target::Of(*other));
    camera.AddCommandBuffer(CameraEvent::BeforeTransparent, *buffer);
    Frame::Run();
    const auto seen = [&](float x) {
        const Vector3 pixel = camera.WorldToScreenPoint({x, 0, 0});
        return ScreenPixel(Maths::ToInt(pixel.x), Maths::ToInt(pixel.y)).g;
    };
    // The line of sight through (-1, 0, 0) meets the wall and then the glass, so depth alone
    // decides. The one through (0.9, 0, 0) passes the wall and meets the other glass at about x =
    // 1.17.
    EXPECT_GT(seen(-1), 0) << "the grey wall";
    EXPECT_EQ(seen(0.9f), 0) << "red glass";
}

// The camera beside it sees nothing but red fog.
struct RedFog : CameraBehaviour {
    ENGINE_TYPE(RedFog, CameraBehaviour)

private:
    // The settings are shared by all cameras, so the fog is turned on for this camera's picture
    // and off again in OnAfterRender. With an end at 0.1, anything farther away takes the full
    // colour of the fog.
    void OnBeforeRender() override {
        RenderSettings& settings = RenderSettings::Active();
        settings.fog = true;
        settings.fogColor = Color::red;
        settings.fogStartDistance = 0, settings.fogEndDistance = 0.1f;
    }
    void OnAfterRender() override { RenderSettings::Active().fog = false; }
};
ENGINE_DESCRIBE(RedFog) {}

TEST_F(FrameTest, AMirroredViewShowsFrontsAndItsOwnAir) {
    Camera& camera = MakeCamera({0, 0, -3}, {});
    camera.clearFlags = CameraClearFlags::SolidColor;
    MakeSun(Vector3::forward);
    MakeThing(PrimitiveType::Cube, {0.5f, 0, 0}, Color::green);
    Frame::Run();
    const Color32 front = ScreenPixel(40, 32);
    EXPECT_GT(front.g, 100);
    // Mirroring the view turns the winding of all triangles around. The cube's front must still be
    // drawn, with the same light as before.
    camera.SetWorldToCameraMatrix(camera.GetWorldToCameraMatrix() * Matrix4x4::Scale({-1, 1, 1}));
    Frame::Run();
    // Column 40 mirrored on a screen of 64 is 63 - 40 = 23.
    EXPECT_EQ(ScreenPixel(23, 32), front);

    camera.sceneObject->AddComponent<RedFog>();
    Frame::Run();
    // The cube's front is 2.5 away, far beyond the end of the fog, so nothing of its green is
    // left.
    EXPECT_EQ(ScreenPixel(23, 32), (Color32{255, 0, 0, 255}));
}

TEST_F(FrameTest, ImageEffectsFollowEachOther) {
    Camera& camera = MakeCamera({0, 0, -3}, {});
    camera.clearFlags = CameraClearFlags::SolidColor;
    // Effects run in the order in which they were added. The clear one in the middle passes on the
    // red result, so blue is added to that and not to the bare picture.
    for (const Color& color : {Color::red, Color::clear, Color::blue}) camera.sceneObject->AddComponent<AddColor>()->color = color;
    MakeThing(PrimitiveType::Cube, {}, Color::green);
    MakeSun(Vector3::forward);
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("corner");
    buffer->SetScissor({0, 0, 8, 8});
    // Drawn before the effects, so the corner goes through them as well: green with red and blue
    // added is white.
    buffer->ClearTarget(false, true, Color::green);
    // The scissor would otherwise go on limiting what is drawn after it.
    buffer->DisableScissor();
    camera.AddCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(60, 60), (Color32{255, 0, 255, 255}));
    EXPECT_EQ(ScreenPixel(4, 4), (Color32{255, 255, 255, 255}));
    const Color32 middle = ScreenPixel(32, 32);
    // The green comes from the lit cube and depends on the light, hence a lower bound; red and
    // blue are added in full.
    EXPECT_TRUE(middle.r == 255 && middle.g > 200 && middle.b == 255);
    camera.RemoveCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(4, 4), (Color32{255, 0, 255, 255}));
}

struct DrawsAfter : CameraBehaviour {
    ENGINE_TYPE(DrawsAfter, CameraBehaviour)

public:
    Ref<Camera> camera;
    Ref<Material> far;

private:
    void OnImage(RenderTexture& source, RenderTexture& destination) override {
        // The other camera writes a depth texture of its own. Afterwards the shader must find the
        // depth of the camera whose picture is being finished, not that of the last one drawn.
        camera->Render();
        Graphics::Blit(&source, &destination, far.Get());
    }
};
ENGINE_DESCRIBE(DrawsAfter) {}

TEST_F(FrameTest, DepthOfThePictureCanBeRead) {
    Camera& camera = MakeCamera({0, 0, -3}, {});
    camera.depthTextureMode = DepthTextureMode::Depth;
    MakeThing(PrimitiveType::Cube, {0, 0, 0});
    const Ref<Material> far = New<Material>(
        *FullScreen("uniform sampler2D _CameraDepthTexture;", "color = vec4(EyeDepth(texture(_CameraDepthTexture, uv).r) / 10.0);"));
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("depth");
    // Needs no source, because the shader reads the depth texture by its global name.
    buffer->Blit(Target::None(), Target::Camera(), far.Get());
    camera.AddCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
    Frame::Run();
    // The cube's front is 2.5 from the camera. Divided by 10 that is 0.25, and times 255 it is
    // 63.75, the same as 2.5 * 25.5.
    EXPECT_NEAR(ScreenPixel(32, 32).r, 2.5f * 25.5f, 1);
    // Nothing is there, so the depth is that of the far plane, and a tenth of it is still above 1
    // and is cut off at white.
    EXPECT_EQ(ScreenPixel(1, 1).r, 255);

    // Also after another camera has drawn meanwhile.
    const Ref<RenderTexture> other = New<RenderTexture>(RenderTextureDescriptor{.width = 16, .height = 16, .depthBufferBits = 24});
    // Sees nothing, so its depth would turn the middle white if it were read by mistake.
    Camera& aside = MakeCamera({0, 50, -3}, {0, 50, 0});
    aside.depthTextureMode = DepthTextureMode::Depth;
    aside.SetEnabled(false);
    aside.SetTargetTexture(other.Get());
    auto& drawing = *camera.sceneObject->AddComponent<DrawsAfter>();
    drawing.camera = &aside, drawing.far = far;
    // From here on the depth is drawn by DrawsAfter alone.
    camera.RemoveCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
    Frame::Run();
    EXPECT_NEAR(ScreenPixel(32, 32).r, 2.5f * 25.5f, 1);
}

TEST_F(FrameTest, MeshesForASingleFrame) {
    Camera &other = MakeCamera({0, 0, 50}, {0, 0, 90}), &camera = MakeCamera({0, 0, -3}, {});
    MakeSun(Vector3::forward);
    // Stands behind both cameras and just lends its mesh and material. What is seen in the middle
    // must therefore come from the calls below.
    SceneObject& cube = MakeThing(PrimitiveType::Cube, {0, 0, -50});
    Mesh& mesh = *cube.GetComponent<MeshFilter>()->GetSharedMesh();
    Graphics::DrawMesh(mesh, Matrix4x4::identity, MaterialOf(cube), 0);
    // Meant for the other camera, which looks away from it, so it must not appear anywhere on the
    // screen.
    Graphics::DrawMesh(mesh, Matrix4x4::Translate({1.2f, 0, 0}), MaterialOf(cube), 0, &other);
    const Matrix4x4 matrices[] = {Matrix4x4::Translate({-1.2f, -1.2f, 0}), Matrix4x4::Translate({-1.2f, 1.2f, 0})};
    Graphics::DrawMeshInstanced(mesh, 0, MaterialOf(cube), matrices);
    const auto isSeen = [&](const Vector3& point) {
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        return ScreenPixel(Maths::ToInt(pixel.x), Maths::ToInt(pixel.y)).g > 0;
    };
    Frame::Run();
    EXPECT_TRUE(isSeen({}) && isSeen({-1.2f, -1.2f, 0}) && isSeen({-1.2f, 1.2f, 0}));
    EXPECT_FALSE(isSeen({1.2f, 0, 0})) << "for another camera";
    Frame::Run();
    // Nothing was asked for since the last frame, so the meshes are gone.
    EXPECT_FALSE(isSeen({}));
}

// Captures are drawn larger, not stretched afterwards by the caller: a factor of 2 on 64 pixels
// gives 128. The background has an alpha of 0 and must still come out as 255.
TEST_F(FrameTest, CapturesAreEnlargedAndOpaque) {
    MakeCamera({}, Vector3::forward).clearFlags = CameraClearFlags::SolidColor;
    Camera::AllCameras()[0]->backgroundColor = {1, 0.5f, 0, 0};
    Frame::Run();
    const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture(2);
    EXPECT_EQ(picture->width, 128);
    EXPECT_EQ(Color32(picture->GetPixels(60, 60, 1, 1)[0]), (Color32{255, 128, 0, 255}));
    // So large a factor cannot give a valid size. It has to be refused, and the check below sees
    // that no target stays active.
    EXPECT_THROW(ScreenCapture::CaptureAsTexture(std::numeric_limits<int>::max()), std::invalid_argument);
    EXPECT_FALSE(RenderTexture::active) << "all is drawn where it was";
}

TEST_F(FrameTest, TheQualityLevelLimitsAnisotropy) {
    const Ref<Texture2D> texture = New<Texture2D>(4, 4);
    texture->anisoLevel = 4;
    // The texture asks for 4. Enable leaves it at that, Disable brings it down to 1 and
    // ForceEnable raises it to 9.
    const std::pair<AnisotropicFiltering, float> cases[] = {
        {AnisotropicFiltering::Enable, 4}, {AnisotropicFiltering::Disable, 1}, {AnisotropicFiltering::ForceEnable, 9}};
    for (const auto& [quality, expected] : cases) {
        QualitySettings::Current().anisotropicFiltering = quality;
        Frame::Run();
        // The parameter can be read just from the texture that is bound, and a changed quality
        // level reaches it with the frame run before.
        glBindTexture(GL_TEXTURE_2D, texture->OnCard().Handle());
        float found = 0;
        glGetTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, &found);
        EXPECT_EQ(found, expected);
    }
    // The texture was bound directly through GL, so what CardState remembers no longer fits and
    // has to be forgotten.
    CardState::Reset();
    QualitySettings::Use(nullptr);
}

TEST_F(FrameTest, TrailsAreForgottenInTime) {
    auto& trail = *SceneObject::Make("Trail")->AddComponent<TrailRenderer>();
    trail.time = 0.1f; // 5 frames
    for (int i = 0; i < 10; ++i) {
        trail.transform->SetPosition({static_cast<float>(i), 0, 0});
        Frame::Run();
    }
    EXPECT_EQ(trail.GetPosition(trail.GetPositionCount() - 1).x, 9);
    // The newest point is last. A frame lasts 0.02 seconds, so the points from x = 4 to 9 are
    // left: the present one and the five before it.
    EXPECT_EQ(trail.GetPositionCount(), 6);
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_LE(trail.GetPositionCount(), 2);
    // Being switched off has to drop the points, or the trail would be drawn from x = 9 to 50 in
    // one go.
    trail.sceneObject->SetActive(false);
    trail.transform->SetPosition({50, 0, 0});
    trail.sceneObject->SetActive(true);
    Frame::Run();
    EXPECT_EQ(trail.GetPosition(0).x, 50) << "no streak from where it was before";
}

TEST_F(FrameTest, ASteadyFrameAllocatesNothing) {
    UseSky();
    MakeCamera({0, 8, -20}, {});
    MakeSun({1, -2, 1});
    Light& lamp = MakeSun(Vector3::forward);
    lamp.type = LightType::Point;
    for (int i = 0; i < 100; ++i)
        MakeThing(i % 2 ? PrimitiveType::Cube : PrimitiveType::Capsule, {static_cast<float>(i % 10) - 5, 0, static_cast<float>(i / 10)});
    auto& line = *SceneObject::Make("Line")->AddComponent<LineRenderer>();
    line.SetSharedMaterial(New<Material>(*Shader::Find("effects/Effect")).Get());
    line.SetPositionCount(9);
    // Lets caches and buffers reach their final size, because the count below must not include
    // what is set up once.
    for (int i = 0; i < 20; ++i) Frame::Run();
    const size_t before = CountAllocations();
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations() - before, 0u);
}

} // namespace Engine
