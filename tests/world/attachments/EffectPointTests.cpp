#include "core/Scheduler.h"
#include "core/host/scripts/EventDispatcher.h"
#include "support/pictures/PictureTest.h"
#include "world/attachments/SceneObjectAttach.h"
