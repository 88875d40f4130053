#include "binding/Table.h"
#include "engine/content/ContentLoader.h"
#include "engine/graphics/GraphicsInfo.h"
#include "engine/object/Actions.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Debug.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/SystemInfo.h"
#include "engine/web/Socket.h"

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
ENGINE_ENUM(RuntimePlatform, OSXEditor, WindowsPlayer, WindowsEditor, IPhonePlayer, Android, Switch)
EXPOSE_ENUM("Engine.RuntimePlatform", RuntimePlatform)

enum class ThreadPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 };
ENGINE_ENUM(ThreadPriority, Low, BelowNormal, Normal, High)
EXPOSE_ENUM("Engine.ThreadPriority", ThreadPriority)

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
        .Static(
            "backgroundLoadingPriority", [] { return static_cast<ThreadPriority>(ContentLoader::backgroundLoadingPriority); },
            [](ThreadPriority priority) { ContentLoader::backgroundLoadingPriority = static_cast<int>(priority); })
        .Static("platform", [] { return static_cast<RuntimePlatform>(Application::GetPlatform()); })
        .Static("internetReachability", &Sockets::Reachability);
}
EXPOSE(LibraryTable, Application, "Engine.Application")

EXPOSE_ENUM("Engine.NetworkReachability", Sockets::Network)

ENGINE_DELEGATE_FAMILY(LowMemoryCallback, void);
ENGINE_DELEGATE_FAMILY(LogCallback, void, std::string, std::string, LogType);
ENGINE_DELEGATE_FAMILY(AdvertisingIdentifierCallback, void, std::string, bool, std::string);
EXPOSE_DELEGATE("Engine.Application.LowMemoryCallback", LowMemoryCallback)
EXPOSE_DELEGATE("Engine.Application.LogCallback", LogCallback)
EXPOSE_DELEGATE("Engine.Application.AdvertisingIdentifierCallback", AdvertisingIdentifierCallback)

enum class GraphicsDeviceType { OpenGLES3 = 11 };
ENGINE_ENUM(GraphicsDeviceType, OpenGLES3)
EXPOSE_ENUM("Engine.Rendering.GraphicsDeviceType", GraphicsDeviceType)

static void Bind(ClassTable<SystemInfo>& type) {
    type.Constructor<>()
        .Static("batteryLevel", [] { return DeviceState::batteryLevel; })
        .Static("operatingSystem", &SystemInfo::GetOperatingSystem)
        .Static("processorType", &SystemInfo::GetProcessorType)
        .Static("processorFrequency", &SystemInfo::GetProcessorFrequency)
        .Static("processorCount", &SystemInfo::GetProcessorCount)
        .Static("systemMemorySize", &SystemInfo::GetSystemMemorySize)
        .Static("deviceUniqueIdentifier", &SystemInfo::GetDeviceUniqueIdentifier)
        .Static("deviceName", &SystemInfo::GetDeviceName)
        .Static("deviceModel", &SystemInfo::GetDeviceModel)
        .Static("graphicsMemorySize", &SystemInfo::GetSystemMemorySize) // phones share it with graphics
        .Static("graphicsDeviceName", &GraphicsInfo::GetDeviceName)
        .Static("graphicsDeviceVendor", &GraphicsInfo::GetDeviceVendor)
        .Static("graphicsDeviceID", [] { return 0; })
        .Static("graphicsDeviceVendorID", [] { return 0; })
        .Static("graphicsDeviceType", [] { return GraphicsDeviceType::OpenGLES3; })
        .Static("graphicsDeviceVersion", &GraphicsInfo::GetDeviceVersion)
        .Static("graphicsShaderLevel", [] { return 50; })
        .Static("graphicsMultiThreaded", [] { return false; })
        .Static("supportsShadows", [] { return GraphicsInfo::Supports(GraphicsInfo::Feature::Shadows); })
        .Static("supportedRenderTargetCount", &GraphicsInfo::GetSupportedRenderTargetCount)
        .Static("maxCubemapSize", &GraphicsInfo::GetMaxCubemapSize);
}
EXPOSE(ClassTable, SystemInfo, "Engine.SystemInfo")

struct GUIUtility {};
static void Bind(ClassTable<GUIUtility>& type) { type.Constructor<>().Static("systemCopyBuffer", &Clipboard::Get, &Clipboard::Set); }
EXPOSE(ClassTable, GUIUtility, "Engine.GUIUtility")

} // namespace Client
