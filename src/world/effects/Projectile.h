#pragma once

#include "engine/object/maths/AnimationCurve.h"
#include "world/effects/EffectControl.h"

// Things that are thrown or shot. They fly to their target, and report when they hit and when everything is over.

namespace Kestrom {

// A flight straight to a point, which may move. Two curves bend it on the way: to the left and upwards.
struct Flight {
    AnimationCurve moveXCurve = AnimationCurve::Constant(0, 1, 1), moveYCurve = moveXCurve;
    float moveXMultiplier, moveYMultiplier;

    Vector3 position; // of what flies
    Quaternion rotation;

    explicit Flight(float multiplier) : moveXMultiplier(multiplier), moveYMultiplier(multiplier) {}
    void Begin(const Vector3& position, const Quaternion& rotation);
    float GetProgress(const Vector3& target) const; // 1 at the end; below 0 if the target runs away
    bool Step(const Vector3& target, float speed);  // for a frame; false when it is there

    template <class T> static void DescribeCurves(TypeBuilder<T>& type) {
        type.Field("moveXCurve", &T::moveXCurve)
            .Field("moveXMultiplier", &T::moveXMultiplier)
            .Field("moveYCurve", &T::moveYCurve)
            .Field("moveYMultiplier", &T::moveYMultiplier);
    }

private:
    Vector3 startPosition, normalPosition; // `normalPosition` stays on the straight line
};

// One of the projectiles that a `ProjectileMulitiply` sends out.
struct ProjectileObject : Flight {
    Ref<SceneObject> effectTemplate, hitEffect;
    float delay = 0;
    float speedBase = 5, speedMultiplier = 5;
    AnimationCurve speedCurve = AnimationCurve::Constant(0, 1, 1); // over the way
    Vector3 targetOffset;

    ProjectileObject() : Flight(1) {}
    void Play(const Vector3& scale, const Vector3& from, int layer);
    void Step(const Vector3& targetPosition);
    void Stop();
    bool IsPlaying() const { return playing; }

    static void Describe(TypeBuilder<ProjectileObject>& type);

private:
    Vector3 sourceScale = Vector3::one;
    int layer = 0;
    float delayTime = 0;
    bool playing = false, started = false;
    RunningEffect effect;
};

} // namespace Kestrom

namespace Client {

class Projectile : public ScriptBehaviour {
    ENGINE_TYPE(Projectile, ScriptBehaviour)

public:
    // Starts where it is now. Without a target it hits there. A target that is destroyed is hit at its last place.
    virtual void Play(const Vector3& sourceScale, Transform* target, int layer, const Sys::Action<>& hited,
                      const Sys::Action<>& complete) = 0;

protected:
    Vector3 sourceScale = Vector3::one;
    int layer = 0;
    Sys::Action<> hited, complete;

    void Aim(Transform* at);
    const Vector3& GetTargetPosition();

private:
    WeakRef<Transform> target;
    Vector3 targetPosition;
};

// A single projectile. It moves its own object, faster and faster.
class ProjectileSingle final : public Projectile, public Kestrom::Flight {
    ENGINE_TYPE(ProjectileSingle, Projectile)

public:
    ProjectileSingle() : Flight(0) {}
    void Play(const Vector3& sourceScale, Transform* target, int layer, const Sys::Action<>& hited, const Sys::Action<>& complete) override;
    void Update(); // the step of a frame

private:
    float speed = 5, acceleration = 10;
    Ref<SceneObject> hitEffect;
    bool hitEffectWithRotation = true;
    float currentSpeed = 0;

    void ShowHit();
    void OnFrame() override { Update(); }
};

// Sends out several projectiles. The first to arrive calls `hited`, the last `complete`; until then it accepts no other order.
class ProjectileMulitiply final : public Projectile {
    ENGINE_TYPE(ProjectileMulitiply, Projectile)

public:
    void Play(const Vector3& sourceScale, Transform* target, int layer, const Sys::Action<>& hited, const Sys::Action<>& complete) override;

private:
    std::vector<Kestrom::ProjectileObject> projectileObjects;

    void OnFrame() override;
    void OnDestroy() override;
};

} // namespace Client
