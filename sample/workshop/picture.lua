-- Pictures that are painted by a function of the place: x to the right, y up, both from 0 to 1. It gives red, green, blue and, if some of it is
-- to be seen through, alpha, all from 0 to 1.
--     Picture.Write("sun.png", 64, 64, function(x, y) return 1, 0.9, 0.3, (x - 0.5) ^ 2 + (y - 0.5) ^ 2 < 0.2 and 1 or 0 end)

local ffi = require "ffi"
ffi.cdef [[
    int compress2(char* target, unsigned long* targetSize, const char* source, unsigned long size, int level);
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
    local header = BigEndian(width) .. BigEndian(height) .. "\8\6\0\0\0" -- 8 bits each of red, green, blue, alpha
    return "\137PNG\r\n\26\n" .. Chunk("IHDR", header) .. Chunk("IDAT", Compress(table.concat(bytes))) .. Chunk("IEND", "")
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
    local file = assert(io.open(path, "wb"))
    file:write("\137PNG\r\n\26\n", Chunk("IHDR", BigEndian(size) .. BigEndian(size) .. "\16\0\0\0\0"), Chunk("IDAT", Compress(table.concat(bytes))), Chunk("IEND", ""))
    file:close()
end

function Picture.Write(path, ...)
    local file = assert(io.open(path, "wb"))
    file:write(Picture.Encode(...))
    file:close()
end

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

return Picture
