/*
 * Passes the text to SDL unchanged and ignores whether it worked.
 */
#include "engine/platform/OpenWithSystem.h"

#include <SDL.h>

namespace Engine {

void OpenWithSystem(const std::string& pathOrAddress) { SDL_OpenURL(pathOrAddress.c_str()); }

} // namespace Engine
