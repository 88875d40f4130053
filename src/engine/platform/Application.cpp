/*
 * Prepares the running program and answers questions about it. `Start` raises the file limit,
 * watches signals, layers the settings, settles the folders, then loads preferences and sets the
 * screen size. It has to come first: the folder getters return what it stored, and version,
 * product and company are looked up in the settings it loaded. The end of the program is a single
 * flag, set by `Quit` or a signal and read through `IsQuitting`.
 */
#include "engine/platform/Application.h"

#include "engine/data/PackagedFiles.h"
#include "engine/object/text/Text.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"

#include <atomic>
#include <cctype>
#include <csignal>
#include <cstdlib>
#include <sys/resource.h>

namespace Engine {

namespace fs = std::filesystem;

namespace {

std::string dataPath, persistentDataPath;
// Atomic because the signal handler writes it, at any moment and on whichever thread the signal
// reaches.
std::atomic<bool> isQuitting = false;

// An unset or empty XDG_DATA_HOME falls back to `.local/share` below HOME, or below the working
// folder without HOME. With HOME=/h, no company and the default product the result is
// /h/.local/share/client. Reads settings, so those of the package must be in by then.
fs::path UserFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    const fs::path shared = data && *data ? fs::path(data) : fs::path(home ? home : ".") / ".local/share";
    return shared / Application::GetCompanyName() / Application::GetProductName();
}

// Each open bundle keeps a file open.
void AllowManyOpenFiles() {
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    // A process may raise its soft limit up to the hard one without privileges. If that fails, the
    // old limit simply stays.
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

// Asked to end, the program quits in order; asked again, it ends at once.
void QuitOnSignals() {
    struct sigaction action {};
    action.sa_handler = [](int) { isQuitting = true; };
    // Restores the default action once the handler is entered, which is why a second signal of the
    // same kind ends the process.
    action.sa_flags = static_cast<int>(SA_RESETHAND);
    for (int signal : {SIGTERM, SIGINT}) sigaction(signal, &action, nullptr);
}

} // namespace

void Application::Start(const StartOptions& options) {
    AllowManyOpenFiles();
    QuitOnSignals();
    // Lets a process that has quit once start again, as several tests in one program may do.
    isQuitting = false;

    Settings::Clear();
    for (const std::string& setting : options.settings) Settings::Override(setting);
    // Without the option the package lies beside the executable, wherever the program was called
    // from.
    PackagedFiles::folder =
        fs::absolute(options.package.empty() ? fs::read_symlink("/proc/self/exe").parent_path() / "package" : options.package);
    Settings::AddFile(PackagedFiles::folder / "settings.json");
    // The order matters: `UserFolder` needs company and product from the package's settings, and
    // the player's settings lie in the folder chosen here.
    persistentDataPath = fs::absolute(options.data.empty() ? UserFolder() : options.data);
    fs::create_directories(persistentDataPath);
    Settings::AddPlayersFile(fs::path(persistentDataPath) / "settings.json");
    // Read after both files were added, so either can supply it.
    dataPath = Settings::Get("dataPath", "");

    PlayerPrefs::Load();
    const auto size = Settings::Get("screen", std::array{Screen::GetWidth(), Screen::GetHeight()});
    Screen::SetResolution(size[0], size[1]);
}

const std::string& Application::GetDataPath() { return dataPath; }
// `native` refers to the path's own string; `string` would return a temporary, and the reference
// would dangle.
const std::string& Application::GetStreamingAssetsPath() { return PackagedFiles::folder.native(); }
const std::string& Application::GetPersistentDataPath() { return persistentDataPath; }

std::string Application::GetVersion() { return Settings::Get("version", ""); }
std::string Application::GetProductName() { return Settings::Get("product", "client"); }
std::string Application::GetCompanyName() { return Settings::Get("company", ""); }
std::string Application::GetInstallerName() { return Settings::Get("installer", ""); }
int Application::GetPlatform() { return Settings::Get("platform", 11); }

// The setting may hold a name of the enumeration, such as "German", or a locale, such as "de". If
// it is empty, the first variable that is set and not empty decides.
SystemLanguage Application::GetSystemLanguage() {
    std::string locale = Settings::Get("language", "");
    if (const auto* named = EnumerationOf(static_cast<SystemLanguage*>(nullptr)).Find(locale))
        return static_cast<SystemLanguage>(named->number);
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(variable); locale.empty() && value) locale = value;

    // The first entry that the locale begins with counts. Old devices say "iw" and "in".
    using enum SystemLanguage;
    // clang-format off
    static constexpr std::pair<std::string_view, SystemLanguage> locales[] = {
        {"zh_TW", ChineseTraditional}, {"zh_HK", ChineseTraditional}, {"zh_Hant", ChineseTraditional}, {"zh", ChineseSimplified},
        {"en", English}, {"ar", Arabic}, {"bn", Bengali}, {"bg", Bulgarian}, {"my", Burmese}, {"ca", Catalan}, {"hr", Croatian},
        {"cs", Czech}, {"da", Danish}, {"nl", Dutch}, {"et", Estonian}, {"fil", Filipino}, {"tl", Filipino}, {"fi", Finnish},
        {"fr", French}, {"de", German}, {"el", Greek}, {"he", Hebrew}, {"iw", Hebrew}, {"hi", Hindi}, {"hu", Hungarian},
        {"id", Indonesian}, {"in", Indonesian}, {"it", Italian}, {"ja", Japanese}, {"km", Khmer}, {"ko", Korean}, {"lo", Lao},
        {"lv", Latvian}, {"lt", Lithuanian}, {"ms", Malay}, {"mn", Mongolian}, {"no", Norwegian}, {"nb", Norwegian}, {"nn", Norwegian},
        {"fa", Persian}, {"pl", Polish}, {"pt", Portuguese}, {"ro", Romanian}, {"ru", Russian}, {"sr", Serbian}, {"sk", Slovak},
        {"sl", Slovenian}, {"es", Spanish}, {"sv", Swedish}, {"th", Thai}, {"tr", Turkish}, {"uk", Ukrainian}, {"ur", Urdu},
        {"vi", Vietnamese}
    };
    // clang-format on
    locale = Replace(locale, "-", "_");
    // "zh-TW" has become "zh_TW" and meets its own entry before the general "zh", so longer starts
    // must stay ahead. The character after the start must not be a letter: "de_DE.UTF-8" is
    // German, while a longer code that merely begins with "de" is not. For a bare "de" that
    // character is the terminating null of `c_str`.
    for (const auto& [start, language] : locales)
        if (locale.starts_with(start) && !std::isalpha(static_cast<unsigned char>(locale.c_str()[start.size()]))) return language;
    return SystemLanguage::Unknown;
}

void Application::Quit() { isQuitting = true; }
bool Application::IsQuitting() { return isQuitting; }

} // namespace Engine
