#pragma once

#include "core/Singleton.h"
#include "engine/graphics/Texture2D.h"

#include <map>

namespace Kestrom {

// Puts textures on one sheet. Requests for the same textures share a sheet for as long as something draws with it.
class TextureCombiner : public Singleton<TextureCombiner> {
    ENGINE_TYPE(TextureCombiner, Singleton<TextureCombiner>)

public:
    struct Sheet {
        Ref<Texture2D> atlas;
        std::vector<Rect> places; // from 0 to 1, in the order asked for
    };
    Sheet Combine(std::span<Texture* const> textures); // null counts as a white texture

private:
    struct AtlasCache {
        WeakRef<Texture2D> atlas;
        std::vector<Rect> places; // in the order of the key
    };
    std::map<std::vector<int>, AtlasCache> cache; // by the ids of the textures, each once
};

} // namespace Kestrom
