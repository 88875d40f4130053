/*
 * Exposes the shadow projectors, the fur setup and the field of view settings for models to
 * scripts, mostly as plain fields.
 */
#include "binding/Table.h"
#include "render/features/projectors/NpcModelFovHack.h"
#include "render/features/projectors/QxFurStartup.h"
#include "render/features/projectors/UI3DShadow.h"

namespace Client {

static void Bind(ClassTable<ShadowProjector>& type) {
    // The strings in Fields must match the members letter by letter, including
    // shadowReceiveMatrialId. Renaming one of them means changing both this string and the
    // scripts.
    type.Function("SetTarget", &ShadowProjector::SetTarget)
        .Function("UpdateForward", &ShadowProjector::UpdateForward)
        .Fields("shadowCaster shadowReceive shadowCasterMaterialId shadowReceiveMatrialId");
}
EXPOSE(ClassTable, ShadowProjector)

static void Bind(ClassTable<UI3DShadow>& type) { type.Function("SetTarget", &UI3DShadow::SetTarget); }
EXPOSE(ClassTable, UI3DShadow)

static void Bind(ClassTable<QxFurStartup>& type) { type.Fields("cullingMask"); }
EXPOSE(ClassTable, QxFurStartup)

static void Bind(ClassTable<NpcModelFovHack>& type) { type.Fields("fieldOfView cullMask"); }
EXPOSE(ClassTable, NpcModelFovHack)

} // namespace Client
