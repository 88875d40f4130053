#pragma once

#include <string>

namespace Client {

// Once in a process the client asks whether there is a fix for its channel, version and device. The answer names a script, which only runs
// if it was signed for the key `fixKey`. If one server fails, the client tries those that scripts have stored in the preferences.
struct FixQuery {
    static void Send(); // does nothing from the second call on

    static std::string GetFixQueryUrl();
    // Adds what the server needs to know to the address: in place of "{{plat}}" and the like, or at the end if it has no "?".
    static std::string GetInitUrl(const std::string& address);

    // Handle the answers of the servers: to the query, then with the fix.
    static void OnFixRequestCallback(bool isGood, const std::string& text);
    static void OnFixCodeCallback(bool isGood, const std::string& code, const std::string& queryData);

    // The answer to a query.
    struct Answer {
        std::string updateUrl, updateUrl2;
        bool isOpen = false;

        static Answer Decode(std::string_view json); // empty if it isn't one
        bool IsEmpty() const { return updateUrl.empty(); }
    };
};

} // namespace Client
