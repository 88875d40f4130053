#include "binding/Table.h"
#include "engine/ui/text/Text.h"
#include "engine/ui/text/TextMesh.h"

namespace Client {

using UI::Text;

static void Bind(ClassTable<Text>& type) {
    type.Variable("font", &Text::GetFont, &Text::SetFont)
        .Variable("text", &Text::GetText, &Text::SetText)
        .Variable("alignment", &Text::GetAlignment, &Text::SetAlignment)
        .Variable("fontSize", &Text::GetFontSize, &Text::SetFontSize)
        .Variable("lineSpacing", &Text::GetLineSpacing, &Text::SetLineSpacing)
        .ReadOnly("minWidth", &Text::GetMinWidth)
        .ReadOnly("preferredWidth", &Text::GetPreferredWidth)
        .ReadOnly("minHeight", &Text::GetMinHeight)
        .ReadOnly("preferredHeight", &Text::GetPreferredHeight);
}
EXPOSE(ClassTable, Text)

static void Bind(ClassTable<TextMesh>& type) {
    type.NoConstructor()
        .Variable("text", &TextMesh::text)
        .Variable("font", &TextMesh::font)
        .Variable("fontSize", &TextMesh::fontSize)
        .Variable("offsetZ", &TextMesh::offsetZ)
        .Variable("alignment", &TextMesh::alignment)
        .Variable("anchor", &TextMesh::anchor)
        .Variable("lineSpacing", &TextMesh::lineSpacing)
        .Variable("color", &TextMesh::color);
}
EXPOSE(ClassTable, TextMesh)

static void Bind(EnumTable<TextAnchor>& type) {
    type.Value("UpperLeft", TextAnchor::UpperLeft)
        .Value("UpperCenter", TextAnchor::UpperCenter)
        .Value("UpperRight", TextAnchor::UpperRight)
        .Value("MiddleLeft", TextAnchor::MiddleLeft)
        .Value("MiddleCenter", TextAnchor::MiddleCenter)
        .Value("MiddleRight", TextAnchor::MiddleRight);
}
EXPOSE(EnumTable, TextAnchor, "Engine.TextAnchor")

} // namespace Client
