/*
 * Lends a material a temporary picture: Begin has it drawn and then calls Show, and End clears
 * texture and keyword and releases the picture.
 */
#include "render/features/mirrors/MirrorPicture.h"

namespace SrpEngine::Feature {

static constexpr const char* mirrorsThings = "ENABLE_REFLECT";

void MirrorPicture::Show(Material& shownBy, int texture) {
    material = &shownBy;
    name = texture;
    shownBy.SetTexture(name, picture.Get());
    shownBy.EnableKeyword(mirrorsThings);
}

void MirrorPicture::End() {
    // Lets End be called repeatedly, as Begin and the destructor do.
    if (!picture) return;
    if (material) {
        material->SetTexture(name, nullptr);
        material->DisableKeyword(mirrorsThings);
    }
    material = nullptr;
    RenderTexture::ReleaseTemporary(picture.Get());
    picture = nullptr;
}

} // namespace SrpEngine::Feature
