-- What others write, as all shall see it: on one line, and in the direction of all else.

local odd = {
    "%c", "\194[\128-\159]", "\226\128[\168\169]",                    -- control characters, ends of lines and paragraphs
    "\216\156", "\226\128[\142\143\170-\174]", "\226\129[\166-\169]", -- these turn the direction
}

return function(text)
    for _, characters in ipairs(odd) do text = text:gsub(characters, " ") end
    return text
end
