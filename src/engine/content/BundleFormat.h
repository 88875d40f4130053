#pragma once

#include "engine/object/Values.h"

#include <bit>
#include <string_view>

// The bundle file, as the builder writes and the client reads it: a header, one record an object, the index. Little-endian throughout.
//
// Records and index are LZ4 blocks (HC level 9), or plain where that saves less than 5 %: then the stored size equals the unpacked one.
// The index ends the file; unpacked it is used in place. It begins with `IndexHeader`, then come its arrays in the order of the counts
// there, without gaps. Texts are offsets into the last of them, where a zero byte ends each; the first is the bundle's own name.
//
// An unpacked record, without padding (a "size" takes 7 bits a byte, low ones first; the top bit says that another byte follows):
//     1. how many objects it holds, as a size: the asset's object, then its inline parts; the shape of each, as sizes
//     2. the values of all objects, each in the order of its shape's fields (see `ValueForm`)
//     3. for each object whose shape has `hasData`: a size and as many bytes of pixels, vertices, samples ...
// The first object is named by its index entry, parts by their field `name`.
namespace Engine::BundleFormat {

static_assert(std::endian::native == std::endian::little);

struct Header {
    char magic[4] = {'K', 'B', 'D', 'L'};
    uint32_t format = 1;
    uint64_t fileSize = 0;
    uint32_t checksum = 0; // CRC-32 of everything behind it
    uint32_t indexStoredSize = 0;
    uint32_t indexSize = 0;
    uint32_t unused = 0;
};
static_assert(sizeof(Header) == 32);

struct IndexHeader {
    uint32_t objects = 0, assets = 0, names = 0, links = 0, shapes = 0, fields = 0, forms = 0, types = 0;
    uint32_t textBytes = 0;
    uint32_t unused = 0;
};

using TextOffset = uint32_t;
using TypeNumber = uint32_t; // index in the array `types`, which holds the text of each type's full name

struct ObjectEntry {
    uint64_t offset; // of its record in the file
    uint32_t storedSize, size;
    TextOffset name;
    TypeNumber type;
    uint32_t firstLink, linkCount;
};

struct AssetEntry {
    TextOffset path; // "assets/ui/icon.png", lower case; assets are ordered by it
    uint32_t firstObject, objectCount;
    uint32_t scene; // 0: none; 1 + its number among the build's own scenes; `OtherScene`

    static constexpr uint32_t OtherScene = ~0u;
};

// Each asset has three: its path, file name and bare name (see `NamesOf`). Ordered by hash, then asset.
struct NameEntry {
    uint32_t hash;
    uint32_t asset;
};

// An object outside of the record that refers to it.
struct Link {
    TextOffset bundle; // "" = this one, "builtin" = made by code
    TextOffset asset;  // path; "builtin/white" of what is made by code
    TextOffset name;
    TypeNumber type;
};

// The stored fields of an object, or all those of a struct, which has no type. Objects with the same stored fields share one shape.
struct Shape {
    static constexpr TypeNumber Struct = ~0u;
    TypeNumber type;
    uint32_t firstField, fieldCount;
    uint32_t hasData;
};

struct FieldEntry {
    TextOffset name;
    uint32_t form; // index in the array `forms`
};

// How a value is written:
//     numbers, bools, maths     as in memory, up to `LayerMask` in the list of kinds
//     Text                      size, bytes
//     Enumeration               the number as int32
//     Reference, WeakReference  size: 0 = none, 2k + 1 = object k of this record, 2k + 2 = link k of the record's object
//     Record, Curve, Gradient   the struct's fields, as `shapes[number]` tells
//     List                      size, elements; their form is the next one in `forms`
//     Array                     `number` elements; their form is the next one
//     Event                     size; each listener: target (a reference), method (a text), mode (a byte), index of the argument's type in
//                               `Argument` (a byte), the argument (like a field of that kind; nothing for none)
struct ValueForm {
    uint32_t kind : 8;
    uint32_t number : 24; // 0 where it has no meaning

    bool operator==(const ValueForm&) const = default;
};

// The numbers of `Kind` are part of the format: new kinds go to the end.
static_assert(static_cast<int>(Kind::LayerMask) == 24 && static_cast<int>(Kind::Array) == 33);

// Bytes of a value that is stored as in memory, else 0.
constexpr uint32_t PlainSize(Kind kind) {
    constexpr uint8_t sizes[] = {1, 1, 1, 2, 2, 4, 4, 8, 8, 4, 8, 0, 8, 12, 16, 16, 64, 16, 4, 16, 16, 24, 24, 16, 4};
    return static_cast<size_t>(kind) < std::size(sizes) ? sizes[static_cast<size_t>(kind)] : 0;
}

constexpr char ToLower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

// 32-bit FNV-1a of the name in lower case.
constexpr uint32_t HashOf(std::string_view name) {
    uint32_t hash = 2166136261u;
    for (char c : name) hash = (hash ^ static_cast<uint8_t>(ToLower(c))) * 16777619u;
    return hash;
}

// What an asset answers to: "assets/ui/icon.png", "icon.png", "icon".
constexpr std::array<std::string_view, 3> NamesOf(std::string_view path) {
    const std::string_view file = path.substr(path.rfind('/') + 1);
    return {path, file, file.substr(0, file.rfind('.'))};
}

} // namespace Engine::BundleFormat
