#pragma once

#include "core/Singleton.h"
#include "engine/ui/text/Font.h"

namespace Client {

// Makes the texts of a font again once its texture has been quiet for a second. Off at first, as the UI looks after its texts itself.
class FontTextureReBuild : public Kestrom::Singleton<FontTextureReBuild> {
    ENGINE_TYPE(FontTextureReBuild, Kestrom::Singleton<FontTextureReBuild>)

public:
    FontTextureReBuild();

    void SetIsOpen(bool value) { isOpen = value; }           // notes fonts
    void SetCanRefresh(bool value) { isCanRefresh = value; } // and acts
    void Update();
    void OnGameStop() { dirtyFonts.clear(); }

private:
    bool isOpen = false, isCanRefresh = false;
    float nextRefreshTime = 0;
    std::vector<Ref<Font>> dirtyFonts;

    void OnTextureRebuilt(Font* font);
};

} // namespace Client
