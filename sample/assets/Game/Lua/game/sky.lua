-- The hour of the village, which is the same for all who play: a day lasts eight minutes. At dusk the lanterns are lit.

local sky = {}
local length = 480
local lanterns, hours, clouds -- of the scene
local start = os.time() % length - Engine.Time.time -- seconds after noon, when the game began

local function GetTime() return (start + Engine.Time.time) % length end

-- 0 by day, 1 at night.
local function GetDarkness()
    local fromMidnight = math.abs(GetTime() / length - 0.5)
    return math.max(0, math.min(1, (0.32 - fromMidnight) / 0.1))
end

function sky.Update()
    if IsNil(lanterns) then return end
    local darkness = GetDarkness()
    Engine.Shader.SetGlobalVector("_SampleSH", Vector4.New(0, 0.7 * darkness, 0, 0)) -- less light from all sides
    clouds:SetColor("_MainColor", Color.Lerp(Color.white, Color.New(0.2, 0.25, 0.4), darkness))
    lanterns:SetActive(darkness > 0.3)
end

local function ShowHour()
    for i = 0, hours.childCount - 1 do hours:GetChild(i).sceneObject:SetActive(i == math.floor(GetTime() / 60)) end
end

-- It is so many seconds after noon.
function sky.SetTime(seconds)
    start = seconds - Engine.Time.time
    if not IsNil(hours) then ShowHour() end
end

-- Once the field is there.
function sky.Enter()
    lanterns = Engine.SceneObject.Find("Main").transform:Find("Lanterns").sceneObject
    hours = Engine.SceneObject.Find("Main/Day").transform
    clouds = Engine.SceneObject.Find("Main/Clouds").transform:GetChild(0):GetComponent(typeof(Engine.Renderer)).sharedMaterial -- of all
    ShowHour()
end

return sky
