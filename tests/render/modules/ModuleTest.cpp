/*
 * Registers the render modules that the module tests run with, on top of what the pipeline tests
 * set up. They are added once for the whole test program and shared by the suites built on this
 * fixture.
 */
#include "render/modules/ModuleTest.h"

#include "assets/loaders/Loaders.h"
#include "core/SRPEngine.h"
#include "render/modules/Actors.h"
#include "render/modules/BoundsCullings.h"
#include "render/modules/DynamicSortingOrders.h"
#include "render/modules/Effects.h"
#include "render/modules/ExtraShaderTag.h"
#include "render/modules/SceneObjBoundsCullings.h"
#include "render/modules/StaticSortingOrders.h"
#include "render/modules/clusters/Clusters.h"
#include "render/modules/instances/GPUInstances.h"
#include "render/modules/lod/LODs.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(DecisionLog) {}

void ModuleTest::SetUpTestSuite() {
    PipelineTest::SetUpTestSuite();
    static bool isFilled = false;
    // The test framework calls this for each suite, including those of derived fixtures. The flag
    // is set as it is read, so later calls add no module twice.
    if (std::exchange(isFilled, true)) return;
    SRPEngine::AddModule<Loaders>();
    SRPEngine::AddModule<Effects>();
    SRPEngine::AddModule<BoundsCullings>();
    SRPEngine::AddModule<SceneObjBoundsCullings>();
    SRPEngine::AddModule<GPUInstances>();
    SRPEngine::AddModule<StaticSortingOrders>();
    SRPEngine::AddModule<DynamicSortingOrders>();
    SRPEngine::AddModule<LOD::LODs>();
    SRPEngine::AddModule<Actors>();
    SRPEngine::AddModule<Cluster::Clusters>();
    SRPEngine::AddModule<ExtraShaderTag>();
}

} // namespace SrpEngine::Modules
