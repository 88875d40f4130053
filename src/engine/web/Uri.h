#pragma once

#include "engine/object/Type.h"

namespace Sys {

// An address, taken apart.
class Uri : public Object {
    ENGINE_TYPE(Uri, Object)

public:
    explicit Uri(std::string text);

    const std::string& GetHost() const { return host; }
    const std::string& GetQuery() const { return query; }       // with its "?", else empty
    const std::string& GetFragment() const { return fragment; } // with its "#", else empty

    std::string ToString() const override { return text; }
    bool Equals(const Object& other) const override;
    int GetHashCode() const override;

    static int Compare(const Uri& a, const Uri& b) { return a.text.compare(b.text); } // by bytes
    // Escapes a whole address: all but letters, digits and the signs that have a meaning in addresses.
    static std::string EscapeUriString(std::string_view text) { return Escape(text, "\"%<>\\^`{|}"); }
    // Writes blanks, all outside of ASCII and the given signs as "%" and two digits.
    static std::string Escape(std::string_view text, std::string_view signs = "", bool capitals = true);

private:
    const std::string text;
    std::string host, query, fragment;
};

} // namespace Sys
