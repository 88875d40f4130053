#pragma once

#include "engine/scene/ScriptableObject.h"
#include "engine/ui/text/Font.h"

namespace SrpEngine {

// Texts whose characters are drawn ahead.
class TextWarmupSetting : public ScriptableObject {
    ENGINE_TYPE(TextWarmupSetting, ScriptableObject)

public:
    struct TextItem {
        std::string fontName; // of one in the list; else it is the built-in font
        int fontSize = 0;
        std::string content;

        static void Describe(TypeBuilder<TextItem>& type);
    };

    bool isUseCollect = false; // for authors
    std::vector<Ref<Font>> fontList;
    std::vector<TextItem> textList;

    Font* FindFont(std::string_view name) const;
};

} // namespace SrpEngine
