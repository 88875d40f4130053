#pragma once

#include "engine/web/WebRequest.h"

namespace Client {

// Short requests to web servers, for scripts and the client itself. They run on the client root; a request that ends with it gets no
// answer. After a failure the answer has the error's text.
struct ClientRequests {
    using Answer = std::function<void(bool isGood, const std::string& text)>;

    static void Get(const std::string& url, Answer answer = {});
    static void Post(const std::string& url, std::string_view text, Answer answer = {}); // the whole text as one value of a form
    static void PostJson(const std::string& url, std::string json, Answer answer = {});
    // Downloads a file into the data folder. It only appears there when it is complete. One with more bytes fails, and one whose MD5 isn't
    // the given one. With an MD5, what has come of a broken download stays, and the next one asks only for the rest. Who finds the request
    // too slow may abort it.
    static Ref<Networking::WebRequest> Download(const std::string& url, const std::string& path, Answer answer,
                                                int64_t mostBytes = INT64_MAX, std::string md5 = "");
    static bool Upload(const std::string& url, const std::string& path, Answer answer); // false, without an answer: no such file
};

} // namespace Client
