#pragma once

#include <string>
#include <string_view>

namespace Client {

// All settings that the client reads, so that misspelt ones are reported. Add the name of each new setting here.
struct SettingNames {
    static std::string WhyUnknown(std::string_view name); // empty if there is such a setting
};

} // namespace Client
