#pragma once

#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/scene/Transform.h"

namespace SrpEngine::Terrain {

enum class TerrainEffectType { Touch = 0 };

// Something in the world to which plants on terrains react. Whoever adds it must remove it before it is destroyed.
class ITerrainEffect {
public:
    virtual void ApplyEffect(CommandBuffer& commandBuffer) = 0; // changes the draws that follow
    virtual TerrainEffectType GetTerrainEffectType() const = 0;

protected:
    ~ITerrainEffect() = default;
};

struct TerrainEffects {
    static void AddEffect(ITerrainEffect& effect) {
        if (!std::ranges::count(effects, &effect)) effects.push_back(&effect);
    }
    static void RemoveEffect(const ITerrainEffect& effect) { std::erase(effects, &effect); }
    static void ApplyEffects(TerrainEffectType type, CommandBuffer& commandBuffer);

private:
    static inline std::vector<ITerrainEffect*> effects;
};

// Bends blades away from the transform that was added last and still exists.
class TerrainDetailTouchEffect final : public ITerrainEffect {
public:
    void AddTrigger(Transform& transform) { triggers.emplace_back(&transform); }
    void RemoveTrigger(const Transform& transform);
    void ClearTriggers() { triggers.clear(); }

    void ApplyEffect(CommandBuffer& commandBuffer) override;
    TerrainEffectType GetTerrainEffectType() const override { return TerrainEffectType::Touch; }

private:
    std::vector<WeakRef<Transform>> triggers;
};

} // namespace SrpEngine::Terrain
