/*
 * Checks that drawing after a shader warm-up leaves the driver nothing new to store on disk. Play
 * runs in a child process: it builds a small shader, warms up two variants of it, draws with both
 * if asked, and exits with the test's result. The test starts it five times and counts the files
 * in the cache folder after each run. Only the last run draws, so its count must equal the one
 * before.
 */
#include "support/TemporaryFolder.h"
#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/ShaderVariantCollection.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/BonePalettes.h"
#include "engine/graphics/geometry/Mesh.h"

#include <EGL/egl.h>
#include <algorithm>

namespace Engine {

namespace {

// One triangle that has normals, tangents, UVs and bone weights besides its positions, so that the
// draw comes with the vertex inputs of a whole skinned mesh.
Ref<Mesh> MakeFigure() {
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(std::array{Vector3::zero, Vector3::up, Vector3::right});
    mesh->Set<Vector3>(VertexInput::Normal, std::vector(3, Vector3::back));
    mesh->Set<Vector4>(VertexInput::Tangent, std::vector(3, Vector4{1, 0, 0, 1}));
    mesh->Set<Vector2>(VertexInput::UV0, std::vector(3, Vector2::zero));
    mesh->SetBoneWeights(std::vector<BoneWeight>(3, {.weights = {1}}));
    mesh->SetTriangles(std::array{0, 1, 2});
    return mesh;
}

// As a game does it later: among others that have bones, and where shadows fall.
void DrawFigure(Shader& shader, const Material* material, Texture& picture) {
    const Ref<RenderTexture> shadows = New<RenderTexture>(
        RenderTextureDescriptor{.width = 64, .height = 64, .colorFormat = RenderTextureFormat::Shadowmap, .depthBufferBits = 16});
    shadows->filterMode = FilterMode::Bilinear;
    // With only a depth target bound, the clear needs no color. It gives the shadow map defined
    // contents before the figure samples it.
    Device::SetTarget({.depth = shadows.Get()});
    Device::Clear(false, true);
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64, .depthBufferBits = 32});
    Device::SetTarget({.color = target.Get(), .depth = target.Get()});
    BonePalettes::Add(600);
    BonePalettes::Upload();
    PropertyBlock values;
    values.SetTexture("_MainTex", &picture);
    values.SetTexture("Shadows", shadows.Get());
    const Ref<Mesh> mesh = MakeFigure();
    Geometry geometry = mesh->GetGeometry(0);
    geometry.followsBones = true;
    Device::Submit({.pass = shader.GetPass(0),
                    .geometry = geometry,
                    .own = &values.GetValues(),
                    .material = material ? &material->GetValues() : nullptr});
}

void Play(bool draws) {
    const Ref<Shader> shader = New<Shader>(R"(@shader Figure
@state blend _SrcBlend _DstBlend
@property _SrcBlend float 1
@property _DstBlend float 0
@pass Forward
@vertex
void main() { gl_Position = vec4(Position, 1.0); }
@fragment
uniform sampler2D _MainTex;
uniform highp sampler2DShadow Shadows;
out vec4 color;
void main() { color = texture(_MainTex, gl_FragCoord.xy) * texture(Shadows, vec3(0.5)); })");
    const Ref<Texture2D> picture = New<Texture2D>(64, 32, TextureFormat::RGBA32, true);
    picture->Apply();
    const Ref<Material> clear = New<Material>(*shader);
    // These differ from the shader's defaults of 1 and 0, so that the two materials ask for two
    // kinds of blending.
    clear->SetFloat("_SrcBlend", 5);
    clear->SetFloat("_DstBlend", 10);
    const Ref<ShaderVariantCollection> collection = New<ShaderVariantCollection>();
    for (const auto& material : {Ref<Material>(), clear}) collection->Add({shader, "Forward", {"SKINNED"}, material});
    collection->WarmUp();
    for (const Material* material : {static_cast<Material*>(nullptr), clear.Get()})
        if (draws) DrawFigure(*shader, material, *picture);
    const EGLDisplay display = eglGetCurrentDisplay();
    // EGL keeps a context alive as long as it is current, so it has to be released before the
    // display can end completely.
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglTerminate(display); // waits for the files
    // Skips destructors and exit handlers, which would otherwise use a display that is gone. A
    // failed expectation becomes exit code 1.
    std::_Exit(testing::Test::HasFailure());
}

} // namespace

// Drivers compile a program once more for other kinds of inputs, textures or blending. They store the results in files, which this counts.
TEST_F(GraphicsTest, AfterAWarmUpTheDriverHasNothingLeftToCompile) {
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // processes of their own, which share an empty cache
    const TemporaryFolder cache;
    const char *variable = "MESA_SHADER_CACHE_DIR", *before = std::getenv(variable);
    // A copy, as setenv may invalidate what getenv returned. Later the old pointer only tells
    // whether the variable was set at all.
    const std::string shared = before ? before : "";
    setenv(variable, cache.path.c_str(), true);
    const auto count = [&] {
        const std::filesystem::recursive_directory_iterator files(cache.path);
        return std::ranges::count_if(files, [](const auto& file) { return file.is_regular_file(); });
    };
    std::vector<std::ptrdiff_t> files;
    for (const bool draws : {false, false, false, false, true}) { // it takes some starts until all are stored
        EXPECT_EXIT(Play(draws), testing::ExitedWithCode(0), "");
        files.push_back(count());
    }
    before ? setenv(variable, shared.c_str(), true) : unsetenv(variable);
    // If a draw needed a program that the warm-up had missed, the fifth run would add files to
    // those of the fourth.
    EXPECT_EQ(files[4], files[3]);
    // With no files at all the comparison above holds trivially, as 0 equals 0, so the test
    // reports itself as skipped.
    if (!files[0]) GTEST_SKIP() << "this driver has no such files";
}

} // namespace Engine
