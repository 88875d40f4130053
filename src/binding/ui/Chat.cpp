#include "binding/Table.h"
#include "ui/chat/EmojiText.h"
#include "ui/chat/RichTextGroup.h"

namespace Client {

using EmojiTextSpace::EmojiText;
static void Bind(ClassTable<EmojiText>& type) {
    type.Function("BuildEmojiLookUp", &EmojiText::BuildEmojiLookUp)
        .Function("Clear", &EmojiText::Clear)
        .Function("GetRectSize", &EmojiText::GetRectSize)
        .Function("AddClickListener", &EmojiText::AddClickListener)
        .ReadOnly("preferredWidth", &EmojiText::GetPreferredWidth)
        .ReadOnly("preferredHeight", &EmojiText::GetPreferredHeight)
        .Variable("IconScale", &EmojiText::GetIconScale, &EmojiText::SetIconScale)
        .Variable("Padding", &EmojiText::GetPadding, &EmojiText::SetPadding)
        .Variable("text", &EmojiText::GetText, &EmojiText::SetText);
}
EXPOSE(ClassTable, EmojiText)

using Kestrom::RichTextGroup;
using Kestrom::RichTextGroup2;
template <class T> static void BindParagraph(ClassTable<T>& type) { type.Function("Clear", &T::Clear).Function("AddText", &T::AddText); }
static void Bind(ClassTable<RichTextGroup>& type) { BindParagraph(type); }
EXPOSE(ClassTable, RichTextGroup)
static void Bind(ClassTable<RichTextGroup2>& type) { BindParagraph(type); }
EXPOSE(ClassTable, RichTextGroup2)

using Kestrom::FlowLayoutGroup;
static void Bind(ClassTable<FlowLayoutGroup>& type) { type.ReadOnly("Spacing", &FlowLayoutGroup::spacing); }
EXPOSE(ClassTable, FlowLayoutGroup)

} // namespace Client
