-- What the client's tools for developers ask for and call.

local bundles = require "game.bundles"
local console = require "game.console"
local loaded = require "game.loaded"
local net = require "game.net"

-- Buttons: what they say, what they write into the command line, and whether that is sent at once.
local tables = {
    gm_command_list_auto = {
        gm_list = {
            {btn_name = "正午", gm = "/cmd sky noon"},
            {btn_name = "下雨", gm = "/cmd sky rain"},
            {btn_name = "夜晚", gm = "/cmd sky night"},
            {btn_name = "打招呼", gm = "/cmd say 大家好！"},
            {btn_name = "脚本内存", gm = "/cmd memory", auto_execute = "1"},
        },
    },
}
ConfigManager = {Instance = {}}
function ConfigManager.Instance:GetAutoConfig(name) return tables[name] end

-- What they type, and which scripts they have changed.
ExecuteGm = console.Execute
SendInfoToLuaConsole = console.Run
ExecuteHotUpdate = console.Reload
function ExecuteHotUpdateLua(modules) -- "game.hud|game.bag|"
    for module in modules:gmatch "[^|]+" do console.Reload(module) end
end
function ExecuteQuickRestart() GameRoot.Instance:Restart() end
ExecuteQuickReconnect = net.Reconnect

-- The scripts' memory, where they are just now, and what they have loaded.
Collectgarbage = collectgarbage
GetDebugTrackback = debug.traceback
GetAllResources = loaded.GetIDs
GetResLoaderTraceBack = loaded.GetPlace
GetAssetBundleLeak = bundles.GetLeaks
function GetMainRoleLevel() return 1 end -- nobody gets any better here
function GetAllSceneObject()
    local ids = {}
    for transform in Each(Engine.Object.FindObjectsOfType(typeof(Engine.Transform))) do ids[#ids + 1] = transform.sceneObject:GetInstanceID() end
    return ids
end
