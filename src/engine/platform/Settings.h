#pragma once

#include "engine/data/Json.h"

#include <filesystem>

namespace Engine {

// What belongs to a build or a device: addresses, ids, keys, sizes. Values come from the packaged `settings.json`. The one in the
// persistent folder overrides what players may choose, and the program's arguments override both.
struct Settings {
    // Returns the default if there is no such setting, or if it has another type, which is logged. A value from the program's arguments is
    // converted to the default's type.
    template <class T> static T Get(std::string_view name, const T& otherwise) {
        const std::string* text = FindOverride(name);
        if constexpr (std::is_same_v<T, std::string>)
            if (text) return *text;
        const std::optional<Json::Value> value = text ? Json::Parse(*text) : FindInFiles(name);
        if (!value && !text) return otherwise;
        if (const auto read = value ? Json::ReadLike(*value, otherwise) : std::nullopt) return *read;
        return Refuse(name, otherwise), otherwise;
    }
    static std::string Get(std::string_view name, const char* otherwise) { return Get<std::string>(name, otherwise); }

    static void Override(std::string_view assignment); // "name=value"
    // Each file overrides those added before, and need not exist. A player's file can only change how the game looks and sounds, as others
    // may have written it.
    static void AddFile(const std::filesystem::path& path);
    static void AddPlayersFile(const std::filesystem::path& path);
    static void Clear();

private:
    static Json::Value files;
    static const std::string* FindOverride(std::string_view name);
    static std::optional<Json::Value> FindInFiles(std::string_view name);
    static void Refuse(std::string_view name, const Json::Value& example); // logs it once, without the value, which may be secret
};

} // namespace Engine
