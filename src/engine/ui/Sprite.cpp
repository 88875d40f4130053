/*
 * Describes a sprite's fields by name to the type system; it holds data alone and has no logic
 * here.
 */
#include "engine/ui/Sprite.h"

namespace Engine {

ENGINE_DESCRIBE(Sprite) {
    type.Field("texture", &Sprite::texture)
        .Field("rect", &Sprite::rect)
        .Field("pivot", &Sprite::pivot)
        .Field("border", &Sprite::border)
        .Field("pixelsPerUnit", &Sprite::pixelsPerUnit)
        .Field("packed", &Sprite::packed);
}

} // namespace Engine
