#include "core/host/scripts/FixQuery.h"

#include "core/host/GameRoot.h"
#include "core/host/HostHooks.h"
#include "core/host/scripts/ScriptManifest.h"
#include "core/host/services/ClientRequests.h"
#include "engine/data/Base64.h"
#include "engine/data/Json.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Settings.h"
#include "engine/web/Uri.h"
#include "script/State.h"

#include <random>

namespace Client {

namespace {

std::string PlatformName() {
    switch (Application::GetPlatform()) {
    case 11: return "android";
    case 8: return "ios";
    case 0: // this and the next one are the editors
    case 7:
    case 2: return "windows";
    default: return "unknown";
    }
}

// Returns the next server that scripts have stored, or "" if there are no more.
std::string TakeFallback() {
    static size_t next = 0;
    std::vector<std::string> addresses;
    for (const char* key : {"client_save_init_urls", "fallback_init_urls"})
        if (const std::string list = PlayerPrefs::GetString(key); !list.empty())
            for (const std::string_view address : Split(list, '|')) addresses.emplace_back(address);
    return next < addresses.size() ? addresses[next++] : "";
}

} // namespace

// The first line of a fix holds the signature of all that follows.
void FixQuery::OnFixCodeCallback(bool isGood, const std::string& code, const std::string& queryData) {
    const GameRoot* root = GameRoot::Instance();
    Script::State* state = root ? root->GetLuaState() : nullptr;
    if (!isGood || code.empty() || !state) return;
    const std::string_view text = code, signature = text.substr(0, text.find('\n'));
    try {
        const bool canBeSigned = signature.starts_with("--") && signature.size() < text.size() && !Settings::Get("fixKey", "").empty();
        if (!canBeSigned || !IsSigned(text.substr(signature.size() + 1), signature.substr(2), "fixKey"))
            return Debug::LogError("[FixQuery]the fix code is not signed and does not run");
        state->SetGlobal("QueryData", queryData);
        state->Run(code, "fixcode.lua");
    } catch (const std::exception& error) {
        Debug::LogError(Format("FixCode Error: {0}", error.what()));
    }
}

void FixQuery::OnFixRequestCallback(bool isGood, const std::string& text) {
    const Answer answer = isGood ? Answer::Decode(text) : Answer();
    if (answer.IsEmpty()) {
        const std::string other = TakeFallback();
        if (!other.empty()) ClientRequests::Get(GetInitUrl(other), &OnFixRequestCallback);
        return;
    }
    if (!answer.isOpen) return;
    const bool takesSecond = !answer.updateUrl2.empty() && std::random_device()() % 2 == 0; // half of all clients do
    ClientRequests::Get((takesSecond ? answer.updateUrl2 : answer.updateUrl) + "/fixcode.lua",
                        [text](bool isThere, const std::string& code) { OnFixCodeCallback(isThere, code, text); });
}

FixQuery::Answer FixQuery::Answer::Decode(std::string_view json) {
    const Json::Value none = Json::Value::object(), all = Json::Parse(json).value_or(none);
    if (!all.is_object()) return {};
    const Json::Value list = Json::Get(all, "param_list", none), switches = Json::Get(list, "switch_list", none);
    return {Json::Get(list, "update_url", ""), Json::Get(list, "update_url2", ""), Json::Get(switches, "open_fix", false)};
}

std::string FixQuery::GetInitUrl(const std::string& address) {
    const std::string values[] = {HostHooks::getChannelID(), Application::GetVersion(), HostHooks::getDeviceID(), PlatformName()};
    const std::string data = Debug::IsDebugBuild() ? "" : HostHooks::getInitData();
    const std::string encoded = Sys::Uri::Escape(Base64::Encode(data), "+/=");
    if (address.find('?') == address.npos) {
        const std::string full =
            Format("{0}?plat={1}&pkg={2}&device={3}&os={4}&speed=fast", address, values[0], values[1], values[2], values[3]);
        return data.empty() ? full : full + "&data=" + encoded;
    }
    const std::pair<const char*, std::string> marks[] = {{"{{plat}}", values[0]},   {"{{pkg}}", values[1]}, {"{{asset}}", ""},
                                                         {"{{device}}", values[2]}, {"{{os}}", values[3]},  {"{{speed}}", "fast"}};
    std::string full = address;
    for (const auto& [mark, value] : marks) full = Replace(full, mark, value);
    return data.empty() ? full : Replace(full, "{{data}}", encoded);
}

std::string FixQuery::GetFixQueryUrl() {
    const std::string known = Debug::IsDebugBuild() ? "" : HostHooks::getInitUrl();
    return GetInitUrl(known.empty() ? Settings::Get("fixQueryUrl", "") : std::string(Split(known, ',').back()));
}

void FixQuery::Send() {
    static bool isSent = false;
    if (std::exchange(isSent, true)) return;
    const std::string address = GetFixQueryUrl();
    if (address.find("http") != address.npos) ClientRequests::Get(address, &OnFixRequestCallback);
}

} // namespace Client
