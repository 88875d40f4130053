-- What only vectors have, not colours.

return function(type, getters)
    local sqrt, acos, max, min, deg = math.sqrt, math.acos, math.max, math.min, math.deg
    local dot = type.Dot
    local zero = type.New()

    local function length(v) return sqrt(dot(v, v)) end
    local function normalized(v)
        local size = length(v)
        return size > 1e-5 and v / size or v * 0
    end

    getters.magnitude = length
    getters.normalized = normalized
    function getters.sqrMagnitude(v) return dot(v, v) end

    function type:Normalize()
        local size = length(self)
        for name, value in pairs(self) do self[name] = size > 1e-5 and value / size or 0 end
    end
    function type.Distance(a, b) return length(a - b) end
    function type.Angle(a, b)  -- in degrees
        local squared = dot(a, a) * dot(b, b)
        if squared < 1e-15 then return 0 end
        return deg(acos(max(-1, min(1, dot(a, b) / sqrt(squared)))))
    end
    function type.MoveTowards(from, to, step)
        local way = to - from
        local distance = length(way)
        if distance == 0 or (step >= 0 and distance <= step) then return to:Clone() end
        return from + way * (step / distance)
    end
    function type.ClampMagnitude(v, longest)
        local size = length(v)
        return size > longest and v * (longest / size) or v:Clone()
    end
    function type.Project(v, onto)
        local squared = dot(onto, onto)
        return squared > 0 and onto * (dot(v, onto) / squared) or zero:Clone()
    end
end
