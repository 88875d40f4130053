/*
 * Tweens a named colour of a material, or just its alpha, by giving `TweenSystem` a getter and a
 * setter bound to a small helper object. The helper keeps the material and the property name
 * together, as the tween's delegates pass neither.
 */
#include "engine/tween/MaterialTweens.h"

namespace Tweening {

namespace {

class MaterialColor final : public Sys::Object {
    ENGINE_TYPE(MaterialColor, Sys::Object)

public:
    MaterialColor(Material& material, PropertyName name) : material(&material), name(name) {}
    Color Get() const { return material->GetColor(name); }
    void Set(Color color) { material->SetColor(name, color); }

private:
    Ref<Material> material;
    PropertyName name;
};
ENGINE_DESCRIBE(MaterialColor) {}

} // namespace

Ref<Tweener> MaterialTweens::Color(Material& material, const Engine::Color& to, const std::string& property, float seconds) {
    const Ref<MaterialColor> color = New<MaterialColor>(material, property);
    const Ref<Tweener> tween =
        TweenSystem::To<Engine::Color>(Bind<&MaterialColor::Get>(*color), Bind<&MaterialColor::Set>(*color), to, seconds);
    // The delegates are bound to the helper, so the material itself has to be named as the target.
    tween->SetTarget(&material);
    return tween;
}

Ref<Tweener> MaterialTweens::Fade(Material& material, float to, const std::string& property, float seconds) {
    const Ref<MaterialColor> color = New<MaterialColor>(material, property);
    const Ref<Tweener> tween = TweenSystem::ToAlpha(Bind<&MaterialColor::Get>(*color), Bind<&MaterialColor::Set>(*color), to, seconds);
    tween->SetTarget(&material);
    return tween;
}

} // namespace Tweening
