#pragma once

#include "engine/object/Object.h"

#include <string_view>

namespace Engine {

// Assets that code makes when they are first asked for, and that stay: "builtin/white".
struct BuiltinAssets {
    static Ref<Object> Find(std::string_view name); // none if there is no such
};

} // namespace Engine
