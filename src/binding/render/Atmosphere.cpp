#include "binding/Table.h"
#include "render/atmosphere/SunObject.h"

namespace Client {

static void Bind(ClassTable<QxCelestialObject>& type) { type.Fields("ShaftMultiplier").ReadOnly("Light", &QxCelestialObject::shownLight); }
EXPOSE(ClassTable, QxCelestialObject)

} // namespace Client
