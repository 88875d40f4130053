/*
 * When the scene starts, gathers the repeated meshes below "Main/Models" into instanced groups.
 */
#include "render/modules/instances/SceneOpt.h"

#include "engine/platform/Debug.h"
#include "render/modules/instances/QxGInstancingPreProccess.h"

namespace QxGame::Code {

ENGINE_DESCRIBE(SceneOpt) {}

void SceneOpt::OnStart() {
    const Scene scene = sceneObject->GetScene();
    SceneObject* models = scene.Find("Main/Models");
    if (!models) return Debug::Log("Main/Models 不存在");
    // `GetGo` needs "Main", which is known to exist once "Main/Models" has been found.
    QxGInstancingPreProccess::GetGo(scene, "NotBatch");
    QxGInstancingPreProccess process(*models);
    process.Check(false);
    process.MoveTo(QxGInstancingPreProccess::GetGo(scene, "GInstancing"));
}

} // namespace QxGame::Code
