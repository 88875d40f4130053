#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Engine {

class Camera;
class RenderTexture;

// A component that takes part in drawing. Callbacks other than `OnWillDraw` come only beside a camera, and only without a pipeline.
class CameraBehaviour : public ScriptBehaviour {
    ENGINE_TYPE(CameraBehaviour, ScriptBehaviour)

public:
    struct Calls {
        static constexpr Callback WillDraw{16, "OnWillDraw"}, BeforeCull{17, "OnBeforeCull"}, BeforeRender{18, "OnBeforeRender"},
            AfterRender{19, "OnAfterRender"}, Image{20, "OnImage"};
    };
    template <class T> static void NoteCallbacks(Type& type) {
        ScriptBehaviour::NoteCallbacks<T>(type);
        ENGINE_NOTE_CALLBACK(CameraBehaviour, WillDraw, Camera&);
        ENGINE_NOTE_CALLBACK(CameraBehaviour, BeforeCull);
        ENGINE_NOTE_CALLBACK(CameraBehaviour, BeforeRender);
        ENGINE_NOTE_CALLBACK(CameraBehaviour, AfterRender);
        ENGINE_NOTE_CALLBACK(CameraBehaviour, Image, RenderTexture&, RenderTexture&);
    }

    // These call the enabled ones beside the camera, in their order.
    static void BeforeCull(const Camera& camera);
    static void BeforeRender(const Camera& camera);
    static void AfterRender(const Camera& camera);
    void Image(RenderTexture& source, RenderTexture& destination);
    // Calls all that sit beside a renderer that this cull has found.
    static void WillDraw(Camera& camera, int cull);

    bool Wants(const Callback& callback) const { return HasCallback(callback) && IsActiveAndEnabled(); }

protected:
    virtual void OnWillDraw(Camera&) {} // a renderer beside this is seen; it may still change materials
    virtual void OnBeforeCull() {}
    virtual void OnBeforeRender() {}
    virtual void OnAfterRender() {}
    // If nothing is written to the destination, the picture stays as it is.
    virtual void OnImage(RenderTexture& /*source*/, RenderTexture& /*destination*/) {}

private:
    template <auto Method, class... A> void Call(const Callback& callback, A&... arguments);
    template <auto Method> static void CallAll(const Camera& camera, const Callback& callback);
    static std::span<const Type* const> DrawWatchers();
};

} // namespace Engine
