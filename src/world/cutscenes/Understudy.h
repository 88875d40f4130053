#pragma once

#include "engine/graphics/renderers/LODGroup.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "world/attachments/AttachTransform.h"

namespace Client {

// A figure of the game that plays in a cut-scene, and how it was before.
class Understudy {
public:
    explicit Understudy(SceneObject& actor);

    void Replace(const SceneObject& placeholder); // takes its place, and hangs where it hangs
    void ShowFinest();                            // without reduced meshes
    void Revert() const;

    SceneObject* GetActor() const { return actor.Get(); }

private:
    WeakRef<SceneObject> actor;
    bool activeSelf;
    Vector3 localPosition, localScale;
    Quaternion localRotation;
    WeakRef<AttachTransform> attachment;
    WeakRef<LODGroup> levels;
    std::vector<WeakRef<SkinnedMeshRenderer>> reduced;
};

} // namespace Client
