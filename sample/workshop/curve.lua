-- A smooth line through points of the plane. It is a function: at 0 it gives the first point, at 1 the second, and whatever lies between. Before
-- and behind its ends it stays there; a closed one goes on in circles.

return function(points, isClosed)
    local function At(i)
        if isClosed then return unpack(points[i % #points + 1]) end
        return unpack(points[math.max(0, math.min(#points - 1, i)) + 1])
    end
    return function(way)
        local i = math.floor(way)
        local t = way - i
        local function Mix(a, b, c, d) return b + t * ((c - a) / 2 + t * ((2 * a - 5 * b + 4 * c - d) / 2 + t * (3 * b - a - 3 * c + d) / 2)) end
        local ax, az = At(i - 1)
        local bx, bz = At(i)
        local cx, cz = At(i + 1)
        local dx, dz = At(i + 2)
        return Mix(ax, bx, cx, dx), Mix(az, bz, cz, dz)
    end
end
