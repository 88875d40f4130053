/*
 * Times a frame of animation for 300 figures, from poses to bone matrices. One side lets the
 * animation system step a crowd of animators; the other evaluates a curve for each quaternion
 * component and sets each bone through its transform. Both swing by the same formula and end with
 * the same palette step, so the difference lies in the posing.
 */
#include "Benchmark.h"

#include "engine/animation/Crowd.h"
#include "engine/platform/Time.h"

using namespace Engine;
using namespace Engine::Crowd;

namespace {

void MakePalettes(const std::vector<Figure>& crowd) {
    // One buffer serves all figures and is overwritten by each, since only the making is timed.
    static std::vector<BoneMatrix> palette(bones + 1);
    for (const Figure& figure : crowd) figure.skin->MakePalette(figure.object->transform->LocalToWorld(), palette.data());
}

// A curve a property, which is evaluated on its own.
struct PlainClip {
    struct Bone {
        AnimationCurve rotation[4];
    };
    std::vector<Bone> bones = std::vector<Bone>(Crowd::bones);
    AnimationCurve height;

    explicit PlainClip(float width) {
        for (int row = 0; row < rows; ++row) {
            const float time = static_cast<float>(row) / (rows - 1);
            for (int bone = 0; bone < Crowd::bones; ++bone) {
                // The same half angles as in the text clip, but kept as floats.
                const float half = Swing(bone, row, width), values[] = {std::sin(half), 0, 0, std::cos(half)};
                for (int i = 0; i < 4; ++i) bones[bone].rotation[i].AddKey({time, values[i]});
            }
            height.AddKey({time, Swing(0, row, width)});
        }
    }
    Quaternion RotationOf(int bone, float time) const {
        // Curves that are evaluated one by one do not keep the length at 1, hence the normalising.
        const AnimationCurve* curves = bones[bone].rotation;
        return Quaternion{curves[0].Evaluate(time), curves[1].Evaluate(time), curves[2].Evaluate(time), curves[3].Evaluate(time)}
            .Normalized();
    }
};

} // namespace

// Poses, world matrices and palettes of a frame, with every fifth figure in a fade; against a curve a property and a setter a bone.
BENCHMARK("animation/figures", "ms") {
    const PlainClip walk(0.3f), run(0.6f);
    const Ref<Mesh> mesh = MakeSkin(3);
    const Walkers crowd(mesh);
    std::vector<Figure> plain;
    while (plain.size() < figures) plain.emplace_back(mesh);
    // A fixed rate makes the time step independent of how long the calls take. The frame advances
    // once only, so every call sees the same step.
    Time::captureFramerate = 60;
    Time::NextFrame();
    double now = 0;
    benchmark.Compare(
        [&] {
            AnimationSystem::Step();
            MakePalettes(crowd.all);
        },
        [&] {
            now += Time::GetDeltaTime();
            for (int i = 0; i < figures; ++i) {
                // Wraps at the clip length of 1: with now at 0.9, figure 75 is at 0.9 + 0.25 - 1 =
                // 0.15.
                const auto time = static_cast<float>(std::fmod(now + static_cast<double>(i) / figures, 1));
                for (int bone = 0; bone < bones; ++bone) {
                    Quaternion rotation = walk.RotationOf(bone, time);
                    // Every fifth figure evaluates both clips, as a fade has to.
                    if (i % 5 == 0) rotation = Maths::Lerp(rotation, run.RotationOf(bone, time), 0.5f);
                    plain[i].bones[bone]->SetLocalRotation(rotation);
                }
                plain[i].bones[0]->SetLocalPosition({0, walk.height.Evaluate(time), 0});
            }
            MakePalettes(plain);
        });
    // The setting is global and must not reach the benchmarks that follow.
    Time::captureFramerate = 0;
    for (const Figure& figure : plain) DestroyNow(figure.object.Get());
}
