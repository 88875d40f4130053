#pragma once

namespace Engine {

// What the SDK layer's classes answer where there is no phone, in the form that `SdkLayer` describes.
inline constexpr const char* sdkAnswers = R"json({
    "com.kestrom.channel.ChannelAgent": {
        "getInstance": { "object": "com.kestrom.channel.ChannelAgent" },
        "setEventListener": null,
        "getChannelID": "dev",
        "getAgentID": "dev",
        "resEncryptKey": "",
        "getInitUrl": "",
        "getInitData": "",
        "initialize": { "calls": [["onInitialized", true]] },
        "login": { "calls": [["onLogin", "{\"userID\":\"1001\"}"]] },
        "logout": { "calls": [["onLogout"]] },
        "reserve": { "calls": [["onReserve", "{}"]] },
        "pay": { "calls": [["onPayCallback", true, "{\"orderID\":\"$2\"}"]] },
        "reportEnterZone": null,
        "reportCreateRole": null,
        "reportLoginRole": null,
        "reportLogoutRole": null,
        "reportLevelUp": null,
        "gameCommunity": null
    },
    "com.kestrom.android.AudioVoice": {
        "setListener": null,
        "initVoice": { "calls": [["onInitCallback", true, ""]] },
        "startRecorder": null,
        "startRecorder2": true,
        "stopRecorder": { "calls": [["onRecorderCallback", "voice1", ""]] },
        "startPlay": { "after": 1, "calls": [["onPlayerCallback"]] },
        "stopPlay": null
    },
    "com.kestrom.android.AudioPlayer": {
        "setListener": null,
        "play": { "after": 1, "calls": [["onComplete"]] },
        "stop": null
    },
    "com.kestrom.android.AudioRecorder": {
        "setListener": null,
        "start": true,
        "stop": "record.wav",
        "startRecorder": true,
        "stopRecorder": { "calls": [["onComplete", true, 0, "record.wav"]] }
    },
    "com.kestrom.android.DeviceTool": {
        "isEmulator": false,
        "isART64": true,
        "UpdateApk": false,
        "getNotchScreenInfo": "0_0_0_0"
    },
    "com.kestrom.android.DialogManager": {
        "showMessage": { "after": 0.5, "calls": [["onPick"]] }
    },
    "com.kestrom.android.ImagePicker": {
        "pickFromCamera": { "calls": [["onPick", "photo.jpg", "photo.jpg"]] },
        "pickFromPhoto": { "calls": [["onPick", "photo.jpg", "photo.jpg"]] }
    },
    "com.kestrom.android.ImageTool": {
        "isPhotoPurview": true,
        "requestPhotoPurview": { "calls": [["onCallback", true, "{}"]] },
        "addToPhoto": { "calls": [["onCallback", true, "{}"]] }
    },
    "com.kestrom.android.LocalNotification": {
        "SetNotification": null,
        "SetRepeatingNotification": null,
        "CancelAllNotifications": null
    },
    "android.os.Build$VERSION": { "SDK_INT": 33 },
    "android.os.Environment": { "getExternalStorageDirectory": { "object": "java.io.File" } },
    "android.app.Activity": {
        "checkSelfPermission": 0,
        "requestPermissions": null,
        "getWindow": { "object": "android.view.Window" }
    },
    "android.view.Window": { "getAttributes": { "object": "android.view.WindowManager$LayoutParams" } },
    "android.view.WindowManager$LayoutParams": { "screenBrightness": -1.0 }
})json";

} // namespace Engine
