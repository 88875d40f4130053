#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/renderers/LODGroup.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "world/attachments/AttachTransform.h"

namespace Client {

// A figure of the game that plays in a cut-scene as long as this exists. Afterwards it is as it was before, or as a later scene has it.
class BorrowedActor {
public:
    explicit BorrowedActor(SceneObject& actor);
    ~BorrowedActor();
    BorrowedActor(const BorrowedActor&) = delete;

    void Replace(const SceneObject& placeholder); // hangs where it hangs
    void ShowFinest();                            // without reduced meshes

    SceneObject* GetActor() const { return actor.Get(); }

    // Called for each copy of a figure. It has no part in the scene, and is as the figure was before.
    static void LeaveOut(Animator& copy, const Animator& source, const Copies& copies);

private:
    struct State {
        bool isActive, isRiding;
        Vector3 position, scale;
        Quaternion rotation;
        WeakRef<AttachTransform> mark; // that of an earlier scene
    };
    const WeakRef<SceneObject> actor;
    State before;
    WeakRef<AttachTransform> mark;
    WeakRef<LODGroup> levels;
    std::vector<WeakRef<SkinnedMeshRenderer>> reduced;

    void PutBack(const SceneObject& figure) const;
};

} // namespace Client
