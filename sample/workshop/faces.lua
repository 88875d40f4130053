-- Surfaces of flat faces, as trees, houses and streets are made of, with one picture for each material.
--     local sign = Faces.New("Sign", 128, 64)
--     sign:Add({{0, 1, 0}, {0, 2, 0}, {1, 2, 0}, {1, 1, 0}}, {0, 0, 128, 64})
--     Faces.Write("sample/assets/models/sign.glb", {{"Sign", sign}})

require "maths"
local Glb = require "glb"

local Faces = {}
Faces.__index = Faces

-- Places in the picture are counted in pixels from its lower left corner; the material's picture is that large.
function Faces.New(material, width, height)
    return setmetatable({material = material, width = width, height = height, corners = {}, triangles = {}}, Faces)
end

-- Three or four corners, clockwise as seen from the front, from the lower left one on. `paint` is left, bottom, right and top in the picture, or a list
-- with a place for each corner. `normal` is a function of the position, the flat normal and the corner's number, for what shall look round. `light` has
-- the places in the lightmap.
function Faces:Add(corners, paint, normal, light)
    local points, first = {}, #self.corners
    for i, corner in ipairs(corners) do points[i] = Vector3.New(unpack(corner)) end
    local flat = Vector3.Cross(points[3] - points[1], (points[4] or points[3]) - points[2]).normalized
    if type(paint[1]) == "number" then
        local left, bottom, right, top = unpack(paint)
        paint = #points == 4 and {{left, bottom}, {left, top}, {right, top}, {right, bottom}} or {{left, bottom}, {(left + right) / 2, top}, {right, bottom}}
    end
    for i, point in ipairs(points) do
        table.insert(self.corners, {position = point, normal = normal and normal(point, flat, i) or flat, paint = paint[i], light = light and light[i]})
    end
    for i = 3, #points do table.insert(self.triangles, {first + 1, first + i - 1, first + i}) end
end

-- Smooth ground: rows of corners, each with its position and its `paint`, of which neighbours share theirs. From the front the rows follow each other
-- to the right, and each leads down.
function Faces:AddSheet(rows)
    local first, length = #self.corners, #rows[1]
    for i, row in ipairs(rows) do
        local before, after = rows[i - 1] or row, rows[i + 1] or row
        for k, corner in ipairs(row) do
            local down = (row[k + 1] or corner).position - (row[k - 1] or corner).position
            local normal = Vector3.Cross(after[k].position - before[k].position, down).normalized
            table.insert(self.corners, {position = corner.position, normal = normal, paint = corner.paint, light = corner.light})
            if i > 1 and k > 1 then
                local here = first + (i - 1) * length + k
                table.insert(self.triangles, {here - length - 1, here - 1, here})
                table.insert(self.triangles, {here - length - 1, here, here - length})
            end
        end
    end
end

-- What it looks like from the front, along z, between these edges: a function as `Picture` wants it. `colorAt` gives the picture's own colours by
-- places in pixels.
function Faces:Draw(width, height, left, bottom, right, top, colorAt)
    local pixels, depths = {}, {}
    for _, triangle in ipairs(self.triangles) do
        local a, b, c = self.corners[triangle[1]], self.corners[triangle[2]], self.corners[triangle[3]]
        local function ToPixels(corner) return (corner.position.x - left) / (right - left) * width, (corner.position.y - bottom) / (top - bottom) * height end
        local ax, ay = ToPixels(a)
        local bx, by = ToPixels(b)
        local cx, cy = ToPixels(c)
        local area = (by - cy) * (ax - cx) + (cx - bx) * (ay - cy)
        for y = math.max(0, math.floor(math.min(ay, by, cy))), math.min(height - 1, math.floor(math.max(ay, by, cy))) do
            for x = math.max(0, math.floor(math.min(ax, bx, cx))), math.min(width - 1, math.floor(math.max(ax, bx, cx))) do
                local first = ((by - cy) * (x + 0.5 - cx) + (cx - bx) * (y + 0.5 - cy)) / area
                local second = ((cy - ay) * (x + 0.5 - cx) + (ax - cx) * (y + 0.5 - cy)) / area
                local third, key = 1 - first - second, y * width + x
                local depth = first * a.position.z + second * b.position.z + third * c.position.z
                if math.min(first, second, third) >= 0 and depth < (depths[key] or math.huge) then
                    local function Mix(i) return first * a.paint[i] + second * b.paint[i] + third * c.paint[i] end
                    local color = {colorAt(Mix(1), Mix(2))}
                    if color[4] > 0.5 then pixels[key], depths[key] = color, depth end
                end
            end
        end
    end
    return function(x, y)
        local color = pixels[math.floor(y * height) * width + math.floor(x * width)]
        if color then return unpack(color) end
    end
end

local function AddPart(glb, part, materials)
    local positions, normals, paint, light, triangles = {}, {}, {}, {}, {}
    local function Add(numbers, ...) for _, number in ipairs {...} do numbers[#numbers + 1] = number end end
    for _, corner in ipairs(part.corners) do
        Add(positions, unpack(Glb.Position(corner.position)))
        Add(normals, unpack(Glb.Position(corner.normal.normalized)))
        Add(paint, corner.paint[1] / part.width, 1 - corner.paint[2] / part.height)
        if corner.light then Add(light, corner.light[1], 1 - corner.light[2]) end
    end
    for _, triangle in ipairs(part.triangles) do Add(triangles, triangle[1] - 1, triangle[3] - 1, triangle[2] - 1) end
    local attributes = {POSITION = glb:AddNumbers("float", 3, positions), NORMAL = glb:AddNumbers("float", 3, normals), TEXCOORD_0 = glb:AddNumbers("float", 2, paint)}
    if #light > 0 then attributes.TEXCOORD_1 = glb:AddNumbers("float", 2, light) end
    materials[part.material] = materials[part.material] or glb:Add("materials", {name = part.material})
    return {attributes = attributes, indices = glb:AddNumbers("uint16_t", 1, triangles), material = materials[part.material]}
end

-- A list of meshes, each with its name and its parts.
function Faces.Write(path, meshes)
    local glb, materials = Glb.New(), {}
    for _, mesh in ipairs(meshes) do
        local surfaces = {}
        for i = 2, #mesh do surfaces[i - 1] = AddPart(glb, mesh[i], materials) end
        glb:AddNode {name = mesh[1], mesh = glb:Add("meshes", {name = mesh[1], primitives = surfaces})}
    end
    glb:Write(path)
end

return Faces
