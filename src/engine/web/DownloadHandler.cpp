/*
 * Turns the kept body into UTF-8 text, by the charset that the content type names, and removes a
 * leading byte-order mark.
 */
#include "engine/web/DownloadHandler.h"

#include "engine/object/text/Text.h"

#include <cerrno>
#include <iconv.h>

namespace Engine::Networking {

ENGINE_DESCRIBE(DownloadHandler) {}
ENGINE_DESCRIBE(DownloadHandlerBuffer) {}
ENGINE_DESCRIBE(DownloadHandlerScript) {}

namespace {

// Finds the charset in "text/html; charset=gb2312"; empty if there is none.
std::string CharsetOf(std::string_view contentType) {
    constexpr std::string_view key = "charset=";
    const std::string lower = ToLower(contentType);
    const size_t found = lower.find(key);
    if (found == lower.npos) return {};
    std::string charset = lower.substr(found + key.size());
    // Without a semicolon find gives npos, and the minimum keeps the whole length.
    // "Charset="GB2312"; a=b" ends as gb2312.
    charset.resize(std::min(charset.find(';'), charset.size()));
    std::erase_if(charset, [](char sign) { return sign == '"' || sign == ' '; });
    return charset;
}

// What does not belong to the charset becomes a replacement character.
std::string Convert(std::string_view text, iconv_t converter) {
    std::string converted;
    char* from = const_cast<char*>(text.data());
    size_t left = text.size();
    while (left > 0) {
        char room[4096];
        char* to = room;
        size_t free = sizeof room;
        // iconv moves from and left past what it has converted, so each round goes on where the
        // last one stopped.
        const bool isDone = iconv(converter, &from, &left, &to, &free) != static_cast<size_t>(-1);
        converted.append(room, to);
        // E2BIG only means that room is full; what fits has been appended, and the next round has
        // an empty room.
        if (isDone || errno == E2BIG) continue;
        converted += "\uFFFD";
        // Skipping one byte guarantees progress, also for a character that is cut off at the end.
        ++from, --left;
    }
    return converted;
}

} // namespace

std::string DownloadHandler::GetText() const {
    std::string text(GetData());
    const std::string charset = CharsetOf(contentType);
    if (!charset.empty() && charset != "utf-8") {
        const iconv_t converter = iconv_open("UTF-8", charset.c_str());
        // A charset that iconv does not know leaves the bytes as they came.
        if (converter != reinterpret_cast<iconv_t>(-1)) {
            text = Convert(text, converter);
            iconv_close(converter);
        }
    }
    constexpr std::string_view byteOrderMark = "\uFEFF";
    if (text.starts_with(byteOrderMark)) text.erase(0, byteOrderMark.size());
    return text;
}

} // namespace Engine::Networking
