#include "render/modules/ModuleTest.h"

#include "core/SRPEngine.h"
#include "render/modules/BoundsCullings.h"
#include "render/modules/SceneObjBoundsCullings.h"
#include "render/modules/StaticSortingOrders.h"
#include "render/modules/lod/LODs.h"

namespace SrpEngine::Modules {

void ModuleTest::SetUpTestSuite() {
    PipelineTest::SetUpTestSuite();
    static bool isFilled = false;
    if (std::exchange(isFilled, true)) return;
    SRPEngine::AddModule<BoundsCullings>();
    SRPEngine::AddModule<SceneObjBoundsCullings>();
    SRPEngine::AddModule<StaticSortingOrders>();
    SRPEngine::AddModule<LOD::LODs>();
}

} // namespace SrpEngine::Modules
