#include "core/host/services/ClientRequests.h"

#include "core/files/DataFolder.h"
#include "core/host/GameRoot.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/web/Uri.h"
#include "engine/web/WebRequest.h"

namespace Client {

using Networking::DownloadHandlerBuffer;
using Networking::WebRequest;

namespace {

using Answer = ClientRequests::Answer;

// Writes the body into a file of the data folder as it arrives.
class FileHandler : public Networking::DownloadHandlerScript {
    ENGINE_TYPE(FileHandler, DownloadHandlerScript)

public:
    FileHandler(std::string path, int64_t mostBytes, std::string md5) : path(std::move(path)), md5(std::move(md5)) { longest = mostBytes; }

private:
    const std::string path, md5;
    std::optional<FileWriter> writer;
    Md5Stream digest;

    FileWriter& Writer() { return writer ? *writer : writer.emplace(FilePlace(InDataFolder(path))); }
    bool ReceiveData(std::string_view bytes) override {
        Writer().Write(bytes);
        if (!md5.empty()) digest.Add(bytes); // now, as all of a large file would stop the game
        return true;
    }
    void Finish() override {
        if (!md5.empty() && Hex(digest.Finish()) != md5) throw std::runtime_error("what came for " + path + " is another file");
        Writer().Finish();
    }
};
ENGINE_DESCRIBE(FileHandler) {}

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
    request->downloadHandler = New<FileHandler>(path, mostBytes, std::move(md5));
    request->patience = 10;
    Start(request, [request, answer = std::move(answer)](bool isGood, const std::string& text) {
        request->Dispose(); // nothing of a failed file remains when the answer comes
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
    Start(WebRequest::Put(url, std::move(bytes)), [answer = std::move(answer)](bool isGood, const std::string& text) { //
        answer(isGood, isGood ? "" : text);
    });
    return true;
}

} // namespace Client
