#pragma once

namespace Engine {
class SceneObject;
}

namespace Client {

// Scripts call this for each effect that they show. Effects need no order of their own, so nothing happens.
struct EffectOrderGroup {
    static void RefreshRenderOrder(Engine::SceneObject*) {}
    static void OnGameStop() {}
};

} // namespace Client
