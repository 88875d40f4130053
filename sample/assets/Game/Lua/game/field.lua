-- Where the players walk.

local bundles = require "game.bundles"
local fight = require "game.fight"
local geese = require "game.geese"
local hero = require "game.hero"
local hud = require "game.hud"
local loading = require "game.loading"
local net = require "game.net"
local sky = require "game.sky"
local view = require "game.view"
local wish = require "game.wish"
local world = require "game.world"

local field = {}
local ground -- once it is there

-- The scene, and the camera without which nobody sees it.
local function HasAll() return bundles.Open "scenes/map/field_main" and bundles.Open "scenes_prefab" end

-- Whoever starts the game for the first time needs a line: until there is one, `isAway` is true.
local function Fetch()
    if HasAll() then return end
    print_warning "[field]there is no way there without a line"
    field.isAway = true
    repeat
        Wait(5)
        bundles.Refresh()
    until HasAll()
    field.isAway = false
end

function field.Enter()
    StartRoutine(function()
        Fetch()
        local scenes = Engine.SceneManagement.SceneManager
        Wait(scenes.LoadSceneAsync("Field_Main", Engine.SceneManagement.LoadSceneMode.Additive))
        scenes.SetActiveScene(scenes.GetSceneByName("Field_Main")) -- from now on its sky and its air count
        ground = Engine.SceneObject.Find "Main"
        for mover in Each(Engine.Object.FindObjectsOfType(typeof(MoveableObject))) do
            mover:SetPosition(mover.transform.position) -- who was there before the ground
        end
        view.Enter()
        geese.Gather()
        world.Enter()
        fight.Enter()
        wish.Enter()
        sky.Enter()
        loading.ShowWorld()
        print_log("[field]entered")
    end)
end

-- Developers may open another scene in its place: then nobody plays any more.
function field.Update()
    if not ground or not IsNil(ground) then return end
    ground = nil
    hero.Leave()
    view.Leave()
    net.Leave()
    hud.SetVisible(false)
end

return field
