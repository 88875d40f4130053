#include "tools/DeveloperHost.h"

namespace Client {

ENGINE_DESCRIBE(DeveloperHost) {}

} // namespace Client
