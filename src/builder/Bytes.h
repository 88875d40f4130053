/*
 * Appends values, sizes and texts to a string of bytes.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace Builder {

template <class T> void AppendPlain(std::string& bytes, const T& value) {
    static_assert(std::is_trivially_copyable_v<T>);
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
}

// 7 bits a byte, low ones first.
inline void AppendSize(std::string& bytes, uint64_t size) {
    // 300 becomes the bytes 172 and 2: its low 7 bits, 44, with the mark 128 for "more follows",
    // then 300 >> 7. Zero takes one byte.
    for (; size > 127; size >>= 7) bytes.push_back(static_cast<char>(size | 128));
    bytes.push_back(static_cast<char>(size));
}

inline void AppendText(std::string& bytes, std::string_view text) {
    AppendSize(bytes, text.size());
    bytes.append(text);
}

} // namespace Builder
