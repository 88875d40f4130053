#pragma once

#include "engine/graphics/Material.h"
#include "engine/tween/TweenSystem.h"

namespace Tweening {

// Tweens of a colour of a material, which is their target.
struct MaterialTweens {
    static Ref<Tweener> Color(Material& material, const Engine::Color& to, const std::string& property, float seconds);
    static Ref<Tweener> Fade(Material& material, float to, const std::string& property, float seconds);
};

} // namespace Tweening
