-- What buttons sound like. Each sound is fetched when it is heard first.

local bundles = require "game.bundles"

local sounds = {}
local source = Engine.SceneObject.Find("GameRoot/UILayer"):GetComponent(typeof(Engine.AudioSource))

function sounds.Play(bundle, clip)
    StartRoutine(function()
        source.clip = bundles.Load(bundle, clip)
        source:Play()
    end)
end

return sounds
