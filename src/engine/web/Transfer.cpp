#include "engine/web/Transfer.h"

#include "engine/platform/Application.h"
#include "engine/web/Uri.h"

#include <cinttypes>
#include <cstdio>
#include <curl/curl.h>
#include <filesystem>

namespace Engine::Networking {

namespace {

struct AllTransfers {
    CURLM* curl;
    size_t arrived = 0; // bytes of all bodies
    int underWay = 0;
    uint64_t ended = 0;

    AllTransfers() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        curl = curl_multi_init();
    }
    ~AllTransfers() { curl_multi_cleanup(curl); }
};
AllTransfers& All() {
    static AllTransfers all;
    return all;
}

constexpr size_t enoughForAStep = 1024 * 1024;

constexpr std::pair<CURLoption, long> numbers[] = {
    {CURLOPT_NOSIGNAL, 1},        {CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1},
    {CURLOPT_FOLLOWLOCATION, 1},  {CURLOPT_MAXREDIRS, 10},
    {CURLOPT_CONNECTTIMEOUT, 30}, {CURLOPT_QUICK_EXIT, 1}, // else whoever aborts waits for the look-up of the name
};
constexpr std::pair<CURLoption, const char*> texts[] = {
    {CURLOPT_REDIR_PROTOCOLS_STR, "http,https"},
    {CURLOPT_NOPROXY, "localhost,127.0.0.1"},
    {CURLOPT_CAPATH, nullptr}, // with that folder every connection reads all certificates again: 22 ms instead of 2.5 ms
};

// Libcurl reads a file in one go. A device or a pipe, whose name may come from a server, would never end.
bool IsWithoutEnd(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), &curl_url_cleanup);
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0);
    const auto get = [&](CURLUPart part) {
        char* text = nullptr;
        curl_url_get(parts.get(), part, &text, CURLU_URLDECODE);
        const std::unique_ptr<char, decltype(&curl_free)> owner(text, &curl_free);
        return std::string(text ? text : "");
    };
    std::error_code ignored;
    const std::filesystem::path path = get(CURLUPART_PATH);
    return get(CURLUPART_SCHEME) == "file" && exists(path, ignored) && !is_regular_file(path, ignored);
}

} // namespace

struct Transfer::Handles {
    CURL* curl = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;
    char error[CURL_ERROR_SIZE] = "";

    ~Handles() {
        curl_multi_remove_handle(All().curl, curl);
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
        curl_mime_free(form);
    }
    template <class V> void Set(CURLoption option, V value) { curl_easy_setopt(curl, option, value); }
    template <class V> V Get(CURLINFO info) const {
        V value{};
        curl_easy_getinfo(curl, info, &value);
        return value;
    }
};

Transfer::Transfer(Message toSend) : message(std::move(toSend)), handles(std::make_unique<Handles>()) {
    SetOptions();
    SetBody();
    curl_multi_add_handle(All().curl, handles->curl);
    ++All().underWay;
}

Transfer::~Transfer() { --All().underWay; }

void Transfer::SetOptions() {
    for (const auto& [option, number] : numbers) handles->Set(option, number);
    for (const auto& [option, text] : texts) handles->Set(option, text);
    const std::string agent = Application::GetProductName() + "/" + Application::GetVersion();
    handles->Set(CURLOPT_USERAGENT, agent.c_str());
    const std::string url = Sys::Uri::Escape(message.url);
    handles->Set(CURLOPT_URL, url.c_str());
    handles->Set(CURLOPT_PROTOCOLS_STR, IsWithoutEnd(url) ? "http,https" : "http,https,file");
    handles->Set(CURLOPT_TIMEOUT, static_cast<long>(message.timeout));
    handles->Set(CURLOPT_LOW_SPEED_LIMIT, static_cast<long>(message.slowest));
    handles->Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(patience));
    handles->Set(CURLOPT_ERRORBUFFER, handles->error);
    handles->Set(CURLOPT_PRIVATE, this);
    handles->Set(CURLOPT_HEADERDATA, this);
    handles->Set(CURLOPT_HEADERFUNCTION, &Transfer::TakeHeader);
    handles->Set(CURLOPT_WRITEDATA, this);
    handles->Set(CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);

    for (const std::string& header : message.headers) handles->headers = curl_slist_append(handles->headers, header.c_str());
    handles->headers = curl_slist_append(handles->headers, "Expect:"); // else it asks before it sends large bodies
    handles->Set(CURLOPT_HTTPHEADER, handles->headers);
}

