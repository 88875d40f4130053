/*
 * Registers the shape of a projector's view, its material and its layer mask by name in the type
 * description, and adds no behaviour of its own.
 */
#include "engine/graphics/renderers/Projector.h"

namespace Engine {

ENGINE_DESCRIBE(Projector) {
    type.Field("fieldOfView", &Projector::fieldOfView)
        .Field("aspectRatio", &Projector::aspectRatio)
        .Field("nearClipPlane", &Projector::nearClipPlane)
        .Field("farClipPlane", &Projector::farClipPlane)
        .Field("orthographic", &Projector::orthographic)
        .Field("orthographicSize", &Projector::orthographicSize)
        .Field("material", &Projector::material)
        .Field("ignoreLayers", &Projector::ignoreLayers);
}

} // namespace Engine
