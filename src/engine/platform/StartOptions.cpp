/*
 * Reads the command line in one pass and throws `std::invalid_argument` at an unknown option or a
 * lacking value.
 */
#include "engine/platform/StartOptions.h"

#include "engine/object/text/Numbers.h"

#include <stdexcept>

namespace Engine {

StartOptions StartOptions::Parse(std::span<const char* const> arguments) {
    StartOptions options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string argument = arguments[i];
        // A second argument without dashes fails this test, as the package is set by then, and is
        // refused below as an unknown option.
        if (!argument.starts_with("--") && options.package.empty()) {
            options.package = argument;
            continue;
        }
        const bool isKnown = argument == "--data" || argument == "--set" || argument == "--frames";
        if (!isKnown) throw std::invalid_argument("there is no option " + argument);
        // Steps on to the value, which is then taken as it is: "--data --set" names a folder
        // "--set".
        if (++i == arguments.size()) throw std::invalid_argument(argument + " lacks its value");
        const std::string value = arguments[i];
        if (argument == "--data")
            options.data = value;
        else if (argument == "--frames")
            options.frames = ParseInt(value);
        else if (value.find('=') == value.npos)
            throw std::invalid_argument("--set needs name=value, not " + value);
        else
            options.settings.push_back(value);
    }
    return options;
}

} // namespace Engine
