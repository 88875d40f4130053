#pragma once

#include <functional>
#include <string>

namespace Client {

// Small exchanges with web servers, for scripts and for the client itself. They run on the client root: one that ends with it gives no
// answer. A failure answers with the error's text.
struct ClientRequests {
    using Answer = std::function<void(bool isGood, const std::string& text)>;

    static void Get(const std::string& url, Answer answer = {});
    static void Post(const std::string& url, std::string_view text, Answer answer = {}); // the whole text as one value of a form
    static void PostJson(const std::string& url, std::string json, Answer answer = {});
    // Into the data folder. Nobody sees the file before it is complete.
    static void Download(const std::string& url, const std::string& path, Answer answer);
    static bool Upload(const std::string& url, const std::string& path, Answer answer); // false, without an answer: no such file
};

} // namespace Client
