#pragma once

#include "engine/object/maths/Color.h"

#include <optional>
#include <string_view>

namespace Engine {

// "#F80", "#FF8000", either of them with alpha, or a name such as "orange".
std::optional<Color32> TryParseColor(std::string_view text);

} // namespace Engine
