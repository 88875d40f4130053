#pragma once

#include "engine/web/WebRequest.h"
#include "support/WebServer.h"

#include <gtest/gtest.h>

namespace Engine::Networking {

struct WebTest : testing::Test {
    using Result = WebRequest::Result;

    // Steps as the frame does, until all are done.
    static void Finish(std::vector<Ref<WebRequest>> requests) {
        const auto start = std::chrono::steady_clock::now();
        while (!std::ranges::all_of(requests, [](const auto& request) { return request->IsDone(); })) {
            ASSERT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
            Web::Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    static Ref<WebRequest> Fetch(const Ref<WebRequest>& request) {
        request->SendWebRequest();
        Finish({request});
        return request;
    }
};

} // namespace Engine::Networking
