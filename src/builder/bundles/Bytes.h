/*
 * Packs values into a string of bytes and reads them back. The data has no names or tags: both
 * sides pick an overload by the static type of a value, and types with a `Transfer` method pass
 * their members back to the same stream, which handles nesting. Reading therefore needs the same
 * types in the same order as writing.
 */
#pragma once

#include "engine/object/Type.h"

#include <concepts>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

namespace Builder {

// Copies the memory as it is, in the machine's byte order and without a length, so a reader has to
// know the type.
template <class T> void AppendPlain(std::string& bytes, const T& value) {
    static_assert(std::is_trivially_copyable_v<T>);
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
}

// Writes 7 bits in each byte, the lowest first.
inline void AppendSize(std::string& bytes, uint64_t size) {
    // While more than 7 bits are left, the high bit says that another byte follows: 300 gives 172
    // (44 + 128), then 2.
    for (; size > 127; size >>= 7) bytes.push_back(static_cast<char>(size | 128));
    bytes.push_back(static_cast<char>(size));
}

inline void AppendText(std::string& bytes, std::string_view text) {
    AppendSize(bytes, text.size());
    bytes.append(text);
}

// The format of records in the cache. Each type lists its members once, for reading and writing:
//     static void Transfer(auto& self, auto& stream) { stream(self.name, self.links); }
class ByteWriter {
public:
    std::string bytes;

    void operator()(const auto&... values) { (Write(values), ...); }

private:
    // A negative number becomes a large unsigned one and takes ten bytes; the cast in `ByteReader`
    // turns it back.
    void Write(std::integral auto number) { AppendSize(bytes, static_cast<uint64_t>(number)); }
    void Write(const std::string& text) { AppendText(bytes, text); }
    void Write(const Engine::Type* type) { AppendText(bytes, type->fullName); }
    template <class A, class B> void Write(const std::pair<A, B>& pair) { (*this)(pair.first, pair.second); }
    template <class T> void Write(const std::vector<T>& list) { WriteAll(list); }
    template <class K, class V> void Write(const std::map<K, V>& map) { WriteAll(map); }
    template <class T>
    requires requires(const T& value, ByteWriter& stream) { T::Transfer(value, stream); }
    void Write(const T& value) { T::Transfer(value, *this); }
    void WriteAll(const auto& list) {
        AppendSize(bytes, list.size());
        for (const auto& value : list) Write(value);
    }
};

// Raises an error if the bytes are damaged or a type no longer exists.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : rest(bytes) {}

    void operator()(auto&... values) { (Read(values), ...); }

private:
    // A view, so the caller's bytes must outlive the reader.
    std::string_view rest;

    std::string_view Take(size_t size) {
        if (size > rest.size()) throw std::runtime_error("damaged cache");
        const std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(size);
        return taken;
    }
    void Read(std::integral auto& number) {
        uint64_t value = 0;
        // Ten bytes of 7 bits cover 64 bits. The limit ends a damaged number in which every byte
        // announces another.
        for (int shift = 0; shift < 70; shift += 7) {
            const auto byte = static_cast<uint8_t>(Take(1)[0]);
            value |= uint64_t{byte & 127u} << shift;
            if (byte < 128) break;
        }
        number = static_cast<std::remove_reference_t<decltype(number)>>(value);
    }
    void Read(std::string& text) {
        size_t size = 0;
        Read(size);
        text = Take(size);
    }
    void Read(const Engine::Type*& type) {
        std::string name;
        Read(name);
        type = Engine::Type::Find(name);
        if (!type) throw std::runtime_error("the cache knows the type " + name + ", which is gone");
    }
    template <class A, class B> void Read(std::pair<A, B>& pair) { (*this)(pair.first, pair.second); }
    template <class T> void Read(std::vector<T>& list) {
        size_t size = 0;
        Read(size);
        // No space is reserved for `size` elements, as a damaged size could be huge; `Take` raises
        // the error when the bytes run out.
        list.clear();
        while (size-- > 0) Read(list.emplace_back());
    }
    template <class K, class V> void Read(std::map<K, V>& map) {
        size_t size = 0;
        Read(size);
        for (std::pair<K, V> entry; size > 0; --size) {
            Read(entry);
            // The entries were written in key order, so each one belongs at the end, and the hint
            // saves a search. `std::exchange` leaves an empty entry for the next round.
            map.insert(map.end(), std::exchange(entry, {}));
        }
    }
    template <class T>
    requires requires(T& value, ByteReader& stream) { T::Transfer(value, stream); }
    void Read(T& value) { T::Transfer(value, *this); }
};

} // namespace Builder
