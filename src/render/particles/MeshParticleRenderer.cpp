/*
 * Plays one mesh as a particle: its pose, tint and texture coordinates follow from its progress
 * through life. `SetSerializedData` creates the enabled modules and fills them from numbered
 * settings. `PlayParticle` keeps the object's own pose, `UpdateParticle` then advances time and
 * refreshes the looks, and `End` puts the pose back. Values for the shader go through one property
 * block, which is sent only when something in it has changed.
 */
#include "render/particles/MeshParticleRenderer.h"

#include "engine/platform/Time.h"
#include "render/pipeline/cameras/RendererVisibles.h"

namespace SrpEngine::Particle {

void MeshParticleRenderer::Pose::Describe(TypeBuilder<Pose>& type) {
    type.Field("position", &Pose::position).Field("euler", &Pose::euler).Field("scale", &Pose::scale);
}

ENGINE_DESCRIBE(MeshParticleRenderer) {
    CopyNotes(&MeshParticleRenderer::ownPose);
    ParticleLife::AddFields(type);
    type.Field("color", &MeshParticleRenderer::color)
        .Field("startLocalPos", &MeshParticleRenderer::startLocalPos)
        .Field("startLocalEuler", &MeshParticleRenderer::startLocalEuler)
        .Field("startLocalScale", &MeshParticleRenderer::startLocalScale)
        .Field("isLocal", &MeshParticleRenderer::isLocal)
        .Field("enableFollowScale", &MeshParticleRenderer::enableFollowScale)
        .Field("enableBillBoard", &MeshParticleRenderer::enableBillBoard)
        .Field("forceInvisiblesUpdate", &MeshParticleRenderer::forceInvisiblesUpdate)
        .Field("enableParticleFunc", &MeshParticleRenderer::enableParticleFunc)
        .Field("intValueArray", &MeshParticleRenderer::intValueArray)
        .Field("floatValueArray", &MeshParticleRenderer::floatValueArray)
        .Field("vector4ValueArray", &MeshParticleRenderer::vector4ValueArray)
        .Field("vertor3IntValueArray", &MeshParticleRenderer::vertor3IntValueArray)
        .Field("animCurveValueArray", &MeshParticleRenderer::animCurveValueArray)
        .Field("gradientValueArray", &MeshParticleRenderer::gradientValueArray);
}

// Settings. Those of a module that is switched off have no effect.

void MeshParticleRenderer::SetSerializedData() {
    // A module exists only if its bit is set. `emplace` starts it from its defaults, so the
    // modules have to be made before any setting is taken; `Set` drops values for a module that is
    // absent.
    const auto make = [this](Function function, auto& module) {
        if (enableParticleFunc & function) module.emplace();
    };
    make(ColorGradient, gradient), make(Moves, move), make(Rotates, rotation), make(Scales, scale);
    make(AnimatesUV, uvAnimation), make(AnimatesUV0ZW, uv0ZWAnimation);
    const auto takeAll = [this](const auto& settings) {
        for (const auto& setting : settings) Take(setting);
    };
    takeAll(intValueArray), takeAll(floatValueArray), takeAll(vector4ValueArray);
    takeAll(vertor3IntValueArray), takeAll(animCurveValueArray), takeAll(gradientValueArray);
}

// `Owner` is separate from `Module` so that a member of a base, such as a curve of `AxisCurves`,
// can be set through the module that inherits it.
template <class Module, class Owner, class V> static void Set(std::optional<Module>& module, V Owner::*member, const V& value) {
    if (module) (*module).*member = value;
}

// Content refers to a setting by number: hundreds are the module (move, rotation, scale, atlas animation, extra coordinates), the rest is
// the field. Stored effects depend on these numbers.
void MeshParticleRenderer::Take(const ParticleValue<int>& setting) {
    switch (setting.id) {
    case 101: return Set(move, &Move::type, static_cast<MoveType>(setting.value));
    case 105: return Set(move, &Move::squareMoveDir, static_cast<SquareMoveDir>(setting.value));
    case 201: return Set(rotation, &Rotation::type, static_cast<ParticleRotationType>(setting.value));
    case 301: return Set(scale, &Scale::type, static_cast<ParticleScaleType>(setting.value));
    case 305: return Set(scale, &Scale::enableFollowCurveX, setting.value == 1);
    case 401: return Set(uvAnimation, &UVAnimation::count, setting.value);
    }
}

void MeshParticleRenderer::Take(const ParticleValue<float>& setting) {
    if (setting.id == 402) Set(uvAnimation, &UVAnimation::cycles, setting.value);
}

void MeshParticleRenderer::Take(const ParticleValue<Vector4>& setting) {
    // The settings carry four components, but these fields use the first three at most.
    const Vector3 axes = {setting.value.x, setting.value.y, setting.value.z};
    switch (setting.id) {
    case 102: return Set(move, &Move::moveAxesPow, axes);
    case 103: return Set(move, &Move::moveDistance, axes);
    case 104: return Set(move, &Move::moveSquareDistance, {axes.x, axes.y});
    case 109: return Set(move, &Move::curveDisScale, axes);
    case 202: return Set(rotation, &Rotation::axesVelocityPow, axes);
    case 203: return Set(rotation, &Rotation::axesVelocity, axes);
    case 207: return Set(rotation, &Rotation::curveScale, axes);
    case 309: return Set(scale, &Scale::curveScale, axes);
    case 310: return Set(scale, &Scale::scaleAxesOffset, axes);
    }
}

void MeshParticleRenderer::Take(const ParticleValue<std::array<int, 3>>& setting) {
    if (setting.id == 403) Set(uvAnimation, &UVAnimation::tiles, {setting.value[0], setting.value[1]});
}

void MeshParticleRenderer::Take(const ParticleValue<AnimationCurve>& setting) {
    // The three curves of a module have consecutive numbers, so the offset picks the axis: 107 -
    // 106 = 1 gives `curveY`.
    constexpr std::array axes = {&AxisCurves::curveX, &AxisCurves::curveY, &AxisCurves::curveZ};
    switch (setting.id) {
    case 106:
    case 107:
    case 108: return Set(move, axes[static_cast<size_t>(setting.id - 106)], setting.value);
    case 204:
    case 205:
    case 206: return Set(rotation, axes[static_cast<size_t>(setting.id - 204)], setting.value);
    case 306:
    case 307:
    case 308: return Set(scale, axes[static_cast<size_t>(setting.id - 306)], setting.value);
    case 404: return Set(uvAnimation, &UVAnimation::lifeCurve, setting.value);
    case 501: return Set(uv0ZWAnimation, &UV0ZWAnimation::uvZCurve, setting.value);
    case 502: return Set(uv0ZWAnimation, &UV0ZWAnimation::uvWCurve, setting.value);
    }
}

// The gradient is the whole module and not a field of one, so it is replaced directly, but again
// only if its module was made.
void MeshParticleRenderer::Take(const ParticleValue<Gradient>& setting) {
    if (setting.id == 1 && gradient) gradient = setting.value;
}

// Its lifetime.

void MeshParticleRenderer::OnEnable() {
    playState = ParticlePlayState::Stop;
    // The renderer is looked up and set up only while none is known, so enabling the object again
    // leaves these settings alone.
    if (!meshRenderer && (meshRenderer = GetComponent<MeshRenderer>())) {
        meshRenderer->shadowCastingMode = Rendering::ShadowCastingMode::Off;
        meshRenderer->receiveShadows = false;
        meshRenderer->lightProbeUsage = Rendering::LightProbeUsage::Off;
        meshRenderer->reflectionProbeUsage = Rendering::ReflectionProbeUsage::Off;
    }
    Show(false);
    PlayParticle();
}

void MeshParticleRenderer::OnFrame() { UpdateParticle(Time::GetDeltaTime()); }
void MeshParticleRenderer::OnDisable() { End(); }
void MeshParticleRenderer::OnDestroy() { RendererVisibles::UnRegister(meshRenderer.Get()); }

// Starts a new life, also in the middle of another. `End` has to run first: it restores the pose,
// and otherwise the animated pose would be kept as the object's own.
void MeshParticleRenderer::PlayParticle() {
    End();
    delayPassTime = simulationFrameRateTime = 0;
    // A start time beyond the duration wraps around: 5 with a duration of 2 begins at 1. Without a
    // duration `fmod` would give no number, so the life begins at 0.
    passTime = duration > 0 ? std::fmod(startTime, duration) : 0;
    simulationSpeed = 1;
    ownPose.Keep({transform->GetLocalPosition(), transform->GetLocalEulerAngles(), transform->GetLocalScale()});
    // A local particle keeps the start values from its settings; others start from where the
    // object stands now.
    if (!isLocal) startLocalPos = ownPose->position, startLocalEuler = ownPose->euler, startLocalScale = ownPose->scale;
    playState = startDelay > 0 ? ParticlePlayState::Waiting : ParticlePlayState::Playing;
    Show(playState == ParticlePlayState::Playing);
    // The looks are set even while a delay runs, so that the mesh does not appear with those of
    // its last life.
    UpdateProperty();
}

// Restores the object's pose, so that the next life begins where this one did.
void MeshParticleRenderer::End() {
    playState = ParticlePlayState::Stop;
    Show(false);
    // Taking the pose out makes a second `End` harmless: it finds none and cannot overwrite a pose
    // that was set in the meantime.
    const auto pose = std::exchange(ownPose, {});
    if (!pose) return;
    transform->SetLocalPosition(pose->position);
    transform->SetLocalEulerAngles(pose->euler);
    transform->SetLocalScale(pose->scale);
}

void MeshParticleRenderer::StopParticle() {
    End();
    passTime = 0;
}

void MeshParticleRenderer::PauseParticle() {
    // A second pause must not store `Pause` as the state to resume, or the particle would never go
    // on. The stored state may also be `Waiting`, so a delay continues where it stopped.
    if (playState != ParticlePlayState::Pause) lastState = std::exchange(playState, ParticlePlayState::Pause);
}
void MeshParticleRenderer::ResumeParticle() { playState = lastState; }

void MeshParticleRenderer::Show(bool isShown) {
    RendererVisibles::SetForceRenderingOff(meshRenderer.Get(), !isShown, RendererVisibles::RenderingReason::MeshParticle);
}

// Collects frame times until a step is due, then advances by their whole sum, so skipped frames
// lose no time. A lower `simulationSpeed` makes the steps rarer.
void MeshParticleRenderer::UpdateParticle(float seconds) {
    if (playState != ParticlePlayState::Waiting && playState != ParticlePlayState::Playing) return;
    // The lower limit keeps the division below from zero and caps the wait at 0.9 seconds.
    simulationSpeed = std::max(simulationSpeed, 1.0f / 60);
    simulationFrameRateTime += seconds;
    constexpr float early = 0.9f; // frames of a display with 60 a second are now and then a little shorter
    // At speed 1 a step is due after 0.9 / 60 = 0.015 seconds. A frame of 0.016 passes, though it
    // is shorter than 1/60. At 120 frames a second every second frame makes a step, and speed 0.5
    // doubles the wait to 0.03.
    if (simulationFrameRateTime < early / (simulationSpeed * 60)) return;
    const ParticlePlayState before = playState;
    Advance(std::exchange(simulationFrameRateTime, 0.0f));
    if (playState == ParticlePlayState::Stop) return End();
    // A change here, such as from `Waiting` to `Playing`, has to show the mesh before
    // `forceRenderingOff` is read below.
    if (playState != before) Show(true);
    // Time goes on for a mesh nobody sees; only the work on its looks is saved. As these follow
    // from progress alone, they are right again at the next step in which it is seen.
    // `forceInvisiblesUpdate` skips the visibility test, but not the one for rendering that is
    // forced off.
    const bool isSeen = meshRenderer && !meshRenderer->forceRenderingOff && (forceInvisiblesUpdate || meshRenderer->IsVisible());
    if (playState == ParticlePlayState::Playing && isSeen) UpdateProperty();
}

// Its looks at this moment.

void MeshParticleRenderer::UpdateProperty() {
    static const PropertyName vertColor("_VertColor"), sheet("_UVAnimationSheet"), uv0ZW("_UV0_ZW");
    const float progress = GetProgress();
    // Cleared before `UpdatePose`, which may itself write to the block through `SetValue`.
    isPropertyBlockDirty = false;
    UpdatePose(progress);
    const Color tint = gradient ? gradient->Evaluate(progress) : Color::white;
    // Tint and colour multiply per channel, so an alpha of 0.5 in both gives 0.25.
    SetValue(vertColor, {tint.r * color.r, tint.g * color.g, tint.b * color.b, tint.a * color.a}, blockVertColor);
    SetValue(sheet, uvAnimation ? uvAnimation->At(progress) : Vector4{0, 0, 1, 1}, blockSheetData);
    SetValue(uv0ZW, uv0ZWAnimation ? uv0ZWAnimation->At(progress) : Vector4(), blockUV0_ZW);
    if (isPropertyBlockDirty && meshRenderer) meshRenderer->SetPropertyBlock(&propertyBlock);
}

// The modules' values are applied to the start pose, not to the current one, so repeated calls do
// not add up.
void MeshParticleRenderer::UpdatePose(float progress) {
    static const PropertyName billboardScale("_BillboardScale");
    Vector3 size = Maths::Scale(scale ? scale->At(progress) : Vector3::one, startLocalScale);
    transform->SetLocalPosition(startLocalPos + (move ? move->At(progress) : Vector3::zero));
    transform->SetLocalEulerAngles(startLocalEuler + (rotation ? rotation->At(progress) : Vector3::zero));
    // When following, the object's scale is not written; the computed size is multiplied by the
    // world scale and goes only to the billboard value. A size of 2 under a world scale of 3 gives
    // 6. Writing it to the transform as well would feed it into the next `GetLossyScale`.
    if (enableFollowScale)
        size = Maths::Scale(size, transform->GetLossyScale());
    else
        transform->SetLocalScale(size);
    if (enableBillBoard && meshRenderer)
        SetValue(billboardScale, {size.x, size.y, size.z, static_cast<float>(meshRenderer->GetInstanceID())}, blockLocalScale);
}

// `known` is the last value written for this property, so each property needs its own. Unchanged
// values are skipped, as the block still holds them from before.
void MeshParticleRenderer::SetValue(PropertyName property, const Vector4& value, Vector4& known) {
    if (value == known) return;
    known = value;
    propertyBlock.SetVector(property, value);
    isPropertyBlockDirty = true;
}

} // namespace SrpEngine::Particle
