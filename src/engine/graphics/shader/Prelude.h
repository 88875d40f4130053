#pragma once

#include <string>

namespace Engine {

// The text that is put around that of each pass.
struct Prelude {
    static constexpr int mostObjects = 56; // of one uniform block, as every device has 16 KB

    static std::string Vertex(const std::string& defines, const std::string& text);
    static std::string Fragment(const std::string& defines, const std::string& text);
    static std::string Kernel(const std::string& text);
    static bool ReadsLight(std::string_view text); // whether a shader uses the light values of the drawn object

    // Where a draw's objects lie in the block; the vertex stage reads it as `ObjectStart`.
    static constexpr int Start(int firstRecord, bool isShared, int firstInstance) {
        return firstRecord | isShared << 6 | firstInstance << 7;
    }
};

} // namespace Engine
