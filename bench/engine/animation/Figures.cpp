#include "Benchmark.h"

#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/platform/Time.h"
#include "support/TemporaryFolder.h"

using namespace Engine;

namespace {

constexpr int figures = 300, bones = 60, rows = 31;

std::string PathOf(int bone) { return (bone ? PathOf((bone - 1) / 2) + "/" : "") + "Bone" + std::to_string(bone); }

float Swing(int bone, int row, float width) {
    return width * std::sin(static_cast<float>(bone) + 6.2831853f * static_cast<float>(row) / (rows - 1));
}

// Turns all bones to and fro about x, and moves the first one.
std::string ClipText(float width) {
    std::string paths, numbers, turns, moves;
    const auto add = [](std::string& list, const std::string& value) { list += (list.empty() ? "" : ",") + value; };
    std::vector<int> order; // by path, as models have them
    for (int bone = 0; bone < bones; ++bone) order.push_back(bone), add(numbers, std::to_string(bone));
    std::ranges::sort(order, {}, &PathOf);
    for (const int bone : order) add(paths, '"' + PathOf(bone) + '"');
    for (int row = 0; row < rows; ++row) {
        for (int component = 0; component < 4; ++component)
            for (const int bone : order) {
                const float half = Swing(bone, row, width);
                add(turns, std::to_string(std::lround(32767 * (component == 0 ? std::sin(half) : component == 3 ? std::cos(half) : 0))));
            }
        add(moves, "0," + std::to_string(Swing(0, row, width)) + ",0");
    }
    return R"({ "AnimationClip": { "length": 1, "wrapMode": "Loop", "rowCount": )" + std::to_string(rows) + R"(, "paths": [)" + paths +
           R"(],
        "rotations": { "bones": [)" +
           numbers + R"(], "values": [)" + turns + R"(] }, "positions": { "bones": [0], "values": [)" + moves + "] } } }";
}

struct Figure {
    Ref<SceneObject> object;
    std::vector<Transform*> bones;
    SkinnedMeshRenderer* skin;

    explicit Figure(const Ref<Mesh>& mesh) : object(SceneObject::Make("Figure")) {
        for (int bone = 0; bone < ::bones; ++bone)
            bones.push_back(SceneObject::Make("Bone" + std::to_string(bone), bone ? bones[(bone - 1) / 2] : object->transform)->transform);
        skin = object->AddComponent<SkinnedMeshRenderer>();
        skin->bones.assign(bones.begin(), bones.end());
        skin->SetSharedMesh(mesh.Get());
    }
};

void MakePalettes(const std::vector<Figure>& crowd) {
    static std::vector<BoneMatrix> palette(bones + 1);
    for (const Figure& figure : crowd) figure.skin->MakePalette(figure.object->transform->LocalToWorld(), palette.data());
}

// A curve a property, which is evaluated on its own.
struct PlainClip {
    struct Bone {
        AnimationCurve rotation[4];
    };
    std::vector<Bone> bones = std::vector<Bone>(::bones);
    AnimationCurve height;

    explicit PlainClip(float width) {
        for (int row = 0; row < rows; ++row) {
            const float time = static_cast<float>(row) / (rows - 1);
            for (int bone = 0; bone < ::bones; ++bone) {
                const float half = Swing(bone, row, width), values[] = {std::sin(half), 0, 0, std::cos(half)};
                for (int i = 0; i < 4; ++i) bones[bone].rotation[i].AddKey({time, values[i]});
            }
            height.AddKey({time, Swing(0, row, width)});
        }
    }
    Quaternion RotationOf(int bone, float time) const {
        const AnimationCurve* curves = bones[bone].rotation;
        return Quaternion{curves[0].Evaluate(time), curves[1].Evaluate(time), curves[2].Evaluate(time), curves[3].Evaluate(time)}
            .Normalized();
    }
};

} // namespace

// Poses, world matrices and palettes of a frame, with every fifth figure in a fade; against a curve a property and a setter a bone.
BENCHMARK("animation/figures", "ms") {
    const TemporaryFolder folder;
    Builder::TextBundles texts;
    texts.Add("figures", "walk.asset", ClipText(0.3f));
    texts.Add("figures", "run.asset", ClipText(0.6f));
    texts.Add("figures", "figure.controller", R"({ "AnimatorController": { "layers": [ { "states": [
        { "name": "walk", "clip": "walk.asset" }, { "name": "run", "clip": "run.asset" } ] } ] } })");
    texts.Write("figures", folder / "figures");
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "figures");
    const auto controller = bundle->LoadAsset<RuntimeAnimatorController>("figure");
    const PlainClip walk(0.3f), run(0.6f);
    {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->bindposes.assign(bones, Matrix4x4::Translate({0, -1, 0}));
        std::vector<Figure> crowd, plain;
        for (std::vector<Figure>* all : {&crowd, &plain})
            for (int i = 0; i < figures; ++i) all->emplace_back(mesh);
        for (int i = 0; i < figures; ++i) {
            auto* animator = crowd[i].object->AddComponent<Animator>();
            animator->SetController(controller.Get());
            animator->Play("walk", 0, static_cast<float>(i) / figures);
            animator->Update(0);
            if (i % 5 == 0) animator->CrossFadeInFixedTime("run", 1e6f);
        }
        Time::captureFramerate = 60;
        Time::NextFrame();
        double now = 0;
        benchmark.Compare(
            [&] {
                AnimationSystem::Step();
                MakePalettes(crowd);
            },
            [&] {
                now += Time::GetDeltaTime();
                for (int i = 0; i < figures; ++i) {
                    const auto time = static_cast<float>(std::fmod(now + static_cast<double>(i) / figures, 1));
                    for (int bone = 0; bone < bones; ++bone) {
                        Quaternion rotation = walk.RotationOf(bone, time);
                        if (i % 5 == 0) rotation = Maths::Lerp(rotation, run.RotationOf(bone, time), 0.5f);
                        plain[i].bones[bone]->SetLocalRotation(rotation);
                    }
                    plain[i].bones[0]->SetLocalPosition({0, walk.height.Evaluate(time), 0});
                }
                MakePalettes(plain);
            });
        Time::captureFramerate = 0;
        for (const std::vector<Figure>* all : {&crowd, &plain})
            for (const Figure& figure : *all) DestroyNow(figure.object.Get());
    }
    bundle->Unload(true);
    Objects::Sweep();
}
