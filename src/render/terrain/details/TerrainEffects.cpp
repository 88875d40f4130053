/*
 * Passes touches on to the shaders that draw plants. TerrainEffects calls the enlisted effects of
 * the wanted type, and the touch effect writes the position of its newest living trigger into the
 * command buffer, for the draws recorded after it.
 */
#include "render/terrain/details/TerrainEffects.h"

#include "render/terrain/TerrainCore.h"

namespace SrpEngine::Terrain {

void TerrainEffects::ApplyEffects(TerrainEffectType type, CommandBuffer& commandBuffer) {
    for (ITerrainEffect* effect : effects)
        if (effect->GetTerrainEffectType() == type) effect->ApplyEffect(commandBuffer);
}

void TerrainDetailTouchEffect::RemoveTrigger(const Transform& transform) {
    // Removes one entry only: a transform that was added twice stays in the list once.
    const auto found = std::ranges::find(triggers, &transform, &WeakRef<Transform>::Get);
    if (found != triggers.end()) triggers.erase(found);
}

void TerrainDetailTouchEffect::ApplyEffect(CommandBuffer& commandBuffer) {
    while (!triggers.empty() && !triggers.back()) triggers.pop_back();
    // Expired triggers further down stay until they become the last.
    commandBuffer.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_TERRAIN_EFFECT_TOUCH, !triggers.empty());
    if (triggers.empty()) return;
    const Vector3 position = triggers.back()->GetPosition();
    const Vector4 touch = {position.x, position.y, position.z, 0};
    commandBuffer.SetGlobalFloat(TerrainShaderID::TouchCount, 1);
    commandBuffer.SetGlobalVectorArray(TerrainShaderID::TouchPosition, {&touch, 1});
}

} // namespace SrpEngine::Terrain
