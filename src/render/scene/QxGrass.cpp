#include "render/scene/QxGrass.h"

#include "engine/graphics/shader/ShaderProperties.h"

namespace Client {

ENGINE_DESCRIBE(QxGrass) {}

void QxGrass::Bend() {
    std::array<Vector4, 10> places;
    const size_t count = std::min(all.size(), places.size());
    for (size_t i = 0; i < count; ++i) {
        const Vector3 position = all[i]->transform->GetPosition();
        places[i] = {position.x, position.y, position.z, 0};
    }
    GlobalProperties::Get().SetFloat("_PositionArray", static_cast<float>(count));
    GlobalProperties::Get().SetVectorArray("_ObstaclePositions", places);
}

void QxGrass::OnLateFrame() {
    if (this == all.back()) Bend(); // once for all
}

void QxGrass::OnDisable() {
    std::erase(all, this);
    Bend();
}

} // namespace Client
