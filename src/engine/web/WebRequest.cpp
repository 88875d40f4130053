#include "engine/web/WebRequest.h"

#include "engine/object/text/Text.h"

#include <algorithm>
#include <chrono>

namespace Engine::Networking {

ENGINE_DESCRIBE(WebRequest) {}
ENGINE_DESCRIBE(WebRequestAsyncOperation) {}

static std::vector<WebRequest*> underWay; // in the order of sending

Ref<WebRequest> WebRequest::Get(const std::string& url) {
    Ref<WebRequest> request = New<WebRequest>(url);
    request->downloadHandler = New<DownloadHandlerBuffer>();
    return request;
}

Ref<WebRequest> WebRequest::Put(const std::string& url, std::string bytes) {
    Ref<WebRequest> request = Get(url);
    request->method = "PUT";
    request->SetBody(std::move(bytes));
    return request;
}

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    constexpr std::string_view lineEnds = "\r\n";
    if (name.find_first_of(lineEnds) != name.npos || value.find_first_of(lineEnds) != value.npos)
        throw std::invalid_argument("a header cannot hold a line end");
    std::erase_if(headers, [&](const auto& header) { return ToLower(header.first) == ToLower(name); });
    headers.emplace_back(name, value);
}

void WebRequest::SetBody(std::string bytes, std::string_view type) {
    message.body = std::move(bytes);
    contentType = type;
}

void WebRequest::AddFile(std::string field, std::string fileName, std::string type, std::string bytes) {
    message.files.push_back({std::move(field), std::move(fileName), std::move(type), std::move(bytes)});
}

// For libcurl "Name:" removes a header that it would send, and "Name;" sends one without a value.
std::vector<std::string> WebRequest::HeaderLines() const {
    std::vector<std::string> lines;
    bool hasType = !message.files.empty();
    for (const auto& [name, value] : headers) {
        lines.push_back(value.empty() ? name + ";" : name + ": " + value);
        hasType |= ToLower(name) == "content-type";
    }
    const bool isUntypedPut = contentType.empty() && method == "PUT";
    if (!hasType) lines.push_back("Content-Type:" + (isUntypedPut ? "application/octet-stream" : contentType));
    return lines;
}

Ref<WebRequestAsyncOperation> WebRequest::SendWebRequest() {
    if (transfer || IsDone()) throw std::logic_error("a web request can be sent only once");
    Ref<WebRequestAsyncOperation> started = New<WebRequestAsyncOperation>();
    started->webRequest = this;
    operation = started;
    handler = downloadHandler;
    try {
        AskFrom(handler ? handler->Resume() : 0);
        underWay.push_back(this);
    } catch (const std::exception& raised) {
        End(Result::DataProcessingError, raised.what());
    }
    return started;
}

void WebRequest::AskFrom(int64_t start) {
    kept = arrived = start;
    hasBegun = isComplete = false;
    silence = 0;
    message.method = method;
    message.url = url;
    message.timeout = timeout;
    message.slowest = slowest;
    message.headers = HeaderLines();
    if (start > 0) message.headers.push_back("Range: bytes=" + std::to_string(start) + "-");
    transfer = std::make_unique<Transfer>(std::move(message));
}

void WebRequest::Abort() {
    if (transfer) End(Result::ConnectionError, "Request aborted");
}

void WebRequest::Dispose() {
    Abort();
    downloadHandler = nullptr;
}

bool WebRequest::Wait(float seconds) {
    using Clock = std::chrono::steady_clock;
    const Ref<WebRequest> self = this;
    const auto start = Clock::now();
    while (transfer) {
        Transfer::Proceed();
        Advance(true);
        const float left = seconds - std::chrono::duration<float>(Clock::now() - start).count();
        if (left <= 0) break;
        if (transfer) Transfer::WaitForData(left);
    }
    return IsDone();
}

float WebRequest::GetDownloadProgress() const {
    if (isComplete || result == Result::Success) return 1; // also if what came is of no use
    return length > 0 ? static_cast<float>(arrived) / static_cast<float>(length) : 0;
}

