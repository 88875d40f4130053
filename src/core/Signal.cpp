#include "core/Signal.h"

namespace Kestrom {

ENGINE_DESCRIBE(SignalHandle) {}

} // namespace Kestrom
