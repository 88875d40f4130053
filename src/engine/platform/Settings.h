#pragma once

#include "engine/data/Json.h"

#include <filesystem>

namespace Engine {

// What belongs to a build or a device: addresses, ids, keys, sizes. From the packaged `settings.json`, over it the one in the persistent
// folder, over both what the program was started with.
struct Settings {
    // The default if there is no such setting, or one of another type. What the program was started with is read as that type.
    template <class T> static T Get(std::string_view name, const T& otherwise) {
        const std::string* text = FindOverride(name);
        if (!text) return Json::Get(files, name, otherwise);
        if constexpr (std::is_same_v<T, std::string>)
            return *text;
        else if (const auto value = Json::Parse(*text))
            return Json::Read(*value, otherwise);
        else
            return otherwise;
    }
    static std::string Get(std::string_view name, const char* otherwise) { return Get<std::string>(name, otherwise); }

    static void Override(std::string_view assignment);      // "name=value"
    static void AddFile(const std::filesystem::path& path); // over those before it; there need not be one
    static void Clear();

private:
    static Json::Value files;
    static const std::string* FindOverride(std::string_view name);
};

} // namespace Engine
