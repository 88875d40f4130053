#include "ui/touch/UIEmptyImage.h"

namespace Client {

ENGINE_DESCRIBE(UIEmptyImage) {}

} // namespace Client
