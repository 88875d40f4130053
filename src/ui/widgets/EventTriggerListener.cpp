/*
 * Registers EventTriggerListener with the engine; its description lists no fields.
 */
#include "ui/widgets/EventTriggerListener.h"

namespace Kestrom {

ENGINE_DESCRIBE(EventTriggerListener) {}

} // namespace Kestrom
