#include "engine/graphics/Texture3D.h"

namespace Engine {

ENGINE_DESCRIBE(Texture3D) {
    type.Field("depth", &Texture3D::depth)
        .Field("format", &Texture3D::format)
        .Field("mipmaps", &Texture3D::mipmaps)
        .Field("linear", &Texture3D::linear)
        .Data<&Texture3D::SetRawTextureData>();
}

} // namespace Engine
