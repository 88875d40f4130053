#include "binding/Table.h"
#include "device/AudioVoice.h"
#include "device/ChannelAgent.h"
#include "device/DeviceTool.h"
#include "device/ImageTools.h"
#include "device/LocalNotification.h"
#include "device/NativeAudio.h"
#include "device/NetWorkState.h"

namespace Client {

using namespace Kestrom;
using Text = const std::string&;

static void Bind(ClassTable<ChannelUserInfo>& type) {
    type.Constructor<>()
        .Variable("ZoneID", &ChannelUserInfo::ZoneID)
        .Variable("ZoneName", &ChannelUserInfo::ZoneName)
        .Variable("RoleID", &ChannelUserInfo::RoleID)
        .Variable("RoleName", &ChannelUserInfo::RoleName)
        .Variable("RoleLevel", &ChannelUserInfo::RoleLevel)
        .Variable("Currency", &ChannelUserInfo::Currency)
        .Variable("Diamond", &ChannelUserInfo::Diamond)
        .Variable("VIP", &ChannelUserInfo::VIP)
        .Variable("GuildName", &ChannelUserInfo::GuildName)
        .Variable("UserID", &ChannelUserInfo::UserID)
        .Variable("CreateTime", &ChannelUserInfo::CreateTime)
        .Variable("ProductName", &ChannelUserInfo::ProductName)
        .Variable("ProductDesc", &ChannelUserInfo::ProductDesc)
        .Variable("Ratio", &ChannelUserInfo::Ratio)
        .Variable("paramStr", &ChannelUserInfo::paramStr)
        .Variable("RoleCapability", &ChannelUserInfo::RoleCapability);
}
EXPOSE(ClassTable, ChannelUserInfo)

static void Bind(LibraryTable<ChannelAgent>& type) {
    type.Function("GetChannelID", &ChannelAgent::GetChannelID)
        .Function("GetAgentID", &ChannelAgent::GetAgentID)
        .Function("GetInitUrl", &ChannelAgent::GetInitUrl)
        .Function("GetInitData", &ChannelAgent::GetInitData)
        .Function("Initialize", &ChannelAgent::Initialize)
        .Function("Login", &ChannelAgent::Login)
        .Function("Reserve", &ChannelAgent::Reserve)
        .Function("Logout", &ChannelAgent::Logout)
        .Function("Pay", &ChannelAgent::Pay)
        .Function("ReportEnterZone", &ChannelAgent::ReportEnterZone)
        .Function("ReportCreateRole", &ChannelAgent::ReportCreateRole)
        .Function("ReportLoginRole", &ChannelAgent::ReportLoginRole)
        .Function("ReportLogoutRole", &ChannelAgent::ReportLogoutRole)
        .Function("ReportLevelUp", &ChannelAgent::ReportLevelUp)
        .Function("OpenGameCommunity", &ChannelAgent::OpenGameCommunity)
        .StaticEvent("InitializedEvent", &ChannelAgent::InitializedEvent)
        .StaticEvent("LoginEvent", &ChannelAgent::LoginEvent)
        .StaticEvent("ReserveEvent", &ChannelAgent::ReserveEvent)
        .StaticEvent("LogoutEvent", &ChannelAgent::LogoutEvent)
        .StaticEvent("ExitEvent", &ChannelAgent::ExitEvent)
        .StaticEvent("PayEvent", &ChannelAgent::PayEvent);
}
EXPOSE(LibraryTable, ChannelAgent, "Kestrom.ChannelAgent")

static void Bind(LibraryTable<DeviceTool>& type) {
    type.Function("GetDeviceID", &DeviceTool::GetDeviceID)
        .Function("Quit", &DeviceTool::Quit)
        .Function("SetScreenBrightness", &DeviceTool::SetScreenBrightness)
        .Function("GetScreenBrightness", &DeviceTool::GetScreenBrightness)
        .Function("GetScreenSafeArea2", &DeviceTool::GetScreenSafeArea2)
        .Function("IsEmulator", &DeviceTool::IsEmulator)
        .Function("IsAndroid64", &DeviceTool::IsAndroid64)
        .Function("UpdateApk", &DeviceTool::UpdateApk)
        .Function("OpenWebView", &DeviceTool::OpenWebView);
}
EXPOSE(LibraryTable, DeviceTool, "Kestrom.DeviceTool")

static void Bind(LibraryTable<ClipboardTool>& type) {
    type.Function("CopyTextToClipboard", &ClipboardTool::CopyTextToClipboard)
        .Function("GetTextClipboard", &ClipboardTool::GetTextClipboard);
}
EXPOSE(LibraryTable, ClipboardTool, "Kestrom.ClipboardTool")

static void Bind(LibraryTable<DialogManager>& type) { type.Function("ShowMessage", &DialogManager::ShowMessage); }
EXPOSE(LibraryTable, DialogManager, "Kestrom.DialogManager")

static void Bind(LibraryTable<WebView>& type) { type.Function("Open", &WebView::Open); }
EXPOSE(LibraryTable, WebView, "Kestrom.WebView")

static void Bind(LibraryTable<NetWorkState>& type) {
    type.Function("SetNetWorkStateListener", [] { NetWorkState::SetNetWorkStateListener(); })
        .Function("SetNetWorkStateListener", &NetWorkState::SetNetWorkStateListener);
}
EXPOSE(LibraryTable, NetWorkState, "Kestrom.NetWorkState")

static void Bind(LibraryTable<ApplicationBrightness>& type) {
    type.Function("SetApplicationBrightnessTo", &ApplicationBrightness::SetApplicationBrightnessTo);
}
EXPOSE(LibraryTable, ApplicationBrightness, "ApplicationBrightness")

static void Bind(LibraryTable<AudioVoice>& type) {
    type.Function("InitFeesVoice", [](Text appID, Text appKey, Text openID) { AudioVoice::InitFeesVoice(appID, appKey, openID); })
        .Function("InitFeesVoice", [](Text appID, Text appKey, Text openID,
                                      Text serverInfo) { AudioVoice::InitFeesVoice(appID, appKey, openID, serverInfo); })
        .Function("InitFeesVoice", [](Text appID, Text appKey, Text openID, Text serverInfo,
                                      int language) { AudioVoice::InitFeesVoice(appID, appKey, openID, serverInfo, language); })
        .Function("InitFeesVoice", &AudioVoice::InitFeesVoice)
        .Function("StartRecorder", &AudioVoice::StartRecorder)
        .Function("StartRecorder2", &AudioVoice::StartRecorder2)
        .Function("StopRecorder", [] { AudioVoice::StopRecorder(); })
        .Function("StopRecorder", &AudioVoice::StopRecorder)
        .Function("StartPlay", [](Text fileID) { AudioVoice::StartPlay(fileID); })
        .Function("StartPlay", &AudioVoice::StartPlay)
        .Function("StopPlay", &AudioVoice::StopPlay);
}
EXPOSE(LibraryTable, AudioVoice, "Kestrom.AudioVoice")

static void Bind(LibraryTable<AudioPlayer>& type) {
    type.Function("Play", [](Text uri) { AudioPlayer::Play(uri); })
        .Function("Play", &AudioPlayer::Play)
        .Function("Stop", &AudioPlayer::Stop);
}
EXPOSE(LibraryTable, AudioPlayer, "Kestrom.AudioPlayer")

static void Bind(LibraryTable<AudioRecorder>& type) {
    type.Function("Start", [] { return AudioRecorder::Start(); })
        .Function("Start", &AudioRecorder::Start)
        .Function("Stop", &AudioRecorder::Stop)
        .Function("StartRecorder", [] { return AudioRecorder::StartRecorder(); })
        .Function("StartRecorder", &AudioRecorder::StartRecorder)
        .Function("StopRecorder", &AudioRecorder::StopRecorder);
}
EXPOSE(LibraryTable, AudioRecorder, "Kestrom.AudioRecorder")

static void Bind(LibraryTable<ImagePicker>& type) {
    type.Function("PickFromCamera", &ImagePicker::PickFromCamera).Function("PickFromPhoto", &ImagePicker::PickFromPhoto);
}
EXPOSE(LibraryTable, ImagePicker, "Kestrom.ImagePicker")

static void Bind(LibraryTable<ImageTool>& type) {
    type.Function("IsPhotoPurview", &ImageTool::IsPhotoPurview)
        .Function("RequestPhotoPurview", &ImageTool::RequestPhotoPurview)
        .Function("AddToPhoto", &ImageTool::AddToPhoto);
}
EXPOSE(LibraryTable, ImageTool, "Kestrom.ImageTool")

using CalendarUnit = LocalNotification::CalendarUnit;
EXPOSE_ENUM("Kestrom.LocalNotification.CalendarUnit", CalendarUnit)

static void Bind(LibraryTable<LocalNotification>& type) {
    type.Function("SendNotification", &LocalNotification::SendNotification)
        .Function("SendRepeatingNotification", &LocalNotification::SendRepeatingNotification)
        .Function("CancelAllNotifications", [] { LocalNotification::CancelAllNotifications(); })
        .Function("CancelAllNotifications", &LocalNotification::CancelAllNotifications);
}
EXPOSE(LibraryTable, LocalNotification, "Kestrom.LocalNotification")

} // namespace Client
