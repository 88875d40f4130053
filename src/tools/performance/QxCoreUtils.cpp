/*
 * Provides layout, storage and text helpers for recording tools on Android. The panel functions
 * build on each other: the scale enters width and height, and these enter the rectangle and the
 * control options. On the storage side, `FinalDataPath` prepares a folder on the external storage
 * and remembers its path, and file names are built from it and `frameId`.
 */
#include "tools/performance/QxCoreUtils.h"

#include "engine/android/Java.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"

#include <filesystem>

namespace QxDax::OffLine {

using namespace Engine;
namespace fs = std::filesystem;

// The panel.

static constexpr float groupPart = 1 - 0.618f;

static int Part(float part, int size) { return static_cast<int>(part * static_cast<float>(size)); }

// Judged by the shorter side, so turning the device doesn't change the result.
float QxCoreUtils::ScreenSizeScale() { return std::min(Screen::GetWidth(), Screen::GetHeight()) < 750 ? 1.5f : 1; }

int QxCoreUtils::GroupWidth() {
    // At 1920x1080 this is 1920 * 0.382 = 733 pixels. At 1280x720 the factor of 1.5 leads to 733
    // as well, so the panel keeps its size in pixels.
    return static_cast<int>(ScreenSizeScale() * (static_cast<float>(std::max(Screen::GetWidth(), Screen::GetHeight())) * groupPart));
}

int QxCoreUtils::GroupHeight() {
    return static_cast<int>(ScreenSizeScale() * (static_cast<float>(std::min(Screen::GetWidth(), Screen::GetHeight())) * groupPart * 0.5f));
}

Rect QxCoreUtils::GroupRect() {
    const int width = GroupWidth();
    // Places the panel at the top right: with a width of 733 on a screen of 1920, it starts at
    // 1187.
    return {static_cast<float>(Screen::GetWidth() - width), 0, static_cast<float>(width), static_cast<float>(GroupHeight())};
}

std::vector<Gui::Option> QxCoreUtils::GetSuitableOption(float x, float y) {
    const Gui::Option width = Gui::Width(static_cast<float>(Part(x, GroupWidth()))),
                      height = Gui::Height(static_cast<float>(Part(y, GroupHeight())));
    // For x = 0.5 and y = -1 on a panel 733 wide, the control gets a width of 366 and no fixed
    // height.
    if (y < 0) return {width, Gui::ExpandWidth(true)};
    if (x < 0) return {height, Gui::ExpandHeight(true)};
    return {width, height, Gui::ExpandWidth(true), Gui::ExpandHeight(true)};
}

// Files.

static std::string StorageRoot() {
    const auto folder = Java::Class("android.os.Environment")->Call<std::shared_ptr<Java::Object>>("getExternalStorageDirectory");
    return folder->Call<std::string>("getCanonicalPath");
}

std::string QxCoreUtils::FinalDataPath() {
    static std::string path;
    try {
        // The path is set only once the parent folders exist, so after a failure there the next
        // call tries again. Later changes of `KEY` have no effect once it is set.
        if (path.empty()) {
            const std::string center = StorageRoot() + "/Qx-DataCenter", line(30, '-');
            for (const std::string& text : {line, "QxDataCenterPath is " + center, line}) Debug::Log(text);
            fs::create_directories(center + "/ConfigData");
            fs::create_directories(center + "/ProfileData");
            path = center + "/ProfileData/" + Replace(QxCoreConfig::KEY, " ", "");
        }
        // Runs in each call, so a folder deleted in the meantime is made again.
        fs::create_directories(path);
    } catch (const fs::filesystem_error& error) {
        Debug::Log(std::string("finalDataPath ") + error.what());
    }
    return path;
}

std::string QxCoreUtils::GetFrameIdWithExtFilePath(const std::string& extension) {
    // With a `frameId` of 12, ".csv" gives "12.csv" in that folder.
    return Format("{0}/{1}{2}", FinalDataPath(), frameId, extension);
}

bool QxCoreUtils::VerifyWritePermision() {
    const std::string read = "android.permission.READ_EXTERNAL_STORAGE", write = "android.permission.WRITE_EXTERNAL_STORAGE";
    const auto tell = [](const std::string& text) {
        if (ShowLog) Log(text);
    };
    try {
        const int version = Java::Class("android.os.Build$VERSION")->Get<int>("SDK_INT");
        // Before Android 6 (API level 23), permissions are granted at installation, and
        // `checkSelfPermission` doesn't exist yet.
        if (version < 23) return true;
        tell(Format("VerifyWritePermision SDK_INT : {0}", version));
        const auto activity = Java::Activity();
        const auto check = [&](const char* number, const char* label) {
            // Android reports a granted permission as 0 and a denied one as -1.
            const int result = activity->Call<int>("checkSelfPermission", write);
            tell(Format("check {0} is {1}", number, result));
            tell(Format("{0} : {1}", label, result == 0));
            return result == 0;
        };
        if (!check("11", "VerifyWritePermision")) {
            // The request only starts a dialog and returns at once. The check below can therefore
            // still say no; callers learn the player's answer by calling again later.
            activity->Call("requestPermissions", std::vector<std::string>{read, write}, 1);
            tell("VerifyWritePermision  request  11 : requestPermissions");
        }
        return check("22", "VerifyWritePermision ");
    } catch (const std::exception& error) {
        Log(std::string(" is  VerifyWritePermision is ") + error.what());
        return true;
    }
}

void QxCoreUtils::Log(const std::string& content) { Debug::Log(content); }

// Keeps a text within one field of a comma-separated file: "a,b" followed by a line feed becomes
// "a’b^".
std::string QxCoreUtils::StringReplace(const std::string& text) { return Replace(Replace(Replace(text, "\n", "^"), "\r", "^"), ",", "’"); }

std::vector<std::string> QxCoreUtils::ReadAllLinesFromFile(const std::string& path) {
    // The pair has to be replaced first. Otherwise each "\r\n" would become two line ends and add
    // an empty line.
    std::string text = Replace(Replace(Files::Read(path), "\r\n", "\n"), "\r", "\n");
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    std::vector<std::string> lines;
    // "a\n\nb\n" splits into "a", "", "b" and "". Only the last is removed below, so blank lines
    // within the file survive.
    for (const std::string_view line : Split(text, '\n')) lines.emplace_back(line);
    if (lines.back().empty()) lines.pop_back(); // behind the last line end
    return lines;
}

} // namespace QxDax::OffLine
