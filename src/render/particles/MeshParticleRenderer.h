#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/AfterCopy.h"
#include "render/particles/ParticleModules.h"

#include <optional>

namespace SrpEngine::Particle {

// A setting of one of the modules. The number says which, see `MeshParticleRenderer::Take`.
template <class V> struct ParticleValue {
    int id = 0;
    V value{};

    static void Describe(TypeBuilder<ParticleValue>& type) { type.Field("id", &ParticleValue::id).Field("value", &ParticleValue::value); }
};

// One mesh as a particle: in the course of its life it moves, turns, grows and changes its colour and its picture.
class MeshParticleRenderer : public Behaviour, public ParticleLife {
    ENGINE_TYPE(MeshParticleRenderer, Behaviour)

public:
    enum Function { ColorGradient = 1, Moves = 2, Rotates = 4, Scales = 8, AnimatesUV = 16, AnimatesUV0ZW = 32 };

    Color color = Color::white;
    Vector3 startLocalPos, startLocalEuler, startLocalScale = Vector3::one;
    bool isLocal = false;           // it begins in this pose, else where it is
    bool enableFollowScale = false; // it keeps its scale, which only the shader follows
    bool enableBillBoard = false;
    bool forceInvisiblesUpdate = false; // shaders get changes also while nobody sees it
    float simulationSpeed = 1;          // 60 steps a second, times this

    int enableParticleFunc = 0; // several of `Function`
    std::vector<ParticleValue<int>> intValueArray;
    std::vector<ParticleValue<float>> floatValueArray;
    std::vector<ParticleValue<Vector4>> vector4ValueArray;
    std::vector<ParticleValue<std::array<int, 3>>> vertor3IntValueArray;
    std::vector<ParticleValue<AnimationCurve>> animCurveValueArray;
    std::vector<ParticleValue<Gradient>> gradientValueArray;

    MeshRenderer* GetMeshRenderer() const { return meshRenderer.Get(); }
    void PlayParticle();
    void PauseParticle();
    void ResumeParticle();
    void StopParticle();
    void UpdateParticle(float seconds);
    void UpdateProperty();

private:
    struct Pose {
        Vector3 position, euler, scale;

        static void Describe(TypeBuilder<Pose>& type);
    };
    std::optional<Gradient> gradient;
    std::optional<Move> move;
    std::optional<Rotation> rotation;
    std::optional<Scale> scale;
    std::optional<UVAnimation> uvAnimation;
    std::optional<UV0ZWAnimation> uv0ZWAnimation;

    WeakRef<MeshRenderer> meshRenderer;
    Former<Pose> ownPose; // of the object, while the particle moves it
    ParticlePlayState lastState = ParticlePlayState::Stop;
    float simulationFrameRateTime = 0;

    // The values that the shader got last.
    PropertyBlock propertyBlock;
    bool isPropertyBlockDirty = false;
    Vector4 blockLocalScale, blockSheetData, blockUV0_ZW = {-1, 0, 0, 0}, blockVertColor = {0, 0, 0, 1};

    void SetSerializedData();
    void Take(const ParticleValue<int>& setting);
    void Take(const ParticleValue<float>& setting);
    void Take(const ParticleValue<Vector4>& setting);
    void Take(const ParticleValue<std::array<int, 3>>& setting);
    void Take(const ParticleValue<AnimationCurve>& setting);
    void Take(const ParticleValue<Gradient>& setting);

    void Show(bool isShown);
    void End();
    void UpdatePose(float progress);
    void SetValue(PropertyName property, const Vector4& value, Vector4& known);

    void OnCreate() override { SetSerializedData(); }
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace SrpEngine::Particle
