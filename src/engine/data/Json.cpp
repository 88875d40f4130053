#include "engine/data/Json.h"

namespace Engine {

std::optional<Json::Value> Json::Parse(std::string_view text) {
    Value value = Value::parse(text, nullptr, false);
    return value.is_discarded() ? std::nullopt : std::optional(std::move(value));
}

} // namespace Engine
