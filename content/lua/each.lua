-- for value in Each(x) do: over arrays and lists of native code, enumerators and the children of a transform. What is added or taken away
-- meanwhile changes nothing. Missing objects are left out, also those that are destroyed meanwhile.

local function byIndex(count, get)
    local values, i = {}, 0
    for n = 1, count do values[n] = get(n - 1) end
    return function()
        while i < count do
            i = i + 1
            if not IsNil(values[i]) then return values[i] end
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
