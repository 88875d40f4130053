/*
 * Swings cameras around their own places while a frame is drawn. `Shake` adds a run with a copy of
 * its settings, `Step` moves the clocks of the runs and drops those that are over, and a
 * `WhileDrawing` object puts the current offsets on the cameras and takes them off again. The runs
 * change in `Step` but not in drawing, so drawing twice between two steps shows the same offsets.
 */
#include "engine/graphics/scene/CameraShake.h"

#include "engine/object/maths/Random.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <numbers>

namespace Client {

ENGINE_DESCRIBE(CameraShake) {
    type.Field("cameras", &CameraShake::cameras)
        .Field("numberOfShakes", &CameraShake::numberOfShakes)
        .Field("shakeAmount", &CameraShake::shakeAmount)
        .Field("rotationAmount", &CameraShake::rotationAmount)
        .Field("distance", &CameraShake::distance)
        .Field("speed", &CameraShake::speed)
        .Field("decay", &CameraShake::decay)
        .Field("guiShakeModifier", &CameraShake::guiShakeModifier)
        .Field("multiplyByTimeScale", &CameraShake::multiplyByTimeScale);
}

namespace {

// What one call has started.
struct Run {
    WeakRef<CameraShake> owner;
    int count;
    Vector3 move, turn;
    float speed, decay;
    bool isScaled;
    Sys::Action<> callback;

