#include "tools/gui/DeveloperHost.h"

namespace Client {

ENGINE_DESCRIBE(DeveloperHost) {}

} // namespace Client
