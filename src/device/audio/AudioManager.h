#pragma once

#include "assets/AssetID.h"
#include "core/BehaviourSingleton.h"
#include "device/audio/AudioItem.h"

namespace Kestrom {

// Plays sounds at a place, or following an object.
class AudioManager final : public BehaviourSingleton<AudioManager> {
    ENGINE_TYPE(AudioManager, ScriptBehaviour)

public:
    static Ref<IAudioPlayer> Play(AudioItem* item, const Vector3& position = {});
    static Ref<IAudioPlayer> Play(AudioItem* item, Transform* trans);
    static void PlayAndForget(AudioItem* item, const Vector3& position = {}) { Play(item, position); }
    static void PlayAndForget(AudioItem* item, Transform* trans) { Play(item, trans); }
    // Play an item by name, or have it played by `start` once it is there. It stays loaded until it has played.
    static void PlayAndForget(const AssetID& item, const Vector3& position = {});
    static void PlayAndForget(const AssetID& item, Transform* trans);
    using Starter = std::function<Ref<IAudioPlayer>(AudioItem*)>;
    static void PlayAndForget(const AssetID& item, Starter start);
    static void StopAll();
    static void OnGameStop(); // also of sounds that are still on their way

private:
    Ref<AudioSourcePool> sourcePool;
    std::vector<Ref<IAudioController>> controllers; // in the order in which they were started

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override { FinishControllers(); }
    Ref<IAudioController> Start(AudioItem* item, const Vector3& position, Transform* trans);
    void StopControllers();
    void FinishControllers();
};

} // namespace Kestrom
