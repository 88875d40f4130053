-- Whoever has thousands of small things to do in a routine calls this after each: it waits for the next frame when enough is done for this one.

local steps = 0

return function()
    steps = steps + 1
    if steps % 500 == 0 then Wait() end
end
