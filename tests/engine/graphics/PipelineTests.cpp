/*
 * Follows the life of render pipelines: when they are created, which cameras they receive and when
 * they are disposed of. NotingAsset creates a NotingPipeline, and both write to one static string,
 * so a test reads the order of events as text. "+a a(x) -a " means that a was created, drew camera
 * x and was disposed of. The tests switch assets through QualitySettings and GraphicsSettings, run
 * frames and compare that text, sometimes with a pixel of the screen.
 */
#include "support/pictures/PictureTest.h"

#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderContext.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/platform/Time.h"

#include <functional>

namespace Engine {

// Makes pipelines that note what happens to them and clear their cameras' targets in one colour.
struct NotingAsset : RenderPipelineAsset {
    ENGINE_TYPE(NotingAsset, RenderPipelineAsset)

public:
    // Shared by all assets and their pipelines, so events of a and b appear in the order in which
    // they happen.
    static inline std::string notes;
    // Empties the notes as it returns them, so a check sees just what happened since the previous
    // one.
    static std::string Take() { return std::exchange(notes, ""); }

    std::function<void()> react; // while the first camera is drawn
    Color color = Color::green;

    std::unique_ptr<RenderPipeline> CreatePipeline() override;
    bool HasShadows() const override { return true; }
};
ENGINE_DESCRIBE(NotingAsset) {}

class NotingPipeline : public RenderPipeline {
public:
    explicit NotingPipeline(const NotingAsset& asset) : asset(asset), name(asset.name) { NotingAsset::notes += "+" + name + " "; }

    void Render(RenderContext& context, std::span<Camera* const> cameras) override {
        NotingAsset::notes += name + "(";
        for (Camera* camera : cameras) {
            RenderPipelineManager::BeginCameraRendering(context, *camera);
            context.SetupCameraProperties(*camera);
            const Ref<CommandBuffer> buffer = CommandBuffer::Get("clear");
            // The pipeline does not give this texture back itself. AssetsComeAndGo counts textures
            // before and after to see that such ones go.
            buffer->GetTemporary("_Half", {.width = 8, .height = 8});
            buffer->SetTarget(Target::Camera());
            buffer->ClearTarget(true, true, asset.color);
            context.Execute(*buffer);
            CommandBuffer::Release(buffer);
            NotingAsset::notes += camera->GetName();
            // Runs after the camera's name is noted and before the closing bracket. If it throws,
            // the notes break off at "a(1", and the group's remaining cameras are not drawn.
            if (asset.react) asset.react();
            RenderPipelineManager::EndCameraRendering(context, *camera);
        }
        NotingAsset::notes += ") ";
    }
    void Dispose(bool) override { NotingAsset::notes += "-" + name + " "; }

private:
    // A reference, so the asset has to outlive its pipeline. Changes to react or color take effect
    // at the next camera, without a new pipeline.
    const NotingAsset& asset;
    const std::string name;
};

// Defined down here because make_unique needs the complete NotingPipeline.
std::unique_ptr<RenderPipeline> NotingAsset::CreatePipeline() { return std::make_unique<NotingPipeline>(*this); }

struct PipelineTest : PictureTest {
    const Ref<NotingAsset> a = Make("a"), b = Make("b");
    Camera& camera = MakeCamera({0, 0, -3}, {});

    PipelineTest() {
        camera.SetName("x");
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = Color::blue;
    }
    // The settings are static and outlast a test. Resetting them here also works when a test ends
    // early.
    ~PipelineTest() override { QualitySettings::Use(nullptr); }

    static Ref<NotingAsset> Make(const std::string& name) {
        const Ref<NotingAsset> asset = New<NotingAsset>();
        asset->name = name;
        return asset;
    }
    static std::string Draw() {
        Frame::Run();
        return NotingAsset::Take();
    }
};

TEST_F(PipelineTest, AssetsComeAndGo) {
    EXPECT_EQ(Draw(), "");
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{0, 0, 255, 255})) << "without one the cameras draw by themselves";
    const size_t textures = RenderTexture::StaticType().objects.size();
    QualitySettings::SetRenderPipeline(a.Get());
    EXPECT_TRUE(QualitySettings::HasShadows());
    Frame::Run();
    // Two frames ran, but the pipeline was created once, in the first of them.
    EXPECT_EQ(Draw(), "+a a(x) a(x) ");
    EXPECT_EQ(camera.lastDrawn, Time::GetFrameCount()) << "else touches do not reach its canvases";
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{0, 255, 0, 255}));

    // The asset in QualitySettings goes before the one in GraphicsSettings. That is why the next
    // frame creates a again, and b has its turn only once react has cleared the first place.
    GraphicsSettings::SetRenderPipelineAsset(b.Get());
    EXPECT_EQ(NotingAsset::Take(), "-a ") << "a write to either place ends it at once";
    a->react = [&] { QualitySettings::SetRenderPipeline(nullptr); };
    // react runs inside Render, so disposing of the pipeline at once would destroy it during its
    // own call. "-a" therefore follows the closing bracket.
    EXPECT_EQ(Draw(), "+a a(x) -a ") << "while it draws, after the frame";
    EXPECT_EQ(Draw(), "+b b(x) ");
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    EXPECT_EQ(Draw(), "-b ");
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{0, 0, 255, 255}));
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_EQ(RenderTexture::StaticType().objects.size(), textures) << "idle ones go";
}

TEST_F(PipelineTest, TexturesComeFirstTheScreenLastAndErrorsStopOneGroup) {
    QualitySettings::SetRenderPipeline(a.Get());
    const Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescriptor{.width = 4, .height = 4});
    // Both cameras share a target and a depth, so they reach Render as one group, in the order in
    // which they were made.
    for (const char* name : {"1", "2"}) {
        Camera& other = MakeCamera({}, Vector3::forward);
        other.SetName(name);
        other.depth = 5;
        other.SetTargetTexture(texture.Get());
    }
    EXPECT_EQ(Draw(), "+a a(12) a(x) ");
    a->react = [&] { throw std::runtime_error("on purpose"); };
    // Each group stops at its first camera: camera 2 is skipped, but the screen's group still
    // starts. That makes two complaints, one for each group.
    EXPECT_EQ(Draw(), "a(1a(x");
    EXPECT_EQ(std::exchange(complaints, {}).size(), 2u);
    a->react = nullptr;
    camera.SetEnabled(false);
    EXPECT_EQ(Draw(), "a(12) a() ") << "the screen always has its turn";
    // Draws a disabled camera too, and without a frame being run.
    camera.Render();
    EXPECT_EQ(NotingAsset::Take(), "a(x) ") << "at once, by the same pipeline";
}

} // namespace Engine
