/*
 * Collects fonts whose texture was rebuilt and, from Update, has their texts built anew in one go.
 * All fonts share one timer, so a rebuild of one puts off the others too.
 */
#include "ui/text/FontTextureReBuild.h"

#include "engine/platform/Time.h"
#include "engine/ui/text/Text.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(FontTextureReBuild) {}

FontTextureReBuild::FontTextureReBuild() { Font::textureRebuilt += Bind<&FontTextureReBuild::OnTextureRebuilt>(*this); }

void FontTextureReBuild::OnTextureRebuilt(Font* font) {
    if (!isOpen || !font) return;
    if (std::ranges::find(dirtyFonts, font) == dirtyFonts.end()) dirtyFonts.push_back(font);
    nextRefreshTime = Time::GetTime() + 1;
}

void FontTextureReBuild::Update() {
    if (!isOpen || !isCanRefresh || dirtyFonts.empty() || Time::GetTime() < nextRefreshTime) return;
    // The list is emptied first, so a font noted during the loop goes into the new list.
    for (const Ref<Font>& font : std::exchange(dirtyFonts, {}))
        if (font) UI::Text::RebuildAllUsing(*font);
}

} // namespace Client
