/*
 * Lets the type system hand a font its data through `SetBytes`.
 */
#include "engine/ui/Font.h"

namespace Engine {

ENGINE_DESCRIBE(Font) { type.Data<&Font::SetBytes>(); }

} // namespace Engine
