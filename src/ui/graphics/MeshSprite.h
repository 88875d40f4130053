#pragma once

#include "engine/graphics/geometry/Sprite.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Shows a sprite as the mesh of the renderer beside it. All of them share one material.
class MeshSprite : public ScriptBehaviour {
    ENGINE_TYPE(MeshSprite, ScriptBehaviour)

public:
    Sprite* GetSprite() const { return sprite.Get(); }
    void SetSprite(Sprite* value); // null leaves the last mesh, without a picture

private:
    Ref<Sprite> sprite;
    Ref<Sys::Object> kept; // as long as `sprite` is shown

    void OnCreate() override;
    void Show();
};

} // namespace Client
