/*
 * Registers UIEmptyImage with the engine; its description lists no fields.
 */
#include "ui/widgets/UIEmptyImage.h"

namespace Client {

ENGINE_DESCRIBE(UIEmptyImage) {}

} // namespace Client
