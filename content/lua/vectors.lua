-- What vectors and colours share, written once for any number of fields. Each function is made as text, so that it is as fast as one written
-- by hand: "a.$ + b.$" stands for "a.x + b.x, a.y + b.y".

return function(type, fields, constants)
    local function each(text, between)
        local parts = {}
        for i, field in ipairs(fields) do parts[i] = text:gsub("%$", field) end
        return table.concat(parts, between or ", ")
    end

    local new
    local function make(name, arguments, body)
        local text = ("local type, new, sqrt, min, max, setmetatable, lua = ... return function(%s) %s end"):format(arguments, body)
        type[name] = assert(loadstring(text, "=" .. name))(type, new, math.sqrt, math.min, math.max, setmetatable, _G.type)
    end

    make("New", each "$", "return setmetatable({" .. each "$ = $ or 0" .. "}, type)")
    new = type.New

    make("__add", "a, b", "return new(" .. each "a.$ + b.$" .. ")")
    make("__sub", "a, b", "return new(" .. each "a.$ - b.$" .. ")")
    make("__unm", "a", "return new(" .. each "-a.$" .. ")")
    make("__mul", "a, b", "if lua(a) == 'number' then a, b = b, a end return new(" .. each "a.$ * b" .. ")")
    make("__div", "a, b", "return new(" .. each "a.$ / b" .. ")")
    make("__eq", "a, b", "return " .. each("(a.$ - b.$) ^ 2", " + ") .. " < 9.99999944e-11")
    make("Set", "self, " .. each "$", each "self.$" .. " = " .. each "$")
    make("Clone", "self", "return new(" .. each "self.$" .. ")")
    make("Lerp", "a, b, t", "t = max(0, min(1, t)) return new(" .. each "a.$ + (b.$ - a.$) * t" .. ")")
    make("Dot", "a, b", "return " .. each("a.$ * b.$", " + "))
    make("Scale", "a, b", "return new(" .. each "a.$ * b.$" .. ")")
    make("Min", "a, b", "return new(" .. each "min(a.$, b.$)" .. ")")
    make("Max", "a, b", "return new(" .. each "max(a.$, b.$)" .. ")")
    function type.__tostring(v)
        local numbers = {}
        for i, field in ipairs(fields) do numbers[i] = ("%.2f"):format(v[field]) end
        return "(" .. table.concat(numbers, ", ") .. ")"
    end

    -- Members that are worked out when read, for values; constants, each time a new value, for the type.
    local getters = {}
    function type.__index(v, name)
        local getter = getters[name]
        if getter then return getter(v) end
        return type[name]
    end
    setmetatable(type, {__index = function(_, name)
        local constant = constants[name]
        if constant then return new(unpack(constant)) end
    end})
    return getters
end
