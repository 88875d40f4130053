#pragma once

#include "engine/scene/SceneObject.h"

namespace Client {

using namespace Engine;

SceneObject* MainCameraRaycast(const Vector2& screenPoint, int layerMask); // the first thing with a collider that lies there
void ForceReSetCamera();                                                   // its field of view is as authored again

} // namespace Client
