/*
 * Draws the picture of a frame, and holds the calls that draw at once or leave meshes for the
 * cameras. `AddFrameSteps` registers the work by phase: `DrawCameras` sets the values that passes
 * share, sorts the cameras by target and hands each group to `DrawGroup`, and `EndFrame` closes
 * the stores of the frame and presents it. Cameras rendered on demand go through `DrawNow`, which
 * sets the shared values itself and afterwards sets up an interrupted camera again.
 */
#include "engine/scene/Frame.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/geometry/BonePalettes.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/graphics/geometry/FrameVertices.h"
#include "engine/graphics/pipeline/BuiltinPipeline.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/FrameTiming.h"
#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/renderers/FrameMesh.h"
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/graphics/scene/CameraShake.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"

#include <algorithm>
#include <optional>

namespace Engine {

void Graphics::Execute(const CommandBuffer& buffer) { buffer.Execute(); }

// A null source means no texture, a null target what the camera draws on.
void Graphics::Blit(Texture* source, RenderTexture* target, Material* material, int pass) {
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("Blit");
    buffer->Blit(source ? Target::Of(*source) : Target::None(), target ? Target::Of(*target) : Target::Camera(), material, pass);
    buffer->Execute();
    CommandBuffer::Release(buffer);
}

// Nothing is drawn yet: the mesh is noted for the cameras, and `DrawCameras` ends the noted meshes
// after its last group.
void Graphics::DrawMesh(Mesh& mesh, const Matrix4x4& matrix, Material& material, int layer, Camera* camera, int subMesh,
                        const PropertyBlock* block, bool castsShadows) {
    FrameMesh& drawn = FrameMesh::Add(mesh, subMesh, material, {&matrix, 1});
    drawn.layer = layer;
    drawn.onlyCamera = camera;
    drawn.shadowCastingMode = castsShadows ? Rendering::ShadowCastingMode::On : Rendering::ShadowCastingMode::Off;
    drawn.SetPropertyBlock(block);
}

void Graphics::DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> matrices,
                                 const PropertyBlock* block) {
    if (matrices.empty()) return;
    FrameMesh& drawn = FrameMesh::Add(mesh, subMesh, material, matrices);
    drawn.layer = 0;
    drawn.onlyCamera = nullptr;
    drawn.shadowCastingMode = Rendering::ShadowCastingMode::On;
    drawn.SetPropertyBlock(block);
}

// The frame.

