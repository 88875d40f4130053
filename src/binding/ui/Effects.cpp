#include "binding/Table.h"
#include "ui/effects/ShapeEffects.h"

namespace Client {

using namespace Kestrom;

static void Bind(ClassTable<UIGradient>& type) {
    type.Variable("Color1", &UIGradient::GetColor1, &UIGradient::SetColor1)
        .Variable("Color2", &UIGradient::GetColor2, &UIGradient::SetColor2);
}
EXPOSE(ClassTable, UIGradient)

static void Bind(ClassTable<UIImageMirror>& type) {
    type.ReadOnly("minHeight", &UIImageMirror::GetMinHeight)
        .ReadOnly("minWidth", &UIImageMirror::GetMinWidth)
        .ReadOnly("preferredHeight", &UIImageMirror::GetPreferredHeight)
        .ReadOnly("preferredWidth", &UIImageMirror::GetPreferredWidth);
}
EXPOSE(ClassTable, UIImageMirror)

} // namespace Client
