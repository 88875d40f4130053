-- Waits for so many seconds, also while the game is paused.
return function(seconds)
    local ending = Engine.Time.unscaledTime + seconds
    Wait(function() return Engine.Time.unscaledTime >= ending end)
end
