-- for value in Each(x) do: over arrays and lists of native code, enumerators and the children of a transform. Missing objects are left out.

local function byIndex(count, get)
    local i = -1
    return function()
        while i + 1 < count do
            i = i + 1
            local value = get(i)
            if value ~= nil then return value end
        end
    end
end

function Each(x)
    if x.MoveNext then
        return function() while x:MoveNext() do if x.Current ~= nil then return x.Current end end end
    end
    if x.childCount then return byIndex(x.childCount, function(i) return x:GetChild(i) end) end
    return byIndex(x.Length or x.Count, function(i) return x[i] end)
end
