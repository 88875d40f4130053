-- All sounds, of noise and tones that fade.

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

-- What goes on for ever: its end runs over into its beginning, for a second.
local function Loop(seconds, play)
    local values, count = {}, math.floor(rate * seconds)
    for i = 0, count + rate - 1 do values[i] = play(i / rate) end
    for i = 0, rate - 1 do values[i] = values[i] * math.sqrt(i / rate) + values[count + i] * math.sqrt(1 - i / rate) end
    return seconds, function(t) return values[math.floor(t * rate + 0.5)] end
end

-- Swells and fades between two times, softly.
local function Swell(t, from, to) return t > from and t < to and math.sin(math.pi * (t - from) / (to - from)) ^ 2 or 0 end

-- A whistled tone that glides, as birds sing it: when it begins, how long it is, and from which pitch to which.
local function Whistle(t, start, length, from, to)
    local since = t - start
    if since <= 0 or since >= length then return 0 end
    return Swell(since, 0, length) * math.sin(2 * math.pi * (from + (to - from) * since / (2 * length)) * since)
end

local function Bell(t, pitch, tones, fade)
    if t < 0 then return 0 end
    local value = 0
    for i, tone in ipairs(tones) do value = value + 0.3 / i * math.sin(2 * math.pi * pitch * tone * t) * math.exp(-fade * (1 + i) * t) end
    return value * math.min(1, 300 * t)
end

-- What is heard of the village and its surroundings.
local function WriteSurroundings(Sound)
    local water, chance, patter, ring = Noise(21), Noise(42), Noise(43), 0
    Sound("rain", Loop(6, function()
        ring = chance(1) > 0.996 and 1 or 0.985 * ring -- a drop close by
        return 0.42 * water(0.3) + 0.2 * ring * patter(0.6)
    end))
    local air, gust = Noise(31), Noise(77)
    Sound("wind", Loop(10, function(t)
        local strength = 0.6 + 0.2 * math.sin(2 * math.pi * t / 10) + 0.13 * math.sin(2 * math.pi * t / 5 + 1)
        return strength * (1.6 * air(0.03 + 0.05 * strength) + 0.12 * gust(0.4))
    end))
    Sound("finch", 13, function(t) -- a run downwards with a flourish, twice
        local value = 0
        for _, start in ipairs {0.6, 6.9} do
            for i = 0, 8 do value = value + Whistle(t, start + 0.13 * i, 0.1, 4600 - 190 * i, 3700 - 170 * i) end
            value = value + Whistle(t, start + 1.22, 0.16, 2300, 3900) + Whistle(t, start + 1.4, 0.12, 3600, 2700)
        end
        return 0.3 * value
    end)
    Sound("tit", 17, function(t) -- two tones, again and again
        local value = 0
        for _, call in ipairs {{1.5, 4}, {5.8, 5}, {12.4, 3}} do
            for i = 0, call[2] - 1 do
                value = value + Whistle(t, call[1] + 0.36 * i, 0.13, 4300, 4200) + 0.8 * Whistle(t, call[1] + 0.36 * i + 0.16, 0.15, 3300, 3250)
            end
        end
        return 0.3 * value
    end)
    Sound("cricket", 6, function(t) -- chirps of four beats each
        local chirp = t % 0.6
        local beat = chirp < 0.16 and Swell(chirp % 0.04, 0.002, 0.036) or 0
        return 0.28 * beat * (0.8 + 0.2 * math.sin(2 * math.pi * t / 6)) * (math.sin(2 * math.pi * 4100 * t) + 0.15 * math.sin(2 * math.pi * 8200 * t))
    end)
    local sail, wood = Noise(53), Noise(11)
    Sound("mill", Loop(14, function(t) -- four sails go by in a turn, and the axle creaks
        local creak = 0
        for i, start in ipairs {1.1, 4.9, 8.2, 11.8} do
            local pitch = 150 + 12 * i + 25 * math.sin(3 * (t - start))
            creak = creak + Swell(t % 14, start, start + 0.7) * math.sin(2 * math.pi * pitch * t + 2 * math.sin(2 * math.pi * 37 * t))
        end
        return 0.9 * sail(0.07) * (0.25 + Swell(t % 3.5, 0.4, 2.6)) + 0.1 * creak * (1 + wood(0.1))
    end))
    Sound("chapel", 10, function(t)
        local value = 0
        for stroke = 0, 2 do value = value + Bell(t - 2.2 * stroke, 262, {1, 0.5, 1.2, 2, 1.5, 2.66}, 0.35) end
        return 0.9 * value * math.min(1, 10 - t)
    end)
    Sound("honk", 0.75, function(t) -- twice, the second one deeper
        local value = 0
        for i, start in ipairs {0.02, 0.38} do
            local since, loudness = t - start, Swell(t, start, start + 0.3)
            local pitch = 2 * math.pi * (430 - 40 * i) * (since - 0.4 * since ^ 2)
            for tone = 1, 9 do value = value + loudness * math.exp(-((tone * 0.4 - 1.1) / 0.8) ^ 2) / 2 * math.sin(tone * pitch) end
        end
        return 0.32 * value
    end)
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
    Sound("bell", 2.5, function(t) return Bell(t, 520, {1, 2.01, 2.98, 4.17}, 1) end) -- far below
    Sound("click", 0.06, function(t) return 0.5 * math.sin(2 * math.pi * (900 - 4000 * t) * t) * math.exp(-70 * t) end)
    WriteSurroundings(Sound)
end
