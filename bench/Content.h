#pragma once

#include "engine/content/Resources.h"

void OpenContent(); // with the shaders that ship with the client, and a device without a display
