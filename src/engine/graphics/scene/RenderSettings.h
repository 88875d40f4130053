#pragma once

#include "engine/graphics/scene/LightProbes.h"

#include <optional>

namespace Engine {

class Cubemap;
class Material;
class Texture2D;
class Light;
class SceneObject;

namespace Rendering {

enum class AmbientMode { Skybox = 0, Trilight = 1, Flat = 3, Custom = 4 };
ENGINE_ENUM(AmbientMode, Skybox, Trilight, Flat, Custom)

enum class DefaultReflectionMode { Skybox = 0, Custom = 1 };
ENGINE_ENUM(DefaultReflectionMode, Skybox, Custom)

} // namespace Rendering

enum class FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 };
ENGINE_ENUM(FogMode, Linear, Exponential, ExponentialSquared)

struct LightmapData {
    Ref<Texture2D> lightmapColor;
    int hours = 0; // whose light it holds, beside each other; 0: as many as the day expects

    static void Describe(TypeBuilder<LightmapData>& type);
};

// Sky, air and light of a scene: its `settings`.
class RenderSettings : public Object {
    ENGINE_TYPE(RenderSettings, Object)

public:
    Ref<Material> skybox;
    Ref<Light> sun;

    bool fog = false;
    Color fogColor = {0.5f, 0.5f, 0.5f, 1};
    std::optional<Color> ownFogColor; // while something else, such as a cut-scene, colours the fog: what the time of day changes meanwhile
    float fogStartDistance = 0, fogEndDistance = 300;
    FogMode fogMode = FogMode::Linear; // kept; fog is always linear

    Rendering::AmbientMode ambientMode = Rendering::AmbientMode::Skybox;
    float ambientIntensity = 1;
    Color ambientSkyColor = {0.212f, 0.227f, 0.259f, 1}; // of the flat mode, too
    Color ambientEquatorColor = {0.114f, 0.125f, 0.133f, 1};
    Color ambientGroundColor = {0.047f, 0.043f, 0.035f, 1};
    // For the modes `Skybox` and `Custom`. At first it has the light of the three colours.
    LightProbe ambientProbe = LightProbe::TriLight(ambientSkyColor, ambientEquatorColor, ambientGroundColor);

    Rendering::DefaultReflectionMode defaultReflectionMode = Rendering::DefaultReflectionMode::Skybox;
    Ref<Cubemap> customReflection;
    float reflectionIntensity = 1;

    Color subtractiveShadowColor = {0.42f, 0.478f, 0.627f, 1}; // the darkest shadow on baked light
    std::vector<LightmapData> lightmaps;
    LightProbes lightProbes;

    Ref<Object> navMesh; // an `AI::NavMeshData`

    Color& GetOwnFogColor() { return ownFogColor ? *ownFogColor : fogColor; }
    LightProbe GetAmbientLight() const;
    void SetShaderValues() const; // of fog and reflections, for all that is drawn from now on

    static RenderSettings& Active(); // those of the active scene
    // The settings whose light maps the object's index refers to: those of its scene, or of the active one if its scene has no light maps.
    static RenderSettings& BakedFor(const SceneObject& object);
};

} // namespace Engine
