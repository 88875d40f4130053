#pragma once

#include "engine/object/Object.h"

#include <string_view>

namespace Engine {

// Assets that code makes at the first request and then keeps, such as "builtin/white".
struct BuiltinAssets {
    static Ref<Object> Find(std::string_view name); // null if there is no such asset
};

} // namespace Engine
