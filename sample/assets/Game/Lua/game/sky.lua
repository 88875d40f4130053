-- Hour and weather of the village, which are the same for all who play: a day lasts eight minutes, and on the afternoon of every third one it
-- rains.

local net = require "game.net"
local surroundings = require "game.surroundings"

local sky = {}
local length = 480
local change = 8 -- seconds in which rain begins and ends
local weather, hours, rainyHours -- of the scene
local hour    -- moves the sun
local isGrey  -- it is one of a rainy afternoon
local quarter -- of the day
local ahead = 0 -- of the device's clock, the server's
local start = os.time() - Engine.Time.time -- when the game began; at 0 it was the noon of a rainy day
local isOwn = false -- somebody has set the time
local isRaining, changed = false, -change -- and since when
local shownDarkness, shownRain
local camera -- that shows them

local function GetTime(days) return (start + Engine.Time.time) % (days * length) end

-- 0 by day, 1 at night.
local function GetDarkness()
    local fromMidnight = math.abs(GetTime(1) / length - 0.5)
    return math.max(0, math.min(1, (0.32 - fromMidnight) / 0.1))
end
function sky.IsNight() return GetDarkness() > 0.9 end

-- The scene has an hour for every ten seconds of the day. Each goes on by itself, so a new one begins as a copy.
local function ShowHour()
    local fog = Engine.RenderSettings.fogColor
    if not IsNil(hour) then Engine.Object.DestroyNow(hour) end
    Engine.RenderSettings.fogColor = fog -- not that of noon until the new one has its own, a frame later
    isGrey = GetTime(3) < 80
    local list = isGrey and rainyHours or hours
    local nearest = list:GetChild(math.floor(GetTime(1) / 10 + 0.5) % list.childCount)
    hour = Engine.Object.Instantiate(nearest.sceneObject, list.parent)
    hour:SetActive(true)
end

-- While the game sleeps or is slow, its time falls behind that of the others.
local function CatchUp()
    local now = os.time() + ahead - Engine.Time.time
    if isOwn or math.abs(now - start) < 2 then return end
    start = now
    ShowHour()
end

-- How much it rains, from 0 to 1. Each change is a weather of its own, which goes on by itself.
local function GetRain()
    local time, now = GetTime(3), Engine.Time.time
    local rains = time > 10 and time < 67
    if rains ~= isRaining and now - changed >= change then
        isRaining, changed = rains, now
        weather:Find("Begins").sceneObject:SetActive(rains)
        weather:Find("Ends").sceneObject:SetActive(not rains)
    end
    local share = math.min(1, (now - changed) / change)
    return isRaining and share or 1 - share
end

local function ShowRain(rain)
    weather.sceneObject:SetActive(rain > 0 or isRaining)
    weather:GetComponent(typeof(Engine.AudioSource)).volume = 0.5 * rain
    PostEffectHelper.SetColorAdjustActive(camera.sceneObject, rain > 0)
    PostEffectHelper.OverrideColorAdjust(camera.sceneObject, rain > 0 and {"", "", "", tostring(-25 * rain), "0"} or {}) -- greyer
end

-- At noon and midnight, when the sun rises and when it sets.
local function RingBell()
    local now = math.floor(4 * GetTime(1) / length)
    if quarter and now ~= quarter then surroundings.RingBell() end
    quarter = now
end

function sky.Update()
    if IsNil(weather) or not Engine.Camera.main then return end
    CatchUp()
    if isGrey ~= (GetTime(3) < 80) then ShowHour() end
    RingBell()
    local darkness, rain = GetDarkness(), GetRain()
    local isOther = camera ~= Engine.Camera.main
    if darkness == shownDarkness and rain == shownRain and not isOther then return end
    camera = Engine.Camera.main
    if rain ~= shownRain or isOther then ShowRain(rain) end
    surroundings.Show(darkness, rain)
    shownDarkness, shownRain = darkness, rain
end

-- It is so many seconds after the noon of a rainy day, for this player alone. It stops raining at once; rain takes its time.
function sky.SetTime(seconds)
    start, isOwn = seconds - Engine.Time.time, true
    isRaining, changed, quarter = false, -change, nil
    if IsNil(weather) then return end
    weather.sceneObject:SetActive(false)
    ShowHour()
end

-- Once the field is there.
function sky.Enter()
    surroundings.Enter()
    local main = Engine.SceneObject.Find("Main").transform
    hours, rainyHours, weather = main:Find "Day", main:Find "Rainy day", main:Find "Weather"
    ShowHour()
end

net.on.login:Add(function(message)
    if message.time then ahead = message.time - os.time() end
end)

return sky
