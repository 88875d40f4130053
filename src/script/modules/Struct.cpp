/*
 * Turns Lua values into a byte string and back, driven by a small format language. All three
 * script functions walk the format with the same cursor, which yields one item at a time and keeps
 * the byte order and alignment set so far, so packing, unpacking and measuring agree on sizes and
 * padding. Bad formats, missing values and short texts are reported by throwing, and the functions
 * are therefore registered through a guard.
 */
#include "script/Lua.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

// struct.pack, unpack and size: values as bytes, by a format.
//     < > =  byte order, native at first          !n  alignment, none at first       x  a zero byte       blanks are ignored
//     b h i l  signed integers of 1, 2, 4, 8 bytes; B H I L T unsigned; i3, I3: so many bytes             f d  floating point
//     s  text up to a zero byte                   c8  8 bytes                        c0  as many as the number before says

namespace Script {

namespace {

// A cursor that eats its text from the front. It holds only a view, so the text must outlive it.
// Byte order and alignment apply to the items after their mark: "<h>h" gives one little-endian and
// one big-endian short.
class Format {
public:
    struct Item {
        char kind;
        size_t size;
        // Ask only for a nonzero kind: strchr also finds the terminating zero. The loops below end
        // before that.
        bool IsInteger() const { return std::strchr("bBhHiIlLT", kind); }
        // Means something for integers only, as f, d, s, c and x are lower case too.
        bool IsSigned() const { return kind >= 'a'; }
    };
    bool isLittle = std::endian::native == std::endian::little;

    explicit Format(std::string_view text) : text(text) {}

    // The next item that stands for bytes; kind 0 at the end.
    Item Next() {
        while (!text.empty()) {
            const char kind = text.front();
            text.remove_prefix(1);
            switch (kind) {
            case '<': isLittle = true; break;
            case '>': isLittle = false; break;
            case '=': isLittle = std::endian::native == std::endian::little; break;
            // A bare "!" means 8; items smaller than the alignment still align to their own size.
            case '!': alignment = Number(8); break;
            case ' ':
            case '\t':
            case '\n': break;
            case 'x':
            case 'b':
            case 'B': return {kind, 1};
            case 'h':
            case 'H': return {kind, 2};
            case 'i':
            case 'I': return {kind, WholeNumberSize()};
            case 'l':
            case 'L':
            case 'T':
            case 'd': return {kind, 8};
            case 'f': return {kind, 4};
            case 's': return {kind, 0};
            case 'c': return {kind, Number(1)};
            // A zero byte inside the format lands here as well, so kind 0 from Next can only mean
            // the end.
            default: throw std::invalid_argument(std::string("invalid format option '") + kind + "'");
            }
        }
        return {0, 0};
    }
    // Fills up to the next multiple of the smaller of item size and alignment. With "!8", a 4-byte
    // integer at offset 5 gets (4 - 5 % 4) % 4 = 3 bytes; at offset 8 the outer remainder turns 4
    // into 0. Units of 0, after "!0", and 1 skip the division.
    size_t Padding(const Item& item, size_t at) const {
        const size_t unit = item.IsInteger() || item.kind == 'f' || item.kind == 'd' ? std::min(item.size, alignment) : 1;
        return unit > 1 ? (unit - at % unit) % unit : 0;
    }

private:
    std::string_view text;
    size_t alignment = 1;

