#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Logs the matrix of the camera beside it.
class GetCameraMatrix : public ScriptBehaviour {
    ENGINE_TYPE(GetCameraMatrix, ScriptBehaviour)

public:
    bool showMatrix = false; // once

    void GetAttachCameraMatrix() const;
    static void ShowMatrix(const Matrix4x4& matrix); // column by column

private:
    void OnFrame() override {
        if (std::exchange(showMatrix, false)) GetAttachCameraMatrix();
    }
};

// Authors' tools mark objects with these. In the game they do nothing.
class DrawColorBoxColider : public ScriptBehaviour {
    ENGINE_TYPE(DrawColorBoxColider, ScriptBehaviour)

public:
    int layer = 0;
    Engine::Color Color = Engine::Color::black;

private:
    void OnCreate() override { Destroy(this); }
};
class SceneObjectAttachReplace : public ScriptBehaviour {
    ENGINE_TYPE(SceneObjectAttachReplace, ScriptBehaviour)
};
class SceneFlyCollider : public ScriptBehaviour {
    ENGINE_TYPE(SceneFlyCollider, ScriptBehaviour)
};

} // namespace Client
