#pragma once

#include <string>

namespace Client {

// A fixed list of words for scrambled file names: "amber_acorn" to "secret_bridge". Files that are on a device already lie under these
// names, so it must stay as it is.
struct FileNameWords {
    static constexpr int count = 14302;
    static std::string Get(int index); // accepts any number
};

} // namespace Client
