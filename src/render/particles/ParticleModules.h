#pragma once

#include "engine/object/Type.h"

namespace SrpEngine::Particle {

enum class ParticlePlayState { Stop, Waiting, Playing, Pause };
ENGINE_ENUM(ParticlePlayState, Stop, Waiting, Playing, Pause)

enum class ParticleType { Mesh, LoopMesh, Particle };
ENGINE_ENUM(ParticleType, Mesh, LoopMesh, Particle)

enum class MoveType { TargetDistance, Square, Curve };
enum class SquareMoveDir { Z, Y, X };
enum class ParticleRotationType { TargetEuler, Curve };
enum class ParticleScaleType { TargetScale, Curve };

// How far a particle is in its life. Classes that have one list its fields among their own.
struct ParticleLife {
    bool isLoop = false;
    float duration = 20, startTime = 0, startDelay = 0; // seconds

    float GetProgress() const { return duration > 0 ? passTime / duration : 1; }
    ParticlePlayState GetPlayState() const { return playState; }

protected:
    ParticlePlayState playState = ParticlePlayState::Stop;
    float delayPassTime = 0, passTime = 0;

    void Advance(float seconds);

    template <class Owner> static void AddFields(TypeBuilder<Owner>& type) {
        type.Field("isLoop", &Owner::isLoop)
            .Field("duration", &Owner::duration)
            .Field("startTime", &Owner::startTime)
            .Field("startDelay", &Owner::startDelay);
    }
};

// What happens to a particle during its life. All functions take its progress, from 0 to 1.

struct AxisCurves {
    AnimationCurve curveX, curveY, curveZ;

    Vector3 Evaluate(float progress) const { return {curveX.Evaluate(progress), curveY.Evaluate(progress), curveZ.Evaluate(progress)}; }
};

struct Move : AxisCurves {
    MoveType type = MoveType::Curve;
    Vector3 moveDistance, moveAxesPow = Vector3::one;
    Vector2 moveSquareDistance; // length of a side, laps
    SquareMoveDir squareMoveDir = SquareMoveDir::Z;
    Vector3 curveDisScale;

    Vector3 At(float progress) const;
};

struct Rotation : AxisCurves {
    ParticleRotationType type = ParticleRotationType::TargetEuler;
    Vector3 axesVelocity, axesVelocityPow = Vector3::one;
    Vector3 curveScale = Vector3::one;

    Vector3 At(float progress) const; // degrees
};

struct Scale : AxisCurves {
    ParticleScaleType type = ParticleScaleType::Curve;
    Vector3 scaleTarget = Vector3::one, scaleAxesPow = Vector3::one, scaleAxesOffset;
    bool enableFollowCurveX = true; // on all axes
    Vector3 curveScale = Vector3::one;

    Vector3 At(float progress) const;
};

// A sheet of pictures, one after the other.
struct UVAnimation {
    std::array<int, 2> tiles = {1, 1};
    AnimationCurve lifeCurve;
    int count = 1;
    float cycles = 1;

    Vector4 At(float progress) const; // column and row of the picture, as parts of the sheet; columns and rows
};

struct UV0ZWAnimation {
    AnimationCurve uvZCurve, uvWCurve;

    Vector4 At(float progress) const { return {uvZCurve.Evaluate(progress), uvWCurve.Evaluate(progress), 0, 0}; }
};

} // namespace SrpEngine::Particle
