#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"

namespace Engine {

// A pass of a shader with keywords.
struct ShaderVariant {
    Ref<Shader> shader;
    std::string pass;                  // its name
    std::vector<std::string> keywords; // `SKINNED`: for figures that follow bones
    Ref<Material> material;            // like one that it is drawn with, if its pictures or its blending are unusual

    bool operator==(const ShaderVariant&) const = default;
    static void Describe(TypeBuilder<ShaderVariant>& type);
};

// Variants that a game will need. Compiled ahead, they don't interrupt the game when they are first seen.
class ShaderVariantCollection : public Object {
    ENGINE_TYPE(ShaderVariantCollection, Object)

public:
    std::vector<ShaderVariant> variants;

    bool Add(const ShaderVariant& variant); // false if it is there already
    bool Remove(const ShaderVariant& variant);
    bool Contains(const ShaderVariant& variant) const;
    void Clear() { variants.clear(); }
    int GetCount() const { return static_cast<int>(variants.size()); }
    void WarmUp(); // compiles them all and draws nothing with each, as drivers finish a program at its first draw
};

} // namespace Engine
