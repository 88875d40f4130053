/*
 * Sets the mip bias on the listed textures themselves, so whatever else draws with them is
 * affected, and exposes a list of occluding renderers with their materials.
 */
#include "world/effects/SceneLists.h"

namespace Client {

ENGINE_DESCRIBE(MipmapControl) { type.Field("mipMapBias", &MipmapControl::mipMapBias).Field("textures", &MipmapControl::textures); }

// Switching off passes 0, whatever bias a texture had before.
void MipmapControl::Set(float bias) const {
    for (const Ref<Texture>& texture : textures)
        if (texture) texture->mipMapBias = bias;
}

void OcclusionObject::OcclusionItme::Describe(TypeBuilder<OcclusionItme>& type) {
    type.Field("renderer", &OcclusionItme::renderer).Field("occlusionMaterial", &OcclusionItme::occlusionMaterial);
}
ENGINE_DESCRIBE(OcclusionObject) { type.Field("items", &OcclusionObject::items); }

} // namespace Client
