#pragma once

#include "engine/graphics/Texture.h"
#include "engine/object/Actions.h"
#include "render/looks/MaterialMgr.h"

namespace Client {

class ActorRender;

// What changes the looks of a figure over time.
class RenderEffect {
public:
    explicit RenderEffect(ActorRender& actor) : actor(actor) {}

protected:
    ActorRender& actor;

    template <class F> void EachMaterial(F&& visit);
    void ResumeLooks(); // all that else is wanted of the materials, after an effect has wiped it
};

// Until it is stopped.
class DissolveEffect : RenderEffect {
public:
    using RenderEffect::RenderEffect;

    void Play(Texture* texture); // anew, if there is a texture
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

// The figure stays as it is at the end, until the effect is stopped.
class FadeEffect : RenderEffect {
public:
    using RenderEffect::RenderEffect;

    void Play(bool fadeIn, float seconds, const Sys::Action<>& onEnd);
    void Stop(); // calls nobody
    void Update();
    void Forget();
    bool IsShown() const { return isDirty; }
    void Show(Material& material) const;

private:
    float alpha = 0, speed = 0; // the latter a second, below 0 when fading out
    bool isPlaying = false, isDirty = false;
    Sys::Action<> callback;
};

// A short flash along the edges.
class BlinkEffect : RenderEffect {
public:
    using RenderEffect::RenderEffect;

    void Play(const Color& newColor); // not while there is one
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
