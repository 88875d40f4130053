#pragma once

#include "script/Any.h"

namespace Client {

// Values that scripts leave for their successors after a restart.
struct ClientCache {
    static void CacheData(const std::string& key, Script::Any value) { values[key] = std::move(value); }
    static void DelCacheData(const std::string& key) { values.erase(key); }
    static Script::Any GetCacheData(const std::string& key) { // nil if there is none
        const auto found = values.find(key);
        return found == values.end() ? Script::Any() : found->second;
    }

private:
    static inline std::unordered_map<std::string, Script::Any> values;
};

} // namespace Client
