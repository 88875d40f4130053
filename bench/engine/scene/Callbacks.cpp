/*
 * Times a frame callback on 10,000 objects with 40 component types against a plain tree that is
 * walked recursively with virtual calls. One loop builds both trees, so that they have the same
 * shape and the same kinds in the same places. Both sides do the same Work, which leaves the way
 * to the callback as the difference.
 */
#include "Benchmark.h"

#include "engine/scene/Callbacks.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

#include <array>
#include <memory>
#include <utility>

using namespace Engine;

namespace {

constexpr int kinds = 40, count = 10000;

// What each callback does on both sides.
struct Work {
    float angle = 0, speed = 1;
    void Do() { angle += speed * 0.02f; }
};

template <int Kind> struct Worker : Behaviour {
    ENGINE_TYPE(Worker, Behaviour)
    Work work;
    void OnFrame() override { work.Do(); }
};
template <int Kind>
Type Worker<Kind>::staticType(TypeNames::CppName<Worker>(), &Behaviour::StaticType(), TypeSetup<Worker>::Creator(),
                              &TypeSetup<Worker>::Describe);
template <int Kind> void Worker<Kind>::Describe(TypeBuilder<Worker>&) {}

struct PlainComponent {
    bool isEnabled = true;
    virtual ~PlainComponent() = default;
    virtual void OnFrame() {}
};
template <int Kind> struct PlainWorker : PlainComponent {
    Work work;
    void OnFrame() override { work.Do(); }
};
struct PlainObject {
    bool isActive = true;
    std::vector<std::unique_ptr<PlainComponent>> components;
    std::vector<std::unique_ptr<PlainObject>> children;

    void Frame() {
        if (!isActive) return;
        for (const auto& component : components)
            if (component->isEnabled) component->OnFrame();
        for (const auto& child : children) child->Frame();
    }
};

template <int... Kind> constexpr auto Makers(std::integer_sequence<int, Kind...>) {
    using Maker = void (*)(SceneObject&, PlainObject&);
    // Each Kind gives a lambda without captures, which turns into a function pointer. So a number
    // known at run time can choose a type: entry 7 adds the Worker and the PlainWorker of Kind 7.
    return std::array<Maker, sizeof...(Kind)>{[](SceneObject& object, PlainObject& plain) {
        object.AddComponent<Worker<Kind>>();
        plain.components.push_back(std::make_unique<PlainWorker<Kind>>());
    }...};
}

} // namespace

BENCHMARK("scene/callbacks", "us") {
    constexpr auto makers = Makers(std::make_integer_sequence<int, kinds>());
    PlainObject plainRoot;
    const Ref<SceneObject> root = SceneObject::Make();
    PlainObject* plainParent = &plainRoot;
    Transform* parent = root->transform;
    for (int i = 0; i < count; ++i) {
        PlainObject& plain = *plainParent->children.emplace_back(std::make_unique<PlainObject>());
        const Ref<SceneObject> object = SceneObject::Make("", parent);
        // 7 and 40 have no common factor, so 40 objects in a row get 40 different kinds: 0, 7, 14,
        // 21, 28, 35, 2 and on.
        makers[static_cast<size_t>(i * 7 % kinds)](*object, plain);
        // Each tenth object becomes the parent of the next ten, and each hundredth leads back to
        // the root: 1 to 10 hang below the root, 11 to 20 below 10, 91 to 100 below 90, 101 to 110
        // below the root again.
        if (i % 10 == 0) plainParent = i % 100 ? &plain : &plainRoot, parent = i % 100 ? object->transform : root->transform;
    }
    Callbacks::Start();
    benchmark.Compare([] { Callbacks::Frame(); }, [&] { plainRoot.Frame(); });
    SceneManager::UnloadAll();
    Objects::Sweep();
}
