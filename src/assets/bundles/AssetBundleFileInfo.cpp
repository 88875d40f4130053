/*
 * Fetches a text list of names and sizes over HTTP and answers size lookups from it. Load only
 * sends the request and hands out a wait object. Whoever polls KeepWaiting drives the rest: the
 * call that finds the request done reads the answer and gives it to Parse, which fills the map and
 * sets isLoaded.
 */
#include "assets/bundles/AssetBundleFileInfo.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <charconv>

namespace Kestrom {

ENGINE_DESCRIBE(AssetBundleFileInfo) {}
ENGINE_DESCRIBE(WaitLoadFileInfo) {}

Ref<WaitLoadFileInfo> AssetBundleFileInfo::Load(const std::string& url) {
    // Polling the shared wait here also takes in an answer that has just arrived, so isLoaded is
    // up to date two lines below.
    if (wait && wait->KeepWaiting()) return wait;
    Ref<WaitLoadFileInfo> made = New<WaitLoadFileInfo>(*this);
    // A wait without a request ends at its first poll and its error stays empty, which callers
    // read as success.
    if (isLoaded) return made;
    Debug::Log("Start Load File Info: " + url);
    made->request = Networking::WebRequest::Get(url);
    made->request->SendWebRequest();
    wait = made;
    return made;
}

static std::vector<std::string_view> Words(std::string_view text) {
    constexpr std::string_view separators = " \r\n";
    std::vector<std::string_view> words;
    for (size_t start = 0; (start = text.find_first_not_of(separators, start)) != text.npos;) {
        // The last word has no separator after it, so npos is cut down to the length of the text.
        const size_t end = std::min(text.find_first_of(separators, start), text.size());
        words.push_back(text.substr(start, end - start));
        start = end;
    }
    return words;
}

bool AssetBundleFileInfo::Parse(std::string_view text) {
    sizes.clear();
    const auto words = Words(text);
    if (words.size() % 2 != 0) {
        Debug::LogError(Format("[AssetBundleInfo] Parse Length Fail1: {0}", text));
        return false;
    }
    for (size_t i = 0; i < words.size(); i += 2) {
        const std::string_view number = words[i + 1];
        int size = 0;
        // from_chars doesn't accept a plus sign, so it is skipped by hand: "+12" gives 12. "12x"
        // stops before the end and is refused.
        const auto [end, error] = std::from_chars(number.data() + number.starts_with('+'), number.data() + number.size(), size);
        const bool isNumber = error == std::errc() && end == number.data() + number.size();
        // A name listed twice is an error too, as emplace then inserts nothing.
        if (!isNumber || !sizes.emplace(words[i], size).second) {
            Debug::LogError(Format("[AssetBundleInfo] Parse Token Fail: {0}", isNumber ? words[i] : number));
            return false;
        }
    }
    return isLoaded = true;
}

int AssetBundleFileInfo::GetSize(const std::string& name) const {
    const auto found = sizes.find(name);
    return found == sizes.end() ? 0 : found->second;
}

bool WaitLoadFileInfo::KeepWaiting() {
    if (!request) return false;
    if (!request->IsDone()) return true;
    // Taking the request out first means that its answer is read once; later polls return at the
    // first line.
    const Ref<Networking::WebRequest> ended = std::exchange(request, nullptr);
    if (ended->GetResponseCode() >= 400)
        error = Format("Http error code: {0}", ended->GetResponseCode());
    else if (ended->GetResult() != Networking::WebRequest::Result::Success)
        error = ended->GetError();
    else if (!fileInfo->Parse(ended->downloadHandler->GetText()))
        error = "Parse file info file failed.";
    return false;
}

} // namespace Kestrom
