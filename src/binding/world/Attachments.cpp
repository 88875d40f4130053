#include "binding/Defaults.h"
#include "world/attachments/AttachTransform.h"

namespace Client {

static void Bind(ClassTable<AttachTransform>& type) { type.Fields("target offset rotation"); }
EXPOSE(ClassTable, AttachTransform)

} // namespace Client
