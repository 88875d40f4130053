#pragma once

#include "core/LateTurn.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Client {

using namespace Engine;

// Bends grass away from the object. Only the ten nearest to the main camera do.
class QxGrass : public ScriptBehaviour {
    ENGINE_TYPE(QxGrass, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Shades;

private:
    static inline std::vector<const QxGrass*> all; // enabled ones

    static void Bend();
    void OnEnable() override { all.push_back(this); }
    void OnLateFrame() override;
    void OnDisable() override;
};

// The same, as some scenes name it.
class QxGrassPos : public QxGrass {
    ENGINE_TYPE(QxGrassPos, QxGrass)
};

} // namespace Client