    size_t Number(size_t otherwise) {
        if (text.empty() || text.front() < '0' || text.front() > '9') return otherwise;
        size_t number = 0;
        for (; !text.empty() && text.front() >= '0' && text.front() <= '9'; text.remove_prefix(1)) {
            number = number * 10 + (text.front() - '0');
            // Tested after each digit, so a long run of digits stops here before a 64-bit size_t
            // could wrap round.
            if (number > 0x7fffffff) throw std::invalid_argument("the number in the format is too large");
        }
        return number;
    }
    size_t WholeNumberSize() {
        const size_t size = Number(4);
        if (size < 1 || size > 8) throw std::invalid_argument("integers have 1 to 8 bytes, not " + std::to_string(size));
        return size;
    }
};

// Writes the lowest size bytes and drops the higher ones. 0x0102 in 2 bytes becomes 02 01 when
// little, 01 02 otherwise.
void Append(std::string& bytes, uint64_t value, size_t size, bool isLittle) {
    for (size_t i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * (isLittle ? i : size - 1 - i));
}

// Reads from the most significant byte down, which is the last one when little. The cast keeps
// bytes from 0x80 up from being sign-extended into the value.
uint64_t Take(std::string_view bytes, bool isLittle) {
    uint64_t value = 0;
    for (size_t i = 0; i < bytes.size(); ++i) value = value << 8 | static_cast<uint8_t>(bytes[isLittle ? bytes.size() - 1 - i : i]);
    return value;
}

// Moves the item's sign bit to the top, then shifts back arithmetically to spread it: for one byte
// 0xFF the shift is 56 and the result -1. A size of 0 would shift by 64, which is undefined; the
// format admits 1 to 8. Beyond 2^53 a double rounds.
double ToNumber(uint64_t value, const Format::Item& item) {
    if (!item.IsSigned()) return static_cast<double>(value);
    const int unused = 64 - 8 * static_cast<int>(item.size);
    return static_cast<double>(static_cast<int64_t>(value << unused) >> unused);
}

int Pack(lua_State* state) {
    Format format(ReadText(state, 1));
    std::string bytes;
    int at = 1;
    for (Format::Item item; (item = format.Next()).kind;) {
        bytes.append(format.Padding(item, bytes.size()), '\0');
        // Handled before the argument index moves on, because this item uses up no value.
        if (item.kind == 'x') {
            bytes += '\0';
            continue;
        }
        if (++at > lua_gettop(state)) throw std::invalid_argument("more in the format than values");
        if (item.IsInteger()) {
            Append(bytes, item.IsSigned() ? static_cast<uint64_t>(ReadInt64(state, at)) : ReadUInt64(state, at), item.size,
                   format.isLittle);
        } else if (item.kind == 'f') {
            Append(bytes, std::bit_cast<uint32_t>(static_cast<float>(ReadNumber(state, at))), 4, format.isLittle);
        } else if (item.kind == 'd') {
            Append(bytes, std::bit_cast<uint64_t>(ReadNumber(state, at)), 8, format.isLittle);
        } else {
            const std::string_view text = ReadText(state, at);
            if (text.size() < item.size) throw std::invalid_argument("the text is shorter than " + std::to_string(item.size) + " bytes");
            // Longer texts are cut to the item's size. c0 takes the whole text and writes no
            // length; the script has to pack that as the item before.
            bytes += item.size ? text.substr(0, item.size) : text;
            if (item.kind == 's') bytes += '\0';
        }
    }
    return PushText(state, bytes);
}

int Unpack(lua_State* state) {
    Format format(ReadText(state, 1));
    const std::string_view bytes = ReadText(state, 2);
    const double start = lua_gettop(state) > 2 ? ReadNumber(state, 3) : 1;
    // Written as a negation so that NaN fails too. One past the last byte is allowed and leaves
    // nothing to read.
    if (!(start >= 1 && start <= static_cast<double>(bytes.size()) + 1)) throw std::out_of_range("the position lies outside of the text");
    size_t at = static_cast<size_t>(start) - 1;
    // Drops the position argument, so results begin at index 3; c0 and the final count rely on
    // that. The two texts stay on the stack, which keeps them from being collected while they are
    // read.
    lua_settop(state, 2);
    const auto next = [&](size_t size) {
        // Compares with what is left instead of adding to the offset, so a huge size cannot wrap
        // round. The offset never passes the end, so the subtraction cannot either.
        if (size > bytes.size() - at) throw std::out_of_range("the text is too short");
        return bytes.substr(std::exchange(at, at + size), size);
    };
    for (Format::Item item; (item = format.Next()).kind;) {
        if (!lua_checkstack(state, 4)) throw std::length_error("too many values");
        // Counted from the start of the text, not from the start position, to match how pack
        // aligned it.
        next(format.Padding(item, at));
        if (item.IsInteger()) {
            PushNumber(state, ToNumber(Take(next(item.size), format.isLittle), item));
        } else if (item.kind == 'f') {
            PushNumber(state, std::bit_cast<float>(static_cast<uint32_t>(Take(next(4), format.isLittle))));
        } else if (item.kind == 'd') {
            PushNumber(state, std::bit_cast<double>(Take(next(8), format.isLittle)));
        } else if (item.kind == 's') {
            const size_t end = bytes.find('\0', at);
            if (end == std::string_view::npos) throw std::out_of_range("the text has no end");
            PushText(state, next(end - at));
            next(1);
        } else if (item.kind == 'c') {
            size_t size = item.size;
            if (!size) {
                // The length is the value just read, and it is popped so that it does not show up
                // among the results. "Bc0" on the bytes 3, a, b, c returns "abc" and 5.
                const double told = lua_gettop(state) > 2 ? lua_tonumber(state, -1) : -1;
                if (!(told >= 0 && told <= static_cast<double>(bytes.size()))) throw std::out_of_range("no length stands before c0");
                size = static_cast<size_t>(told);
                lua_pop(state, 1);
            }
            PushText(state, next(size));
        } else {
            next(1);
        }
    }
    // The position of the first unread byte, counted from 1, so a script can hand it to the next
    // call. It is included in the count returned.
    PushNumber(state, static_cast<double>(at) + 1);
    return lua_gettop(state) - 2;
}

int Size(lua_State* state) {
    Format format(ReadText(state, 1));
    size_t size = 0;
    for (Format::Item item; (item = format.Next()).kind;) {
        if (item.kind == 's' || (item.kind == 'c' && !item.size)) throw std::invalid_argument("the length of a text is not known before");
        // Padding depends on the sum so far: "!4bi" gives 1 + 3 + 4 = 8, "bi" gives 5.
        size += format.Padding(item, size) + item.size;
    }
    return PushNumber(state, static_cast<double>(size));
}

} // namespace

int OpenStruct(lua_State* state) {
    constexpr luaL_Reg functions[] = {{"pack", Guarded<Pack>}, {"unpack", Guarded<Unpack>}, {"size", Guarded<Size>}, {nullptr, nullptr}};
    luaL_register(state, "struct", functions);
    // luaL_register leaves the table on the stack; it is reached by its global name, so nothing is
    // returned.
    lua_pop(state, 1);
    return 0;
}

} // namespace Script
