#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/graphics/Interfaces.h"

namespace Kestrom {

// Gives the graphic beside it a material whose shader clips. Graphics of one material share the copy, so they still draw together.
class UIClipModifier : public ScriptBehaviour, public UI::IMaterialModifier {
    ENGINE_TYPE(UIClipModifier, ScriptBehaviour)

public:
    Material* ModifyMaterial(Material* base) override;
};

} // namespace Kestrom
