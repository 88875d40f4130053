#pragma once

#include <string>

namespace Client {

// Once in a process the client asks whether there is a fix for its channel, version and device. The answer leads to a script, which runs if
// it is signed by the holder of the key `fixKey`. Where one server fails, those are asked that scripts have left in the preferences.
struct FixQuery {
    static void Send(); // does nothing from the second call on

    static std::string GetFixQueryUrl();
    // The address with what the server wants to know: in place of "{{plat}}" and its like, or behind it if it has no "?".
    static std::string GetInitUrl(const std::string& address);

    // What the servers answer: to the query, then with the fix.
    static void OnFixRequestCallback(bool isGood, const std::string& text);
    static void OnFixCodeCallback(bool isGood, const std::string& code, const std::string& queryData);

    // The answer to a query.
    struct Answer {
        std::string updateUrl, updateUrl2;
        bool isOpen = false;

        static Answer Decode(std::string_view json); // empty if it is none
        bool IsEmpty() const { return updateUrl.empty(); }
    };
};

} // namespace Client
