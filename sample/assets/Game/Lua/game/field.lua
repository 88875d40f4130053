-- Where the players walk.

local bundles = require "game.bundles"
local fight = require "game.fight"
local geese = require "game.geese"
local sky = require "game.sky"
local view = require "game.view"
local wish = require "game.wish"
local world = require "game.world"

local field = {}

function field.Enter()
    StartRoutine(function()
        if not bundles.Open("scenes/map/field_main") then return print_warning("[field]there is no way there without a line") end
        local scenes = Engine.SceneManagement.SceneManager
        Wait(scenes.LoadSceneAsync("Field_Main", Engine.SceneManagement.LoadSceneMode.Additive))
        scenes.SetActiveScene(scenes.GetSceneByName("Field_Main")) -- from now on its sky and its air count
        view.Enter()
        geese.Gather()
        world.Enter()
        fight.Enter()
        wish.Enter()
        sky.Enter()
        print_log("[field]entered")
    end)
end

return field
