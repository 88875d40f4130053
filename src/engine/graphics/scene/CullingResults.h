#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"

namespace Engine {

class ReflectionProbe;
class Renderer;

struct VisibleLight {
    Light* light;
    LightType lightType;
    Color finalColor; // with the intensity
    Vector3 position;
    float range;
    int layers; // that it lights in this view

    Vector4 GetPlace() const; // as shaders read it: where it is, or, with w = 0, the direction towards it
};

struct VisibleReflectionProbe {
    ReflectionProbe* probe;
    Texture* texture;
    Vector4 hdrData; // intensity, 1, 0, 0
    Bounds bounds;
    Vector3 position;
};

struct ShadowSplit {
    Vector3 center; // of the sphere that holds the split
    float radius = 0;
    FrustumPlanes planes; // of the column in which things cast shadows into it
};

// What a camera sees. It and its copies are valid until the frame ends.
class CullingResults {
public:
    CullingResults() = default;

    std::span<Renderer* const> GetRenderers() const;
    const CullingParameters& GetParameters() const;

    // Directional lights first, the strongest in front; then lamps by their brightness at the camera.
    std::span<const VisibleLight> GetVisibleLights() const;
    std::span<const VisibleReflectionProbe> GetVisibleReflectionProbes() const;
    // The numbers by which shaders know the visible lights; -1: not at all. At first they are the indices in the list.
    std::span<const int> GetLightIndexMap() const;
    void SetLightIndexMap(std::span<const int> map);

    // The scene's sun if it is seen, else the strongest directional light; -1 without any.
    int GetMainLightIndex() const;
    // Hands the other suns and up to `most` lamps to shaders, in lists, and sets the index map to match. Returns how many lights that are;
    // the rest lights nothing.
    static constexpr int mostLamps = 32;
    int SetLamps(int mainLight, int most = mostLamps);

    // The box around everything that casts shadows within the shadow distance; false if there is nothing.
    bool GetShadowCasterBounds(int light, Bounds& out) const;
    // How the sun sees cascade `split` of `count`. `ratios` say where the first ones end, as shares of the shadow distance. False if
    // nothing casts shadows there.
    bool ComputeDirectionalShadowMatrices(int light, int split, int count, const Vector3& ratios, int resolution, float nearPlane,
                                          Matrix4x4& view, Matrix4x4& projection, ShadowSplit& out) const;
    bool ComputeSpotShadowMatrices(int light, Matrix4x4& view, Matrix4x4& projection, ShadowSplit& out) const;

    // Writes the numbers of up to 8 lights that are brightest there, as in the index map. Returns how many.
    int GetLightsAt(const Bounds& box, int layer, float out[8]) const;

    static CullingResults Cull(const CullingParameters& parameters);
    static void EndFrame();

    struct Data;

private:
    Data* data = nullptr;

    static Data& Take();
};

} // namespace Engine
