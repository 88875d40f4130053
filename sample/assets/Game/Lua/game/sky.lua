-- Hour and weather of the village, which are the same for all who play: a day lasts eight minutes, and on the afternoon of every third one it
-- rains. At dusk the lanterns are lit.

local sky = {}
local length = 480
local lanterns, hours, clouds, cloudMaterial, weather -- of the scene
local shown -- how dark it is
local start = os.time() % (3 * length) - Engine.Time.time -- seconds after the noon of a rainy day, when the game began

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

function sky.Update()
    if IsNil(lanterns) then return end
    local darkness = GetDarkness()
    if darkness ~= shown then ShowDarkness(darkness) end
    if weather.activeSelf ~= Rains() then SetRain(Rains()) end
end

local function ShowHour()
    for i = 0, hours.childCount - 1 do hours:GetChild(i).sceneObject:SetActive(i == math.floor(GetTime() / 60)) end
end

-- It is so many seconds after the noon of a rainy day.
function sky.SetTime(seconds)
    start = seconds - Engine.Time.time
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
