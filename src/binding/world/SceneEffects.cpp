/*
 * Describes Fazhen, MipmapControl and the occlusion classes to scripts; two of the tables are left
 * empty.
 */
#include "binding/Table.h"
#include "world/effects/Fazhen.h"
#include "world/effects/SceneLists.h"

namespace Client {

static void Bind(ClassTable<Fazhen>& type) {
    type.Function("SetSize", &Fazhen::SetSize).Function("SetRotateY", &Fazhen::SetRotateY).Function("Play", &Fazhen::Play);
}
EXPOSE(ClassTable, Fazhen)

static void Bind(ClassTable<MipmapControl>&) {}
EXPOSE(ClassTable, MipmapControl)

static void Bind(ClassTable<OcclusionObject>&) {}
EXPOSE(ClassTable, OcclusionObject)

static void Bind(ClassTable<OcclusionObject::OcclusionItme>& type) {
    type.Constructor<>().Variable("renderer", &OcclusionObject::OcclusionItme::renderer);
}
// The third argument gives the nested class a dotted name for scripts in place of the C++ spelling
// with colons.
EXPOSE(ClassTable, OcclusionObject::OcclusionItme, "OcclusionObject.OcclusionItme")

} // namespace Client