// Passes on what has come. Handlers may end this and any other request meanwhile.
void WebRequest::Advance(bool waits) {
    const Ref<DownloadHandler> receiver = handler;
    responseCode = transfer->GetStatus();
    const bool isWanted = receiver && (responseCode < 400 || receiver->WantsErrorPages());
    try {
        if (kept > 0 && !MayBeTheRest()) {
            receiver->BeginAnew();
            return AskFrom(0);
        }
        length = transfer->GetLength() < 0 ? -1 : kept + transfer->GetLength();
        HandOut(isWanted ? receiver.Get() : nullptr);
        if (transfer && transfer->GetEnd())
            Complete(receiver.Get(), waits);
        else if (transfer && IsTooSilent())
            End(Result::ConnectionError, "The server is silent");
        else if (transfer && responseCode >= 400 && !isWanted) // an error page may have no end
            End(Result::ProtocolError, transfer->GetStatusLine());
    } catch (const std::exception& raised) {
        if (transfer) End(Result::DataProcessingError, raised.what());
    }
    if (operation) operation->progress = GetDownloadProgress();
}

// Servers may also refuse, or send all of the body or another part of it.
bool WebRequest::MayBeTheRest() const {
    const bool hasBody = !transfer->received.empty() || (transfer->GetEnd() && transfer->error.empty());
    return responseCode < 400 && (!hasBody || transfer->GetStart() == kept);
}

// A frame may take long, and then all that came meanwhile is still to be read. So it counts for no more than a moment.
bool WebRequest::IsTooSilent() {
    constexpr double longest = 0.1;
    const auto now = std::chrono::steady_clock::now(), before = std::exchange(lastLook, now);
    silence += std::min(std::chrono::duration<double>(now - before).count(), longest);
    return patience > 0 && silence >= patience;
}

void WebRequest::HandOut(DownloadHandler* receiver) {
    std::string bytes = std::exchange(transfer->received, {});
    if (!bytes.empty()) silence = 0;
    const int64_t size = std::max(length, arrived + static_cast<int64_t>(bytes.size()));
    if (receiver && !bytes.empty() && size > receiver->longest) {
        downloadedBytes += bytes.size();
        receiver->Dispose();
        return End(Result::ConnectionError, "The answer is too long");
    }
    if (receiver && !hasBegun && (!bytes.empty() || transfer->GetEnd())) {
        hasBegun = true;
        receiver->contentType = transfer->GetContentType();
        if (length >= 0) receiver->ReceiveContentLength(length);
    }
    for (std::string_view rest = bytes; !rest.empty() && transfer;) {
        const std::string_view piece = rest.substr(0, receiver ? receiver->largestPiece : rest.npos);
        rest.remove_prefix(piece.size());
        downloadedBytes += piece.size();
        if (receiver && !receiver->ReceiveData(piece)) throw std::runtime_error("The download handler refused the data");
        arrived += static_cast<int64_t>(piece.size());
    }
    if (!transfer || !transfer->received.empty()) return;
    bytes.clear();
    transfer->received = std::move(bytes); // its memory serves again
}

void WebRequest::Complete(DownloadHandler* receiver, bool waits) {
    if (!transfer->error.empty()) return End(Result::ConnectionError, transfer->error);
    if (responseCode >= 400) return End(Result::ProtocolError, transfer->GetStatusLine());
    if (receiver) {
        if (!std::exchange(isComplete, true)) receiver->CompleteContent();
        if (!waits && !receiver->IsReady()) return;
        if (kept > 0 && !receiver->Fits()) return AskFrom(0);
        receiver->Finish();
    }
    if (transfer) End(Result::Success);
}

void WebRequest::End(Result outcome, std::string text) {
    result = outcome;
    error = std::move(text);
    transfer = nullptr;
    std::erase(underWay, this);
    if (const Ref<DownloadHandler> receiver = std::exchange(handler, nullptr)) {
        if (outcome != Result::Success) receiver->GiveUp();
        receiver->isDone = outcome != Result::ConnectionError;
        if (outcome == Result::DataProcessingError) receiver->error = error;
    }
    if (operation) operation->isDone = true;
}

} // namespace Engine::Networking

namespace Engine {

void Web::Step() {
    using Networking::underWay;
    using Networking::WebRequest;
    if (underWay.empty()) return;
    Networking::Transfer::Proceed();
    std::vector<WeakRef<WebRequest>> requests(underWay.begin(), underWay.end());
    std::ranges::stable_sort(requests, {}, [](const auto& request) { return request->transfer->GetEnd(); });
    for (const Ref<WebRequest> request : requests)
        if (request && request->transfer) request->Advance(false);
}

} // namespace Engine
