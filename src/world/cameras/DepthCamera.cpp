#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Marks cameras in content. Nothing reads it.
class DepthCamera final : public ScriptBehaviour {
    ENGINE_TYPE(DepthCamera, ScriptBehaviour)
};
ENGINE_DESCRIBE(DepthCamera) {}

} // namespace Client
