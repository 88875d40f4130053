-- Pictures that are painted by a function of the place: x to the right, y up, both from 0 to 1. It gives red, green, blue and, if some of it is
-- to be seen through, alpha, all from 0 to 1.
--     Picture.Write("sun.png", 64, 64, function(x, y) return 1, 0.9, 0.3, (x - 0.5) ^ 2 + (y - 0.5) ^ 2 < 0.2 and 1 or 0 end)

local ffi = require "ffi"
ffi.cdef [[
    int compress2(char* target, unsigned long* targetSize, const char* source, unsigned long size, int level);
    int uncompress(char* target, unsigned long* targetSize, const char* source, unsigned long size);
    unsigned long compressBound(unsigned long size);
    unsigned long crc32(unsigned long start, const char* bytes, unsigned size);
]]
local zlib = ffi.load "z"

local Picture = {}

local function BigEndian(number)
    return string.char(math.floor(number / 2 ^ 24) % 256, math.floor(number / 2 ^ 16) % 256, math.floor(number / 2 ^ 8) % 256, number % 256)
end

local function Compress(text)
    local size = ffi.new("unsigned long[1]", zlib.compressBound(#text))
    local target = ffi.new("char[?]", size[0])
    zlib.compress2(target, size, text, #text, 9)
    return ffi.string(target, size[0])
end

local function Chunk(kind, content)
    return BigEndian(#content) .. kind .. content .. BigEndian(tonumber(zlib.crc32(0, kind .. content, #content + 4)))
end

-- Each row begins with how its bytes are to be read. The form is the number of bits, and what they stand for.
local function EncodeRows(width, height, form, rows)
    local header = BigEndian(width) .. BigEndian(height) .. form .. "\0\0\0"
    return "\137PNG\r\n\26\n" .. Chunk("IHDR", header) .. Chunk("IDAT", Compress(table.concat(rows))) .. Chunk("IEND", "")
end

local function Save(path, bytes)
    local file = assert(io.open(path, "wb"))
    file:write(bytes)
    file:close()
end

-- The bytes of a PNG file.
function Picture.Encode(width, height, paint)
    local bytes = {}
    local function Add(value) bytes[#bytes + 1] = string.char(math.floor(255 * math.max(0, math.min(1, value)) + 0.5)) end
    for row = height - 1, 0, -1 do
        bytes[#bytes + 1] = "\0" -- the row stands as it is
        for column = 0, width - 1 do
            local red, green, blue, alpha = paint((column + 0.5) / width, (row + 0.5) / height)
            Add(red) Add(green) Add(blue) Add(alpha or 1)
        end
    end
    return EncodeRows(width, height, "\8\6", bytes) -- red, green, blue, alpha
end

-- Only heights, but 65,536 of them.
function Picture.WriteHeights(path, size, heightAt)
    local bytes = {}
    for row = size - 1, 0, -1 do
        bytes[#bytes + 1] = "\0"
        for column = 0, size - 1 do
            local height = math.floor(65535 * heightAt(column / (size - 1), row / (size - 1)) + 0.5)
            bytes[#bytes + 1] = string.char(math.floor(height / 256), height % 256)
        end
    end
    Save(path, EncodeRows(size, size, "\16\0", bytes)) -- grey
end

function Picture.Write(path, ...) Save(path, Picture.Encode(...)) end

-- "#FF8000" as three numbers.
function Picture.Color(text)
    local red, green, blue = text:match "^#(%x%x)(%x%x)(%x%x)$"
    return tonumber(red, 16) / 255, tonumber(green, 16) / 255, tonumber(blue, 16) / 255
end

-- From one colour to another, as three numbers.
function Picture.Mix(from, to, t)
    t = math.max(0, math.min(1, t))
    local a, b = {Picture.Color(from)}, {Picture.Color(to)}
    for i = 1, 3 do a[i] = a[i] + (b[i] - a[i]) * t end
    return unpack(a)
end

-- The pixels of a PNG file with 8 bits a channel: its width, its height, and a function of the column and the row, from 0 on and below, that gives
-- red, green, blue and alpha. Beyond the edges it begins anew.
function Picture.Read(path)
    local file = assert(io.open(path, "rb"))
    local bytes = file:read "*a"
    file:close()
    local function Number(place) return ((bytes:byte(place) * 256 + bytes:byte(place + 1)) * 256 + bytes:byte(place + 2)) * 256 + bytes:byte(place + 3) end
    local width, height, channels = Number(17), Number(21), bytes:byte(26) == 6 and 4 or 3
    local place, packed = 9, {}
    while place < #bytes do
        local size = Number(place)
        if bytes:sub(place + 4, place + 7) == "IDAT" then packed[#packed + 1] = bytes:sub(place + 8, place + 7 + size) end
        place = place + 12 + size
    end
    local line = width * channels
    local pixels, size = ffi.new("uint8_t[?]", height * (line + 1)), ffi.new("unsigned long[1]", height * (line + 1))
    packed = table.concat(packed)
    assert(zlib.uncompress(pixels, size, packed, #packed) == 0)
    -- Each row says how its bytes differ from those on the left and above.
    local function At(row, i) return row >= 0 and i >= 0 and pixels[row * (line + 1) + 1 + i] or 0 end
    for row = 0, height - 1 do
        local filter = pixels[row * (line + 1)]
        for i = 0, line - 1 do
            local left, above, corner, guess = At(row, i - channels), At(row - 1, i), At(row - 1, i - channels), 0
            if i < channels then corner = 0 end
            if filter == 1 then guess = left
            elseif filter == 2 then guess = above
            elseif filter == 3 then guess = math.floor((left + above) / 2)
            elseif filter == 4 then
                local toLeft, toAbove, toCorner = math.abs(above - corner), math.abs(left - corner), math.abs(left + above - 2 * corner)
                guess = toLeft <= toAbove and toLeft <= toCorner and left or toAbove <= toCorner and above or corner
            end
            pixels[row * (line + 1) + 1 + i] = (pixels[row * (line + 1) + 1 + i] + guess) % 256
        end
    end
    return width, height, function(x, y)
        local from = (math.floor(height - 1 - y) % height) * (line + 1) + 1 + math.floor(x) % width * channels
        return pixels[from] / 255, pixels[from + 1] / 255, pixels[from + 2] / 255, channels == 4 and pixels[from + 3] / 255 or 1
    end
end

return Picture
