/*
 * Registers the fields of both test types under the names by which the JSON in the tests' bundles
 * sets them, such as "strength" or "leadsTo".
 */
#include "ContentTest.h"

namespace Engine {

ENGINE_DESCRIBE(Knight) {
    type.Field("strength", &Knight::strength)
        .Field("speed", &Knight::speed)
        .Field("motto", &Knight::motto)
        .Field("wounds", &Knight::wounds)
        .Field("liege", &Knight::liege)
        .Field("friends", &Knight::friends)
        .Field("house", &Knight::house);
}

ENGINE_DESCRIBE(Door) { type.Field("owner", &Door::owner).Field("leadsTo", &Door::leadsTo).Field("next", &Door::next); }

} // namespace Engine
