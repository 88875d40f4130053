-- The fields round the village: middle, width, length, and by how many degrees they are turned against the clock.

local fields = {
    {x = -62, z = 104, width = 46, length = 34, turn = 14}, {x = -20, z = 124, width = 34, length = 30, turn = -9},
    {x = 80, z = 112, width = 44, length = 36, turn = -20}, {x = 92, z = 64, width = 34, length = 40, turn = 12},
    {x = 100, z = 4, width = 40, length = 46, turn = -6}, {x = -116, z = 62, width = 42, length = 38, turn = 22},
    {x = 62, z = -78, width = 52, length = 30, turn = 7},
}

-- Where a place of the field lies that is counted from its middle, to the right and ahead.
function fields.ToScene(field, right, ahead)
    local cos, sin = math.cos(math.rad(field.turn)), math.sin(math.rad(field.turn))
    return field.x + right * cos - ahead * sin, field.z + right * sin + ahead * cos
end

-- Whether a place lies in one of them or less than so far beside it.
function fields.HasNear(x, z, distance)
    for _, field in ipairs(fields) do
        local right, ahead = fields.ToScene({x = 0, z = 0, turn = -field.turn}, x - field.x, z - field.z)
        if math.abs(right) < field.width / 2 + distance and math.abs(ahead) < field.length / 2 + distance then return true end
    end
    return false
end

return fields
