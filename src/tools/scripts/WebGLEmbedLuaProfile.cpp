/*
 * Buffers script trace events in two lists and uploads each as one JSON document. Profile appends
 * a line, Concat joins and empties a list, and Report hands the result to the Upload routine,
 * which GameRoot runs. cacheSize covers both lists and is reset by Report, but not by Concat
 * alone. SaveFile stands apart and writes a given text to the data folder.
 */
#include "tools/scripts/WebGLEmbedLuaProfile.h"

#include "core/files/DataFolder.h"
#include "core/host/GameRoot.h"
#include "core/host/encryption/EncryptMgr.h"
#include "engine/data/FileWriter.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/web/WebRequest.h"

namespace Client {

using Networking::WebRequest;

ENGINE_DESCRIBE(WebGLEmbedLuaProfile) {}

// Indexed by isCpu: 0 holds memory events, 1 holds cpu events.
static std::vector<std::string> streams[2];

void WebGLEmbedLuaProfile::Profile(const std::string& content, bool isCpu) {
    if (content.empty()) return;
    streams[isCpu].push_back(content);
    cacheSize += 2 * Text16::Length(content);
}

std::string WebGLEmbedLuaProfile::Concat(bool isCpu) {
    const std::vector<std::string> lines = std::exchange(streams[isCpu], {});
    if (lines.empty()) return "";
    std::string document = "{\n\"traceEvents\": [\n";
    for (const std::string& line : lines) document += line + "\n";
    // Drops the last newline, then the comma behind the last event, which JSON does not allow: the
    // lines {A}, and {B}, end as {B}]}.
    document.pop_back();
    if (document.ends_with(',')) document.pop_back();
    return document + "]}";
}

// Takes its strings by value, since the coroutine still uses them after the wait, when what
// Report's references point to may be gone.
static Routine Upload(std::string url, std::string fileName, std::string document) {
    const Ref<WebRequest> request = New<WebRequest>(url, "POST");
    request->timeout = 120;
    request->AddFile("file", fileName, "application/json", std::move(document));
    co_await request->SendWebRequest();
    const WebRequest::Result result = request->GetResult();
    if (result != WebRequest::Result::Success) {
        Debug::LogError(Format("RequestPost失败! {0} result:{1} error:{2}", url, result, request->GetError()));
        co_return;
    }
    Debug::LogError(Format("RequestPost成功 {0}", url)); // which all builds show
    Debug::LogError(Format("[WebGLChannelAgent] UploadFile Succ {0}", fileName));
}

void WebGLEmbedLuaProfile::Report(const std::string& url, const std::string& fileName, bool isCpu) {
    // Concat has emptied the stream by now, so without a GameRoot the events are dropped.
    if (std::string document = Concat(isCpu); !document.empty() && GameRoot::Instance())
        GameRoot::Instance()->StartRoutine(Upload(url, fileName, std::move(document)));
    cacheSize = 0;
}

void WebGLEmbedLuaProfile::SaveFile(const std::string& fileName, const std::string& content) {
    // The folder name goes through GetEncryptPath together with the file name.
    const std::string path = Application::GetPersistentDataPath() + "/" + EncryptMgr::GetEncryptPath("BundleCache/" + fileName);
    FileWriter::Write(FilePlace(InDataFolder(path)), content);
    Debug::LogError(Format("[WebGLChannelAgent] 保存文件成功 {0}", path));
}

} // namespace Client
