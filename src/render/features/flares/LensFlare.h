#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/ScriptableObject.h"
#include "render/pipeline/Features.h"

namespace SrpEngine {

// How an atlas of flares is laid out, for authors.
enum class FlareTexModel { _1x1 = 0, _2x2 = 1, _4x4 = 2, _Mega = 3, _1L4S = 4, _1L2M8S = 5 };
ENGINE_ENUM(FlareTexModel, _1x1, _2x2, _4x4, _Mega, _1L4S, _1L2M8S)

// One sprite of a flare.
struct SpriteData {
    bool useLightColor = false;
    bool useRotation = false; // turns with the light around the picture's middle
    int index = 0;            // of `block`, for authors
    Rect block;               // of the atlas
    float scale = 1;
    float offset = 0; // 0 at the light, -1 in the middle of the picture, -2 opposite the light
    Color color = Color::white;

    static void Describe(TypeBuilder<SpriteData>& type);
};

class LensFlareAsset : public ScriptableObject {
    ENGINE_TYPE(LensFlareAsset, ScriptableObject)

public:
    Ref<Texture> flareSprite;                          // the atlas
    bool fadeWithScale = false, fadeWithAlpha = false; // how it fades
    std::vector<SpriteData> spriteBlocks;
    FlareTexModel flareTexModel = FlareTexModel::_1x1;
};

struct FlareLightData {
    Ref<LensFlareAsset> asset;
    Color color = Color::white;
    float Brightness = 1;
    bool directional = false; // it shines from far away along its z
    LayerMask ignoreLayers;   // of what hides it

    static void Describe(TypeBuilder<FlareLightData>& type);
};

// The flare of one light in the main camera's lens.
class SRPLensFlare : public Sys::Object, public IFeature {
    ENGINE_TYPE(SRPLensFlare, Sys::Object)

public:
    float fadeoutTime = 0.1f; // seconds, also to come back

    void SetLightData(Transform& transform, const FlareLightData& data); // begins hidden. The data lives as long as the transform

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    WeakRef<Transform> lightTransform;
    const FlareLightData* lightData = nullptr;
    float fadeoutScale = 0;
    Vector3 sourceCoordinate; // where the light was seen last
    PropertyBlock propertyBlock;
    const Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> vertList;
    std::vector<Vector2> uvList;
    std::vector<Color> colorList;
    std::vector<int> triangleList;

    bool IsVisible(const Camera& camera, const Vector3& light) const;
    void BuildMesh(const Camera& camera);
    void AddSprite(const Camera& camera, const SpriteData& sprite);
};

// Gives the light on its object a flare.
class LensFareCom : public ScriptBehaviour {
    ENGINE_TYPE(LensFareCom, ScriptBehaviour)

public:
    FlareLightData lightData;

protected:
    void AddFlare(PassEvent passEvent, std::string_view featureName);
    void OnEnable() override { AddFlare(PassEvent::BeforeRenderingTransparents, {}); }
    void OnDisable() override;

private:
    Ref<SRPLensFlare> flare;
};

} // namespace SrpEngine

namespace Client {

// A flare that is drawn after the transparent things, if the client's own switch allows it.
class LensFareCom : public SrpEngine::LensFareCom {
    ENGINE_TYPE(LensFareCom, SrpEngine::LensFareCom)

    void OnEnable() override;
};

} // namespace Client
