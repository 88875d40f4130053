/*
 * Tells the engine by which names a template's JSON fills the fields of the test components.
 */
#include "AssetsTest.h"

namespace Kestrom {

ENGINE_DESCRIBE(Shelf) { type.Field("sprites", &Shelf::sprites).Field("next", &Shelf::next); }
ENGINE_DESCRIBE(Gate) { type.Field("other", &Gate::other); }

} // namespace Kestrom
