#pragma once

#include "engine/ui/text/Font.h"

// A small screen on which frames only draw canvases. Whoever needs more of a frame adds it.
void OpenScreen();

Engine::Ref<Engine::Font> OpenFont(); // with Latin and Chinese letters
