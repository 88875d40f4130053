#pragma once

#include <nlohmann/json.hpp>
#include <optional>

namespace Engine {

// Reads JSON from outside, where anything may be missing or of another kind. No exceptions.
struct Json {
    using Value = nlohmann::json;

    static std::optional<Value> Parse(std::string_view text);

    // The value if it is of the default's type, else the default. Whole numbers must fit their type.
    template <class T> static T Read(const Value& value, const T& otherwise) { return ReadLike(value, otherwise).value_or(otherwise); }
    // The value if it is of the example's type, else nothing.
    template <class T> static std::optional<T> ReadLike(const Value& value, const T& example) {
        if constexpr (std::is_same_v<T, Value>)
            return value.type() == example.type() ? std::optional(value) : std::nullopt;
        else
            return As<T>(value);
    }
    // Reads the value under the key, which may be missing, in the same way.
    template <class T> static T Get(const Value& object, std::string_view key, const T& otherwise) {
        const auto found = object.find(key);
        return found == object.end() ? otherwise : Read(*found, otherwise);
    }
    static std::string Get(const Value& object, std::string_view key, const char* otherwise) {
        return Get<std::string>(object, key, otherwise);
    }

private:
    template <class T> static std::optional<T> As(const Value& value) {
        if constexpr (std::is_same_v<T, bool>)
            return value.is_boolean() ? std::optional(value.get<bool>()) : std::nullopt;
        else if constexpr (std::is_integral_v<T>)
            return AsInteger<T>(value);
        else if constexpr (std::is_floating_point_v<T>)
            return value.is_number() ? std::optional(value.get<T>()) : std::nullopt;
        else if constexpr (std::is_same_v<T, std::string>)
            return value.is_string() ? std::optional(value.get<T>()) : std::nullopt;
        else
            return AsList<T>(value);
    }
    template <class T> static std::optional<T> AsInteger(const Value& value) {
        const bool isUnsigned = value.is_number_unsigned();
        const bool fits =
            isUnsigned ? std::in_range<T>(value.get<uint64_t>()) : value.is_number_integer() && std::in_range<T>(value.get<int64_t>());
        return fits ? std::optional(value.get<T>()) : std::nullopt;
    }
    template <class T> static std::optional<T> AsList(const Value& value) {
        T list{};
        if constexpr (requires { list.resize(0); }) list.resize(value.size());
        if (!value.is_array() || value.size() != list.size()) return {};
        for (size_t i = 0; i < list.size(); ++i) {
            auto element = As<typename T::value_type>(value[i]);
            if (!element) return {};
            list[i] = std::move(*element);
        }
        return list;
    }
};

} // namespace Engine
