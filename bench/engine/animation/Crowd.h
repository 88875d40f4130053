/*
 * Makes the figures that animation benchmarks move: a clip written as text, a skinned mesh,
 * skeletons built as a binary tree of bones, and a crowd with animators. The paths in the clip and
 * the names in the skeleton follow the same numbering, so that the clip finds its bones. The clip
 * texts go through a bundle in a temporary folder, from which the crowd loads its controller.
 * Swing is the one source of motion, for the clip here and for others who want the same movement.
 */
#pragma once

#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "support/TemporaryFolder.h"

// 300 figures of 60 bones, which turn to and fro.
namespace Engine::Crowd {

// 31 rows make 30 intervals, the last row repeating the first.
constexpr int figures = 300, bones = 60, rows = 31;

// The parent of a bone is (bone - 1) / 2: bone 5 hangs on 2 and that on 0, which gives
// Bone0/Bone2/Bone5.
inline std::string PathOf(int bone) { return (bone ? PathOf((bone - 1) / 2) + "/" : "") + "Bone" + std::to_string(bone); }

// The bone number shifts the phase, so that the bones do not swing alike. From row 0 to row 30 the
// sine runs a full turn, so a looping clip closes without a jump.
inline float Swing(int bone, int row, float width) {
    return width * std::sin(static_cast<float>(bone) + 6.2831853f * static_cast<float>(row) / (rows - 1));
}

// Turns all bones about x, and moves the first one.
inline std::string ClipText(float width) {
    std::string paths, numbers, turns, moves;
    const auto add = [](std::string& list, const std::string& value) { list += (list.empty() ? "" : ",") + value; };
    // The numbers in the clip refer to places in this sorted list, not to bone numbers. Bone0
    // comes first because its path begins all the others, so the positions may name it as 0.
    std::vector<int> order; // by path, as models have them
    for (int bone = 0; bone < bones; ++bone) order.push_back(bone), add(numbers, std::to_string(bone));
    std::ranges::sort(order, {}, &PathOf);
    for (const int bone : order) add(paths, '"' + PathOf(bone) + '"');
    for (int row = 0; row < rows; ++row) {
        // Within a row come the x values of all bones, then all y, all z and all w.
        for (int component = 0; component < 4; ++component)
            for (const int bone : order) {
                const float half = Swing(bone, row, width);
                // A turn about x is the quaternion (sin, 0, 0, cos) of half the angle, stored as
                // whole numbers with 32767 for 1. A half angle of 0.3 gives 9683 for x.
                add(turns, std::to_string(std::lround(32767 * (component == 0 ? std::sin(half) : component == 3 ? std::cos(half) : 0))));
            }
        add(moves, "0," + std::to_string(Swing(0, row, width)) + ",0");
    }
    return R"({ "AnimationClip": { "length": 1, "wrapMode": "Loop", "rowCount": )" + std::to_string(rows) + R"(, "paths": [)" + paths +
           R"(],
        "rotations": { "bones": [)" +
           numbers + R"(], "values": [)" + turns + R"(] }, "positions": { "bones": [0], "values": [)" + moves + "] } } }";
}

// Triangles that hang on all bones.
inline Ref<Mesh> MakeSkin(int vertices) {
    const Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> positions;
    std::vector<BoneWeight> weights;
    std::vector<int> triangles;
    // Every vertex is used once and in order, so the count must be a multiple of three.
    for (int i = 0; i < vertices; ++i) {
        positions.push_back({static_cast<float>(i % 3), static_cast<float>(i % 7), static_cast<float>(i % 5)});
        // Two neighbouring bones share a vertex with weights that add up to 1. The remainder wraps
        // round, so vertex 59 hangs on bones 59 and 0.
        weights.push_back({{i % bones, (i + 1) % bones}, {0.6f, 0.4f}});
        triangles.push_back(i);
    }
    mesh->SetVertices(positions);
    mesh->Set<Vector3>(VertexInput::Normal, std::vector(static_cast<size_t>(vertices), Vector3::back));
    mesh->Set<Vector4>(VertexInput::Tangent, std::vector(static_cast<size_t>(vertices), Vector4{1, 0, 0, 1}));
    mesh->Set<Vector2>(VertexInput::UV0, std::vector(static_cast<size_t>(vertices), Vector2::zero));
    mesh->SetTriangles(triangles);
    mesh->SetBoneWeights(weights);
    mesh->bindposes.assign(bones, Matrix4x4::Translate({0, -1, 0}));
    return mesh;
}

struct Figure {
    Ref<SceneObject> object;
    std::vector<Transform*> bones;
    SkinnedMeshRenderer* skin;

    explicit Figure(const Ref<Mesh>& mesh) : object(SceneObject::Make("Figure")) {
        // The qualified name is needed, as the member hides the constant. A parent has a lower
        // number than its child and so is already in the list.
        for (int bone = 0; bone < Crowd::bones; ++bone)
            bones.push_back(SceneObject::Make("Bone" + std::to_string(bone), bone ? bones[(bone - 1) / 2] : object->transform)->transform);
        skin = object->AddComponent<SkinnedMeshRenderer>();
        skin->bones.assign(bones.begin(), bones.end());
        skin->SetSharedMesh(mesh.Get());
    }
};

// All of them walk, and every fifth is in a fade.
class Walkers {
public:
    std::vector<Figure> all;

    // Loads one controller for all figures. The starts are spread over the clip: figure 150 of 300
    // begins at 0.5, so the figures are not all in the same pose.
    explicit Walkers(const Ref<Mesh>& mesh) {
        Builder::TextBundles texts;
        texts.Add("figures", "walk.asset", ClipText(0.3f));
        texts.Add("figures", "run.asset", ClipText(0.6f));
        texts.Add("figures", "figure.controller", R"({ "AnimatorController": { "layers": [ { "states": [
            { "name": "walk", "clip": "walk.asset" }, { "name": "run", "clip": "run.asset" } ] } ] } })");
        texts.Write("figures", folder / "figures");
        bundle = AssetBundle::LoadFromFile(folder / "figures");
        const auto controller = bundle->LoadAsset<RuntimeAnimatorController>("figure");
        for (int i = 0; i < figures; ++i) {
            auto* animator = all.emplace_back(mesh).object->AddComponent<Animator>();
            animator->SetController(controller.Get());
            animator->Play("walk", 0, static_cast<float>(i) / figures);
            animator->Update(0);
            // The fade is so long that it stays under way through the whole measurement.
            if (i % 5 == 0) animator->CrossFadeInFixedTime("run", 1e6f);
        }
    }
    // The figures go before the bundle whose clips they play, and the sweep comes after both.
    ~Walkers() {
        for (const Figure& figure : all) DestroyNow(figure.object.Get());
        bundle->Unload(true);
        Objects::Sweep();
    }
    // A copy would hold the same figures and bundle and end them a second time.
    Walkers(const Walkers&) = delete;

private:
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;
};

} // namespace Engine::Crowd
