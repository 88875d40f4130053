#pragma once

#include "engine/content/AssetBundle.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "support/pictures/PictureTest.h"

namespace SrpEngine {

// Draws by the client's pipeline, with settings of the test's own.
struct PipelineTest : PictureTest {
    static void SetUpTestSuite();
    PipelineTest();
    ~PipelineTest() override;

    Ref<VukRenderPipelineAsset> asset; // installed; the engine runs
    void LetRun(const Type& feature);  // an entry in the features' profile

    // A camera over those before it, which sees one layer alone.
    Camera& MakeCameraFor(const std::string& tag, int layer, const Vector3& position, const Vector3& target);
    // A thin plate across the z axis that lets some light through.
    static SceneObject& MakePlate(int layer, const Vector3& position, const Vector3& size, const Color& color);
    // What authors make: a shader that has no passes but these, by tag and colour. Each but the last is a rim round the next one.
    static Ref<Material> MakeOwnMaterial(const std::vector<std::pair<std::string, Color>>& passes, int queue = 2000);

private:
    float depth = 0;
};

// Logs what it hears, and does what the test says.
class Listener : public Sys::Object, public IFeature, public IFeatureTrigger {
    ENGINE_TYPE(Listener, Sys::Object)

public:
    std::string name;
    std::vector<std::string>& log;
    AttributeFlag attributeFlag = AttributeFlag::None;
    std::function<void(PassEvent, PipelineContext&)> act = [](PassEvent, PipelineContext&) {};
    bool isTriggered = true;
    int questions = 0;

    Listener(std::string name, std::vector<std::string>& log) : name(std::move(name)), log(log) {}
    ~Listener() override { Features::Instance().RemoveFeature(*this); }

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag; }
    bool OnCheckTrigger(PipelineContext&) override { return ++questions, isTriggered; }

    bool logsSteps = false;
};

} // namespace SrpEngine
