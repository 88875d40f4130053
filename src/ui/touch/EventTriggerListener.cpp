/*
 * Describes EventTriggerListener to the engine, without any fields of its own.
 */
#include "ui/touch/EventTriggerListener.h"

namespace Kestrom {

ENGINE_DESCRIBE(EventTriggerListener) {}

} // namespace Kestrom
