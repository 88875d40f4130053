#include "WebTest.h"
#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"

#include <fstream>

namespace Engine::Networking {

using namespace std::string_literals;

namespace {

struct OutcomeTest : WebTest {
    TemporaryFolder folder;
    ContentServer content{folder.path};
    HeldAnswers slow;
    WebServer server{[this](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/slow") return slow.Give(response, "at last", "text/plain");
        if (request.path == "/moved") return response.set_redirect("/here?x=1");
        if (request.path == "/around") return response.set_redirect("/around");
        if (request.path == "/to-file") return response.set_redirect("file:///etc/passwd");
        WebServer::Echo(request, response);
    }};
    ~OutcomeTest() override { slow.LetGo(); }
};

TEST_F(OutcomeTest, EachEndHasItsResultStatusAndText) {
    const std::string body(300000, 'b');
    std::ofstream(folder / "bundle") << body;
    content.Cut("bundle", 100000);
    content.Hang("silence");
    const std::string file = "file://" + (folder / "bundle").string();
    const struct {
        std::string url;
        Result result;
        int status;
        std::string error, text;
    } cases[] = {
        {server.Url("/moved"), Result::Success, 200, "", "GET /here?x=1 body="},
        {server.Url("/a b/\xE5\x8F\xB7?q=%41"), Result::Success, 200, "", "GET /a%20b/%E5%8F%B7?q=%41 body="},
        {content.Url() + "/bundle", Result::ConnectionError, 200, "transfer closed", ""},
        {content.Url() + "/bundle", Result::Success, 200, "", body},
        {content.Url() + "/missing", Result::ProtocolError, 404, "HTTP/1.1 404 Not Found", ""},
        {content.Url() + "/silence", Result::ConnectionError, 0, "timed out", ""},
        {server.Url("/around"), Result::ConnectionError, 302, "redirects", ""},
        {server.Url("/to-file"), Result::ConnectionError, 302, "not supported", ""},
        {"http://127.0.0.1:1/", Result::ConnectionError, 0, "connect", ""},
        {"http://", Result::ConnectionError, 0, "URL", ""},
        {"ftp://127.0.0.1/x", Result::ConnectionError, 0, "not supported", ""},
        {"", Result::ConnectionError, 0, "URL", ""},
        {file, Result::Success, 0, "", body},
        {file + "2", Result::ConnectionError, 0, "Couldn't open file", ""},
        {"file:///dev/zero?", Result::ConnectionError, 0, "not supported", ""},
    };
    for (const auto& expected : cases) {
        const Ref<WebRequest> request = WebRequest::Get(expected.url);
        request->timeout = expected.error == "timed out";
        Fetch(request);
        EXPECT_EQ(request->GetResult(), expected.result) << expected.url << ": " << request->GetError();
        EXPECT_EQ(request->GetResponseCode(), expected.status) << expected.url;
        EXPECT_NE(request->GetError().find(expected.error), std::string::npos) << expected.url << ": " << request->GetError();
        EXPECT_EQ(request->GetError().empty(), expected.result == Result::Success);
        if (expected.result == Result::Success) {
            EXPECT_EQ(request->downloadHandler->GetText(), expected.text) << expected.url;
            EXPECT_EQ(request->GetDownloadProgress(), 1);
            EXPECT_EQ(request->GetDownloadedBytes(), expected.text.size());
        }
    }
}

TEST_F(OutcomeTest, ServersSeeMethodTypeAndBody) {
    const auto make = [&](const char* method, const std::string& body = "", const std::string& type = "") {
        Ref<WebRequest> request = WebRequest::Get(server.Url("/x"));
        request->method = method;
        request->SetBody(body, type);
        return request;
    };
    const Ref<WebRequest> json = make("POST", "{}", "text/plain");
    json->SetHeader("content-type", "text/css");
    json->SetHeader("Content-Type", "application/json");
    const std::pair<Ref<WebRequest>, std::string> cases[] = {
        {make("POST"), "POST /x length=0 body="},
        {make("POST", "a=1", "application/x-www-form-urlencoded"), "POST /x type=application/x-www-form-urlencoded length=3 body=a=1"},
        {json, "POST /x type=application/json length=2 body={}"},
        {WebRequest::Put(server.Url("/x"), "bytes"), "PUT /x type=application/octet-stream length=5 body=bytes"},
        {make("DELETE"), "DELETE /x body="},
        {make("GET", "q", "text/plain"), "GET /x type=text/plain length=1 body="}, // the server leaves it unread
    };
    for (const auto& [request, seen] : cases) EXPECT_EQ(Fetch(request)->downloadHandler->GetText(), seen);
    EXPECT_ANY_THROW(json->SetHeader("X", "1\r\nHost: other"));
    EXPECT_ANY_THROW(json->SendWebRequest()) << "a second time";

    const Ref<WebRequest> head = Fetch(WebRequest::Head(server.Url("/x")));
    EXPECT_EQ(head->GetResult(), Result::Success) << head->GetError();
    EXPECT_EQ(head->GetDownloadedBytes(), 0);
}

TEST_F(WebTest, FormsCarryFiles) {
    WebServer server([](const httplib::Request& request, httplib::Response& response) {
        std::string text = request.method;
        for (const auto& [field, file] : request.files)
            text += " " + field + ":" + file.filename + ":" + file.content_type + ":" + file.content;
        response.set_content(text, "text/plain");
    });
    const Ref<WebRequest> request = WebRequest::Get(server.Url());
    request->method = "POST";
    request->AddFile("photo", "a.jpg", "image/jpeg", "\0\1\2"s);
    request->AddFile("report", "r.txt", "text/plain", "all well");
    const std::string_view text = Fetch(request)->downloadHandler->GetData();
    EXPECT_EQ(text, "POST photo:a.jpg:image/jpeg:\0\1\2 report:r.txt:text/plain:all well"s);
}

TEST_F(WebTest, TextComesInTheCharsetOfTheServer) {
    const std::pair<const char*, std::string> cases[] = {
        {"text/plain", "\uFEFF\u53F7"},
        {"text/plain; charset=utf-8", "\u53F7"},
        {"text/html; charset=\"GB2312\"; x=1", "\xBA\xC5"},
        {"text/plain;charset=utf-16le", std::string("\xFF\xFE\xF7\x53", 4)},
        {"text/plain;charset=unheard-of", "\u53F7"},
    };
    size_t number = 0;
    WebServer server(
        [&](const httplib::Request&, httplib::Response& response) { response.set_content(cases[number].second, cases[number].first); });
    for (; number < std::size(cases); ++number)
        EXPECT_EQ(Fetch(WebRequest::Get(server.Url()))->downloadHandler->GetText(), "\u53F7") << cases[number].first;
}

// What a routine waits for and what a dropped request leaves.
TEST_F(OutcomeTest, ARequestLivesAsLongAsSomebodyWaits) {
    Ref<WebRequestAsyncOperation> operation = WebRequest::Get(server.Url())->SendWebRequest();
    const Ref<WebRequest> request = operation->webRequest;
    Finish({request});
    EXPECT_TRUE(operation->isDone);
    EXPECT_EQ(operation->progress, 1);

    const WeakRef<WebRequest> dropped = WebRequest::Get(server.Url("/slow"))->SendWebRequest()->webRequest;
    EXPECT_FALSE(dropped);

    const Ref<WebRequest> aborted = WebRequest::Get(server.Url("/slow"));
    operation = aborted->SendWebRequest();
    aborted->Dispose();
    EXPECT_TRUE(operation->isDone);
    EXPECT_TRUE(aborted->IsNetworkError());

    const Ref<WebRequest> late = WebRequest::Get(server.Url("/slow"));
    late->SendWebRequest();
    EXPECT_FALSE(late->Wait(0.05f));
    slow.LetGo();
    EXPECT_TRUE(late->Wait(180));
    EXPECT_EQ(late->GetResult(), Result::Success);
}

} // namespace

} // namespace Engine::Networking
