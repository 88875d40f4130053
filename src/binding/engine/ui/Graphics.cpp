/*
 * Exposes the visible parts of the user interface to scripts: graphics, images, raw images, mesh
 * effects and the rectangular mask. Graphic carries the shared members such as color, material and
 * raycasting, and the more specific types add or bind again what they handle themselves. Classes
 * with an empty Bind are exposed without members of their own. Changes to looks mostly go through
 * setters, so engine code runs on each write from a script.
 */
#include "binding/Table.h"
#include "engine/graphics/Material.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/MeshEffects.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "ui/graphics/ImageExtensions.h"

namespace Client {

using UI::Graphic;
using UI::Image;
using UI::RawImage;
using UI::Shadow;

static void Bind(ClassTable<Graphic>& type) {
    // Here raycastTarget is bound by name as a field, while color and material run their setters
    // when written.
    type.Function("Rebuild", &Graphic::Rebuild)
        .Function("SetNativeSize", &Graphic::SetNativeSize)
        .Function("Raycast", &Graphic::Raycast)
        .Fields("raycastTarget")
        .ReadOnly("rectTransform", &Graphic::GetRectTransform)
        .ReadOnly("canvas", &Graphic::GetCanvas)
        .Variable("material", &Graphic::GetMaterial, &Graphic::SetMaterial)
        .Plain()
        .Variable("color", &Graphic::GetColor, &Graphic::SetColor)
        .ReadOnly("depth", &Graphic::GetDepth);
}
EXPOSE(ClassTable, Graphic)

static void Bind(ClassTable<UI::MaskableGraphic>&) {}
EXPOSE(ClassTable, UI::MaskableGraphic)

static void Bind(ClassTable<Image>& type) {
    // SetNativeSize and material repeat names from Graphic but point to the functions of Image. A
    // pointer to a Graphic member reaches the Image version only if that function is virtual, so
    // these entries should not be dropped as duplicates.
    type.Function("SetNativeSize", &Image::SetNativeSize)
        .Variable("sprite", &Image::GetSprite, &Image::SetSprite)
        .Variable("type", &Image::GetImageType, &Image::SetImageType)
        .Variable("fillAmount", &Image::GetFillAmount, &Image::SetFillAmount)
        .Variable("material", &Image::GetMaterial, &Image::SetMaterial)
        .ReadOnly("minWidth", &Image::GetMinWidth)
        .ReadOnly("preferredWidth", &Image::GetPreferredWidth)
        .ReadOnly("minHeight", &Image::GetMinHeight)
        .ReadOnly("preferredHeight", &Image::GetPreferredHeight);
}
EXPOSE(ClassTable, Image)

EXPOSE_ENUM_VALUES("Engine.UI.Image.Type", Image::Type, Simple)

static void Bind(ClassTable<RawImage>& type) {
    using Action = const Sys::Action<>&;
    // LoadSprite is overloaded, so each entry states its full signature to select one: a single
    // string or two, followed by a callback in both cases. Both share one script name. The image
    // comes first in the signature, as the function belongs to RawImageExtensions.
    type.Function("SetNativeSize", &RawImage::SetNativeSize)
        .Function<void(RawImage&, const std::string&, Action)>("LoadSprite", &RawImageExtensions::LoadSprite)
        .Function<void(RawImage&, const std::string&, const std::string&, Action)>("LoadSprite", &RawImageExtensions::LoadSprite)
        .Variable("texture", &RawImage::GetTexture, &RawImage::SetTexture);
}
EXPOSE(ClassTable, RawImage)

static void Bind(ClassTable<UI::BaseMeshEffect>&) {}
EXPOSE(ClassTable, UI::BaseMeshEffect)

static void Bind(ClassTable<Shadow>& type) {
    type.Variable("effectColor", &Shadow::GetEffectColor, &Shadow::SetEffectColor)
        .Variable("effectDistance", &Shadow::GetEffectDistance, &Shadow::SetEffectDistance);
}
EXPOSE(ClassTable, Shadow)

static void Bind(ClassTable<UI::Outline>&) {}
EXPOSE(ClassTable, UI::Outline)

static void Bind(ClassTable<UI::RectMask2D>& type) {
    // The padding is changed through SetPadding, while the transform can be read but not replaced.
    type.Variable("padding", &UI::RectMask2D::GetPadding, &UI::RectMask2D::SetPadding)
        .ReadOnly("rectTransform", &UI::RectMask2D::GetRectTransform);
}
EXPOSE(ClassTable, UI::RectMask2D)

} // namespace Client
