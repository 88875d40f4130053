#include "engine/data/MessageCatalog.h"

#include <bit>
#include <cstring>
#include <stdexcept>

namespace Engine {

namespace {

constexpr uint32_t magic = 0x950412de;
constexpr char contextEnd = '\4';

// The numbers and texts of a file of either byte order.
class Reader {
public:
    explicit Reader(std::string_view bytes) : bytes(bytes) {
        if (Number(0) == magic) return;
        isTurned = true;
        if (Number(0) != magic) Fail();
    }
    uint32_t Number(size_t at) const {
        uint32_t number;
        std::memcpy(&number, Slice(at, sizeof(number)).data(), sizeof(number));
        return isTurned ? __builtin_bswap32(number) : number;
    }
    std::string_view Text(size_t at) const { return Slice(Number(at + 4), Number(at)); }

private:
    std::string_view bytes;
    bool isTurned = std::endian::native == std::endian::big;

    [[noreturn]] static void Fail() { throw std::runtime_error("no message catalog, or a damaged one"); }
    std::string_view Slice(size_t at, size_t size) const {
        if (at > bytes.size() || size > bytes.size() - at) Fail();
        return bytes.substr(at, size);
    }
};

std::string_view FirstForm(std::string_view text) { return text.substr(0, text.find('\0')); }

// "Plural-Forms: nplurals=2; plural=n != 1;" in the translation of the empty message.
std::string_view PluralFormula(std::string_view header) {
    const size_t line = header.find("Plural-Forms:");
    const size_t formula = line == std::string_view::npos ? line : header.find("plural=", header.find(';', line));
    if (formula == std::string_view::npos) return "n != 1";
    header.remove_prefix(formula + std::strlen("plural="));
    return header.substr(0, header.find_first_of(";\n"));
}

} // namespace

MessageCatalog::MessageCatalog(std::string file) : bytes(std::move(file)) {
    const Reader reader(bytes);
    const uint32_t count = reader.Number(8), messages = reader.Number(12), translations = reader.Number(16);
    for (size_t i = 0; i < count; ++i) texts.emplace(FirstForm(reader.Text(messages + 8 * i)), reader.Text(translations + 8 * i));
    rule = PluralRule(PluralFormula(texts[""]));
}

std::string_view MessageCatalog::Find(std::string_view context, std::string_view message) const {
    if (message.empty()) return {}; // which would be the header
    const auto found = context.empty() ? texts.find(message) : texts.find(std::string(context) + contextEnd + std::string(message));
    return found == texts.end() ? std::string_view() : found->second;
}

std::string MessageCatalog::Text(std::string_view context, std::string_view message) const {
    const std::string_view text = FirstForm(Find(context, message));
    return std::string(text.empty() ? message : text);
}

std::string MessageCatalog::Plural(std::string_view context, std::string_view message, std::string_view plural, int64_t number) const {
    const std::string_view forms = Find(context, message);
    if (forms.empty()) return std::string(number == 1 ? message : plural);
    std::string_view form = forms;
    for (uint64_t left = rule.FormOf(number); left > 0; --left) {
        const size_t end = form.find('\0');
        if (end == std::string_view::npos) return std::string(FirstForm(forms)); // the rule asks for more forms than there are
        form.remove_prefix(end + 1);
    }
    return std::string(FirstForm(form));
}

} // namespace Engine
