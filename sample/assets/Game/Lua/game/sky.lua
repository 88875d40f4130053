-- Hour and weather of the village, which are the same for all who play: a day lasts eight minutes, and on the afternoon of every third one it
-- rains. At dusk the lanterns are lit.

local sky = {}
local length = 480
local lanterns, hours, clouds, cloudMaterial, weather -- of the scene
local shown -- how dark it is
local hour  -- moves the sun
local start = os.time() - Engine.Time.time -- when the game began; at 0 it was the noon of a rainy day
local isOwn = false -- somebody has set the time

local function GetTime() return (start + Engine.Time.time) % length end
local function Rains()
    local time = (start + Engine.Time.time) % (3 * length)
    return time > 10 and time < 75
end

-- 0 by day, 1 at night.
local function GetDarkness()
    local fromMidnight = math.abs(GetTime() / length - 0.5)
    return math.max(0, math.min(1, (0.32 - fromMidnight) / 0.1))
end

-- The baked light stays sunny, so the picture is greyed.
local function SetRain(isOn)
    local camera = Engine.Camera.main
    if not camera then return end
    weather:SetActive(isOn)
    clouds:SetActive(not isOn)
    PostEffectHelper.SetColorAdjustActive(camera.sceneObject, isOn)
    PostEffectHelper.OverrideColorAdjust(camera.sceneObject, isOn and {"-0.3", "#D0D8E4", "", "-30", ""} or {})
end

local function ShowDarkness(darkness)
    shown = darkness
    Engine.Shader.SetGlobalVector("_SampleSH", Vector4.New(0, 0.7 * darkness, 0, 0)) -- less light from all sides
    cloudMaterial:SetColor("_MainColor", Color.Lerp(Color.white, Color.New(0.2, 0.25, 0.4), darkness))
    lanterns:SetActive(darkness > 0.3)
end

-- The scene has an hour for every few seconds of the day. Each goes on by itself, so a new one begins as a copy.
local function ShowHour()
    if not IsNil(hour) then Engine.Object.DestroyNow(hour) end
    local count = hours.childCount
    local nearest = hours:GetChild(math.floor(GetTime() / length * count + 0.5) % count)
    hour = Engine.Object.Instantiate(nearest.sceneObject, hours.parent)
    hour:SetActive(true)
end

-- While the game sleeps or is slow, its time falls behind that of the others.
local function CatchUp()
    local now = os.time() - Engine.Time.time
    if isOwn or math.abs(now - start) < 2 then return end
    start = now
    ShowHour()
end

function sky.Update()
    if IsNil(lanterns) then return end
    CatchUp()
    local darkness = GetDarkness()
    if darkness ~= shown then ShowDarkness(darkness) end
    if weather.activeSelf ~= Rains() then SetRain(Rains()) end
end

-- It is so many seconds after the noon of a rainy day, for this player alone.
function sky.SetTime(seconds)
    start, isOwn = seconds - Engine.Time.time, true
    if not IsNil(hours) then ShowHour() end
end

-- Once the field is there.
function sky.Enter()
    lanterns = Engine.SceneObject.Find("Main").transform:Find("Lanterns").sceneObject
    weather = Engine.SceneObject.Find("Main").transform:Find("Weather").sceneObject
    hours = Engine.SceneObject.Find("Main/Day").transform
    clouds = Engine.SceneObject.Find "Main/Clouds"
    cloudMaterial = clouds.transform:GetChild(0):GetComponent(typeof(Engine.Renderer)).sharedMaterial -- of all
    ShowHour()
end

return sky
