/*
 * Sets up scenes for picture tests and compares what they draw. The suite's setup builds a content
 * package and opens it; each test then starts with a 64 by 64 screen and a fresh list of frame
 * steps. Helpers fill the scene, `Draw` runs frames and returns the bytes, and `ExpectPicture`
 * holds the screen against a stored PNG.
 */
#include "support/pictures/PictureTest.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/SceneManager.h"

#include "builder/Build.h"
#include "engine/content/Resources.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "support/TemporaryFolder.h"

namespace Engine {

void PictureTest::SetUpTestSuite() {
    // This runs for each suite of the program; a later one usually finds the content open already.
    if (!AssetBundle::AllOpen().empty()) return;
    // Static, so that the package stays on disk until the program ends.
    static const TemporaryFolder folder; // tests of other kinds may close what it holds
    const std::filesystem::path resources = folder / "out/package/resources";
    // If the content was closed in the meantime, the package of the earlier build is just opened
    // again.
    if (!std::filesystem::exists(resources)) {
        // The project file lies in the temporary folder, from where a relative path would lead
        // elsewhere.
        const std::string content = std::filesystem::absolute("content");
        FileWriter::Write(folder / "project.json",
                          R"({ "company": "Us", "product": "Test", "version": "1", "roots": [")" + content + "\"] }");
        Builder::Build build({.project = folder.path, .out = folder / "out"});
        ASSERT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
    }
    ASSERT_TRUE(Resources::Open(resources));
}

PictureTest::PictureTest() {
    UseScreen(64, 64);
    Time::captureFramerate = 50;
    // Steps that an earlier test has left would otherwise run beside the new ones.
    Frame::Clear();
    Frame::AddSceneSteps();
    Graphics::AddFrameSteps();
}

void PictureTest::UseScreen(int width, int height) {
    Screen::SetResolution(width, height);
    Device::Present(); // which takes the new size for the next frame
}

PictureTest::~PictureTest() {
    SceneManager::UnloadAll();
    // Before `Clear`, or there would be no steps left to run after the unloading.
    Frame::Run();
    Frame::Clear();
}

Camera& PictureTest::MakeCamera(const Vector3& position, const Vector3& target) {
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.transform->SetPosition(position);
    // The direction depends on where the camera stands, so its position must be set first.
    camera.transform->LookAt(target);
    return camera;
}

Light& PictureTest::MakeSun(const Vector3& direction, float intensity) {
    Light& sun = *SceneObject::Make("Sun")->AddComponent<Light>();
    sun.transform->SetForward(direction);
    sun.intensity = intensity;
    return sun;
}

SceneObject& PictureTest::MakeThing(PrimitiveType type, const Vector3& position, const Color& color) {
    const Ref<SceneObject> object = SceneObject::CreatePrimitive(type);
    object->transform->SetPosition(position);
    MaterialOf(*object).SetColor(color);
    return *object;
}

void PictureTest::UseSky() {
    // A column of 16 pixels, from pale at i = 0 to full blue at i = 15, where the share is 15 / 15
    // = 1.
    const Ref<Texture2D> colors = New<Texture2D>(1, 16, TextureFormat::RGBA32, false);
    std::vector<Color> pixels;
    for (int i = 0; i < 16; ++i)
        pixels.push_back(Maths::Lerp(Color{0.85f, 0.92f, 1, 1}, Color{0.2f, 0.45f, 0.85f, 1}, static_cast<float>(i) / 15));
    colors->SetPixels(pixels);
    // Repeating would blend the blue end into the pale one at the edges.
    colors->wrapMode = TextureWrapMode::Clamp;
    colors->Apply();
    const Ref<Material> sky = New<Material>(*Shader::Find("atmosphere/GradientSky"));
    sky->SetMainTexture(colors.Get());
    RenderSettings::Active().skybox = sky;
}

void PictureTest::ExpectPicture(const std::string& name, const std::source_location& test) {
    const std::string source = test.file_name(); // seen from the build folder
    // With the name "c", "../tests/a/B.cpp" becomes "tests/a/pictures/c.png", so the tests must
    // run in the folder that holds "tests".
    const std::filesystem::path expected =
        std::filesystem::path(source.substr(source.find("tests/"))).parent_path() / "pictures" / (name + ".png");
    const std::filesystem::path drawn = "build/pictures/" + name + ".png";
    const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
    // Written before any check, so that a new or failing picture can be looked at.
    FileWriter::Write(drawn, picture->EncodeToPNG());
    const auto known = std::filesystem::exists(expected) ? Picture::Decode(Files::Read(expected)) : std::nullopt;
    ASSERT_TRUE(known) << "look at " << drawn << " and copy it to " << expected;
    // Both sizes in one number: 64 by 64 is 640064. A difference ends the test here, as the loop
    // below uses one index for both pictures.
    ASSERT_EQ(known->width * 10000 + known->height, picture->width * 10000 + picture->height);
    const auto pixels = picture->GetRawTextureData();
    double sum = 0;
    size_t far = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        const int difference = std::abs(static_cast<int>(pixels[i]) - static_cast<int>(known->pixels[i]));
        sum += difference;
        // Counts bytes, not pixels, so one pixel can count several times.
        far += difference > 24;
    }
    // The average finds a slight change all over, the count of far bytes a small spot that is
    // plainly wrong. With 64 by 64 pixels of four bytes, 16384 in all, up to 81 may be far off.
    EXPECT_LE(sum / static_cast<double>(pixels.size()), 2) << drawn;
    EXPECT_LE(static_cast<double>(far), 0.005 * static_cast<double>(pixels.size())) << drawn;
}

std::vector<std::byte> PictureTest::Draw(int frames) {
    for (int i = 0; i < frames; ++i) Frame::Run();
    const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
    const auto pixels = picture->GetRawTextureData();
    return {pixels.begin(), pixels.end()};
}

// Counts the bytes that differ by `least` or more: 10 against 14 counts for 4, but not for 5. The
// length of `a` rules the loop, so `b` must not be shorter.
size_t PictureTest::CountDifferences(const std::vector<std::byte>& a, const std::vector<std::byte>& b, int least) {
    size_t count = 0;
    for (size_t i = 0; i < a.size(); ++i) count += std::abs(std::to_integer<int>(a[i]) - std::to_integer<int>(b[i])) >= least;
    return count;
}

} // namespace Engine
