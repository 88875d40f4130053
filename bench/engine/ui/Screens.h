#pragma once

// A small screen on which frames only draw canvases. Whoever needs more of a frame adds it.
void OpenScreen();
