-- Shop = Class("Shop", Panel) makes a class, the base is optional. Shop.New(...) calls shop:Init(...); Panel.Init(self, ...) is called by hand.

local root = {}
root.__index = root

function root:Is(class)
    local own = getmetatable(self)
    while own and own ~= class do own = own.base end
    return own ~= nil
end

function Class(name, base)
    local class = {name = name, base = base}
    class.__index = class

    local function new(...)
        if (...) == class then
            warn_caller "write '.' before New, not ':'"
            return new(select(2, ...))
        end
        local object = setmetatable({}, class)
        if object.Init then object:Init(...) end
        return object
    end
    class.New = new
    return setmetatable(class, base or root)
end
