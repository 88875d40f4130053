#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Fades a figure in or out, with materials that are authored for this. The renderers keep these materials afterwards.
class ActorFadeout final : public ScriptBehaviour {
    ENGINE_TYPE(ActorFadeout, ScriptBehaviour)

public:
    struct RenderItem {
        Ref<Renderer> renderer;
        Ref<Material> materal; // for fading

        void SetColor(const Color& color);
        static void Describe(TypeBuilder<RenderItem>& type);

    private:
        PropertyBlock propertyBlock;
    };

    // A new fade ends the one under way, and calls its callback.
    void Fadeout(float time, const Sys::Action<>& callback) { Begin(fadeout, fadein, time, callback); }
    void Fadein(float time, const Sys::Action<>& callback) { Begin(fadein, fadeout, time, callback); }
    int GetListSize() const { return static_cast<int>(renderList.size()); }

private:
    struct Fade {
        float left = 0, total = 0; // seconds
        bool isOn = false;
        Sys::Action<> callback;
    };

    std::vector<RenderItem> renderList;
    Fade fadeout, fadein;

    void Begin(Fade& fade, Fade& other, float time, const Sys::Action<>& callback);
    void End(Fade& fade);
    void SetAlpha(float alpha);
    void OnFrame() override;
};

} // namespace Client
