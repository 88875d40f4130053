-- Where the game begins. The client runs this file once, and then calls the functions below by their names. Everything else is in modules.

-- Before all else, so that the newest version comes even if something below fails.
StartRoutine(require("game.version").Begin)

local bag = require "game.bag"
local chat = require "game.chat"
require "game.developers"
local effects = require "game.effects"
local field = require "game.field"
local files = require "game.files"
require "game.guide"
local hero = require "game.hero"
local hud = require "game.hud"
local levels = require "game.levels"
local layout = require "game.layout"
local loading = require "game.loading"
local login = require "game.login"
local mirror = require "game.mirror"
local names = require "game.names"
local net = require "game.net"
local notice = require "game.notice"
local pictures = require "game.pictures"
local quality = require "game.quality"
local settings = require "game.settings"
local sky = require "game.sky"
local sounds = require "game.sounds"
local view = require "game.view"
local wardrobe = require "game.wardrobe"
local world = require "game.world"

-- Calls one function after the other, each by its module and name. If one fails, the others go on all the same.
local function CallAll(steps)
    local errors
    for _, step in ipairs(steps) do
        local isDone, message = xpcall(step[1][step[2]], debug.traceback)
        if not isDone then errors = (errors and errors .. "\n" or "") .. tostring(message) end
    end
    if errors then error(errors, 0) end
end

-- Every frame; the second ones after animations and physics, when figures and cameras are in their places.
local updates = {
    {layout, "Update"}, {chat, "Update"}, {field, "Update"}, {net, "Update"}, {hero, "Update"}, {sky, "Update"}, {world, "Update"},
    {view, "Update"}, {names, "Update"}
}
function GameUpdate() CallAll(updates) end
function GameLateUpdate() view.LateUpdate() end

-- The player looks at another program, or the phone puts the game to sleep.
function GameFocus(hasFocus) end
function GamePause(isPaused) end

-- The client is about to start anew, with fresh scripts: the last chance to save something.
function GameStop()
    net.Leave()
    print_log("GameStop")
end

-- A button that makes a sound was pressed.
PlayAudio = sounds.Play

-- Images that need a picture; they go without a word.
EnableLoadRawImageEvent = pictures.Show
function DisableLoadRawImageEvent(images) end
function DestroyLoadRawImageEvent(ids) end

-- Effects that things need, that projectiles leave where they hit, and that follow fingers.
EnableSceneObjAttachEvent = effects.Attach
DisableSceneObjAttachEvent = effects.Detach
DestroySceneObjAttachEvent = effects.Forget
ProjectileSingleEffectEvent = effects.Hit
UIMouseClickEffectEvent = effects.Touch

-- The player has the game repaired: all that was downloaded comes again.
function GameClearCacheRestart()
    files.DeleteAll()
    GameRoot.Instance:Restart()
end

hud.AddPanel("bag", bag)
hud.AddPanel("settings", settings)
hud.AddPanel("clothes", wardrobe)
hud.AddButton("horse", hero.ToggleHorse)
hud.AddButton("dash", hero.Dash)
hud.nameTapped:Add(function() mirror.Toggle() end)
quality.Start()
levels.Start()
StartRoutine(function()
    Wait() -- for the client, which finds the functions above when this file ends
    CallAll {{loading, "AwaitVersion"}, {notice, "Show"}, {loading, "WarmUp"}, {field, "Enter"}, {login, "Start"}, {loading, "End"}}
end)
print_log("the scripts have started")
