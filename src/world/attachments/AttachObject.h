#pragma once

#include "core/LateTurn.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Client {

// Follows a point of an actor, at an offset that may depend on the actor's profession.
class AttachObject final : public ScriptBehaviour {
    ENGINE_TYPE(AttachObject, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Attached;

    struct PhysiqueConfig {
        int prof = 0;
        Vector3 position, rotation, scale = Vector3::one; // as seen from the parent; the second one in degrees

        static void Describe(TypeBuilder<PhysiqueConfig>& type);
    };

    void SetAttached(Transform* point) { attached = point; }
    void CleanAttached() { attached = nullptr; }
    void SetTransform(int prof); // unknown professions change nothing

private:
    std::vector<PhysiqueConfig> physiqueConfig;
    WeakRef<Transform> attached;
    Vector3 localPosition;
    Quaternion localRotation;
    bool isFixedRotation = false; // always turned the same way
    Quaternion worldRotation;

    void TakeOver(const AttachObject& source, const Copies& copies);
    void OnCreate() override;
    void OnLateFrame() override;
};

} // namespace Client
