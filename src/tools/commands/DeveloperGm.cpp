/*
 * Keeps a command history in memory, backed by the player preferences, and moves a cursor through
 * it when the arrow keys are released. Text passes through `GmContent`: browsing writes it,
 * sending reads it. The stored entries are loaded on first use, so callers need no set-up call.
 */
#include "tools/commands/DeveloperGm.h"

#include "core/host/GameRoot.h"
#include "engine/input/Input.h"
#include "engine/object/text/Text.h"

namespace Client {

static constexpr const char* countKey = "history_gm_count";
static constexpr size_t longest = 21;

static std::vector<std::string> history; // the newest last
static size_t position = 0;
static bool isLoaded = false;

static std::string EntryKey(size_t i) { return "history_gm_" + std::to_string(i); }

void DeveloperGm::ReloadHistory() {
    isLoaded = true;
    history.clear();
    // Empty entries are skipped, so the list can end up shorter than the stored count.
    for (int i = 0; i < PlayerPrefs::GetInt(countKey); ++i)
        if (std::string entry = PlayerPrefs::GetString(EntryKey(static_cast<size_t>(i))); !entry.empty())
            history.push_back(std::move(entry));
    position = history.empty() ? 0 : history.size() - 1;
}

bool DeveloperGm::OnKeyUp() {
    if (!isLoaded) ReloadHistory();
    if (Input::GetKeyUp(KeyCode::UpArrow)) {
        if (position > 0) GmContent = history[--position];
    } else if (Input::GetKeyUp(KeyCode::DownArrow)) {
        // Written as a sum because `size() - 1` would wrap round for an empty history.
        if (position + 1 < history.size()) GmContent = history[++position];
    } else if (Input::GetKeyUp(KeyCode::Return)) {
        ExecuteGm();
    } else {
        return false;
    }
    return true;
}

void DeveloperGm::ExecuteGm() {
    if (!isLoaded) ReloadHistory();
    if (history.empty() || history.back() != GmContent) {
        if (history.size() >= longest) history.erase(history.begin());
        history.push_back(GmContent);
    }
    // The cursor stands on the line just sent: with 3 entries it is 2, and the next Up shows entry
    // 1.
    position = history.size() - 1;
    const GameRoot* root = GameRoot::Instance();
    if (!root || GmContent.empty()) return;
    PlayerPrefs::SetInt(countKey, static_cast<int>(history.size()));
    // Dropping the oldest entry shifts all indices, so the whole list is written again.
    for (size_t i = 0; i < history.size(); ++i) PlayerPrefs::SetString(EntryKey(i), history[i]);
    const std::string sent = GmContent; // a copy, as the scripts may change it
    if (sent.find('\n') == sent.npos) return root->ExecuteGm(sent);
    // Blank pieces are dropped: "a\n\nb" sends "a", then "b".
    for (const std::string_view line : Split(sent, '\n'))
        if (const std::string command(Trim(line)); !command.empty()) root->ExecuteGm(command);
}

std::string DeveloperGm::GetLastGm() {
    if (!isLoaded) ReloadHistory();
    return history.empty() ? "" : history.back();
}

} // namespace Client
