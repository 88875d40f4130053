#pragma once

#include "engine/scene/Routine.h"
#include "engine/web/DownloadHandler.h"
#include "engine/web/Transfer.h"

#include <chrono>

namespace Engine {

// All web requests of the process.
struct Web {
    static void Step(); // once a frame: data, answers and ends, these in the order in which the transfers ended
};

} // namespace Engine

namespace Engine::Networking {

class WebRequestAsyncOperation;

// One request to a server, by http, https or file. Its results, `IsDone` too, change only in `Web::Step`, or at once when it is aborted. It
// ends with its last reference, which may be that of the operation.
//     Ref<WebRequest> request = WebRequest::Get(url);
//     co_await request->SendWebRequest();
//     if (request->GetResult() != WebRequest::Result::Success) Debug::LogError(request->GetError());
class WebRequest : public Sys::Object {
    ENGINE_TYPE(WebRequest, Sys::Object)

public:
    enum class Result {
        InProgress,
        Success,
        ConnectionError,     // not reached, cut off, timed out, too long, aborted
        ProtocolError,       // status 400 and above
        DataProcessingError, // the handler cannot use what came
    };

    std::string method, url;
    int timeout = 0;                      // seconds for the whole request; 0: no limit
    int slowest = 1;                      // bytes a second; the request fails after a minute with less
    int patience = 0;                     // seconds without any byte after which it fails; 0: no limit but that
    Ref<DownloadHandler> downloadHandler; // without one the body of the answer is dropped

    static constexpr int slowestDownload = 100; // for `slowest`, where a server that trickles must not hold up others

    explicit WebRequest(std::string url = "", std::string method = "GET") : method(std::move(method)), url(std::move(url)) {}
    ~WebRequest() override { Abort(); }
    static Ref<WebRequest> Get(const std::string& url); // this and `Put` keep the body of the answer
    static Ref<WebRequest> Put(const std::string& url, std::string bytes);
    static Ref<WebRequest> Head(const std::string& url) { return New<WebRequest>(url, "HEAD"); }
    static Ref<WebRequest> Delete(const std::string& url) { return New<WebRequest>(url, "DELETE"); }

    void SetHeader(std::string_view name, std::string_view value); // in place of an earlier one; raises if it holds a line end
    void SetBody(std::string bytes, std::string_view contentType = "");
    void AddFile(std::string field, std::string fileName, std::string contentType, std::string bytes); // makes the body a multipart form

    Ref<WebRequestAsyncOperation> SendWebRequest(); // once
    void Abort();
    void Dispose();           // aborts and lets go of the handler
    bool Wait(float seconds); // blocks, so for developer tools alone; false: not done in time

    bool IsDone() const { return result != Result::InProgress; }
    bool IsNetworkError() const { return result == Result::ConnectionError; }
    Result GetResult() const { return result; }
    const std::string& GetError() const { return error; }
    int64_t GetResponseCode() const { return responseCode; }        // 0 for files, and when there was no answer
    uint64_t GetDownloadedBytes() const { return downloadedBytes; } // by this request
    float GetDownloadProgress() const; // of the whole body, with what an earlier request has left; 0 while the length is unknown

private:
    friend struct Engine::Web;

    std::vector<std::pair<std::string, std::string>> headers;
    std::string contentType; // of the body
    Message message;

    std::unique_ptr<Transfer> transfer;        // while under way
    Ref<DownloadHandler> handler;              // the one with which it was sent
    bool hasBegun = false, isComplete = false; // what the handler knows of the body
    int64_t kept = 0, arrived = 0;             // bytes of the body that an earlier request has left, and that are here
    WeakRef<WebRequestAsyncOperation> operation;

    Result result = Result::InProgress;
    std::string error;
    int64_t responseCode = 0, length = -1;
    uint64_t downloadedBytes = 0;
    double silence = 0; // seconds in which nothing came
    std::chrono::steady_clock::time_point lastLook;

    std::vector<std::string> HeaderLines() const;
    void AskFrom(int64_t start);
    void Advance(bool waits);
    bool MayBeTheRest() const;
    bool IsTooSilent();
    void HandOut(DownloadHandler* receiver);
    void Complete(DownloadHandler* receiver, bool waits);
    void End(Result outcome, std::string text = "");
};

ENGINE_ENUM(WebRequest::Result, Success, ConnectionError, ProtocolError, DataProcessingError)

class WebRequestAsyncOperation : public AsyncOperation {
    ENGINE_TYPE(WebRequestAsyncOperation, AsyncOperation)

public:
    Ref<WebRequest> webRequest;
};

} // namespace Engine::Networking
