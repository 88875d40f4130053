#pragma once

#include "engine/web/WebRequest.h"
#include "support/StepUntil.h"
#include "support/WebServer.h"

#include <gtest/gtest.h>

namespace Engine::Networking {

struct WebTest : testing::Test {
    using Result = WebRequest::Result;

    // Steps as the frame does, until all are done.
    static void Finish(std::vector<Ref<WebRequest>> requests) {
        const auto areDone = [&] { return std::ranges::all_of(requests, [](const auto& request) { return request->IsDone(); }); };
        ASSERT_TRUE(StepUntil(areDone, &Web::Step));
    }
    static Ref<WebRequest> Fetch(const Ref<WebRequest>& request) {
        request->SendWebRequest();
        Finish({request});
        return request;
    }
};

} // namespace Engine::Networking
