#include "engine/web/Uri.h"

#include "engine/object/text/Text.h"

namespace Sys {

ENGINE_DESCRIBE(Uri) {}

Uri::Uri(std::string whole) : text(std::move(whole)) {
    const size_t fragmentAt = std::min(text.find('#'), text.size());
    const size_t queryAt = std::min(text.find('?'), fragmentAt);
    fragment = text.substr(fragmentAt);
    query = text.substr(queryAt, fragmentAt - queryAt);

    const size_t scheme = text.find("://");
    if (scheme >= queryAt) return;
    const size_t start = scheme + 3;
    std::string_view server = std::string_view(text).substr(start, std::min(text.find('/', start), queryAt) - start);
    server.remove_prefix(server.rfind('@') + 1); // the user
    const size_t port = server.rfind(':');
    const bool hasPort = port != server.npos && server.find(']', port) == server.npos;
    host = server.substr(0, hasPort ? port : server.npos);
}

bool Uri::Equals(const Object& other) const {
    const Uri* uri = Engine::Cast<Uri>(const_cast<Object*>(&other));
    return uri && uri->text == text;
}

int Uri::GetHashCode() const { return static_cast<int>(std::hash<std::string>()(text)); }

std::string Uri::Escape(std::string_view text, std::string_view signs, bool capitals) {
    std::string escaped;
    for (const char& sign : text) {
        if (sign > ' ' && sign <= '~' && signs.find(sign) == signs.npos)
            escaped += sign;
        else
            escaped += "%" + Engine::Hex(std::as_bytes(std::span(&sign, 1)), capitals);
    }
    return escaped;
}

} // namespace Sys
