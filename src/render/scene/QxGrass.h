#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Client {

using namespace Engine;

// Grass bends away from the object. There may be ten of them.
class QxGrass : public ScriptBehaviour {
    ENGINE_TYPE(QxGrass, ScriptBehaviour)

    static inline std::vector<const QxGrass*> all; // enabled ones

    static void Bend();
    void OnEnable() override { all.push_back(this); }
    void OnLateFrame() override;
    void OnDisable() override;
};

} // namespace Client
