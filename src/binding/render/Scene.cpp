#include "binding/Table.h"
#include "render/scene/CameraEnvLighting.h"
#include "render/scene/MinimapCamera.h"

namespace Client {

using Kestrom::CameraEnvLighting;
using Kestrom::MinimapCamera;

static void Bind(ClassTable<CameraEnvLighting>&) {}
EXPOSE(ClassTable, CameraEnvLighting)

static void Bind(ClassTable<MinimapCamera>& type) {
    type.Plain()
        .Function("TransformWorldToUV", &MinimapCamera::TransformWorldToUV)
        .Function("TransformUVToWorld", &MinimapCamera::TransformUVToWorld)
        .Variable("MapTexture", &MinimapCamera::mapTexture)
        .Static("Instance", &MinimapCamera::Instance);
}
EXPOSE(ClassTable, MinimapCamera)

} // namespace Client