    double time = 0;
    int shake = -1;                 // the one under way
    Vector3 moved, turned;          // at its height
    float strength = 1, fading = 0; // a second
};
std::vector<Run> runs;

struct OwnPose {
    WeakRef<Transform> transform;
    Vector3 position;
    Quaternion rotation;
};
std::vector<OwnPose> ownPoses; // of the cameras that are out of them

// The seed is fixed and the generator lives on between calls, so a program draws the same sequence
// each time it runs. The braces evaluate x, y and z in that order.
Vector3 Draw(const Vector3& most) {
    static RandomGenerator random(1);
    return {most.x * random.Range(-1.0f, 1.0f), most.y * random.Range(-1.0f, 1.0f), most.z * random.Range(-1.0f, 1.0f)};
}

// False once it is over.
bool Advance(Run& run) {
    const double seconds = run.isScaled ? Time::GetDeltaTime() : Time::GetUnscaledDeltaTime();
    run.time += seconds;
    run.strength -= run.fading * static_cast<float>(seconds);
    // One shake is one full period of the sine: at speed 50 it takes about 0.126 seconds, so 3
    // shakes are over after about 0.38.
    const double shake = run.time * run.speed / (2 * std::numbers::pi);
    // Without a positive speed the shake number would never reach the count, so such a run ends at
    // its first step. So does one with a count of 0.
    if (!(run.speed > 0) || shake >= run.count || run.strength <= 0) return false;
    if (std::exchange(run.shake, static_cast<int>(shake)) == run.shake) return true;
    // With a decay of 0.2, shakes 0, 1 and 2 keep 1, 0.8 and 0.64 of the full amount.
    const float left = std::pow(1 - run.decay, static_cast<float>(run.shake));
    run.moved = Draw(run.move) * left;
    run.turned = Draw(run.turn) * left;
    return true;
}

} // namespace

// Drops dead entries from the end only; dead ones further in wait until they get there or
// `SetInstance` clears them out.
CameraShake* CameraShake::GetInstance() {
    while (!instances.empty() && !instances.back()) instances.pop_back();
    return instances.empty() ? nullptr : instances.back().Get();
}

void CameraShake::SetInstance(CameraShake* shake) {
    // Null matches every entry. Otherwise the given one is taken out first, so that it stands in
    // the list once and at the end.
    std::erase_if(instances, [&](const WeakRef<CameraShake>& other) { return !shake || !other || other == shake; });
    if (shake) instances.push_back(shake);
}

void CameraShake::Shake(const Sys::Action<>& callback) {
    if (const CameraShake* by = GetInstance())
        Shake(by->numberOfShakes, by->shakeAmount, by->rotationAmount, by->distance, by->speed, by->decay, by->guiShakeModifier,
              by->multiplyByTimeScale, callback);
    else
        Debug::LogWarning("[CameraShake]Shake, there is no instance");
}

void CameraShake::Shake(int numberOfShakes, const Vector3& shakeAmount, const Vector3& rotationAmount, float distance, float speed,
                        float decay, float, bool multiplyByTimeScale, const Sys::Action<>& callback) {
    CameraShake* by = GetInstance();
    // Nothing starts here, so the callback is never called.
    if (!by) return Debug::LogWarning("[CameraShake]Shake, there is no instance");
    // `distance` scales the move but not the turn. The values are copied, so changing the
    // component later does not alter a run under way.
    runs.push_back({.owner = by,
                    .count = numberOfShakes,
                    .move = shakeAmount * distance,
                    .turn = rotationAmount,
                    .speed = speed,
                    .decay = decay,
                    .isScaled = multiplyByTimeScale,
                    .callback = callback});
}

// Fading starts from the strength a run has now: 0.5 over 2 seconds loses 0.25 a second. These
// seconds pass on the run's own clock, scaled or not. The callbacks are dropped at once, though
// the runs go on until they have faded or finished.
void CameraShake::CancelShake(float seconds) {
    if (!(seconds > 0)) return runs.clear();
    for (Run& run : runs) run.fading = run.strength / seconds, run.callback = {};
}

void CameraShake::Step() {
    std::vector<Sys::Action<>> ended; // called last, as they may shake and cancel
    std::erase_if(runs, [&](Run& run) {
        if (run.owner && Advance(run)) return false;
        // A run whose owner is gone ends without its callback.
        if (run.owner) ended.push_back(run.callback);
        return true;
    });
    for (const Sys::Action<>& callback : ended) Raise(callback);
}

void CameraShake::Forget() {
    runs.clear();
    instances.clear();
}

// Drawing.

template <class F> void CameraShake::ForEachCamera(F use) const {
    if (cameras.empty()) {
        Camera* beside = GetComponent<Camera>();
        if (Camera* camera = beside ? beside : Camera::Main()) use(*camera);
    }
    for (const Ref<Camera>& camera : cameras)
        if (camera) use(*camera);
}

CameraShake::WhileDrawing::WhileDrawing() {
    for (const Run& run : runs) {
        if (!run.owner) continue;
        // The sine is 0 where one shake ends and the next begins, so a change of direction there
        // does not make the camera jump.
        const float swing = run.strength * static_cast<float>(std::sin(run.speed * run.time));
        run.owner->ForEachCamera([&](const Camera& camera) {
            Transform& moved = *camera.transform;
            // Several runs may move the same camera. Its pose is noted before the first of them
            // only, or the destructor would put back a pose that is already shaken.
            if (std::ranges::find(ownPoses, &moved, &OwnPose::transform) == ownPoses.end())
                ownPoses.push_back({WeakRef<Transform>(&moved), moved.GetLocalPosition(), moved.GetLocalRotation()});
            // Offsets go along the camera's own axes, starting from where earlier runs have left
            // it.
            const Quaternion rotation = moved.GetRotation();
            moved.SetPositionAndRotation(moved.GetPosition() + rotation * (run.moved * swing),
                                         rotation * Quaternion::Euler(run.turned * swing));
        });
    }
}

// Restoring local poses makes the order irrelevant when one camera sits below another. Let only
// one such object live at a time: a second would shake the cameras again, and the first to go
// restores and empties the list for both.
CameraShake::WhileDrawing::~WhileDrawing() {
    for (const auto& [transform, position, rotation] : ownPoses)
        if (transform) transform->SetLocalPosition(position), transform->SetLocalRotation(rotation);
    ownPoses.clear();
}

} // namespace Client
