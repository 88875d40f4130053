-- What hour and weather do to the village: lanterns and windows shine in the dark, clouds and smoke take the light of the air, birds sing by day
-- and crickets at night.

local bundles = require "game.bundles"

local surroundings = {}
local clouds, smoke, glass, lamplight, panes, glow -- materials
local pond             -- has a material of its own, as it mirrors
local lanterns, lamps -- of the scene
local voices, bell     -- sounds by the names of their groups; the chapel's

function surroundings.Enter()
    local function Load(name) return bundles.Load("materials", name .. ".material") end
    clouds, glass, panes, lamplight = Load "cloud", Load "glass", Load "panes", Engine.Resources.Load "lamplight"
    smoke, glow = bundles.Load("effects", "smoke.material"), bundles.Load("effects", "lantern.material")
    local main = Engine.SceneObject.Find("Main").transform
    pond = main:Find("Waters/Pond"):GetComponent(typeof(Engine.Renderer))
    lanterns, lamps, voices = main:Find("Lanterns").sceneObject, {}, {}
    for lamp in Each(lanterns:GetComponentsInChildren(typeof(Engine.Light), true)) do table.insert(lamps, lamp) end
    for group in Each(main:Find "Sounds") do
        voices[group.name] = {}
        for source in Each(group:GetComponentsInChildren(typeof(Engine.AudioSource))) do table.insert(voices[group.name], source) end
    end
    bell = voices.Bell[1]
end

local function Light(share)
    lanterns:SetActive(share > 0)
    for _, lamp in ipairs(lamps) do lamp.intensity = 2 * share end
    for _, material in ipairs {panes, glow} do material:SetFloat("_AlphaMultiplier", share) end
    glass:SetColor("_MainColor", Color.Lerp(Color.white, Color.New(12, 6, 2), share)) -- seen from outside it is dark
    lamplight:SetColor("_MainColor", Color.Lerp(Color.white, Color.New(4, 3, 2), share))
end

local function SetVolume(group, volume)
    for _, source in ipairs(voices[group]) do source.volume = volume end
end

-- Both are shares: 0 by day and while it is dry.
function surroundings.Show(darkness, rain)
    local air = Color.Lerp(Color.Lerp(Color.white, Color.New(0.62, 0.65, 0.7), rain), Color.New(0.2, 0.25, 0.4), darkness ^ 2)
    smoke:SetColor("_MainColor", air)
    pond.sharedMaterial:SetColor("_Color", Color.Lerp(Color.New(0.11, 0.29, 0.31), Color.New(0.06, 0.13, 0.29), darkness))
    air.a = 1 - rain
    clouds:SetColor("_MainColor", air)
    Engine.Shader.SetGlobalVector("_SampleSH", Vector4.New(0, math.max(0.78 * darkness, 0.3 * rain), 0, 0)) -- less light from all sides
    Light(math.max(0, 2.5 * darkness - 1.5)) -- once the sun has gone
    SetVolume("Birds", 0.5 * (1 - darkness) * (1 - rain))
    SetVolume("Wind", 0.4 - 0.2 * darkness)
    SetVolume("Crickets", 0.5 * darkness)
end

function surroundings.RingBell() bell:Play() end

return surroundings
