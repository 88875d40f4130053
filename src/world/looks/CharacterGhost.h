#pragma once

#include "core/LateTurn.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/scene/ScriptBehaviour.h"

#include <map>

namespace Client {

// Leaves still copies of a moving figure behind, which fade one after the other. Each type of ghosts keeps its objects, with the poses of
// its first run.
class CharacterGhost final : public ScriptBehaviour {
    ENGINE_TYPE(CharacterGhost, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Shades;

    Ref<Material> material; // of which each ghost has a copy
    Ref<Transform> root;    // below which they stand

    static CharacterGhost* Bind(SceneObject& object) { return object.GetOrAddComponent<CharacterGhost>(); }

    void ShowGhost(int type, int maxGhostNum, int maxConcurrentGhostNum, float timeInterval); // real seconds; the third one is not needed
    void Stop(float time);                                                                    // within this many seconds
    void SetMaxGhostTypeNum(int type) { maxGhostTypeNum = type; }
    void SetSpeedFactor(float factor) { speedFactor = factor; }
    void SetSkinnedMeshRenderer(SkinnedMeshRenderer* renderer); // ends all ghosts

private:
    struct GhostInfo {
        WeakRef<SceneObject> object;
        Ref<Material> material;
        double showTime = 0;
    };
    using Ghosts = std::vector<GhostInfo>;

    WeakRef<SkinnedMeshRenderer> skinnedMeshRenderer;
    std::map<int, Ghosts> ghostListDict; // by type
    Ghosts* curGhostList = nullptr;      // while a run is on
    int maxGhostTypeNum = 2;
    size_t curGhostIdx = 0, curMaxGhostNum = 5;
    double ghostInterval = 0.2, nextGhostTime = 0, hideGhostTime = 0;
    float speedFactor = 2.5f; // the share of its opacity that a ghost loses in a second

    void CloseRun();
    void ShowNext(double now);
    GhostInfo MakeGhost() const;
    void DestroyGhosts();

    void OnStart() override;
    void OnLateFrame() override;
    void OnDisable() override { CloseRun(); }
    void OnDestroy() override { DestroyGhosts(); }
};

} // namespace Client
