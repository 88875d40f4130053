/*
 * Times new local positions for 10,000 transforms and the reading of their world matrices, against
 * nodes that keep a matrix each. The trees have the same shape on both sides. In a Node,
 * SetPosition marks the node and those below it, and World calculates a marked matrix on demand,
 * with the help of its parent's.
 */
#include "Benchmark.h"

#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

#include <memory>

using namespace Engine;

namespace {

constexpr int roots = 100, below = 99; // each of them

// The plain way: each transform holds its pose.
struct Node;
struct NodeObject {
    std::string name = "node", tag = "Untagged";
    int layer = 0;
    std::unique_ptr<Node> transform;
    std::vector<std::unique_ptr<NodeObject>> children;
};
struct Node {
    // The object owns its Node and its children, while the pointers back and up are bare and hold
    // as long as the tree does.
    NodeObject* object;
    Node* parent = nullptr;
    Vector3 position, scale = Vector3::one;
    Quaternion rotation;
    Matrix4x4 world;
    bool isMarked = true;

    virtual ~Node() = default;
    virtual void OnPositionSet() {}

    void Mark() {
        // Below a marked node the others are marked too, since World on a child also clears the
        // marks of its ancestors. So the walk can stop here: once the root has moved, the nodes
        // below it return at once.
        if (std::exchange(isMarked, true)) return;
        for (const auto& child : object->children) child->transform->Mark();
    }
    void SetPosition(const Vector3& to) {
        position = to;
        Mark();
        OnPositionSet();
    }
    const Matrix4x4& World() {
        if (std::exchange(isMarked, false)) {
            const Matrix4x4 local = Matrix4x4::TRS(position, rotation, scale);
            world = parent ? parent->World() * local : local;
        }
        return world;
    }
};

// A growing vector moves the unique_ptrs but not what they hold, so the returned Node stays where
// it is.
Node* Add(std::vector<std::unique_ptr<NodeObject>>& siblings, Node* parent) {
    NodeObject& object = *siblings.emplace_back(std::make_unique<NodeObject>());
    object.transform = std::make_unique<Node>();
    object.transform->object = &object;
    object.transform->parent = parent;
    return object.transform.get();
}

} // namespace

BENCHMARK("scene/transforms", "ms") {
    std::vector<Ref<SceneObject>> objects;
    std::vector<std::unique_ptr<NodeObject>> nodeRoots;
    std::vector<Node*> nodes;
    for (int root = 0; root < roots; ++root) {
        const size_t first = nodes.size();
        objects.push_back(SceneObject::Make());
        nodes.push_back(Add(nodeRoots, nullptr));
        for (int i = 0; i < below; ++i) {
            // Up to three children a parent: places 1 to 3 of a tree hang below 0, 4 to 6 below 1,
            // and 100 objects make five levels.
            const size_t parent = first + static_cast<size_t>(i / 3);
            objects.push_back(SceneObject::Make("", objects[parent]->transform));
            nodes.push_back(Add(nodes[parent]->object->children, nodes[parent]));
        }
    }
    std::vector<Transform*> transforms;
    for (const auto& object : objects) transforms.push_back(object->transform);

    float height = 0, sum = 0;
    benchmark.Compare(
        [&] {
            height += 0.01f;
            for (Transform* transform : transforms) transform->SetLocalPosition({1, height, 0});
            for (const Transform* transform : transforms) sum += transform->LocalToWorld().values[12];
        },
        [&] {
            height += 0.01f;
            for (Node* node : nodes) node->SetPosition({1, height, 0});
            for (Node* node : nodes) sum += node->World().values[12];
        });
    if (sum == 0) benchmark.Report(0, 0); // so that nothing is optimised away
    SceneManager::UnloadAll();
    Objects::Sweep();
}
