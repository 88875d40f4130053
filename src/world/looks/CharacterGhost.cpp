/*
 * Bakes the pose of a skinned mesh into still objects at set intervals and fades each one through
 * `_Alpha` on its own material. `ShowGhost` picks the list of a type and sets the times;
 * `OnLateFrame` then adds ghosts through `ShowNext` and ends the run at `hideGhostTime`.
 * `curGhostList` points into `ghostListDict` and is null between runs.
 */
#include "world/looks/CharacterGhost.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Client {

ENGINE_DESCRIBE(CharacterGhost) { type.Field("material", &CharacterGhost::material); }

void CharacterGhost::ShowGhost(int type, int maxGhostNum, int, float timeInterval) {
    if (type > maxGhostTypeNum)
        return Debug::LogError("error ghost type, max:" + std::to_string(maxGhostTypeNum) + " type:" + std::to_string(type));
    CloseRun();
    curGhostList = &ghostListDict[type];
    curMaxGhostNum = static_cast<size_t>(std::max(maxGhostNum, 0));
    ghostInterval = timeInterval;
    nextGhostTime = Time::Real();
    // With 5 ghosts every 0.2 s and a `speedFactor` of 2.5, the last one comes after 0.8 s and
    // fades for 0.4 s, so the run ends after 1.2 s.
    hideGhostTime = nextGhostTime + (maxGhostNum - 1) * ghostInterval + 1 / speedFactor; // when the last one has faded
}

// The earlier time wins, so this can bring the end forward but not put it off.
void CharacterGhost::Stop(float time) { hideGhostTime = std::min(hideGhostTime, Time::Real() + time); }

void CharacterGhost::CloseRun() {
    if (curGhostList)
        for (const GhostInfo& ghost : *curGhostList)
            if (ghost.object) ghost.object->SetActive(false);
    curGhostList = nullptr;
    curGhostIdx = 0;
}

void CharacterGhost::OnStart() {
    if (!skinnedMeshRenderer) skinnedMeshRenderer = GetComponentInChildren<SkinnedMeshRenderer>();
}

void CharacterGhost::OnLateFrame() {
    if (!curGhostList) return;
    const double now = Time::Real();
    if (now >= hideGhostTime) return CloseRun();
    if (skinnedMeshRenderer && curGhostIdx < curMaxGhostNum && now >= nextGhostTime) ShowNext(now);
    // Entries from `curGhostIdx` on may be left from a longer run; they are hidden and stay
    // untouched.
    for (size_t i = 0; i < curGhostIdx; ++i) {
        const GhostInfo& ghost = (*curGhostList)[i];
        ghost.material->SetFloat("_Alpha", Maths::Clamp01(1 - static_cast<float>(now - ghost.showTime) * speedFactor));
    }
}

void CharacterGhost::ShowNext(double now) {
    if (curGhostIdx == curGhostList->size()) curGhostList->emplace_back();
    GhostInfo& ghost = (*curGhostList)[curGhostIdx++];
    if (!ghost.object) ghost = MakeGhost(); // the first time, or its scene is gone
    ghost.showTime = now;
    ghost.object->layer = skinnedMeshRenderer->GetLayer(); // seen by whoever sees the figure
    ghost.object->SetActive(true);
    const Transform& figure = *skinnedMeshRenderer->transform;
    ghost.object->transform->SetPositionAndRotation(figure.GetPosition(), figure.GetRotation());
    // Counts from this frame and not from the planned time, so a long frame is not followed by a
    // burst of ghosts.
    nextGhostTime = now + ghostInterval;
}

CharacterGhost::GhostInfo CharacterGhost::MakeGhost() const {
    // `ShowNext` has already moved the index on, so the first ghost gets the number 0.
    const Ref<SceneObject> object = SceneObject::Make("ghost" + std::to_string(curGhostIdx - 1), root.Get());
    const Ref<Mesh> mesh = New<Mesh>();
    skinnedMeshRenderer->BakeMesh(*mesh);
    const Ref<Material> own = material ? New<Material>(*material) : New<Material>();
    object->AddComponent<MeshFilter>()->SetSharedMesh(mesh.Get());
    auto* renderer = object->AddComponent<MeshRenderer>();
    renderer->shadowCastingMode = Rendering::ShadowCastingMode::Off;
    renderer->receiveShadows = false;
    renderer->SetMaterial(own.Get());
    return {object, own};
}

void CharacterGhost::SetSkinnedMeshRenderer(SkinnedMeshRenderer* renderer) {
    skinnedMeshRenderer = renderer;
    DestroyGhosts();
}

void CharacterGhost::DestroyGhosts() {
    // Comes first, because it goes through the list that the next line takes out of the map.
    CloseRun();
    for (const auto& [type, ghosts] : std::exchange(ghostListDict, {}))
        for (const GhostInfo& ghost : ghosts)
            if (ghost.object) Destroy(ghost.object.Get());
}

} // namespace Client
