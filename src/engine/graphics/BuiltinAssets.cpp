/*
 * Looks up built-in textures and meshes in a table that pairs a name with a maker function and the
 * object it made.
 */
#include "engine/graphics/BuiltinAssets.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Primitives.h"
#include "engine/object/ForGood.h"

#include <map>

namespace Engine {

namespace {

struct Entry {
    // Called once, at the first request; until then `object` is null.
    Ref<Object> (*make)();
    Ref<Object> object;
};

template <uint8_t R, uint8_t G, uint8_t B> Ref<Object> MakeTexture() {
    constexpr int size = 4;
    const std::vector<Color32> pixels(size * size, Color32{R, G, B, 255});
    Ref<Texture2D> texture = New<Texture2D>();
    texture->width = texture->height = size;
    texture->mipmaps = false;
    texture->linear = true;
    texture->SetRawTextureData(std::as_bytes(std::span(pixels)));
    return texture;
}

// Never destroyed, as the assets in it stay until the process ends.
std::map<std::string_view, Entry>& Entries() {
    // The keys are views and own no text, so a new entry needs a name that lives as long as the
    // table, such as a literal.
    static auto& entries = ForGood(std::map<std::string_view, Entry>{
        {"builtin/white", {MakeTexture<255, 255, 255>}},
        {"builtin/black", {MakeTexture<0, 0, 0>}},
        {"builtin/gray", {MakeTexture<128, 128, 128>}},
        {"builtin/red", {MakeTexture<255, 0, 0>}},
        {"builtin/bump", {MakeTexture<128, 128, 255>}},
        {"builtin/cube", {&Primitives::MakeCube}},
        {"builtin/plane", {&Primitives::MakePlane}},
        {"builtin/capsule", {&Primitives::MakeCapsule}},
    });
    return entries;
}

} // namespace

Ref<Object> BuiltinAssets::Find(std::string_view name) {
    const auto entry = Entries().find(name);
    if (entry == Entries().end()) return nullptr;
    // A reference into the table, so that the new object is kept there. Later callers get the same
    // object and see changes made to it.
    Ref<Object>& object = entry->second.object;
    if (!object) {
        object = entry->second.make();
        // "builtin/white" becomes "white". Without a slash, rfind gives npos, which plus 1 wraps
        // to 0 and keeps the whole name.
        object->name = name.substr(name.rfind('/') + 1);
    }
    return object;
}

} // namespace Engine
