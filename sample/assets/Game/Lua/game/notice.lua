-- The notice of the day, beside the login: a picture from the content server.

local Screen = require "game.screen"

local notice = {}
local login = Screen "Login"

function notice.Show() login.variables:FindVariable("notice"):SetAsset("notices", "welcome") end

return notice
