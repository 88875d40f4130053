#include "binding/Table.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/PlayerPrefs.h"

namespace Client {

static void Bind(ClassTable<PlayerPrefs>& type) {
    type.Function("SetInt", &PlayerPrefs::SetInt)
        .Function("GetInt", [](const std::string& key) { return PlayerPrefs::GetInt(key); })
        .Function("GetInt", &PlayerPrefs::GetInt)
        .Function("SetFloat", &PlayerPrefs::SetFloat)
        .Function("GetFloat", [](const std::string& key) { return PlayerPrefs::GetFloat(key); })
        .Function("GetFloat", &PlayerPrefs::GetFloat)
        .Function("SetString", &PlayerPrefs::SetString)
        .Function("GetString", [](const std::string& key) { return PlayerPrefs::GetString(key); })
        .Function("GetString", &PlayerPrefs::GetString)
        .Function("HasKey", &PlayerPrefs::HasKey)
        .Function("DeleteKey", &PlayerPrefs::DeleteKey)
        .Function("DeleteAll", &PlayerPrefs::DeleteAll)
        .Function("Save", &PlayerPrefs::Save)
        .Constructor<>();
}
EXPOSE(ClassTable, PlayerPrefs, "Engine.PlayerPrefs")

enum class RuntimePlatform { OSXEditor = 0, WindowsPlayer = 2, WindowsEditor = 7, IPhonePlayer = 8, Android = 11, Switch = 32 };
static void Bind(EnumTable<RuntimePlatform>& type) {
    type.Value("OSXEditor", RuntimePlatform::OSXEditor)
        .Value("WindowsPlayer", RuntimePlatform::WindowsPlayer)
        .Value("WindowsEditor", RuntimePlatform::WindowsEditor)
        .Value("IPhonePlayer", RuntimePlatform::IPhonePlayer)
        .Value("Android", RuntimePlatform::Android)
        .Value("Switch", RuntimePlatform::Switch);
}
EXPOSE(EnumTable, RuntimePlatform, "Engine.RuntimePlatform")

static void Bind(LibraryTable<Application>& type) {
    type.Function("Quit", &Application::Quit)
        .Function("Unload", [] {}) // the engine is the program here: there is nothing to leave it for
        .Function("IsPlaying", [](Object* object) { return object != nullptr; })
        .Static("isPlaying", [] { return true; })
        .Static("isEditor", [] { return false; })
        .Static(
            "isFocused", +[] { return Application::isFocused; })
        .Static("dataPath", &Application::GetDataPath)
        .Static("streamingAssetsPath", &Application::GetStreamingAssetsPath)
        .Static("persistentDataPath", &Application::GetPersistentDataPath)
        .Static("version", &Application::GetVersion)
        .Static("targetFrameRate", &Application::targetFrameRate)
        .Static("platform", [] { return static_cast<RuntimePlatform>(Application::GetPlatform()); });
}
EXPOSE(LibraryTable, Application, "Engine.Application")

struct GUIUtility {};
static void Bind(ClassTable<GUIUtility>& type) { type.Constructor<>().Static("systemCopyBuffer", &Clipboard::Get, &Clipboard::Set); }
EXPOSE(ClassTable, GUIUtility, "Engine.GUIUtility")

} // namespace Client
