#include "engine/graphics/Texture2D.h"

namespace Engine {

ENGINE_DESCRIBE(Texture2D) {
    type.Field("format", &Texture2D::format)
        .Field("mipmaps", &Texture2D::mipmaps)
        .Field("linear", &Texture2D::linear)
        .Data<&Texture2D::SetRawTextureData>();
}

} // namespace Engine