namespace {

// What all passes of a frame read.
void SetFrameValues() {
    const RenderSettings& settings = RenderSettings::Active();
    const auto set = [](const char* name, const Vector4& value) { Device::globals.SetNumbers(ShaderNames::Id(name), {&value.x, 4}); };
    set("Time",
        {Time::GetTimeSinceLevelLoad(), Time::GetDeltaTime(), Time::GetRealtimeSinceStartup(), static_cast<float>(Time::GetFrameCount())});
    settings.SetShaderValues();
}

void ApplyQuality() {
    const QualityLevel& quality = QualitySettings::Current();
    // The limits are 9 to 16 if forced, 1 to 1 if disabled and 1 to 16 otherwise.
    Texture::leastAniso = quality.anisotropicFiltering == AnisotropicFiltering::ForceEnable ? 9 : 1;
    Texture::mostAniso = quality.anisotropicFiltering == AnisotropicFiltering::Disable ? 1 : 16;
    Context::SetSwapInterval(quality.vSyncCount);
}

// Sorted by target, textures first, the screen last.
std::span<Camera* const> SortByTarget() {
    // Kept between calls for its memory. The returned span points into it and holds until the next
    // call.
    static std::vector<Camera*> cameras;
    const auto all = Camera::AllCameras();
    cameras.clear();
    for (Camera* camera : all) {
        // A camera already listed came in with the first one of its target. If A and C share a
        // texture, B is on the screen and D has another texture, A B C D becomes A C D B.
        if (&camera->GetTarget() == &Device::Screen() || std::ranges::count(cameras, camera)) continue;
        for (Camera* other : all)
            if (&other->GetTarget() == &camera->GetTarget()) cameras.push_back(other);
    }
    for (Camera* camera : all)
        if (&camera->GetTarget() == &Device::Screen()) cameras.push_back(camera);
    return cameras;
}

void DrawGroup(std::span<Camera* const> cameras) {
    RenderContext context;
    if (RenderPipelineManager::Render(context, cameras)) return;
    // Clears the whole target, as each camera clears only the part on which it draws.
    if (cameras.empty() || cameras[0]->ClearsColor()) {
        // The group is empty if no camera draws on the screen, which is then cleared to black.
        RenderTexture& target = cameras.empty() ? Device::Screen() : cameras[0]->GetTarget();
        Device::SetTarget({&target, &target});
        Device::Clear(true, true, cameras.empty() ? Color::black : cameras[0]->backgroundColor);
    }
    for (Camera* camera : cameras) BuiltinPipeline(*camera).Draw();
}

// Resets what an error may have left.
void ResetState() {
    Targets::EndCamera();
    Device::SetScissor({});
    Device::SetInvertCulling(false);
}

// Sets the frame's values, as there may have been no frame yet. A camera that is drawing meanwhile goes on afterwards.
template <class F> void DrawNow(F draw) {
    Camera* outer = Targets::CurrentCamera();
    std::optional<Targets::Aside> aside;
    // `aside` lasts until the function returns, so it still exists while `ResetState` ends the
    // inner camera.
    if (outer) aside.emplace();
    SetFrameValues();
    // Counted up before and after, so that this drawing has a round of its own.
    ++BonePalettes::round;
    draw();
    ++BonePalettes::round;
    ResetState();
    if (outer) RenderContext().SetupCameraProperties(*outer);
}

// A scene without any camera is black, and its author may wonder why. Told once, unless a script makes one within some frames.
void WarnOfMissingCamera(std::span<Camera* const> cameras) {
    static int blackFrames = 0; // of the scene
    static Scene black, told;
    const Scene scene = SceneManager::GetActiveScene();
    // The first black frame of a new scene counts 0, since `black` still names another one; the
    // 60th counts 59 and gets past the next line. A frame with a camera sets the count back to 0.
    blackFrames = cameras.empty() && std::exchange(black, scene) == scene ? blackFrames + 1 : 0;
    if (blackFrames % 60 != 59) return;
    if (scene == told || scene.GetName().empty()) return; // one without a name has no author
    const auto isThere = [](const Renderer* renderer) { return renderer != nullptr; };
    // If there is nothing to draw yet, `told` stays unset, and the scene is looked at again 60
    // frames later.
    if (std::ranges::none_of(RendererTable::Latest().owner, isThere) || !FindObjectsOfType<Camera>(true).empty()) return;
    told = scene;
    Debug::LogWarning("[Camera]nobody sees the scene " + scene.GetName() + ": it has no Camera");
}

void DrawCameras() {
    Readback::Finish();
    Camera::UpdateVelocities();
    ApplyQuality();
    SetFrameValues();
    // Needs its name: a temporary would end on this line, while this one lasts until all cameras
    // have drawn.
    const Client::CameraShake::WhileDrawing shaken;
    const auto cameras = SortByTarget();
    WarnOfMissingCamera(cameras);
    size_t first = 0;
    // Each turn takes the run of cameras with one target, which works because they are sorted. Two
    // on a texture and one on the screen give the runs 0 to 2 and 2 to 3. If none is on the
    // screen, the last run is empty, so the screen still gets its turn and the loop ends.
    while (true) {
        size_t end = first;
        const RenderTexture* target = first < cameras.size() ? &cameras[first]->GetTarget() : &Device::Screen();
        while (end < cameras.size() && &cameras[end]->GetTarget() == target) ++end;
        DrawGroup(cameras.subspan(first, end - first));
        ResetState();
        first = end;
        if (target == &Device::Screen()) break;
    }
    FrameMesh::EndFrame();
}

// The timing ends first, so that it leaves out the tidying and the presenting, which comes last.
void EndFrame() {
    FrameTimingManager::EndDrawing();
    Targets::EndFrame();
    CullingResults::EndFrame();
    ObjectData::EndFrame();
    BonePalettes::EndFrame();
    FrameVertices::EndFrame();
    FrameQuads::EndFrame();
    RenderPipelineManager::EndFrame();
    Device::Present();
}

} // namespace

void Camera::Render() {
    // A local pointer serves as a list of one. It lives long enough, as `DrawNow` calls the lambda
    // before it returns.
    Camera* self = this;
    DrawNow([&] { DrawGroup({&self, 1}); });
}

// Goes straight to the built-in pipeline, so `RenderPipelineManager` is not asked and the clearing
// of the whole target in `DrawGroup` is left out.
void Camera::RenderWithShader(Shader& shader, std::string_view tag) {
    DrawNow([&] { BuiltinPipeline(*this).DrawWith(shader, tag); });
}

void Graphics::AddFrameSteps(Phase phase) {
    switch (phase) {
    case Phase::Begin: return Frame::At(phase, "frame timing", &FrameTimingManager::BeginFrame);
    case Phase::AfterLate: return Frame::At(phase, "trails", &TrailRenderer::FollowAll);
    case Phase::Render:
        Frame::At(phase, "size of the screen", &Device::FollowScreen);
        Frame::At(phase, "frame timing", &FrameTimingManager::BeginDrawing);
        return Frame::At(phase, "cameras", &DrawCameras);
    // Screenshots are registered ahead of `EndFrame`, which presents the picture.
    case Phase::EndOfFrame: Frame::At(phase, "screenshots", &ScreenCapture::EndFrame); return Frame::At(phase, "picture", &EndFrame);
    default: break;
    }
}

void Graphics::AddFrameSteps() {
    for (int phase = 0; phase < static_cast<int>(Phase::Count); ++phase) AddFrameSteps(static_cast<Phase>(phase));
}

} // namespace Engine
