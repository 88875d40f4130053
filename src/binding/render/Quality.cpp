/*
 * Exposes quality levels, budgets, frame rate sampling and warm-up to scripts. QualityConfig and
 * WarmupMgr are reached through a static Instance. QualityConfig and TextWarmupSetting can also be
 * created, and that goes through ScriptableObject::CreateInstance.
 */
#include "binding/Table.h"
#include "render/quality/FPSSampler.h"
#include "render/quality/QualityBudget.h"
#include "render/quality/QualityConfig.h"
#include "render/quality/WarmupMgr.h"

namespace Client {

using Kestrom::QualityConfig;

static void Bind(ClassTable<QualityConfig>& type) {
    // GetLevel exists for a number and for a name, and the lambdas choose the C++ overload.
    // QualityLevel is bound as a static property, so assigning it runs SetQualityLevel.
    type.Function("OnGameStop", &QualityConfig::OnGameStop)
        .Function("ClearInstance", &QualityConfig::ClearInstance)
        .Function("ListenQualityChanged", &QualityConfig::ListenQualityChanged)
        .Function("SetEnableShadow", &QualityConfig::SetEnableShadow)
        .Function("UnlistenQualtiy", &QualityConfig::UnlistenQualtiy)
        .Function("GetLevel", [](const QualityConfig& config, int index) { return config.GetLevel(index); })
        .Function("GetLevel",
                  [](const QualityConfig& config, std::string_view name) {
                      const Kestrom::QualityLevel* level = config.GetLevel(name);
                      // A null pointer for the name becomes an empty optional, not an error.
                      // Otherwise the script gets a copy of the level, and changes to it don't
                      // reach the config.
                      return level ? std::optional(*level) : std::nullopt;
                  })
        .Constructor([] { return ScriptableObject::CreateInstance<QualityConfig>(); })
        .Static("Instance", &QualityConfig::Instance)
        .Static("QualityLevel", &QualityConfig::GetQualityLevel, &QualityConfig::SetQualityLevel);
}
EXPOSE(ClassTable, QualityConfig)

static void Bind(ClassTable<QualityBudget>& type) {
    // The only constructor takes an int, so scripts can't make a budget without giving one.
    type.Function("AddPayload", &QualityBudget::AddPayload)
        .Function("RemovePayload", &QualityBudget::RemovePayload)
        .Function("SetBudget", &QualityBudget::SetBudget)
        .Constructor<int>();
}
EXPOSE(ClassTable, QualityBudget)

static void Bind(ClassTable<FPSSampler>& type) {
    // The period and threshold are written straight into the sampler, with no check on the way.
    type.Variable("SamplePeriod", &FPSSampler::samplePeriod)
        .Variable("ThresholdDeltaTime", &FPSSampler::thresholdDeltaTime)
        .Event("FPSEvent", &FPSSampler::FPSEvent);
}
EXPOSE(ClassTable, FPSSampler)

static void Bind(ClassTable<TextWarmupSetting>& type) {
    type.Constructor([] { return ScriptableObject::CreateInstance<TextWarmupSetting>(); });
}
EXPOSE(ClassTable, TextWarmupSetting)

static void Bind(ClassTable<WarmupMgr>& type) {
    type.Function("Initilize", &WarmupMgr::Initilize)
        .Function("WarmupShader", &WarmupMgr::WarmupShader)
        .Function("WarmupText", &WarmupMgr::WarmupText)
        .Function("StartWarmUp", &WarmupMgr::StartWarmUp)
        .Static("Instance", &WarmupMgr::Instance);
}
EXPOSE(ClassTable, WarmupMgr)

} // namespace Client
