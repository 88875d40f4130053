-- Where the players walk.

local bundles = require "game.bundles"
local fight = require "game.fight"
local geese = require "game.geese"
local hero = require "game.hero"
local hud = require "game.hud"
local loading = require "game.loading"
local net = require "game.net"
local sky = require "game.sky"
local taps = require "game.taps"
local version = require "game.version"
local view = require "game.view"
local wish = require "game.wish"
local world = require "game.world"

local field = {inReach = Event.New "inReach"} -- again, after it was away
local scenes = Engine.SceneManagement.SceneManager
local first = scenes.GetActiveScene() -- to which the field is added

-- The scene, the camera without which nobody sees it, and the hero with all that he may meet: from then on nobody waits.
local needs = {"scenes/map/field_main", "scenes_prefab", "effects", "actors/role/1201001_prefab", "actors_clothes", "actors_mount"}
local function HasAll()
    if not version.Fetch(needs) then return false end
    for _, name in ipairs(needs) do
        if not bundles.Open(name) then return false end
    end
    return true
end

-- Whoever starts the game for the first time needs a line: until there is one, `isAway` is true.
local function Fetch()
    if HasAll() then return end
    print_warning "[field]there is no way there without a line"
    field.isAway = true
    while true do
        Wait(5)
        if HasAll() then break end
        version.TryAnother()
    end
    field.isAway = false
    field.inReach:Fire()
end

function field.Enter()
    StartRoutine(function()
        Fetch()
        if not first:IsValid() then return end
        Wait(scenes.LoadSceneAsync("Field_Main", Engine.SceneManagement.LoadSceneMode.Additive))
        if not first:IsValid() then return end
        scenes.SetActiveScene(scenes.GetSceneByName "Field_Main") -- from now on its sky and its air count
        view.Enter()
        geese.Gather()
        taps.Enter()
        world.Enter()
        fight.Enter()
        wish.Enter()
        sky.Enter()
        loading.ShowWorld()
        version.Prove()
        print_log("[field]entered")
    end)
end

-- Developers may open another scene in place of all, at any time: then nobody plays any more.
local isPlayed = true
function field.Update()
    if not isPlayed or first:IsValid() then return end
    isPlayed = false
    hero.Leave()
    view.Leave()
    net.Leave()
    hud.SetVisible(false)
    loading.ShowWorld()
end

return field
