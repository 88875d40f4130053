#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

using namespace Engine;

// A kind of clouds.
struct ToonCloudConfig {
    float animTime = 0;                // seconds that one is in the sky, as its shader knows, too
    int maxCount = 0;                  // at once
    std::vector<Ref<SceneObject>> gos; // to choose from

    static void Describe(TypeBuilder<ToonCloudConfig>& type);
};

// Sends the clouds of one kind over the sky.
class ToonCloudPlayer {
public:
    explicit ToonCloudPlayer(const ToonCloudConfig& config);
    void Update();

private:
    struct Cloud {
        std::vector<Ref<MeshRenderer>> renderers;
        float startTime = 0;

        explicit Cloud(const SceneObject& object);
        void Show(bool isShown) const;
        void Play(float offsetTime);
    };
    float animTime;
    size_t maxCount;
    std::vector<Cloud> playing, idle;

    void RandomPlay(bool staggers);
};

// Clouds of meshes. They come and go as long as this is enabled.
class ToonCloudSetting : public ScriptBehaviour {
    ENGINE_TYPE(ToonCloudSetting, ScriptBehaviour)

public:
    std::vector<ToonCloudConfig> toonCloudConfigs;

private:
    std::vector<ToonCloudPlayer> players;

    void OnEnable() override;
    void OnFrame() override {
        for (ToonCloudPlayer& player : players) player.Update();
    }
};

} // namespace Client