void Transfer::SetBody() {
    const std::string& method = message.method;
    std::string_view usual = "GET"; // what libcurl would choose for this body
    if (method == "HEAD") {
        usual = method;
        handles->Set(CURLOPT_NOBODY, 1L);
    } else if (!message.files.empty()) {
        usual = "POST";
        AddFiles();
    } else if (!message.body.empty() || method == "POST" || method == "PUT") {
        usual = "POST";
        handles->Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(message.body.size()));
        handles->Set(CURLOPT_POSTFIELDS, message.body.c_str());
    }
    // A method that is named here stays the same after every redirection, even where a POST must become a GET.
    if (method != usual) handles->Set(CURLOPT_CUSTOMREQUEST, method.c_str());
}

void Transfer::AddFiles() {
    handles->form = curl_mime_init(handles->curl);
    for (const Message::File& file : message.files) {
        curl_mimepart* part = curl_mime_addpart(handles->form);
        curl_mime_name(part, file.field.c_str());
        curl_mime_filename(part, file.name.c_str());
        curl_mime_type(part, file.contentType.empty() ? nullptr : file.contentType.c_str());
        curl_mime_data(part, file.bytes.data(), file.bytes.size());
    }
    handles->Set(CURLOPT_MIMEPOST, handles->form);
}

size_t Transfer::TakeHeader(const char* text, size_t, size_t size, Transfer* self) {
    const std::string_view line(text, size);
    if (line.starts_with("HTTP/")) self->statusLine = line.substr(0, line.find_last_not_of("\r\n ") + 1);
    return size;
}

size_t Transfer::TakeBody(const char* bytes, size_t, size_t size, Transfer* self) {
    self->received.append(bytes, size);
    All().arrived += size;
    return size;
}

void Transfer::Proceed() {
    AllTransfers& all = All();
    const size_t enough = all.arrived + enoughForAStep;
    size_t before;
    do {
        before = all.arrived;
        int running;
        curl_multi_perform(all.curl, &running);
    } while (all.arrived != before && all.arrived < enough);
    NoteEnds();
}

void Transfer::NoteEnds() {
    int left;
    while (const CURLMsg* message = curl_multi_info_read(All().curl, &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        Transfer* self;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &self);
        self->end = ++All().ended;
        if (const CURLcode code = message->data.result)
            self->error = *self->handles->error ? self->handles->error : curl_easy_strerror(code);
    }
}

void Transfer::WaitForData(float seconds) {
    if (All().underWay) curl_multi_poll(All().curl, nullptr, 0, static_cast<int>(seconds * 1000) + 1, nullptr);
}

int64_t Transfer::GetStatus() const { return handles->Get<long>(CURLINFO_RESPONSE_CODE); }

std::string Transfer::GetContentType() const {
    const char* type = handles->Get<const char*>(CURLINFO_CONTENT_TYPE);
    return type ? type : "";
}

int64_t Transfer::GetLength() const { return handles->Get<curl_off_t>(CURLINFO_CONTENT_LENGTH_DOWNLOAD_T); }

int64_t Transfer::GetStart() const {
    constexpr int64_t partialContent = 206;
    if (GetStatus() != partialContent) return 0;
    curl_header* range;
    int64_t start = -1;
    if (curl_easy_header(handles->curl, "Content-Range", 0, CURLH_HEADER, -1, &range) == CURLHE_OK)
        std::sscanf(range->value, "bytes %" SCNd64 "-", &start);
    return start;
}

} // namespace Engine::Networking
