/*
 * Holds the texts to draw ahead and finds the font for each by its name.
 */
#include "render/quality/TextWarmupSetting.h"

namespace SrpEngine {

void TextWarmupSetting::TextItem::Describe(TypeBuilder<TextItem>& type) {
    type.Field("fontName", &TextItem::fontName).Field("fontSize", &TextItem::fontSize).Field("content", &TextItem::content);
}

ENGINE_DESCRIBE(TextWarmupSetting) {
    type.Field("isUseCollect", &TextWarmupSetting::isUseCollect)
        .Field("fontList", &TextWarmupSetting::fontList)
        .Field("textList", &TextWarmupSetting::textList);
}

// Empty entries are passed over, and of equal names the first wins. An unknown name gives the
// built-in font.
Font* TextWarmupSetting::FindFont(std::string_view name) const {
    for (const Ref<Font>& font : fontList)
        if (font && font->name == name) return font.Get();
    return Font::BuiltIn();
}

} // namespace SrpEngine
