/*
 * Parses JSON text into values that know their path, such as "components[0].Image.color", and
 * turns a path back into a line only when a message needs one. Parse fills a File that the values
 * share, and operator[] hands out further values that point into its content. Describe then reads
 * the kept text a second time with LineFinder. Both readings go through Cursor, so the parser's
 * place in the text can be seen from outside. operator[] and LineFinder must build paths alike,
 * with Member and Element, or the wanted value would not be recognised.
 */
#include "builder/textassets/Authored.h"

#include <algorithm>
#include <functional>
#include <set>

namespace Builder {

namespace {

int LineAt(std::string_view text, size_t position) {
    return 1 + static_cast<int>(std::count(text.begin(), text.begin() + std::min(position, text.size()), '\n'));
}

std::string Member(const std::string& path, const std::string& key) { return path.empty() ? key : path + "." + key; }
std::string Element(const std::string& path, size_t index) { return path + "[" + std::to_string(index) + "]"; }

// All copies move together, which shows how far the parser has come.
struct Cursor {
    using iterator_category = std::input_iterator_tag;
    using value_type = char;
    using difference_type = std::ptrdiff_t;
    using pointer = const char*;
    using reference = const char&;
    // Points to the owner's own pointer, so advancing a copy inside the parser also moves `at` in
    // ParseAll or LineFinder.
    const char** at;

    const char& operator*() const { return **at; }
    Cursor& operator++() {
        ++*at;
        return *this;
    }
    bool operator==(const Cursor& other) const { return *at == *other.at; }
    bool operator!=(const Cursor& other) const { return *at != *other.at; }
};

// Parses JSON with comments. `tell` gets the place behind each key that its object has already: the last one of them holds.
json ParseAll(std::string_view text, const std::function<void(size_t, const std::string&)>& tell) {
    const char *at = text.data(), *end = text.data() + text.size();
    std::vector<std::set<std::string>> open; // keys of the objects around
    const auto note = [&](int, json::parse_event_t event, json& value) {
        if (event == json::parse_event_t::object_start) open.emplace_back();
        if (event == json::parse_event_t::object_end) open.pop_back();
        // The set of the innermost object is on top, so the same key in a nested or neighbouring
        // object is no repetition.
        if (event == json::parse_event_t::key && !open.back().insert(value.get<std::string>()).second)
            tell(static_cast<size_t>(at - text.data()), value.get<std::string>());
        // False would drop the value from the result.
        return true;
    };
    // The first true makes syntax errors throw, which Parse relies on; the second skips comments.
    return json::parse(Cursor{&at}, Cursor{&end}, note, true, true);
}

// Reads a text again to find the line of a value, or of what lacks it. So lines cost nothing until there is a mistake.
class LineFinder : public nlohmann::json_sax<json> {
public:
    LineFinder(std::string_view text, const std::string& wanted)
        : text(text), wanted(wanted), at(text.data()), end(text.data() + text.size()) {}

    int Find() {
        json::sax_parse(Cursor{&at}, Cursor{&end}, this, json::input_format_t::json, true, true);
        return line;
    }

    bool null() override { return Enter(); }
    bool boolean(bool) override { return Enter(); }
    bool string(std::string&) override { return Enter(); }
    bool binary(json::binary_t&) override { return Enter(); }
    bool number_integer(int64_t) override { return Enter(1); } // a number ends only with the character behind it
    bool number_unsigned(uint64_t) override { return Enter(1); }
    bool number_float(double, const std::string&) override { return Enter(1); }
    bool start_object(size_t) override { return Enter() && Open(false); }
    bool start_array(size_t) override { return Enter() && Open(true); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(std::string& name) override {
        levels.back().key = name;
        return true;
    }
    // Ends the search at a syntax error; the line found up to there remains.
    bool parse_error(size_t, const std::string&, const json::exception&) override { return false; }

private:
    struct Level {
        std::string path;
        bool isList;
        // The key read last, which names the next value of an object; lists use `index` instead.
        std::string key;
        size_t index = 0;
    };

    std::string_view text;
    const std::string& wanted;
    const char *at, *end;
    std::vector<Level> levels;
    std::string path; // of the value that began last
    int line = 0;

    // Works out the path of the value that begins and notes its line if it is the wanted one or
    // holds it. Deeper holders come later and replace the line of outer ones.
    bool Enter(size_t readAhead = 0) {
        if (!levels.empty()) {
            Level& level = levels.back();
            path = level.isList ? Element(level.path, level.index++) : Member(level.path, level.key);
        }
        // The "." or "[" behind the path keeps "item" from passing as a holder of "items[0]". The
        // empty path is the root, which holds everything.
        const bool holdsIt = path.empty() || wanted.starts_with(path + ".") || wanted.starts_with(path + "[");
        // Without the step back, a number right before a line break would be placed one line too
        // low.
        if (holdsIt || path == wanted) line = LineAt(text, static_cast<size_t>(at - text.data()) - readAhead);
        return path != wanted; // false ends the search
    }
    bool Open(bool isList) {
        // Enter has just set `path` to this object or list, so its members build on it.
        levels.push_back({path, isList, {}});
        return true;
    }
    bool Close() {
        levels.pop_back();
        return true;
    }
};

} // namespace

Authored Authored::Parse(std::string path, std::string text, Mistakes& mistakes) {
    // The File is made before parsing, as the warnings need its path and text. Its content stays
    // null if parsing throws.
    auto file = std::make_shared<File>(std::move(path), std::move(text), json(), mistakes);
    try {
        file->content = ParseAll(file->text, [&](size_t position, const std::string& key) {
            mistakes.Warning({file->path, LineAt(file->text, position), "\"" + key + "\" stands there twice: only this one holds"});
        });
    } catch (const json::parse_error& error) {
        std::string_view what = error.what(); // "[json.exception.parse_error.101] parse error at line 2, column 5: syntax error ..."
        // Cuts everything up to the first ": ", as the message gets its own line number: "syntax
        // error ..." is left.
        what.remove_prefix(std::min(what.size(), what.find(": ") + 2));
        mistakes.Error(file->path, LineAt(file->text, error.byte), what);
    }
    return Authored(file, file->content, "");
}

Authored Authored::Make(std::string path, json value, Mistakes& mistakes) {
    auto file = std::make_shared<File>(std::move(path), "", std::move(value), mistakes);
    return Authored(file, file->content, "");
}

// find gives end() on anything but an object, so lookups can be chained through missing members.
// The result keeps the path of what is missing, which lets Describe point to the nearest value
// around it.
Authored Authored::operator[](const std::string& key) const {
    // Static because the returned value keeps a pointer to it.
    static const json none;
    const auto member = value->find(key);
    return Authored(file, member == value->end() ? none : *member, Member(path, key));
}

// Throws if the value is no list or the index is not below its size, so callers check first.
Authored Authored::operator[](size_t index) const { return Authored(file, value->at(index), Element(path, index)); }

Mistake Authored::Describe(std::string_view what) const {
    const int line = file->text.empty() ? 0 : LineFinder(file->text, path).Find();
    return {file->path, line, (path.empty() ? "" : path + ": ") + std::string(what)};
}
void Authored::Error(std::string_view what) const { file->mistakes.Error(Describe(what)); }
void Authored::Warning(std::string_view what) const { file->mistakes.Warning(Describe(what)); }

} // namespace Builder
