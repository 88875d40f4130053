/*
 * Lends a grey material to the graphics below and takes it back later, with `greyed` remembering
 * who got it.
 */
#include "ui/windows/UIGrey.h"

#include "core/scene/GameLayers.h"
#include "engine/scene/AfterCopy.h"
#include "ui/windows/UIEffect.h"

namespace Client {

ENGINE_DESCRIBE(UIGrey) { CopyNotes(&UIGrey::isGrey, &UIGrey::greyed); }
ENGINE_DESCRIBE(UIReAdjustLocalPosToInt) {}

static bool KeepsColors(UI::Graphic& graphic) {
    const SceneObject& object = *graphic.sceneObject;
    return Cast<UIEffect>(&graphic) || object.tag == "UIEffect" || object.layer == GameLayers::UIEffect1 ||
           object.layer == GameLayers::UI3DEffect;
}

void UIGrey::SetIsGrey(bool is, Material* greyMaterial) {
    if (is == isGrey || (is && !greyMaterial)) return;
    isGrey = is;
    // Goes by the list and not by the tree, so that graphics which have moved elsewhere since also
    // get their own material back.
    for (const WeakRef<UI::Graphic>& graphic : std::exchange(greyed, {}))
        if (graphic) LentMaterials::TakeBack(*graphic, this);
    // Inactive graphics are included, or they would show up in colour later.
    for (UI::Graphic* graphic : GetComponentsInChildren<UI::Graphic>(true)) {
        if (!is) LentMaterials::TakeBack(*graphic, this); // copies that were made meanwhile
        if (!is || KeepsColors(*graphic)) continue;
        LentMaterials::Put(*graphic, *this, *greyMaterial);
        greyed.push_back(graphic);
    }
}

} // namespace Client
