-- Tables that the client's tools for developers ask for.

local tables = {
    -- Buttons: what they say, what they write into the command line, and whether that is sent at once.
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
