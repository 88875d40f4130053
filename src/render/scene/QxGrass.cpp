/*
 * Gathers the positions of the enabled objects and hands at most ten to the shaders as global
 * properties. The objects share one list, and the last in it does the work for all in the late
 * frame.
 */
#include "render/scene/QxGrass.h"

#include "engine/graphics/shader/ShaderProperties.h"
#include "render/pipeline/cameras/Cameras.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(QxGrass) {}
ENGINE_DESCRIBE(QxGrassPos) {}

void QxGrass::Bend() {
    std::array<Vector4, 10> places;
    const size_t count = std::min(all.size(), places.size());
    static std::vector<Vector3> positions;
    positions.clear();
    for (const QxGrass* one : all) positions.push_back(one->transform->GetPosition());
    if (const Camera* camera = SrpEngine::Cameras::GetMainCamera(); camera && count < all.size()) {
        const auto away = [eye = camera->transform->GetPosition()](const Vector3& position) { return Maths::Distance(eye, position); };
        // Only splits the list: the ten nearest come first, in no particular order. Without a main
        // camera the first ten enabled are used.
        std::ranges::nth_element(positions, positions.begin() + static_cast<ptrdiff_t>(count), {}, away);
    }
    for (size_t i = 0; i < count; ++i) places[i] = {positions[i].x, positions[i].y, positions[i].z, 0};
    GlobalProperties::Get().SetFloat("_PositionArray", static_cast<float>(count));
    GlobalProperties::Get().SetVectorArray("_ObstaclePositions", places);
}

void QxGrass::OnLateFrame() {
    if (this == all.back()) Bend(); // once for all
}

void QxGrass::OnDisable() {
    std::erase(all, this);
    // Needed when the list becomes empty, as no late frame would then write the count of 0.
    Bend();
}

} // namespace Client
