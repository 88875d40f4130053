-- Sounds of wood, cloth and feet: noise and tones that fade.

local rate = 22050

local function Write(path, seconds, play)
    local count, bytes = math.floor(rate * seconds), {}
    for i = 0, count - 1 do
        local value = math.floor(32000 * math.max(-1, math.min(1, play(i / rate))) + 0.5) % 65536
        bytes[#bytes + 1] = string.char(value % 256, math.floor(value / 256))
    end
    local function Little(number, size)
        local text = ""
        for _ = 1, size do
            text = text .. string.char(number % 256)
            number = math.floor(number / 256)
        end
        return text
    end
    local samples = table.concat(bytes)
    local file = assert(io.open(path, "wb"))
    file:write("RIFF", Little(36 + #samples, 4), "WAVEfmt ", Little(16, 4), Little(1, 2), Little(1, 2), Little(rate, 4), Little(2 * rate, 4), Little(2, 2),
               Little(16, 2), "data", Little(#samples, 4), samples)
    file:close()
end

-- Noise without what is above the given share of the highest tone. The same in each run.
local function Noise(seed)
    local state, last = seed, 0
    return function(share)
        state = (state * 16807) % 2147483647
        last = last + share * (state / 1073741823.5 - 1 - last)
        return last
    end
end

return function(folder)
    local function Sound(name, ...) Write(folder .. "/audio/" .. name .. ".wav", ...) end
    for i = 1, 3 do -- on a path, never twice the same
        local noise = Noise(7 * i)
        Sound("step" .. i, 0.16, function(t)
            return 1.5 * noise(0.18 + 0.03 * i) * math.exp(-38 * t) * math.min(1, 200 * t) + 0.25 * math.sin(2 * math.pi * (75 + 8 * i) * t) * math.exp(-45 * t)
        end)
    end
    local air = Noise(99)
    Sound("swing", 0.32, function(t) return 1.1 * air(0.08 + 0.5 * math.sin(math.pi * t / 0.32) ^ 3) * math.sin(math.pi * t / 0.32) ^ 2 end)
    local straw = Noise(5)
    Sound("thud", 0.3, function(t)
        return 0.8 * math.sin(2 * math.pi * (150 - 180 * t) * t) * math.exp(-20 * t) + 0.9 * straw(0.35) * math.exp(-26 * t)
    end)
    Sound("bell", 2.5, function(t) -- far below
        local value = 0
        for i, tone in ipairs {1, 2.01, 2.98, 4.17} do value = value + 0.3 / i * math.sin(2 * math.pi * 520 * tone * t) * math.exp(-(1 + i) * t) end
        return value * math.min(1, 300 * t)
    end)
    local drops = Noise(21)
    Sound("rain", 4, function() return 0.5 * drops(0.6) end)
    Sound("click", 0.06, function(t) return 0.5 * math.sin(2 * math.pi * (900 - 4000 * t) * t) * math.exp(-70 * t) end)
end
