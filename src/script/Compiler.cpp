/*
 * Compiles Lua text to bytecode that is the same for equal texts. Compile loads the text in a Lua
 * state of its own, dumps it into a string and hands this to TableSorter, which changes it in
 * place. The sorter's constructor does the whole work: it moves one position, `at`, forward
 * through the bytes, so each part must be passed in the exact order of the format.
 */
#include "script/Compiler.h"

#include <lua.hpp>

#include <algorithm>
#include <memory>
#include <vector>

namespace Script {

namespace {

// Walks through compiled code and sorts its constant tables. They are written in the order of their hashes, whose seed differs in each run,
// so their pairs are sorted by their bytes.
class TableSorter {
public:
    explicit TableSorter(std::string& code) : code(code) {
        at = 4; // ESC L J and the version
        const uint32_t flags = Size();
        if (flags & Stripped) throw std::logic_error("line numbers are missing");
        Skip(Size()); // the chunk's name
        while (const uint32_t length = Size()) {
            // Numbers and line tables follow the constants; they are not parsed, and the jump to
            // end passes over them.
            const size_t end = at + length;
            SortIn();
            at = end;
        }
    }

private:
    enum { Stripped = 2 };
    enum Constant { Child = 0, Table = 1, Int64 = 2, UInt64 = 3, Complex = 4, Text = 5 };
    enum Value { Integer = 3, Number = 4 };

    std::string& code;
    size_t at;

    uint8_t Byte() { return static_cast<uint8_t>(code.at(at++)); }
    // Reads seven bits per byte, lowest first, until a byte below 128: the bytes 229, 1 give 101 +
    // (1 << 7) = 229.
    uint32_t Size() {
        uint32_t size = 0;
        for (int shift = 0;; shift += 7) {
            const uint8_t byte = Byte();
            size |= uint32_t{byte & 127u} << shift;
            if (byte < 128) return size;
        }
    }
    void Skip(size_t bytes) { at += bytes; }
    void SkipSizes(int count) {
        while (count-- > 0) Size();
    }

    // Sorts the tables of one function.
    void SortIn() {
        Skip(3); // flags, parameters, slots
        const size_t upvalues = Byte();
        const uint32_t constants = Size();
        Size(); // numbers, which stand behind the constants
        const size_t instructions = Size();
        if (Size()) SkipSizes(2); // lines
        Skip(4 * instructions + 2 * upvalues);
        for (uint32_t i = 0; i < constants; ++i) {
            const uint32_t kind = Size();
            if (kind == Table)
                SortTable();
            else if (kind == Int64 || kind == UInt64)
                SkipSizes(2);
            else if (kind == Complex)
                SkipSizes(4);
            else if (kind >= Text)
                Skip(kind - Text);
        }
    }

    void SortTable() {
        const uint32_t items = Size(), pairs = Size();
        for (uint32_t i = 0; i < items; ++i) SkipValue();
        const size_t start = at;
        std::vector<std::string> sorted;
        for (uint32_t i = 0; i < pairs; ++i) {
            const size_t pair = at;
            SkipValue(), SkipValue();
            sorted.push_back(code.substr(pair, at - pair));
        }
        std::sort(sorted.begin(), sorted.end());
        auto to = code.begin() + static_cast<std::ptrdiff_t>(start);
        // Sorting only reorders the pairs, so together they fill exactly the bytes from start to
        // at, and no length elsewhere has to change.
        for (const std::string& pair : sorted) to = std::copy(pair.begin(), pair.end(), to);
    }

    // A text's length is part of its kind: "print" has 5 + 5 = 10, so 10 - Text bytes follow.
    void SkipValue() {
        const uint32_t kind = Size();
        if (kind == Integer)
            Size();
        else if (kind == Number)
            SkipSizes(2);
        else if (kind >= Text)
            Skip(kind - Text);
    }
};

} // namespace

std::string Compile(const std::string& text, const std::string& name) {
    const std::unique_ptr<lua_State, decltype(&lua_close)> state(luaL_newstate(), lua_close);
    // The "@" makes Lua put the plain name before its messages, and "t" refuses bytecode as input.
    if (luaL_loadbufferx(state.get(), text.data(), text.size(), ("@" + name).c_str(), "t")) {
        const std::string message = lua_tostring(state.get(), -1); // "lib/startup.lua:3: unexpected symbol near '='"
        if (!message.starts_with(name + ":")) throw CompileError(message, 0);
        // In the example the name has 15 characters, so atoi reads 3 at place 16, the search from
        // place 15 finds ": " at 17, and the text starts at 19.
        throw CompileError(message.substr(message.find(": ", name.size()) + 2), std::atoi(message.c_str() + name.size() + 1));
    }
    std::string code;
    const auto append = [](lua_State*, const void* bytes, size_t size, void* to) {
        static_cast<std::string*>(to)->append(static_cast<const char*>(bytes), size);
        return 0;
    };
    lua_dump(state.get(), append, &code);
    TableSorter sorter(code);
    return code;
}

} // namespace Script
