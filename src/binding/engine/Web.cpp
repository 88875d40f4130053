/*
 * Gives scripts the web classes: addresses, requests, their download handlers and the older WWW
 * request. A script creates a WebRequest, sends it, and then reads its result, error and data from
 * the request or its handler. WWW is different in that its constructor already puts the request
 * under way. Small helpers turn engine values into script values: OrNone turns an empty error text
 * into no value at all, so a script can simply test whether there is an error, and ToBytes turns
 * raw data into a byte array.
 */
#include "binding/Table.h"
#include "binding/UnderWay.h"
#include "engine/web/DownloadHandlerAssetBundle.h"
#include "engine/web/Uri.h"
#include "engine/web/WWW.h"

namespace Client {

using namespace Networking;
using Sys::Uri;

static void Bind(ClassTable<Uri>& type) {
    type.Function("GetHashCode", &Uri::GetHashCode)
        .Function("ToString", &Uri::ToString)
        .Function("Equals", &Uri::Equals)
        .Function("Compare", &Uri::Compare)
        .Function("EscapeUriString", &Uri::EscapeUriString)
        .Constructor<std::string>()
        .Equality()
        .ReadOnly("Host", &Uri::GetHost)
        .ReadOnly("Query", &Uri::GetQuery)
        .ReadOnly("Fragment", &Uri::GetFragment);
}
EXPOSE(ClassTable, Uri)

using Result = WebRequest::Result;
EXPOSE_ENUM("Engine.Networking.WebRequest.Result", Result)
static std::optional<std::string> OrNone(const std::string& error) { return error.empty() ? std::nullopt : std::optional(error); }

using Bytes = std::vector<uint8_t>;
// The length comes from the view and not from a terminator, so zero bytes inside binary data are
// kept. Each char is converted modulo 256, so one holding -1 becomes 255. The result is a new
// copy.
static Bytes ToBytes(std::string_view data) { return {data.begin(), data.end()}; }

static void Bind(ClassTable<WebRequest>& type) {
    // The request stores its address just as the url text. Reading uri builds a new Uri from that
    // text each time, and writing uri stores its ToString back into url, so the two properties
    // cannot drift apart. GetByteDownloads gives the count as a double, which is exact up to 2 to
    // the power of 53.
    type.Function("Dispose", &WebRequest::Dispose)
        .Function("SendWebRequest",
                  [](WebRequest& request) {
                      // The operation is kept in a local because KeepUnderWay has to run after
                      // sending but before the script gets its result.
                      const auto operation = request.SendWebRequest();
                      KeepUnderWay(request);
                      return operation;
                  })
        .Function("Abort", &WebRequest::Abort)
        .Function("Get", &WebRequest::Get)
        .Function("Delete", &WebRequest::Delete)
        .Function("Head", &WebRequest::Head)
        .Function("Put",
                  [](const std::string& url, const Bytes& body) {
                      // The script's byte array is copied element by element into the body type
                      // that Put takes, so an empty array gives an empty body.
                      return WebRequest::Put(url, {body.begin(), body.end()});
                  })
        .Function("GetByteDownloads", [](WebRequest& request) { return static_cast<double>(request.GetDownloadedBytes()); })
        .Constructor<>()
        .Constructor<std::string>()
        .Constructor<std::string, std::string>()
        .Constructor([](std::string url, std::string method, const Ref<DownloadHandler>& handler, const Sys::Object* /*for uploads*/) {
            // Both strings are moved into the request and must not be read after this line. The
            // handler is set separately, before the script receives the request.
            const Ref<WebRequest> request = New<WebRequest>(std::move(url), std::move(method));
            request->downloadHandler = handler;
            return request;
        })
        .Static("kHttpVerbGET", [] { return std::string("GET"); })
        .Variable("method", &WebRequest::method)
        .ReadOnly("error", [](WebRequest& request) { return OrNone(request.GetError()); })
        .Variable("url", &WebRequest::url)
        .Variable(
            "uri", [](WebRequest& request) { return New<Uri>(request.url); },
            [](WebRequest& request, const Uri& uri) { request.url = uri.ToString(); })
        .ReadOnly("responseCode", &WebRequest::GetResponseCode)
        .ReadOnly("isDone", &WebRequest::IsDone)
        .ReadOnly("result", &WebRequest::GetResult)
        .ReadOnly("downloadProgress", &WebRequest::GetDownloadProgress)
        .ReadOnly("downloadedBytes", &WebRequest::GetDownloadedBytes)
        .Variable("downloadHandler", &WebRequest::downloadHandler)
        .Variable("timeout", &WebRequest::timeout);
}
EXPOSE(ClassTable, WebRequest)

static void Bind(ClassTable<DownloadHandler>& type) {
    // Each read of data copies the whole content into a new array, so a script that needs it
    // several times should keep the first result.
    type.Function("Dispose", &DownloadHandler::Dispose)
        .ReadOnly("isDone", &DownloadHandler::isDone)
        .ReadOnly("error", [](DownloadHandler& handler) { return OrNone(handler.error); })
        .ReadOnly("data", [](DownloadHandler& handler) { return ToBytes(handler.GetData()); })
        .ReadOnly("text", &DownloadHandler::GetText);
}
EXPOSE(ClassTable, DownloadHandler)

static void Bind(ClassTable<DownloadHandlerAssetBundle>& type) {
    // The text and the number are accepted so that scripts can pass them, but neither has any
    // effect on the handler.
    type.Constructor([](const std::string&, uint32_t) { return New<DownloadHandlerAssetBundle>(); }) // bundles have their own checksums
        .ReadOnly("assetBundle", &DownloadHandlerAssetBundle::assetBundle);
}
EXPOSE(ClassTable, DownloadHandlerAssetBundle)

static void Bind(ClassTable<DownloadHandlerScript>& type) { type.Constructor<>().Constructor<int>(); }
EXPOSE(ClassTable, DownloadHandlerScript)

static void Bind(ClassTable<WebRequestAsyncOperation>& type) { type.Constructor<>(); }
EXPOSE(ClassTable, WebRequestAsyncOperation)

static void Bind(ClassTable<WWW>& type) {
    type.Function("Dispose", &WWW::Dispose)
        .Function("GetAudioClip", &WWW::GetAudioClip)
        .Constructor([](const std::string& url) {
            // The reference is held in a local first, since KeepUnderWay needs the object itself
            // and the script needs the reference.
            const Ref<WWW> request = New<WWW>(url);
            KeepUnderWay(*request);
            return request;
        })
        .ReadOnly("assetBundle", &WWW::GetAssetBundle)
        .ReadOnly("bytes", [](WWW& request) { return ToBytes(request.GetBytes()); })
        .ReadOnly("error", [](WWW& request) { return OrNone(request.GetError()); })
        .ReadOnly("isDone", &WWW::IsDone)
        .ReadOnly("progress", &WWW::GetProgress)
        .ReadOnly("text", &WWW::GetText)
        .ReadOnly("texture", &WWW::GetTexture)
        .ReadOnly("url", &WWW::GetUrl);
}
EXPOSE(ClassTable, WWW)

} // namespace Client
