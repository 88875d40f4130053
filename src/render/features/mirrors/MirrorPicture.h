#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/pipeline/Target.h"

namespace SrpEngine::Feature {

// The picture that a material mirrors while one camera draws. Other cameras would see it at the wrong place.
class MirrorPicture {
public:
    ~MirrorPicture() { End(); }

    // `draw` fills the picture, which the material then shows as this texture.
    template <class F> void Begin(Material& shownBy, PropertyName texture, const RenderTextureDescriptor& size, F&& draw) {
        End();
        picture = RenderTexture::GetTemporary(size);
        draw(Target::Of(*picture));
        Show(shownBy, texture.id);
    }
    void End(); // with the camera

private:
    Ref<RenderTexture> picture;
    WeakRef<Material> material;
    int name = 0;

    void Show(Material& shownBy, int texture);
};

} // namespace SrpEngine::Feature
