/*
 * Turns each call into a routine on the client root that sends one request, waits for it and hands
 * the outcome to the caller's function. The public methods build the request with its handler or
 * body and pass it to `Start`, which throws if there is no client root; `Run` does the rest.
 * Download and Upload put a function of their own between, which changes what the caller hears.
 */
#include "core/host/services/ClientRequests.h"

#include "core/files/DownloadHandlerFile.h"
#include "core/host/GameRoot.h"
#include "engine/data/Files.h"
#include "engine/platform/Debug.h"
#include "engine/web/Uri.h"
#include "engine/web/WebRequest.h"

namespace Client {

using Networking::DownloadHandlerBuffer;
using Networking::WebRequest;

namespace {

using Answer = ClientRequests::Answer;

// Both parameters are values, so the routine owns them while it waits; references would dangle
// once `Start` has returned.
Routine Run(Ref<WebRequest> request, Answer answer) {
    co_await request->SendWebRequest();
    if (!answer) co_return;
    const bool isGood = request->GetResult() == WebRequest::Result::Success;
    answer(isGood, isGood ? request->downloadHandler->GetText() : request->GetError());
}

Ref<WebRequest> MakePost(const std::string& url) {
    const Ref<WebRequest> request = New<WebRequest>(url, "POST");
    request->downloadHandler = New<DownloadHandlerBuffer>();
    return request;
}

void Start(Ref<WebRequest> request, Answer answer) {
    GameRoot* root = GameRoot::Instance();
    if (!root) throw MissingObject("there is no client root for requests");
    request->slowest = WebRequest::slowestDownload;
    root->StartRoutine(Run(std::move(request), std::move(answer)));
}

} // namespace

void ClientRequests::Get(const std::string& url, Answer answer) { Start(WebRequest::Get(url), std::move(answer)); }

void ClientRequests::Post(const std::string& url, std::string_view text, Answer answer) {
    const Ref<WebRequest> request = MakePost(url);
    // The escaped characters include & and =, which separate the fields of a form, so the text
    // stays one value. An empty text sends no body.
    if (!text.empty()) request->SetBody(Sys::Uri::Escape(text, "@&;:<>=?\"'/\\!#%+$,{}|^[]`", false), "application/x-www-form-urlencoded");
    Start(request, std::move(answer));
}

void ClientRequests::PostJson(const std::string& url, std::string json, Answer answer) {
    const Ref<WebRequest> request = MakePost(url);
    request->SetHeader("Content-Type", "application/json");
    if (!json.empty()) request->SetBody(std::move(json));
    Start(request, std::move(answer));
}

Ref<WebRequest> ClientRequests::Download(const std::string& url, const std::string& path, Answer answer, int64_t mostBytes,
                                         std::string md5) {
    const Ref<WebRequest> request = New<WebRequest>(url);
    request->downloadHandler = New<DownloadHandlerFile>(path, std::move(md5), mostBytes);
    request->patience = 10;
    // The function holds the request because `isGood` and `text` don't tell which kind of failure
    // it was.
    Start(request, [request, answer = std::move(answer)](bool isGood, const std::string& text) {
        // For this failure the details go to the log, and the caller gets only the fixed text
        // "Exception".
        if (request->GetResult() != WebRequest::Result::DataProcessingError) return answer(isGood, text);
        Debug::LogError("DownloadHelper Exception:" + text);
        answer(false, "Exception");
    });
    return request;
}

bool ClientRequests::Upload(const std::string& url, const std::string& path, Answer answer) {
    std::string bytes;
    try {
        bytes = Files::Read(path);
    } catch (const std::exception& error) {
        Debug::LogError(std::string("Upload Exception:") + error.what());
        return false;
    }
    // This is outside of the `try`, so a missing client root still throws instead of returning
    // false. On success the caller gets an empty text, not what the server replied.
    Start(WebRequest::Put(url, std::move(bytes)), [answer = std::move(answer)](bool isGood, const std::string& text) { //
        answer(isGood, isGood ? "" : text);
    });
    return true;
}

} // namespace Client
