#pragma once

#include "engine/object/maths/Vectors.h"
#include "engine/scene/ScriptableObject.h"

namespace Engine {

// Ground as a grid of heights.
class HeightField final : public ScriptableObject {
    ENGINE_TYPE(HeightField, ScriptableObject)

public:
    Vector3 size = Vector3::one;
    std::vector<bool> holes; // where nothing is, row by row: one a cell between four heights, or empty. Content has no holes

    static Ref<HeightField> LoadBuiltIn(); // a copy of "EngineTerrainEdit", still empty; null without the client's content

    int GetResolution() const { return resolution; } // heights a side
    void SetResolution(int count);                   // flat again
    // Heights from 0 to 1 of the size, row by row along z. `SetHeights` begins at the given place.
    const std::vector<float>& GetHeights() const { return heights; }
    void SetHeights(int x, int z, std::span<const std::vector<float>> rows);

private:
    int resolution = 0;
    std::vector<float> heights;
};

} // namespace Engine
