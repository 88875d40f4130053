/*
 * Runs a render pipeline whose settings belong to one test, and makes the scenery that is drawn
 * through it. The constructor fills an asset, installs it and starts the engine; the destructor
 * ends the engine first and then takes the asset away. In between, a test changes the settings
 * through `asset`. Cameras and plates meet by layer number: a plate shows in the camera that was
 * made for its layer.
 */
#include "support/pictures/PipelineTest.h"

#include "core/SRPEngine.h"
#include "engine/content/Resources.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "render/pipeline/Executers.h"

namespace SrpEngine {

ENGINE_DESCRIBE(Listener) {}

void Listener::Execute(ProcessStep step, PipelineContext&) {
    if (logsSteps) log.push_back(Format("{0} {1}", name, step));
}

void Listener::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    log.push_back(Format("{0} {1}", name, passEvent));
    // Runs after the entry is written, so what a test logs from here comes behind it.
    act(passEvent, pipelineContext);
}

void PipelineTest::SetUpTestSuite() {
    PictureTest::SetUpTestSuite();
    // Each suite of tests may come through here, but the modules are to be added once per process.
    // `exchange` sets the flag and returns its old value, so only the first call goes on.
    static bool isFilled = false;
    if (std::exchange(isFilled, true)) return;
    SRPEngine::AddModule<Executers>();
    SRPEngine::AddModule<Features>();
}

PipelineTest::PipelineTest() : asset(ScriptableObject::CreateInstance<VukRenderPipelineAsset>()) {
    asset->builtinResources = Resources::Bundle().LoadAsset<PipelineResources>("PipelineResources");
    asset->srpFeaturesSetting = ScriptableObject::CreateInstance<SrpFeaturesProfile>();
    asset->optimizeSetting = ScriptableObject::CreateInstance<PipelineOptimizeSetting>();
    GraphicsSettings::SetRenderPipelineAsset(asset.Get());
    // Comes last, so that the engine starts with an installed asset whose resources and profiles
    // are filled in.
    SRPEngine::StartUpEngine();
}

PipelineTest::~PipelineTest() {
    SRPEngine::DisposeEngine();
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
}

void PipelineTest::LetRun(const Type& feature) {
    const auto entry = ScriptableObject::CreateInstance<Components::Control::SrpFeaturesComponent>();
    entry->typeFeatureFullName = feature.fullName;
    asset->srpFeaturesSetting->components.push_back(entry);
}

Camera& PipelineTest::MakeCameraFor(const std::string& tag, int layer, const Vector3& position, const Vector3& target) {
    Camera& camera = MakeCamera(position, target);
    camera.sceneObject->tag = tag;
    camera.cullingMask = LayerMask::Bit(layer);
    // Gives 0, 1, 2 in the order of making. The next line sees the raised number: the first camera
    // has 1 there and keeps its clear flags, the second has 2 and clears depth alone, which leaves
    // the colours beneath it.
    camera.depth = depth++;
    if (depth > 1) camera.clearFlags = CameraClearFlags::Depth;
    return camera;
}

SceneObject& PipelineTest::MakePlate(int layer, const Vector3& position, const Vector3& size, const Color& color) {
    SceneObject& plate = MakeThing(PrimitiveType::Cube, position);
    plate.layer = layer;
    plate.transform->SetLocalScale(size);
    // A material of its own, so that the colour changes no other plate.
    const Ref<Material> material = New<Material>(*Shader::Find("effects/Effect"));
    material->SetColor(color);
    material->SetFloat("_CullMode", 2);
    plate.GetComponent<Renderer>()->SetSharedMaterial(material.Get());
    return plate;
}

Ref<Material> PipelineTest::MakeOwnMaterial(const std::vector<std::pair<std::string, Color>>& passes, int queue) {
    std::string text = Format("@shader Own\n@queue {0}\n", queue);
    for (size_t i = 0; i < passes.size(); ++i) {
        const auto& [tag, color] = passes[i];
        // The number of passes still to come. Of three passes they are 2, 1 and 0, which scales
        // the shape by 6/4, 5/4 and 4/4: the last has its true size, and the others stand out
        // around it.
        const size_t rims = passes.size() - 1 - i;
        text += Format(R"(@pass Own{0} tag={1}
@state cull {2}
@vertex
void main() {{ gl_Position = ToClip(ToWorld(Position * {3}.0 / 4.0)); }}
@fragment
out vec4 color;
void main() {{ color = vec4({4}, {5}, {6}, 1); }}
)",
                       i, tag, rims ? 1 : 2, 4 + rims, color.r, color.g, color.b);
    }
    return New<Material>(*New<Shader>(text));
}

} // namespace SrpEngine
