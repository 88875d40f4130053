#pragma once

#include "engine/graphics/Texture.h"
#include "engine/object/Actions.h"
#include "render/looks/MaterialMgr.h"

namespace Client {

class ActorRender;

// Base of the effects that change a figure's looks over time.
class RenderEffect {
public:
    explicit RenderEffect(ActorRender& actor) : actor(actor) {}
    RenderEffect& operator=(const RenderEffect&) { return *this; } // a copied figure goes on with the effect, on its own materials

protected:
    ActorRender& actor;

    template <class F> void EachMaterial(F&& visit);
    void ResumeLooks(); // restores all other changes to the materials, after an effect has wiped them
};

// Dissolves the figure until it is stopped.
class DissolveEffect : RenderEffect {
public:
    using RenderEffect::RenderEffect;

    void Play(Texture* texture); // restarts if there is a texture
    void Stop();
    void Update();
    void Forget() { isPlaying = false; } // without a trace on the materials
    bool IsShown() const { return isPlaying; }
    void Show(Material& material) const;

private:
    Ref<Texture> dissolveTexture;
    float gone = 0; // how much of it, 0 to 1
    bool isPlaying = false;
};

// Fades the figure in or out. It stays as it is at the end until the effect is stopped.
class FadeEffect : RenderEffect {
public:
    using RenderEffect::RenderEffect;
    FadeEffect& operator=(const FadeEffect& other); // the callback stays with the other one

    void Play(bool fadeIn, float seconds, const Sys::Action<>& onEnd);
    void Stop(); // without a callback
    void Update();
    void Forget();
    bool IsShown() const { return isDirty; }
    void Show(Material& material) const;

private:
    float alpha = 0, speed = 0; // `speed` is the change a second, below 0 when fading out
    bool isPlaying = false, isDirty = false;
    Sys::Action<> callback;
};

// A short flash along the edges.
class BlinkEffect : RenderEffect {
public:
    using RenderEffect::RenderEffect;

    void Play(const Color& newColor); // ignored during a flash
    void Stop();
    void Update();
    void Forget() { isPlaying = false; }
    bool IsShown() const { return isPlaying; }
    void Show(Material& material) const;

private:
    Color color;
    float intensity = 0;
    float fadeIn = 0, hold = 0, fadeOut = 0; // seconds left
    bool isPlaying = false;
};

} // namespace Client
