#include "device/DeviceTool.h"

#include "engine/android/Java.h"

namespace Kestrom {

std::string DeviceTool::GetDeviceID() { return Engine::Java::Class("com.kestrom.android.DeviceTool")->Call<std::string>("getDeviceID"); }

} // namespace Kestrom
