Ray.__index = Ray

function Ray.New(origin, direction)
    return setmetatable({origin = origin or Vector3.zero, direction = direction or Vector3.zero}, Ray)
end
function Ray:GetPoint(distance) return self.origin + self.direction * distance end
function Ray.__eq(a, b) return a.origin == b.origin and a.direction == b.direction end
