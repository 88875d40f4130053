#include "engine/graphics/Cubemap.h"

namespace Engine {

ENGINE_DESCRIBE(Cubemap) {
    type.Field("format", &Cubemap::format)
        .Field("mipmaps", &Cubemap::mipmaps)
        .Field("linear", &Cubemap::linear)
        .Data<&Cubemap::SetRawTextureData>();
}

} // namespace Engine
