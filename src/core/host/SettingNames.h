#pragma once

#include <string>
#include <string_view>

namespace Client {

// All settings that something reads, so that a misspelt one is heard of. A new setting adds its name here.
struct SettingNames {
    static std::string WhyUnknown(std::string_view name); // empty if there is such a setting
};

} // namespace Client
